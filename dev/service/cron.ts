const MINUTE = 60_000;
const SHANGHAI = 8 * 60 * MINUTE;
const YEAR_IN_MINUTES = 366 * 24 * 60;

const ranges = [
  [0, 59],
  [0, 23],
  [1, 31],
  [1, 12],
  [0, 7],
] as const;

/** The next time that a cron expression names, in Shanghai; null when it isn't a valid one. */
export function nextTimeOf(expression: string, now = Date.now()): string | null {
  const fields = expression.trim().split(/\s+/);
  if (fields.length !== ranges.length) return null;
  const [minutes, hours, days, months, weekdays] = ranges.map(([first, last], index) =>
    valuesOf(fields[index] ?? "", first, last),
  );
  if (!minutes || !hours || !days || !months || !weekdays) return null;
  if (weekdays.has(7)) weekdays.add(0);

  // As everywhere with cron, a day of the month and a weekday together mean either of them.
  const takesEither = fields[2] !== "*" && fields[4] !== "*";
  for (let ahead = 1; ahead <= YEAR_IN_MINUTES; ahead += 1) {
    const time = (Math.floor(now / MINUTE) + ahead) * MINUTE;
    const there = new Date(time + SHANGHAI);
    const isDay = days.has(there.getUTCDate());
    const isWeekday = weekdays.has(there.getUTCDay());
    if (
      minutes.has(there.getUTCMinutes()) &&
      hours.has(there.getUTCHours()) &&
      months.has(there.getUTCMonth() + 1) &&
      (takesEither ? isDay || isWeekday : isDay && isWeekday)
    ) {
      return new Date(time).toISOString();
    }
  }
  return null;
}

/** The numbers of one field, such as `1-5` or `8,12`; null when it is malformed. */
function valuesOf(field: string, first: number, last: number): Set<number> | null {
  const values = new Set<number>();
  for (const part of field.split(",")) {
    const match = /^(?:\*|(\d+)(?:-(\d+))?)(?:\/([1-9]\d*))?$/.exec(part);
    if (!match) return null;
    const [, from, to, step] = match;
    const start = Number(from ?? first);
    const end = Number(to ?? (from && !step ? from : last));
    if (start < first || end > last || start > end) return null;
    for (let value = start; value <= end; value += Number(step ?? 1)) values.add(value);
  }
  return values;
}
