// The languages in which an ask for photos is read: its own, the app's, and every one that knows a word by which the ask
// was narrowed.
import { askLocales } from '#shared/asks/words/ask-locales.ts';
import { LEXICONS, LOCALES, TIME_WORDS } from '#shared/asks/words/lexicons.ts';
import { foldText } from '#shared/text/fold.ts';

/** `consumed`: the words that the reader took for its filters. */
export function askLanguages(q: string, consumed: readonly string[], appLang: string): string[] {
  const locales = new Set(askLocales(q));
  if (Object.hasOwn(LEXICONS, appLang)) locales.add(appLang);
  locales.add('en').add('vi');
  const words = consumed.map(foldText).filter(tells);
  if (words.length > 0) {
    for (const locale of LOCALES) {
      if (!locales.has(locale) && words.some((word) => wordsOf(locale).has(word))) locales.add(locale);
    }
  }
  return [...locales];
}

const KNOWN = new Map<string, ReadonlySet<string>>();

/** All that stands in a language's tables. */
export function wordsOf(locale: string): ReadonlySet<string> {
  let words = KNOWN.get(locale);
  if (!words) {
    const texts = [...textsIn(LEXICONS[locale]), ...textsIn(TIME_WORDS[locale])];
    words = new Set(texts.flatMap((text) => foldText(text).split(/\s+/)).filter(tells));
    KNOWN.set(locale, words);
  }
  return words;
}

function textsIn(table: unknown): string[] {
  if (typeof table === 'string') return [table];
  if (typeof table !== 'object' || table === null || table instanceof RegExp) return [];
  return Object.values(table).flatMap(textsIn);
}

const tells = (word: string): boolean => word.length >= 3 && !/^\d+$/.test(word);
