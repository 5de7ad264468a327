// The languages that the application speaks.

/** By their codes, the most spoken ones first. `language-names.ts` has what they are called. */
export const LOCALES: readonly string[] = (
  'en es fr de pt vi zh ja ko ar hi ru id tr bn mr ta te ur sw yue it nl pl ro cs el hu sv da fi sk ' +
  'bg hr lt sl lv et nb he is ca ms zh-tw'
).split(' ');

/** Where the platform and search engines know a language by another tag. */
const TAGS: Readonly<Record<string, string>> = { zh: 'zh-Hans', yue: 'zh-HK', 'zh-tw': 'zh-TW' };

const CODES = new Set(LOCALES);
const RIGHT_TO_LEFT = new Set(['ar', 'he', 'ur']);

export function isSupportedLocale(code: string | null | undefined): code is string {
  return typeof code === 'string' && CODES.has(code);
}

export function isRtlLocale(code: string): boolean {
  return RIGHT_TO_LEFT.has(code);
}

/** The tag that the platform's own formatters take for a locale code, or for what `englishIn` answers. */
export function toBcp47(code: string): string {
  if (code.startsWith(ENGLISH_IN)) return code;
  return CODES.has(code) ? (TAGS[code] ?? code) : 'en';
}

/**
 * For dates and ages within a sentence that a language lacks, and that reads English there: English words, in the order and by the
 * clock of the country in which the language is spoken. "28 Dec 2026, 14:05" in German, "Dec 28, 2026, 2:05 PM" in Korean.
 */
export function englishIn(code: string): string {
  if (code === 'en' || code.startsWith(ENGLISH_IN)) return code;
  let english = known.get(code);
  if (!english) {
    english = ENGLISH_IN + (new Intl.Locale(toBcp47(code)).maximize().region ?? 'US');
    known.set(code, english);
  }
  return english;
}

/** A list asks for each of its rows. */
const known = new Map<string, string>();

const ENGLISH_IN = 'en-';
