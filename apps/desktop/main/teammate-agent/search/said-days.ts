// The days that a paper's name or its first lines say, in any language: "Protokoll 05.10.2026", "Scan_20261005", "5 octobre".
import { datesOn } from '#shared/asks/documents/dates.ts';
import { namedMonths } from '#shared/asks/documents/literals/month-keys.ts';

const RUN = /(?<!\d)(20\d\d)([01]\d)([0-3]\d)(?!\d)/g;
/**
 * "05.10." and "05.10.26" match. "05.10.2026" doesn't, since a digit may not follow, and is left
 * to `datesOn`.
 */
const SHORT = /(?<![\d.])(\d{1,2})\.(\d{1,2})\.(\d\d)?(?![\d.])/g;
/**
 * Day first as in "5 octobre", or month first as in "October 5". The last lookahead keeps "October
 * 2026" from giving a 20th, and "October 10:30" a 10th.
 */
const NAMED =
  /(?<!\d)(?<first>\d{1,2})(?:st|nd|rd|th|er|[.ºª])?[\s_-]{1,2}(?:de |of |d['’])?(?<month>\p{L}{3,12})|(?<other>\p{L}{3,12})\.?[\s_-](?<second>\d{1,2})(?:st|nd|rd|th)?(?![\d.:])/giu;
const UNSPACED = /(\d{1,2})\s?[月월]\s?(\d{1,2})\s?[日일]/gu;
const YEAR = /(?<!\d)20\d\d(?!\d)/;

/** As the beginnings of days; those without a year are of `year`. */
export function saidDays(text: string, year: number): number[] {
  if (!/\d/.test(text)) return [];
  const plain = text.normalize('NFC').replaceAll('_', ' ');
  // A year that stands alone in the text goes before the one handed in. The digits of "20261005"
  // don't count as one, as more digits follow.
  const own = Number(YEAR.exec(plain)?.[0] ?? year);
  // Of 05/10/2026, either may be the month.
  const dated = (['dmy', 'mdy'] as const).flatMap((order) =>
    datesOn(plain, order).map(({ iso }) => Date.parse(iso)),
  );
  const runs = Array.from(plain.matchAll(RUN), ([, y, month, day]) => dayOf(+y!, +month!, +day!));
  const short = Array.from(plain.matchAll(SHORT), ([, day, month, y]) =>
    dayOf(y ? 2000 + +y : own, +month!, +day!),
  );
  const unspaced = Array.from(plain.matchAll(UNSPACED), ([, month, day]) => dayOf(own, +month!, +day!));
  const named = [...plain.matchAll(NAMED)].flatMap(({ groups }) => {
    const { first, month, other, second } = groups!;
    return namedMonths(month ?? other!).map((one) => dayOf(own, one, Number(first ?? second)));
  });
  // Several patterns may find the same day, and `dayOf` gives NaN for days that don't exist.
  return [...new Set([...dated, ...runs, ...short, ...unspaced, ...named])].filter((ms) => !Number.isNaN(ms));
}

/**
 * `Date.UTC` rolls over: 31 February becomes a day in March, its month no longer fits, and the
 * result is NaN.
 */
function dayOf(year: number, month: number, day: number): number {
  const date = new Date(Date.UTC(year, month - 1, day));
  return date.getUTCMonth() === month - 1 && date.getUTCDate() === day ? date.getTime() : Number.NaN;
}
