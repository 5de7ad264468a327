// People who are named in small letters: "find anna's passport", "hộ chiếu của linh".

import { foldText } from '#shared/text/fold.ts';
import { englishWord } from '../../words/vocabulary.ts';
import { MAX_ASK } from '../ask-words.ts';
import { askStops } from '../attributes/ask-stops.ts';
import { EN_GIVEN, EN_NAME_NO_CUE_OK, EN_WORD_NAMES, VN_GIVEN } from './given-names.ts';
import { looksVietnamese } from './looks-vietnamese.ts';
import { NOT_PERSON, notNames } from './not-names.ts';

export interface AskedPerson {
  /** Folded. */
  name: string;
  /** What told that it is a name: the words around it, or only itself. */
  via: 'cue' | 'bare';
  vnGiven?: true;
}

const START = '(?<![\\p{L}\\p{N}])';
const END = '(?![\\p{L}\\p{N}])';
const NAME = '([\\p{L}\\p{M}]{2,40})';

export const POSSESSIVE_RE = new RegExp(`${START}${NAME}['’]s?${END}`, 'gu');
/** After these, a word can be a name. */
export const CUE_EN_RE = new RegExp(
  `${START}(?:of|for|from|by|with|about|named|called|my (?:friend|cousin|uncle|aunt|brother|sister|son|daughter|wife|husband|boss|landlord)) ${NAME}${END}`,
  'gu',
);
export const CUE_VI_RE = new RegExp(
  `${START}(?:của|cua|cho|với|voi|tên|ten|bạn|anh|chị|chi|em|cô|chú|bác|bé|thầy|ông) ${NAME}${END}(?![-_.][\\p{L}\\p{N}])`,
  'gu',
);

/** "Mình" (me) and "Minh" differ by an accent; where none is typed, the everyday word is meant, as in "man hinh" (screen). */
const VN_EVERYDAY: ReadonlySet<string> = new Set('mình anh chị em bên phí trường bảo báo'.split(' '));
const VN_EVERYDAY_PLAIN: ReadonlySet<string> = new Set('minh anh chi em ben phi truong man'.split(' '));

const BARE = /(?<![\p{L}\p{N}])\p{Ll}[\p{Ll}\p{M}]+(?![\p{L}\p{N}])/gu;
const PLACE_BEFORE = /(?<![\p{L}\p{N}])(?:in|at|near|to|into|around|outside|across)\s+$/iu;
const CAPITAL = /^\p{Lu}/u;

/** "Março" is a month, and "Marco" somebody. */
export function withoutMarch(text: string): string {
  return text.replace(/(?<!\p{L})março(?!\p{L})/giu, ' ');
}

/** The people of an ask whose names are typed in small letters. `addressed`: folded names of those it is written to. */
export function askedPeople(typed: string, addressed: ReadonlySet<string> = new Set()): AskedPerson[] {
  const ask = withoutMarch(typed.slice(0, MAX_ASK).normalize('NFC'));
  const isVietnamese = looksVietnamese(ask);
  const isPlain = ask === foldText(ask);
  const isStop = askStops(ask);
  const found = new Map<string, AskedPerson>();
  const isFree = (name: string): boolean => !notNames().has(name) && !addressed.has(name) && !found.has(name);
  const add = (word: string, isVietnameseCue: boolean, isOwner = false): void => {
    const name = foldText(word);
    const isEnglish = EN_GIVEN.has(name) || EN_WORD_NAMES.has(name);
    if (CAPITAL.test(word) || name.length < 2 || NOT_PERSON.has(name) || !isFree(name)) return;
    if (!isEnglish && !VN_GIVEN.has(name)) return;
    // "For the kitchen" names no Thế.
    if (!isEnglish && !isVietnameseCue && englishWord(name)) return;
    if (
      (isStop(word) && !isOwner) ||
      VN_EVERYDAY.has(word) ||
      (isPlain && isVietnamese && VN_EVERYDAY_PLAIN.has(name))
    )
      return;
    const isVnGiven = isVietnameseCue || !isEnglish;
    found.set(name, { name, via: 'cue', ...(isVnGiven && { vnGiven: true }) });
  };

  for (const [, word] of ask.matchAll(POSSESSIVE_RE)) {
    const name = foldText(word!);
    if (EN_GIVEN.has(name) || EN_WORD_NAMES.has(name)) add(word!, false, true);
  }
  for (const [, word] of ask.matchAll(CUE_EN_RE)) add(word!, false);
  for (const [, word] of ask.matchAll(CUE_VI_RE)) add(word!, true);
  if (isVietnamese) return [...found.values()];
  for (const { 0: word, index } of ask.matchAll(BARE)) {
    if (PLACE_BEFORE.test(ask.slice(Math.max(0, index - 12), index))) continue;
    if (isStop(word)) continue;
    const name = foldText(word);
    const isName = EN_GIVEN.has(name) ? !EN_WORD_NAMES.has(name) : EN_NAME_NO_CUE_OK.has(name);
    if (isName && isFree(name)) found.set(name, { name, via: 'bare' });
  }
  return [...found.values()];
}
