import { streamPieces } from "./answers/answerPage";
import { compare } from "./compare";

export const name = "A piece of an answer after 500 messages, to one in a new chat";
export const limit = 1.1;

const workOf = (view: string) => async () => (await streamPieces(view, 0, 400)).work;

export const measure = () => compare(workOf("longChat"), workOf("chat"), 5);
