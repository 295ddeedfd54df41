const median = (values: number[]) =>
  values.toSorted((one, other) => one - other)[Math.floor(values.length / 2)] as number;

/**
 * How many times as long the subject takes as its peer. Both answer with milliseconds; they take
 * turns, so that whatever else the machine does slows both.
 */
export async function compare(
  subject: () => Promise<number>,
  peer: () => Promise<number>,
  rounds = 9,
): Promise<number> {
  const times: { subject: number[]; peer: number[] } = { subject: [], peer: [] };
  for (let round = 0; round < rounds; round++) {
    times.subject.push(await subject());
    times.peer.push(await peer());
  }
  return median(times.subject) / median(times.peer);
}
