// What is understood of an ask while it is being typed: "2 documents · Mar 2026".
import { familyById } from '#shared/asks/families/all-families.ts';
import type { DateRange } from '#shared/asks/records/date-range.ts';
import { parseRequestV2 } from '#shared/asks/request/parse-request-v2.ts';
import type { Translate } from '../../../core/words/translate.ts';

const LEAST = 3;
const WHOLE_WORDS = /(?<!\p{L})(?:id|ssn|cv)(?!\p{L})/giu;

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

/** What a kind of document is called; its id where nobody has a word for it. */
export function familyLabel(id: string, locale: string): string {
  const family = familyById(id);
  if (!family) return id;
  const { aliases } = family;
  const language = locale.toLowerCase().split(/[-_]/)[0]!;
  const [own, english, any] = [aliases[language]?.[0], aliases.en?.[0], aliases.xx?.[0]];
  const label = own ?? english ?? any ?? id;
  if (!own && !english && any) return label.toUpperCase();
  const cased = label.replace(WHOLE_WORDS, (word) => word.toUpperCase());
  const [first = ''] = cased;
  return first.toLocaleUpperCase(locale) + cased.slice(first.length);
}

/** Far from the days on either side, wherever one is. */
function noon(day: string): Date {
  return new Date(`${day}T12:00:00Z`);
}
