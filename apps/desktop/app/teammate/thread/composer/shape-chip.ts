// What is understood of an ask while it is being typed: "2 documents · Mar 2026".
import type { DateRange } from '#shared/asks/records/date-range.ts';
import { parseRequestV2 } from '#shared/asks/request/parse-request-v2.ts';
import type { Translate } from '../../../core/words/translate.ts';

const LEAST = 3;
/** Null where there is nothing to tell. */
export function shapeChip(text: string, t: Translate, locale: string, now: Date): string | null {
  const words = text.trim();
  if (words.length < LEAST) return null;
  try {
    const { shape, items = [], wantsAll, dateRange } = parseRequestV2(words, { now });
    if (shape === 'field') return null;
    const parts: string[] = [];
    if (items.length > 1) parts.push(t('teammate.thread.shape.documents', { count: String(items.length) }));
    else if (wantsAll) parts.push(t('teammate.thread.shape.every'));
    const range = dateRange && rangeLabel(dateRange, locale);
    if (range) parts.push(...(parts.length ? [] : [t('teammate.thread.shape.one')]), range);
    return parts.join(' · ') || null;
  } catch {
    return null;
  }
}

/** A year, a month or the months from and to. */
export function rangeLabel({ from, to }: DateRange, locale: string): string | null {
  try {
    const [first, last] = [noon(from), noon(to)];
    if (Number.isNaN(first.getTime()) || Number.isNaN(last.getTime())) return null;
    const year = from.slice(0, 4);
    if (from === `${year}-01-01` && to === `${year}-12-31`) return year;
    const format = new Intl.DateTimeFormat(locale, { month: 'short', year: 'numeric', timeZone: 'UTC' });
    if (from.slice(0, 7) === to.slice(0, 7)) return format.format(first);
    return format.formatRange?.(first, last) ?? `${format.format(first)} – ${format.format(last)}`;
  } catch {
    return null;
  }
}

/** Far from the days on either side, wherever one is. */
function noon(day: string): Date {
  return new Date(`${day}T12:00:00Z`);
}
