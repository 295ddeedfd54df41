import {
  readDesktopComposerDraft,
  returnToDesktopComposerDraft,
  writeDesktopComposerDraft,
} from "@/renderer/composer/drafts";

interface SentQuestion {
  id: string;
  text: string;
}

/**
 * Puts a question that was not answered back into the composer. When only the connection was lost,
 * the service may have it all the same: that shows later, and it must not be asked a second time.
 */
export function createQuestionReturn(draftKey: () => string) {
  let doubtful: SentQuestion | null = null;
  return {
    giveBack(question: SentQuestion, isRefused: boolean) {
      returnToDesktopComposerDraft(draftKey(), question.text);
      doubtful = isRefused ? null : question;
    },
    mayHaveArrived: (text: string) => doubtful?.text === text,
    /** Takes the question out of the composer again when the service has it. */
    settle(hasArrived: (question: SentQuestion) => boolean) {
      if (!doubtful || !hasArrived(doubtful)) return;
      const draft = readDesktopComposerDraft(draftKey());
      if (draft.startsWith(doubtful.text)) {
        writeDesktopComposerDraft(draftKey(), draft.slice(doubtful.text.length).trimStart());
      }
      doubtful = null;
    },
  };
}
