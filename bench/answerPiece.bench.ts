import { streamPieces } from "./answers/answerPage";
import { compare } from "./compare";

export const name = "A piece of a 40 KB answer as it arrives, to the same drawn by streamdown";
export const limit = 0.65;

const workOf = (view: string) => async () => (await streamPieces(view)).work;

export const measure = () => compare(workOf("client"), workOf("streamdown"), 3);
