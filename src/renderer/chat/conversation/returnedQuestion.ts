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
 * Puts a question that was not answered back into the composer. The service may have it all the
 * same, when only its answer was lost: that shows later, and it must not be asked a second time.
 */
export function createQuestionReturn(draftKey: () => string) {
  let doubtful: SentQuestion | null = null;
  return {
    giveBack(question: SentQuestion) {
      returnToDesktopComposerDraft(draftKey(), question.text);
      doubtful = question;
    },
    mayHaveArrived: (text: string) => doubtful?.text === text,
    /** Takes the question out of the composer again when the service has it; answers whether. */
    settle(isStored: (question: SentQuestion) => boolean) {
      if (!doubtful || !isStored(doubtful)) return false;
      const draft = readDesktopComposerDraft(draftKey());
      if (draft.startsWith(doubtful.text)) {
        writeDesktopComposerDraft(draftKey(), draft.slice(doubtful.text.length).trimStart());
      }
      doubtful = null;
      return true;
    },
  };
}
