/**
 * Does a piece of work once for each part of a text. Edits keep the parts that they leave alone as the
 * same objects; in a long list or table, all of them would hold up the next letter.
 */
export function once<Subject extends object, Rest extends unknown[], Result>(
  work: (subject: Subject, ...rest: Rest) => Result,
) {
  const done = new WeakMap<Subject, Result>();
  return (subject: Subject, ...rest: Rest): Result => {
    const result = done.get(subject) ?? work(subject, ...rest);
    done.set(subject, result);
    return result;
  };
}
