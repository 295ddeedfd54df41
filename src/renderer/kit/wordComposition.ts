let composes = false;
let waiting: (() => void)[] = [];

/** An input method composes a word in a composer's text box. */
export const composesWord = () => composes;

export function beginWord() {
  composes = true;
}

export function endWord() {
  composes = false;
  const changes = waiting;
  waiting = [];
  for (const change of changes) change();
}

/** Changes a draft from outside, but for a word's sake only after it: the change would tear it. */
export function afterWord(change: () => void) {
  if (composes) waiting.push(change);
  else change();
}
