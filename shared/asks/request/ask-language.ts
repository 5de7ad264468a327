// A quick guess at an ask's language, for those who only tell English from Vietnamese.

import { foldText } from '#shared/text/fold.ts';
import type { RequestReading } from '../records/request-reading.ts';
import { EN, VI } from '../words/lexicons.ts';
import { englishWord, plainPhrase, rawVocab, wordsIn } from '../words/vocabulary.ts';
import { KIND_WORDS } from './kind-tables.ts';

/** Letters that only Vietnamese has. */
export const VI_CHAR_RE = /[ăđơưạảấầẩẫậắằẳẵặẹẻẽếềểễệỉịọỏốồổỗộớờởỡợụủũứừửữựỳỵỷỹ]/u;

/** Words that are file extensions: they are said in every language. */
export const EXT_WORDS: ReadonlySet<string> = new Set(Object.values(KIND_WORDS).flatMap(({ ext }) => ext));

const vietnamese = new Set(
  [...rawVocab(VI)].concat([...VI.value.number, ...VI.value.amount, ...VI.value.date].flatMap(folded)),
);
const english = new Set(
  [...EN.stop, ...EN.marks, ...EN.frame, 'file', 'files', 'folder', 'signed']
    .flatMap(folded)
    .concat(Object.values(EN.rel).flat().flatMap(folded)),
);

/** Common English words that Vietnamese without accents doesn't have. */
export const EN_WORDS: ReadonlySet<string> = new Set(
  [...english].filter((word) => !vietnamese.has(word) && !EXT_WORDS.has(word)),
);
/** Common Vietnamese words without their accents, where English has no such word. */
export const VI_ASCII_WORDS: ReadonlySet<string> = new Set(
  [...vietnamese].filter((word) => /^[a-z]+$/.test(word) && !englishWord(word) && !EXT_WORDS.has(word)),
);

export function detectLang(text: string): RequestReading['lang'] {
  const words = text.toLowerCase().match(/\p{L}+/gu) ?? [];
  let en = 0;
  let vi = 0;
  let foreign = 0;
  for (const word of words) {
    if (VI_CHAR_RE.test(word)) vi += 2;
    else if (!/^[a-z]+$/.test(word)) foreign += /^\p{Script=Latin}+$/u.test(word) ? 0 : 1;
    else if (EN_WORDS.has(word)) en += 1;
    else if (VI_ASCII_WORDS.has(word)) vi += 0.5;
  }
  if (words.length === 0 || foreign > words.length / 2) return 'und';
  if (vi > 0 && vi >= en) return 'vi';
  if (en > 0) return 'en';
  const isPlain = words.every((word) => /^[a-z]+$/.test(word));
  return isPlain && words.some((word) => word.length >= 3 && !EXT_WORDS.has(word)) ? 'en' : 'und';
}

function folded(phrase: string): string[] {
  return wordsIn(foldText(plainPhrase(phrase)));
}
