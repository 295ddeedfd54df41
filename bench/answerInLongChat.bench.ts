import { openAnswer } from "./answers/answerPage";
import { compare } from "./compare";

export const name = "A piece of an answer after 500 messages, to one in a new chat";
/**
 * Some 1.2, since the browser now and then goes through the memory of all messages. A list that
 * looks at each of them for every piece takes 1.5.
 */
export const limit = 1.35;

/** Both answers grow side by side, in short turns: what else happens then hits few of them. */
export async function measure(): Promise<number> {
  const [longChat, newChat] = [await openAnswer("longChat"), await openAnswer("chat")];
  const next = (chat: typeof newChat) => async () => (await chat.write(30)).work;
  return compare(next(longChat), next(newChat), 28);
}
