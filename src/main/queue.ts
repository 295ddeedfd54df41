/** Runs pieces of work one after another, whatever becomes of each. */
export function createQueue() {
  let last: Promise<unknown> = Promise.resolve();
  return <Result>(work: () => Promise<Result>): Promise<Result> => {
    const result = last.then(work);
    last = result.catch(() => {});
    return result;
  };
}

/** A queue for each name, which waits for none of the others. */
export function createQueues<Name>() {
  const queues = new Map<Name, ReturnType<typeof createQueue>>();
  return (name: Name) => {
    const queue = queues.get(name) ?? createQueue();
    queues.set(name, queue);
    return queue;
  };
}
