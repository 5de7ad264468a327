/**
 * What a player, a drawn block or a lone page says to its reader: in the language that the page is written in, and where it names none,
 * in that of the reader's browser. A language that lacks one of the words isn't mixed with English: then all of them are English.
 */

import { appLocaleFromTag } from '../../text/app-locale.ts';
import { READER_LOCALES, readerWordsAddress } from '../reader-words.ts';

export interface ReaderWords<Words> {
  words: Words;
  /** For dates and numbers beside them. */
  language: string;
}

type Texts = Record<string, string>;

/** Never rejects. English ones are there at once: nothing is loaded for them. */
export async function readerWords<Words extends Texts>(
  el: Element,
  english: Words,
): Promise<ReaderWords<Words>> {
  const locale = appLocaleFromTag(el.closest<HTMLElement>('[lang]:not([lang=""])')?.lang || navigator.language);
  if (!READER_LOCALES.includes(locale)) return { words: english, language: 'en' };
  let texts = loaded.get(locale);
  if (!texts) {
    texts = load(locale);
    loaded.set(locale, texts);
  }
  const theirs = await texts;
  const isWhole = Object.keys(english).every((word) => theirs[word]);
  return isWhole
    ? { words: theirs as Words, language: TAGS[locale] ?? locale }
    : { words: english, language: 'en' };
}

const loaded = new Map<string, Promise<Texts>>();
/** Some blocks are drawn only once they have their words. */
const PATIENCE_MS = 4000;

async function load(locale: string): Promise<Texts> {
  try {
    const answer = await fetch(readerWordsAddress(locale), { signal: AbortSignal.timeout(PATIENCE_MS) });
    return answer.ok ? await answer.json() : {};
  } catch {
    return {};
  }
}

/** Where browsers know a language by another tag. */
const TAGS: Texts = { yue: 'zh-HK' };

/** Puts names, dates and numbers into the gaps of a text. What they hold is no gap itself. */
export function filled(text: string, gaps: Readonly<Record<string, string | number>>): string {
  return text.replace(/\{(\w+)\}/g, (gap, name) => String(gaps[name] ?? gap));
}
