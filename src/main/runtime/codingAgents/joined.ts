import { PassThrough, Readable } from "node:stream";
import { finished } from "node:stream/promises";

/** Yields what several sources bring, as it comes. None of them reads on before that is taken. */
export async function* joined<Item>(...sources: AsyncIterable<Item>[]): AsyncGenerator<Item> {
  const all = new PassThrough({ objectMode: true, highWaterMark: 1 });
  const readers = sources.map((source) => Readable.from(source));
  const leave = () => {
    for (const reader of readers) reader.destroy();
  };
  for (const reader of readers) reader.pipe(all, { end: false });
  const ending = Promise.all(readers.map((reader) => finished(reader)));
  // Nobody asks for it when the reader stops early.
  ending.catch(leave).finally(() => all.end());
  try {
    yield* all;
  } finally {
    leave();
  }
  await ending;
}
