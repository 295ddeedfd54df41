import { type AnswerName, answers } from "./answers/answer";
import { streamPieces } from "./answers/answerPage";

export const name =
  "The piece of an answer, a table or notes that holds up the page longest, to 50 ms";
export const limit = 1;

/** Of three runs, since whatever else the machine does can hold up any piece once. */
async function longestPieceOf(answer: AnswerName) {
  const runs: number[][] = [];
  for (let run = 0; run < 3; run++) runs.push((await streamPieces("client", { answer })).times);
  const shortest = runs[0]?.map((_, piece) => Math.min(...runs.map((times) => times[piece] ?? 0)));
  return Math.max(...(shortest ?? []));
}

export async function measure(): Promise<number> {
  const longest: number[] = [];
  for (const answer of Object.keys(answers)) {
    longest.push(await longestPieceOf(answer as AnswerName));
  }
  return Math.max(...longest) / 50;
}
