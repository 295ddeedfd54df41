import { streamPieces } from "./answers/answerPage";
import { compare } from "./compare";

export const name = "A piece of a 40 KB answer as it arrives, to the same text in plain paragraphs";
export const limit = 2.3;

const workOf = (view: string) => async () => (await streamPieces(view)).work;

export const measure = () => compare(workOf("client"), workOf("paragraphs"), 3);
