import { streamPieces } from "./answers/answerPage";

export const name = "The piece of an answer that holds up the page longest, to 50 ms";
export const limit = 1;

/** Of three runs, since whatever else the machine does can hold up any piece once. */
export async function measure(): Promise<number> {
  const runs: number[][] = [];
  for (let run = 0; run < 3; run++) runs.push((await streamPieces("client")).times);
  const shortest = runs[0]?.map((_, piece) => Math.min(...runs.map((times) => times[piece] ?? 0)));
  return Math.max(...(shortest ?? [])) / 50;
}
