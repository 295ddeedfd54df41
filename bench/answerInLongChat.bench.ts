import { openAnswer } from "./answers/answerPage";
import { compare } from "./compare";

export const name = "A piece of an answer after 500 messages, to one in a new chat";
export const limit = 1.1;

/** Both answers grow side by side. */
export async function measure(): Promise<number> {
  const [longChat, newChat] = [await openAnswer("longChat"), await openAnswer("chat")];
  const next = (chat: typeof newChat) => async () => (await chat.write(90)).work;
  return compare(next(longChat), next(newChat));
}
