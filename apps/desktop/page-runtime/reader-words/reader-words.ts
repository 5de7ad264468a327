/**
 * What a player or a drawn block says to its reader: in the language that the page is written in, and where it names none, in that
 * of the reader's browser. A language that lacks one of the words isn't mixed with English: then all of them are English.
 */
import { readerWordsAddress } from '#shared/page/reader-words.ts';
import { appLocaleFromTag } from '#shared/text/app-locale.ts';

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
  if (locale === 'en' || !/^[a-z-]{2,5}$/.test(locale)) return { words: english, language: 'en' };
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

async function load(locale: string): Promise<Texts> {
  try {
    const answer = await fetch(readerWordsAddress(locale));
    return answer.ok ? await answer.json() : {};
  } catch {
    return {};
  }
}

/** Where browsers know a language by another tag. */
const TAGS: Texts = { yue: 'zh-HK' };

/** Puts what is said into the gap of a text. A name can't hold another gap. */
export function filled(text: string, gap: string): string {
  return text.replace(/\{\w+\}/, () => gap);
}
