// How the card that looks elsewhere says places, counts, times and kinds.
import type { LookSuggestion } from '#shared/teammate/records/elsewhere.ts';
import { toBcp47 } from '../../../core/words/locales.ts';
import type { Translate } from '../../../core/words/translate.ts';

export const KIND_LABEL: Readonly<Record<string, string>> = {
  pdf: 'PDF',
  sheet: 'XLS',
  doc: 'DOC',
  slides: 'PPT',
  image: 'IMG',
  other: 'FILE',
};

export function kindLabel(kind: string): string {
  return Object.hasOwn(KIND_LABEL, kind) ? KIND_LABEL[kind]! : KIND_LABEL.other!;
}

/** What the main button does with the chosen place. */
export function primaryFor(place: LookSuggestion | undefined, t: Translate): string | null {
  if (!place) return null;
  if (place.kind === 'computer') return t('teammate.w3.sources.lookEverywhere');
  if (place.kind === 'pick') return t('teammate.w3.sources.pickButton');
  return t('teammate.w3.sources.lookIn', { name: place.name });
}

/** Stands for a count that is drawn by itself. */
export const GAP = '\0';

/** Null where nobody has counted. With `GAP` in it, the count stands there. */
export function likelyLabel({ kind, likely, atLeast }: LookSuggestion, t: Translate): string | null {
  if (kind !== 'folder' || typeof likely !== 'number') return null;
  if (atLeast) return t('teammate.w3.sources.atLeast', { count: likely });
  if (likely === 1) return t('teammate.w3.sources.likelyOne');
  return t('teammate.w3.sources.likely', { count: GAP });
}

const numbers = new Map<string, Intl.NumberFormat | null>();

/** A duration in seconds: "3.2", "12". */
export function secs(ms: unknown, locale: string): string {
  const duration = typeof ms === 'number' && Number.isFinite(ms) && ms > 0 ? ms : 0;
  const digits = duration < 10_000 ? 1 : 0;
  const format = kept(numbers, `${locale} ${digits}`, () => {
    const exactly = { minimumFractionDigits: digits, maximumFractionDigits: digits };
    return new Intl.NumberFormat(toBcp47(locale), exactly);
  });
  return format?.format(duration / 1000) ?? (duration / 1000).toFixed(digits);
}

const DATES = {
  date: { day: 'numeric', month: 'short', year: 'numeric' },
  time: { hour: 'numeric', minute: '2-digit' },
  day: { day: 'numeric', month: 'short' },
} as const satisfies Record<string, Intl.DateTimeFormatOptions>;

const dates = new Map<string, Intl.DateTimeFormat | null>();

/** Null for a language in which nothing can be written. */
export function df(locale: string, kind: keyof typeof DATES): Intl.DateTimeFormat | null {
  return kept(dates, `${locale} ${kind}`, () => new Intl.DateTimeFormat(toBcp47(locale), DATES[kind]));
}

/** "16:40" for today, "tomorrow, 9:05", "3 Jan, 9:05". */
export function whenLabel(at: number, locale: string, t: Translate, now = Date.now()): string {
  const date = new Date(at);
  const time = df(locale, 'time')?.format(date) ?? date.toISOString().slice(11, 16);
  const days = Math.round((midnight(at) - midnight(now)) / DAY_MS);
  if (days === 0) return time;
  const day =
    (days === 1 ? tomorrow(locale) : df(locale, 'day')?.format(date)) ?? date.toISOString().slice(0, 10);
  return t('teammate.w3.sources.dayTime', { day, time });
}

const DAY_MS = 24 * 3600_000;

function midnight(at: number): number {
  return new Date(at).setHours(0, 0, 0, 0);
}

function tomorrow(locale: string): string | null {
  try {
    const language = toBcp47(locale);
    return new Intl.RelativeTimeFormat(language, { numeric: 'auto' })
      .format(1, 'day')
      .toLocaleLowerCase(language);
  } catch {
    return null;
  }
}

/** A format takes longer to make than to use. Null for one that can't be made. */
function kept<Format>(formats: Map<string, Format | null>, name: string, make: () => Format): Format | null {
  let format = formats.get(name);
  if (format === undefined) {
    try {
      format = make();
    } catch {
      format = null;
    }
    formats.set(name, format);
  }
  return format;
}
