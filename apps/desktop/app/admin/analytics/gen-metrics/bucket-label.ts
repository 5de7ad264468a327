import { formatFor } from '../../../core/words/dates.ts';
import { detectLocale } from '../../../core/words/translate.ts';
import { shortDay, shortWeekday } from '../sheet/numbers.ts';

const HOUR = { hour: 'numeric' } as const;
const DAY = { month: 'short', day: 'numeric' } as const;

/** An hour is one of the viewer's; a day is a UTC day wherever one looks from. What is no time comes back as it is. */
export function bucketLabel(bucket: string, hourly: boolean): { label: string; sub?: string } {
  const time = Date.parse(bucket);
  if (Number.isNaN(time)) return { label: bucket };
  if (!hourly) return { label: shortDay(bucket), sub: shortWeekday(bucket) };
  const written = (style: Intl.DateTimeFormatOptions): string =>
    formatFor(Intl.DateTimeFormat, detectLocale(), style).format(time);
  return { label: written(HOUR), sub: written(DAY) };
}
