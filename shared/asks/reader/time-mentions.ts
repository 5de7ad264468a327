// What the words around a time say of it: whether it is when a file was made, or what a document speaks of.

import { foldText } from '#shared/text/fold.ts';
import type { AskToken } from '../records/ask-token.ts';
import type { TimeReading } from '../records/time-reading.ts';
import { EN_DAYS } from '../time/english-times.ts';
import { phraseAt } from '../time/phrase-at.ts';
import { dateOf, ymd } from '../time/windows.ts';
import { LEXICONS } from '../words/lexicons.ts';
import { ABOUT, FILLER, FRAMES, HEDGE, isYearWord, phraseSet, SELF, wordSet } from './ask-words.ts';
import { closed } from './attributes/closed.ts';

export const YEAR_SAID = phraseSet('last year|this year|next year|past year|nam ngoai|nam nay|nam truoc');
/** Files of a holiday: "the christmas photos". */
export const HOLIDAY_FILES = wordSet(
  'photo photos picture pictures pic pics image images video videos vid vids clip clips selfie selfies album albums footage files file stuff anh hinh',
);

/** The tokens that a time was said with. */
export function whenTokenIndexes({ span }: Pick<TimeReading, 'span'>): number[] {
  return Array.from({ length: span[1] - span[0] }, (_, step) => span[0] + step);
}

/** The words of a time as one would repeat them: "last March", not "around last March". */
export function saidOf(
  tokens: readonly AskToken[],
  reading: TimeReading,
  isStop: (word: string) => boolean = () => false,
): string | undefined {
  const words = whenTokenIndexes(reading)
    .map((at) => tokens[at])
    .filter((token) => token !== undefined && token.raw !== '') as AskToken[];
  const isLeading = ({ f, raw }: AskToken): boolean =>
    !KEPT.has(f) && (FRAMES.has(f) || HEDGE.has(f) || isStop(raw));
  while (words.length > 1 && isLeading(words[0]!)) words.shift();
  const [first] = words;
  if (!first) return undefined;
  if (words.length === 1 && reading.kind === 'month') return first.raw[0]!.toUpperCase() + first.raw.slice(1);
  return words.map(({ raw }) => raw).join(' ');
}

const KEPT = wordSet('last this past');

/** Whether a holiday or occasion at a token says when: "from christmas", "christmas 2023", "the christmas photos". */
export function framed(tokens: readonly AskToken[], at: number, end?: number): boolean {
  const word = (index: number): string => tokens[index]?.f ?? '';
  if (FRAMES.has(word(at - 1)) || FRAMES.has(word(at - 2))) return true;
  if (end !== undefined) {
    for (let index = at + 1; index < end - 1; index++) {
      if (YEAR_SAID.has(`${word(index)} ${word(index + 1)}`)) return true;
    }
    const before = word(at - 1);
    if (HOLIDAY_FILES.has(word(end)) && (at === 0 || FILLER.has(before) || closed().self.has(before)))
      return true;
  }
  return FRAMES.has(word(at)) || isYearWord(word(at + 1)) || isYearWord(word(at + 2));
}

export function framedHoliday(tokens: readonly AskToken[], { span }: TimeReading): boolean {
  return framed(tokens, ...span) || isOfPictures(tokens, ...span);
}

/** What stands between pictures and their day in languages that put it behind them: "Fotos von Weihnachten". */
const LINKS = wordSet(
  'von vom zu zum an am aus de du des da do di del della dal a en van met op z ze na od fran pa fra za s ot с со от на из',
);
let pictures: ReadonlySet<string> | undefined;

/** "Photos de Noël", "ảnh Tết", "春节的照片" */
function isOfPictures(tokens: readonly AskToken[], at: number, end: number): boolean {
  pictures ??= new Set(
    Object.values(LEXICONS).flatMap(({ kinds }) =>
      [...(kinds.photo ?? []), ...(kinds.video ?? [])].map(foldText),
    ),
  );
  const word = (index: number): string => foldText(tokens[index]?.raw ?? '');
  const behind = word(end).replace(/^[の的]/, '');
  if (/^[^\0-\x7f]/.test(behind) && pictures.has(behind)) return true;
  return pictures.has(word(at - 1)) || (LINKS.has(word(at - 1)) && pictures.has(word(at - 2)));
}

const BETWEEN = wordSet('the of end beginning start early late mid middle a');

/** Whether a time at a token is what a document talks about: "the report about March". */
export function talksAbout(tokens: readonly AskToken[], at: number): boolean {
  const word = (index: number): string => tokens[index]?.f ?? '';
  if (FRAMES.has(word(at))) return false;
  if (word(at - 1) === 'moved' && SELF.has(word(at - 2))) return false;
  // "From about 3 years ago"
  if (HEDGE.has(word(at)) && ABOUT.has(word(at))) return !FRAMES.has(word(at - 1));
  for (let back = 1; back <= 3; back++) {
    if (ABOUT.has(word(at - back))) return true;
    if (!BETWEEN.has(word(at - back))) return false;
  }
  return false;
}

const NEAR_DAYS = wordSet('today yesterday tomorrow dayBeforeYesterday');

/** Whether a day is told by today, or by its name: "yesterday", "on Tuesday", "hôm qua". */
export function isRelativeDay(tokens: readonly AskToken[], reading: TimeReading): boolean {
  return whenTokenIndexes(reading).some((at) => {
    const word = tokens[at]?.f ?? '';
    return EN_DAYS.has(word) || word === 'tonight' || NEAR_DAYS.has(phraseAt(tokens, at, () => [])?.tag ?? '');
  });
}

/** The last time that the months of a reading went by or began, or `back` years before. */
export function lastOccurrence(reading: TimeReading, now: number, back = 0): { primary: TimeReading } | null {
  const [first] = reading.months ?? [];
  if (first === undefined) return null;
  const { y, m } = dateOf(now);
  const year = (first <= m ? y : y - 1) - back;
  return {
    primary: {
      ...reading,
      from: ymd(year, first, 1),
      to: ymd(year, first + reading.months!.length, 1),
      margin: reading.approx ? reading.margin : Math.min(3, reading.margin),
    },
  };
}
