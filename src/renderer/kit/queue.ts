const lastWrites = new Map<string, Promise<unknown>>();

/**
 * Runs the writes of one record one after another, so that each can begin by reading what the one
 * before it has left. A failed write does not stop the next.
 */
export function inOrder<Result>(record: string, write: () => Promise<Result>): Promise<Result> {
  const before = lastWrites.get(record) ?? Promise.resolve();
  const result = before.then(write, write);
  lastWrites.set(record, result);
  const forget = () => {
    if (lastWrites.get(record) === result) lastWrites.delete(record);
  };
  result.then(forget, forget);
  return result;
}
