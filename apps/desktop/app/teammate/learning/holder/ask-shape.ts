// What an ask is about, and how much another one is about the same.
import { parseRequest } from '#shared/asks/request/parse-request.ts';
import { stem } from '../../thread/view-model/ask-words.ts';

export interface AskShape {
  /** What names the wanted file. */
  words: ReadonlySet<string>;
  /** Those of them that hardly any other file has: a number, a code. */
  strong: ReadonlySet<string>;
  kinds: readonly string[];
  years: readonly number[];
}

const TOKEN = /[\p{L}\p{M}\p{N}][\p{L}\p{M}\p{N}.-]*/gu;
const STRONG = /^(?=.*\p{N})(?=.*\p{L})|\d{3}/u;
/** Of one single word, fewer letters say too little. */
const WORD_MIN = 4;

export function shapeOf(text: string, now: Date): AskShape {
  const { query, kinds, years } = parseRequest(text, now);
  const tokens = (query.match(TOKEN) ?? []).map((token) => stem(token.replace(/[.-]+$/, '')));
  const words = tokens.filter((word) => word && !isSeriesToken(word) && !/^\d{1,2}$/.test(word));
  return { words: new Set(words), strong: new Set(words.filter((word) => STRONG.test(word))), kinds, years };
}

/** It says which one of many alike is meant, and whoever has one has the others: "2024", "Q2", "v3". */
export function isSeriesToken(word: string): boolean {
  return /^(?:(?:19|20)\d\d|q[1-4]|h[12]|v\d+)$/.test(word);
}

/** Above 0 when both ask for the same sort of thing; more than 1 when they name the very same one. */
export function askSimilarity(a: AskShape, b: AskShape): number {
  const shared = [...a.words].filter((word) => b.words.has(word));
  const isStrong = shared.some((word) => a.strong.has(word));
  const isOnlyWord = a.words.size === 1 && b.words.size === 1 && (shared[0]?.length ?? 0) >= WORD_MIN;
  if (shared.length < 2 && !isStrong && !isOnlyWord) return 0;
  const alike = shared.length / (a.words.size + b.words.size - shared.length);
  return alike + (isStrong ? 0.2 : 0) + kindsSay(a, b) + yearsSay(a, b);
}

function kindsSay(a: AskShape, b: AskShape): number {
  if (!a.kinds.length || !b.kinds.length) return 0;
  return a.kinds.some((kind) => b.kinds.includes(kind)) ? 0.15 : -0.3;
}

function yearsSay(a: AskShape, b: AskShape): number {
  if (!a.years.length || !b.years.length) return 0;
  return a.years.some((year) => b.years.some((other) => Math.abs(year - other) <= 1)) ? 0.05 : -0.1;
}
