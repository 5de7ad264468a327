// Whether a file is of the time that was asked for, as its name and its text say.
import type { PeriodReading } from '#shared/asks/documents/periods.ts';
import type { DateRange } from '#shared/asks/records/date-range.ts';
import type { Period, PeriodCheck } from '#shared/teammate/records/offers.ts';

const DAY_MS = 24 * 3600_000;

/** Null where the file doesn't say. */
export function isOfTime(said: PeriodReading, { from, to }: DateRange): boolean | null {
  const [first, last] = [monthOf(from), monthOf(to)];
  const periods: Period[] = said.periods.length > 0 ? said.periods : said.years.map((year) => ({ year }));
  if (periods.length === 0) return null;
  return periods.some(({ month, quarter, year }) => {
    const years = year ? [year] : said.years.length > 0 ? said.years : range(yearOf(from), yearOf(to));
    const months = month ? [month] : quarter ? range(quarter * 3 - 2, quarter * 3) : range(1, 12);
    return years.some((one) => months.some((at) => one * 12 + at >= first && one * 12 + at <= last));
  });
}

/** Changed in that time, or soon after it: papers come when their month is over. */
export function isChangedThen(mtimeMs: number, { from, to }: DateRange): boolean {
  return mtimeMs >= Date.parse(from) && mtimeMs <= Date.parse(to) + 45 * DAY_MS;
}

/** What the owner is told of a file that is of another time. */
export function periodCheck(said: PeriodReading, range: DateRange): PeriodCheck | null {
  const asked = periodOf(range);
  const found: Period | null = said.periods[0] ?? (said.years[0] ? { year: said.years[0] } : null);
  if (!asked || !found) return null;
  const { month, quarter, year = said.years[0] } = found;
  return {
    k: 'period',
    asked,
    found: { ...(month && { month }), ...(quarter && { quarter }), ...(year && { year }) },
  };
}

function periodOf({ from, to }: DateRange): Period | null {
  const year = yearOf(from);
  const lastDay = new Date(Date.UTC(yearOf(to), Number(to.slice(5, 7)), 0)).getUTCDate();
  if (year !== yearOf(to) || !from.endsWith('-01') || Number(to.slice(8)) !== lastDay) return null;
  const [first, last] = [Number(from.slice(5, 7)), Number(to.slice(5, 7))];
  if (first === last) return { month: first, year };
  if (first === 1 && last === 12) return { year };
  return last - first === 2 && last % 3 === 0 ? { quarter: last / 3, year } : null;
}

const yearOf = (day: string) => Number(day.slice(0, 4));
const monthOf = (day: string) => yearOf(day) * 12 + Number(day.slice(5, 7));
const range = (first: number, last: number) => Array.from({ length: last - first + 1 }, (_, at) => first + at);
