// The words of an ask that name the thing itself: without greetings, kinds of file and times. A kind of paper stays whole
// ("letter of intent"), and so does what stands in quotation marks or looks like a file's name.

import { foldText } from '#shared/text/fold.ts';
import { wordsRe } from '#shared/text/phrase-patterns.ts';
import { matchFamilies } from '../families/match-families.ts';
import type { AskToken } from '../records/ask-token.ts';
import type { TimeReading } from '../records/time-reading.ts';
import { allMatches } from '../text/all-matches.ts';
import { lexFind } from '../words/lex-readers.ts';
import { EN, lexes, VI } from '../words/lexicons.ts';
import { stopFold, stopSet } from '../words/stop-words.ts';
import { BARE_DOC_RE } from './asked-kinds.ts';
import { genericKindHits, notKindSpans, type Span, strippedSpans } from './generic-words.ts';
import { CODE_LANG_RE, KIND_RES } from './kind-tables.ts';
import { isNameLike, QUOTE_RE, TOKEN_RE } from './name-like.ts';
import { LATEST_STRIP_RE } from './newest.ts';
import { periodMentions } from './periods.ts';
import { relativePhrases, relativeRe } from './relative-periods.ts';
import { tokenPlaces, withoutLeftOut } from './without-left-out.ts';
import { FY_RE, SHORT_YEAR_RE, YEAR_RE } from './years.ts';

/** Verbs of asking, with whom it is for. */
export const VERB_FILLER_RE =
  /(?<![\p{L}\p{N}])(?:send|find|show|give|get|forward|share|fetch|grab(?=\s{1,3}(?:me|us|the|my|our|a|an|that|this|all)(?!\p{L}))|search|look|looking|need|want|gửi|gởi|tìm|kiếm|cần|xin|gui|tim|kiem)(?:\s{1,3}(?:for|up|me|us|over|cho|giúp|giup)(?!\p{L})){0,3}(?![\p{L}\p{N}])/giu;
/** Single words of English and Vietnamese that are said around a thing. */
export const EN_FILLER_RE = new RegExp(
  `${wordsRe([...EN.stop, 'everything', 'anything', 'something', 'took', 'taken', 'much', 'many']).source}(?!['’]\\p{L})`,
  'giu',
);
export const VI_FILLER_RE = wordsRe(VI.stop);
/** "Năm" before a year, "ngày" before a date. */
export const NAM_BEFORE_YEAR_RE =
  /(?<!\p{L})(?:(?:năm|nam)(?=\s{1,3}(?:19|20)\d\d(?!\d))|(?:ngày|ngay|tháng|thang)(?=\s{1,3}\d))/giu;
/** Who is spoken to. */
export const FRIEND_RE =
  /(?<!\p{L})(?:(?:hey|hi|hello|dear|thanks|thank\s{1,3}you)\s{1,3}(?:mate|man|bro|dude|buddy|team|all|everyone|folks|guys)|(?:bạn|anh|chị|em|cậu|mọi\s{1,3}người|ban|chi|moi\s{1,3}nguoi)\s{1,3}(?:ơi|oi))(?!\p{L})/giu;
export const REL_YEAR_STRIP_RES: readonly RegExp[] = ['lastYear', 'thisYear', 'nextYear'].map((slot) =>
  relativeRe(relativePhrases(slot), 'giu'),
);

const LAST_RE = /(?<![\p{L}\p{N}])last(?!\p{L})/giu;
const WORD_RE = /[\p{L}\p{M}\p{N}]+/gu;

/** The times of an ask, with the tokens from which they were read. */
export interface AskTimes {
  tokens: readonly AskToken[];
  when: readonly TimeReading[];
}

export function namingWords(
  text: string,
  lang: 'en' | 'vi' | 'und',
  locales: readonly string[],
  times: AskTimes,
): string {
  const kept = keptSpans(text);
  const gone = new Uint8Array(text.length);
  const drop = ([start, end]: Span): void => {
    if (!kept.some(([from, to]) => start < to && from < end)) gone.fill(1, start, end);
  };
  const dropAll = (re: RegExp): void => matchSpans(text, re).forEach(drop);
  const own = [...new Set([...locales, ...(lang === 'und' ? [] : [lang])])];
  strippedSpans(text, own, ['filler', 'frame', 'latest', 'relYear']).forEach(drop);
  for (const { at, end } of genericKindHits(text, own)) drop([at, end]);
  for (const { re } of KIND_RES) dropAll(re);
  for (const re of [BARE_DOC_RE, CODE_LANG_RE, LATEST_STRIP_RE, FRIEND_RE, VERB_FILLER_RE]) dropAll(re);
  for (const re of [...REL_YEAR_STRIP_RES, NAM_BEFORE_YEAR_RE, YEAR_RE, FY_RE, SHORT_YEAR_RE]) dropAll(re);
  const others = own.filter((locale) => locale !== 'en' && locale !== 'vi');
  for (const { start, end } of periodMentions(text, others)) drop([start, end]);
  timeSpans(text, times).forEach(drop);
  questionSpans(text, own).forEach(drop);
  countSpans(text, own).forEach(drop);
  const fillers = { en: EN_FILLER_RE, vi: VI_FILLER_RE, und: undefined }[lang];
  const stops = [...(fillers ? matchSpans(text, fillers) : []), ...stopSpans(text, own)];
  for (const span of stops) if (!isFirstName(text, span)) drop(span);
  // What isn't wanted names nothing, be it a paper or a file.
  const wanted = withoutLeftOut(text);
  let rest = '';
  for (let at = 0; at < text.length; at++) rest += gone[at] ? ' ' : wanted[at];
  return (rest.match(TOKEN_RE) ?? [])
    .map((word) => word.replace(/^[^\p{L}\p{N}#&+]+|[^\p{L}\p{M}\p{N}+#]+$/gu, ''))
    .filter((word) => /[\p{L}\p{N}]/u.test(word))
    .join(' ');
}

function matchSpans(text: string, re: RegExp): Span[] {
  return allMatches(re, text).map((match) => [match.index, match.index + match[0].length]);
}

/** Stop words that are somebody's name where they have a capital inside an ask: "photos of May", "hợp đồng của Minh". */
const NAMES = new Set(['May', 'Will', 'Minh', 'Nam', 'Chung']);

function isFirstName(text: string, [start, end]: Span): boolean {
  return start > 0 && NAMES.has(text.slice(start, end));
}

/** How many of the newest are wanted: "the last 3", "las últimas tres", "les trois dernières". */
function countSpans(text: string, locales: readonly string[]): Span[] {
  const numerals = new Set(lexes(locales).flatMap((lexicon) => lexicon.numerals.slice(1).flat()));
  const counts = matchSpans(text, WORD_RE).filter(([start, end]) => {
    const word = text.slice(start, end).toLowerCase();
    return /^\d{1,2}$/.test(word) || numerals.has(word);
  });
  if (counts.length === 0) return [];
  const newest = [
    ...strippedSpans(text, locales, ['latest']),
    ...matchSpans(text, LATEST_STRIP_RE),
    ...matchSpans(text, LAST_RE),
  ];
  const isBeside = ([, end]: Span, [start]: Span): boolean =>
    end <= start && text.slice(end, start).trim() === '';
  return counts.filter((count) => newest.some((span) => isBeside(span, count) || isBeside(count, span)));
}

/** Where a value is asked for: "how much did we pay". */
function questionSpans(text: string, locales: readonly string[]): Span[] {
  const folded = foldText(text);
  return lexes(locales).flatMap((lexicon) =>
    (['ask', 'askAmount', 'askDate'] as const).flatMap((slot) =>
      lexFind(lexicon, `value.${slot}`, lexicon.value[slot], folded).map(
        ({ start, end }): Span => [start, end],
      ),
    ),
  );
}

/** Where the ask names a paper or a file, and the words that only sound like a kind. */
function keptSpans(text: string): Span[] {
  // "IT" and "US" are words of their own, unless everything is written so.
  const hasSmall = /\p{Ll}/u.test(text);
  const names = allMatches(TOKEN_RE, text).filter(
    ([token]) => isFileName(token) || (hasSmall && /^\p{Lu}{2,5}$/u.test(token)),
  );
  return [
    ...matchFamilies(text).map(({ start, end }): Span => [start, end]),
    ...notKindSpans(text),
    ...[...allMatches(QUOTE_RE, text), ...names].map(
      (match): Span => [match.index, match.index + match[0].length],
    ),
  ];
}

function isFileName(token: string): boolean {
  return /[._]/.test(token) && isNameLike(token.replace(/[.'’-]+$/, ''));
}

/** Where the words of times stand. Holidays and seasons name things, too: "Christmas cards". */
function timeSpans(text: string, { tokens, when }: AskTimes): Span[] {
  const spans: Span[] = [];
  const places = tokenPlaces(text, tokens);
  for (const { kind, span } of when) {
    if (kind === 'holiday' || kind === 'season') continue;
    for (const place of places.slice(...span)) if (place) spans.push(place);
  }
  return spans;
}

/** Vietnamese stop words that stay so without their accents: "da" may be "đã", or the city "Đà Nẵng". */
const VI_PLAIN_STOPS: ReadonlySet<string> = new Set(
  'cua nhung cac voi duoc trong khong nay toi minh nhe chung hoac roi cung neu nhu luon nua giup gium nao'.split(
    ' ',
  ),
);

/** Where stop words stand: by their accents where they were typed with any. */
function stopSpans(text: string, locales: readonly string[]): Span[] {
  const stops = lexes(locales).map((lexicon) => ({
    spelled: new Set(lexicon.stop),
    folded: lexicon === VI ? VI_PLAIN_STOPS : stopSet(lexicon),
  }));
  return allMatches(/[\p{L}\p{M}'’]+/gu, text)
    .filter(([word]) => {
      const lower = word.toLowerCase();
      const isPlain = lower === foldText(lower);
      return stops.some(
        ({ spelled, folded }) => spelled.has(lower) || (isPlain && folded.has(stopFold(lower))),
      );
    })
    .map((match) => [match.index, match.index + match[0].length]);
}
