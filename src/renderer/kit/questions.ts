import { createStore } from "./store";

export interface Question {
  id: number;
  /** The first line is the question; what follows explains it. */
  message: string;
  /** The text that the field begins with; a question without it has no field. */
  text?: string;
  /** Whether the user can decline. */
  cancellable: boolean;
  destructive: boolean;
  /** Takes the field's text (empty without a field), or null when the user declines. */
  answer(text: string | null): void;
}

/** The first is on the screen, the others wait for their turn. */
export const openQuestions = createStore<Question[]>([]);

let lastId = 0;

function put(question: Omit<Question, "id" | "answer">, settled?: AbortSignal) {
  return new Promise<string | null>((answer) => {
    lastId += 1;
    const next = { ...question, id: lastId, answer };
    openQuestions.set((waiting) => [...waiting, next]);
    settled?.addEventListener("abort", () => {
      answer("");
      openQuestions.set((waiting) => waiting.filter((each) => each !== next));
    });
  });
}

/** Asks for a line of text; null when the user cancels. */
export function ask(message: string, text = "") {
  return put({ message, text, cancellable: true, destructive: false });
}

interface Confirmation {
  /** For what cannot be undone. */
  destructive?: boolean;
  /** Ends when there is nothing left to ask, which is a yes. */
  settled?: AbortSignal;
}

/** Asks for a yes. */
export async function confirm(
  message: string,
  { destructive = false, settled }: Confirmation = {},
) {
  return (await put({ message, cancellable: true, destructive }, settled)) !== null;
}

/** Tells something and waits until the user has seen it. */
export async function alert(message: string) {
  await put({ message, cancellable: false, destructive: false });
}

/** Declines all that is asked: whoever was to answer works here no longer. */
export function withdrawQuestions() {
  for (const { answer } of openQuestions.get()) answer(null);
  openQuestions.set([]);
}
