import {
  changeDesktopComposerDraft,
  createDraftReturn,
  type Draft,
} from "@/renderer/composer/drafts";
import { afterWord } from "@/renderer/composer/wordComposition";
import type { Question } from "./paneConversation";

interface SentQuestion extends Question {
  id: string;
}

function draftWithout({ text, attachments }: SentQuestion, draft: Draft): Partial<Draft> {
  if (!draft.text.startsWith(text)) return {};
  return {
    text: draft.text.slice(text.length).trimStart(),
    files: draft.files.filter((file) => !attachments.includes(file)),
  };
}

/**
 * Puts a question that was not answered back into the composer. The service may have it all the
 * same, when only its answer was lost: that shows later, and it must not be asked a second time.
 */
export function createQuestionReturn(draftKey: () => string) {
  const returnToDraft = createDraftReturn();
  let doubtful: SentQuestion | null = null;
  return {
    giveBack(question: SentQuestion) {
      returnToDraft(draftKey(), { text: question.text, files: question.attachments });
      doubtful = question;
    },
    mayHaveArrived: (text: string) => doubtful?.text === text,
    /** Takes the question out of the composer again when the service has it; answers whether. */
    settle(isStored: (question: SentQuestion) => boolean) {
      const question = doubtful;
      if (!question || !isStored(question)) return false;
      afterWord(() =>
        changeDesktopComposerDraft(draftKey(), (draft) => draftWithout(question, draft)),
      );
      doubtful = null;
      return true;
    },
  };
}
