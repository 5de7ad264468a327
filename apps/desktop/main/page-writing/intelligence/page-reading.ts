// What a page says of itself when it asks for a name or for proposals, made sure of.
import { oneLine } from '#shared/text/one-line.ts';

export interface CleanReading {
  pagePath: string;
  kind: 'doc' | 'deck' | 'page';
  title: string;
  text: string;
  locale: string;
  /** Asks that the page has been offered. */
  fixed: string[];
  /** Of a deck. */
  slide?: number;
  slides?: number;
  sheet: boolean;
  changed: ReadingChange[];
}

export interface ReadingChange {
  label: string;
  was: string;
  now: string;
}

export const TEXT_MAX = 12_000;
export const ASK_MAX = 120;
const MOST_SLIDES = 999;

/**
 * Fields of the wrong type are replaced or left out, so a caller gets usable values even from an
 * empty body.
 */
export function cleanReading(body: unknown): CleanReading {
  const raw = (body && typeof body === 'object' ? body : {}) as Record<string, unknown>;
  const text = (value: unknown) => (typeof value === 'string' ? value : '');
  const kind = raw.kind === 'doc' || raw.kind === 'deck' ? raw.kind : 'page';
  const locale = text(raw.locale);
  // Slide numbers count for a deck alone; for the other kinds both stay undefined and are left out
  // of the result.
  const slides = kind === 'deck' ? slideNumber(raw.slides) : undefined;
  const slide = kind === 'deck' ? slideNumber(raw.slide) : undefined;
  // A slide beyond the deck's end is pulled back to the last one: slide 12 of 8 becomes 8. Without
  // a usable total it stays 12.
  return {
    kind,
    sheet: kind === 'doc' && raw.sheet === true,
    pagePath: text(raw.pagePath).replace(/^\/+/, '').slice(0, 1024),
    title: oneLine(text(raw.title)).slice(0, 200),
    text: text(raw.text)
      .replace(/[\u0000-\u0008\u000b\u000c\u000e-\u001f\u007f]/g, '')
      .slice(0, TEXT_MAX),
    locale: /^[a-z]{2,3}(?:-[A-Za-z\d]{2,8})*$/.test(locale) ? locale : 'en',
    fixed: (Array.isArray(raw.fixed) ? raw.fixed : [])
      .filter((ask) => typeof ask === 'string')
      .slice(0, 3)
      .map((ask) => oneLine(ask).slice(0, ASK_MAX))
      .filter(Boolean),
    ...(slides && { slides }),
    ...(slide && { slide: slides ? Math.min(slide, slides) : slide }),
    changed: cleanChanges(raw.changed),
  };
}

export function cleanChanges(raw: unknown): ReadingChange[] {
  // The cut to five comes before the check of the entries, so one that is dropped still uses up a
  // place.
  return (Array.isArray(raw) ? raw.slice(0, 5) : []).flatMap((entry) => {
    const { label, was, now } = (entry ?? {}) as Record<string, unknown>;
    const text = (value: unknown, most: number) =>
      typeof value === 'string' ? oneLine(value.replace(/\p{Cc}+/gu, ' ')).slice(0, most) : '';
    const change = { label: text(label, 60), was: text(was, 80), now: text(now, 80) };
    // The comparison uses the shortened texts: two values that differ only after their 80th
    // character count as unchanged, and the entry goes.
    return change.now && change.now !== change.was ? change : [];
  });
}

function slideNumber(value: unknown): number | undefined {
  // Number also takes numerals in text, so "7" gives 7. Null and an empty text give 0 and fall
  // below the range; 2.5 is no whole number.
  const number = Number(value);
  return Number.isInteger(number) && number >= 1 && number <= MOST_SLIDES ? number : undefined;
}
