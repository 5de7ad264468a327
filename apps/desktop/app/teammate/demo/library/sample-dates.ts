// Dates in the sample files stand in braces, counted from the day of the file, so that its story is always of now.
//
//   {d} {d+14}   18 March 2026        a day, and two weeks after it
//   {s} {s+14}   18 March             the same without the year
//   {m} {m-1}    March 2026           its month, and the one before
//   {f+1} {l}    1 April 2026         the first and the last day of a month
//   {y} {y-1}    2026                 its year

const DATE = /\{([dsmfly])([+-]\d+)?\}/g;
const DAY = new Intl.DateTimeFormat('en-GB', {
  day: 'numeric',
  month: 'long',
  year: 'numeric',
  timeZone: 'UTC',
});
const SHORT = new Intl.DateTimeFormat('en-GB', { day: 'numeric', month: 'long', timeZone: 'UTC' });
const MONTH = new Intl.DateTimeFormat('en-GB', { month: 'long', year: 'numeric', timeZone: 'UTC' });

export function withDates(text: string, day: Date): string {
  const [year, month, date] = [day.getUTCFullYear(), day.getUTCMonth(), day.getUTCDate()];
  return text.replace(DATE, (_, what: string, more = '0') => {
    const by = Number(more);
    switch (what) {
      case 'd':
        return DAY.format(Date.UTC(year, month, date + by));
      case 's':
        return SHORT.format(Date.UTC(year, month, date + by));
      case 'f':
        return DAY.format(Date.UTC(year, month + by, 1));
      case 'l':
        return DAY.format(Date.UTC(year, month + by + 1, 0));
      case 'm':
        return MONTH.format(Date.UTC(year, month + by, 1));
      default:
        return String(year + by);
    }
  });
}
