import type { Readable } from "node:stream";

/** A line without an end would fill the memory. */
const MAX_LINE_LENGTH = 32 * 1024 * 1024;

/** The pieces of an output. That of a program which had to be killed breaks off. */
export async function* piecesOf(output: Readable): AsyncGenerator<string> {
  output.setEncoding("utf8");
  try {
    yield* output as AsyncIterable<string>;
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== "ERR_STREAM_PREMATURE_CLOSE") throw error;
  }
}

/**
 * The lines of an output as they arrive, each with its "\n"; only the last can be without. Unlike
 * the readline module it takes nothing else for a line end, as JSON may hold the others.
 */
export async function* linesOf(output: Readable): AsyncGenerator<string> {
  let rest = "";
  for await (const piece of piecesOf(output)) {
    let start = 0;
    for (let end = piece.indexOf("\n"); end >= 0; end = piece.indexOf("\n", start)) {
      yield rest + piece.slice(start, end + 1);
      rest = "";
      start = end + 1;
    }
    rest += piece.slice(start);
    if (rest.length > MAX_LINE_LENGTH) throw new Error("The program writes an endless line");
  }
  if (rest) yield rest;
}
