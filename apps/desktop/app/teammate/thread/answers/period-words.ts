// Days, months and quarters of papers, in the person's language.
import type { DateOrder } from '#shared/asks/records/doc-record.ts';
import type { Period } from '#shared/teammate/records/offers.ts';
import { createLogger } from '../../../core/log/logger.ts';
import type { Translate } from '../../../core/words/translate.ts';

const log = createLogger('teammate');

/** "3 Feb 2024", for a day that is written as 2024-02-03; empty for any other text. */
export function docDateLabel(iso: string, locale = 'en'): string {
  if (!/^\d{4}-\d\d-\d\d$/.test(iso)) return '';
  try {
    return new Intl.DateTimeFormat(locale, {
      day: 'numeric',
      month: 'short',
      year: 'numeric',
      timeZone: 'UTC',
    }).format(new Date(`${iso}T12:00:00Z`));
  } catch {
    return iso;
  }
}

/** Whether the language writes the day or the month first. */
export function localeDateOrder(locale = 'en'): DateOrder {
  try {
    const parts = new Intl.DateTimeFormat(locale, {
      day: 'numeric',
      month: 'numeric',
      year: 'numeric',
      timeZone: 'UTC',
    }).formatToParts(Date.UTC(2001, 1, 3));
    const at = (kind: string) => parts.findIndex(({ type }) => type === kind);
    return at('day') < at('month') ? 'dmy' : 'mdy';
  } catch {
    return 'mdy';
  }
}

export function monthWords(month: number, year: number | undefined, locale: string): string {
  const words = monthIn(month, year, locale);
  // Inside a sentence, a Vietnamese month is written small.
  return /^vi\b/i.test(locale) ? words.replace(/^Th/, 'th') : words;
}

/** Empty for a period that names nothing. */
export function periodWords({ month, quarter, year }: Period, t: Translate, locale: string): string {
  if (month) return monthWords(month, year, locale);
  if (quarter) {
    return year ? t('teammate.check.quarterYear', { quarter, year }) : t('teammate.check.quarter', { quarter });
  }
  return year ? String(year) : '';
}

function monthIn(month: number, year: number | undefined, locale: string): string {
  const day = Date.UTC(year ?? 2000, month - 1, 15);
  const options: Intl.DateTimeFormatOptions = {
    month: 'long',
    ...(year && { year: 'numeric' }),
    timeZone: 'UTC',
  };
  try {
    return new Intl.DateTimeFormat(locale, options).format(day);
  } catch {
    log.warn('[tm-check] month format fallback', { locale: locale.slice(0, 16) });
    return new Intl.DateTimeFormat('en', options).format(day);
  }
}
