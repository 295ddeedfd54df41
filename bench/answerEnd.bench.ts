import { answers } from "./answers/answer";
import { streamPieces } from "./answers/answerPage";
import { compare } from "./compare";

export const name = "The last tenth of a 40 KB answer, to its first tenth";
export const limit = 1.2;

const workOf = (from: number, to: number) => async () =>
  (await streamPieces("client", { from, to })).work;

const ALL = answers.mixed.length;

export const measure = () => compare(workOf(0.9 * ALL, ALL), workOf(0, 0.1 * ALL), 5);
