// Chinese, Japanese and Thai are written without spaces. Their time words are set apart before an ask is cut into words.

import { foldText } from '#shared/text/fold.ts';
import { NO_SPACE_CH } from '../words/compile.ts';
import { LEXICONS, TIME_WORDS } from '../words/lexicons.ts';
import { localeVocab } from './vocabulary.ts';

const HAS_NO_SPACES = new RegExp(NO_SPACE_CH, 'u');
const NUMERAL = '(?:(?<!\\d)\\d{1,3}(?!\\d)|[一二两兩三四五六七八九十]{1,3})';
/** Dates as Chinese, Japanese and Korean write them: 2024年, 3月, 五日. */
const DATE_PIECES = [
  `(?:(?:19|20)\\d|(?<!\\d)\\d)0(?:年代|년대)`,
  `(?:19|20)\\d\\d[年년]`,
  `${NUMERAL}[月월]`,
  `\\d{1,2}[日号號일]`,
  // One character alone is mostly a part of another word.
  '[春夏秋冬](?=の)',
];

/** Between a number and its unit: "3 天前". */
const SPACED_UNIT = /(?<=\d)\s(?=(?:日(?!本)|[天週周星個个月年季か]))/gu;

/** Last Friday, in one word with its week. */
const WEEKDAY = '[上这這本下][个個]?(?:周|週|星期|礼拜|禮拜)[一二三四五六日天]';

let timeWords: RegExp | undefined;

/** Puts spaces around the time words of a text that is written without them. */
export function splitTimeWords(typed: string): string {
  if (!HAS_NO_SPACES.test(typed) && !/\d[년월]/.test(typed)) return typed;
  const text = typed.replace(SPACED_UNIT, '');
  timeWords ??= timeWordsRe();
  // Folding keeps the places of a composed text, so what is found there is cut here.
  let out = '';
  let from = 0;
  for (const match of foldText(text).matchAll(timeWords)) {
    out += `${text.slice(from, match.index)} ${text.slice(match.index, match.index + match[0].length)} `;
    from = match.index + match[0].length;
  }
  return out + text.slice(from);
}

function timeWordsRe(): RegExp {
  const plain: string[] = [];
  // What may follow a number, by what stands before it: "最近{n}个月".
  const counted = new Map<string, string[]>();
  for (const phrase of new Set(localeVocab().split)) {
    if (phrase.length < 2 || phrase.includes('{u}')) continue;
    const [before, after] = phrase.split('{n}') as [string, string?];
    if (after === undefined) plain.push(phrase);
    else counted.set(before, [...(counted.get(before) ?? []), after]);
  }
  const sources = [...counted]
    .toSorted(([a], [b]) => b.length - a.length)
    .map(([before, after]) => escaped(before) + NUMERAL + oneOf(after));
  return new RegExp([WEEKDAY, ...sources, oneOf(plain), ...DATE_PIECES, ...boundPieces()].join('|'), 'gu');
}

/** "Before", "the end of" and the like, where they follow a date. */
function boundPieces(): string[] {
  const words = Object.values(LEXICONS)
    .filter(({ boundary }) => boundary === 'none')
    .flatMap(({ id }) => {
      const { before, after, early, mid, late } = TIME_WORDS[id]!;
      return [before, after, early, mid, late].flat();
    })
    .filter((word) => /^\p{L}+$/u.test(word));
  return words.length > 0 ? [`(?<=[年月日号號週周])${oneOf(words.map(foldText))}`] : [];
}

/** The longest first, for the first that matches is taken. */
function oneOf(texts: readonly string[]): string {
  const sources = [...new Set(texts)].toSorted((a, b) => b.length - a.length).map(escaped);
  return `(?:${sources.join('|')})`;
}

function escaped(text: string): string {
  return text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&');
}
