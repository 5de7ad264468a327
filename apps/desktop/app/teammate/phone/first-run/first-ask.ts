// A first thing to ask for that is surely found: something that is seen on the phone's photos, or else a month of them.
import type { PhoneHit } from '../native/photo-records.ts';

type Hit = Pick<PhoneHit, 'id' | 'takenAt' | 'score'> & Partial<Pick<PhoneHit, 'why'>>;

export interface FirstAsk {
  text: string;
  kind: 'seen' | 'month';
  found: number;
  /** There may be others. */
  more: boolean;
  /** Three of them. */
  ids: string[];
}

export interface WordTry {
  word: string;
  hits: readonly Hit[];
}

const WORDS = {
  en: ['beach', 'dog', 'cat', 'mountains', 'birthday cake', 'flowers', 'snow', 'dinner'],
  vi: ['bãi biển', 'chó', 'mèo', 'núi', 'bánh sinh nhật', 'hoa', 'tuyết', 'bữa tối'],
};
export const TRY_WORDS: readonly string[] = WORDS.en;
const MAX_TRIES = 6;
/** So many are enough to be pleased with. */
const ENOUGH = 4;
const SHOWN = 3;
/** This month and the two before. */
const MONTHS_TRIED = 3;

export function tryWords(locale: string): readonly string[] {
  return isVietnamese(locale) ? WORDS.vi : TRY_WORDS;
}

export async function findFirstAsk(
  search: (text: string) => Promise<readonly Hit[]>,
  now: number,
  words: readonly string[] = TRY_WORDS,
  most = Number.POSITIVE_INFINITY,
  locale = 'en',
): Promise<FirstAsk | null> {
  const find = (text: string): Promise<readonly Hit[]> => search(text).catch(() => []);
  const tries: WordTry[] = [];
  for (const word of words.slice(0, MAX_TRIES)) {
    const hits = await find(word);
    tries.push({ word, hits });
    if (hits.filter(seenMatch).length >= ENOUGH) break;
  }
  const seen = pickSeen(tries, most);
  if (seen) return seen;

  const times = tries.flatMap(({ hits }) => hits.flatMap(({ takenAt }) => takenAt ?? []));
  const newest = times.length > 0 ? [monthAsk(Math.max(...times), locale)] : [];
  for (const text of new Set([...newest, ...monthTries(now, locale)])) {
    const hits = await find(text);
    const fitting = hits.filter(({ score }) => (score ?? 0) > 0);
    if (fitting.length > 0) return firstAsk('month', text, fitting, hits.length >= most);
  }
  return null;
}

/** The word of which most is seen. */
export function pickSeen(tries: readonly WordTry[], most = Number.POSITIVE_INFINITY): FirstAsk | null {
  let best: FirstAsk | null = null;
  for (const { word, hits } of tries) {
    const seen = hits.filter(seenMatch);
    if (seen.length > (best?.found ?? 0)) best = firstAsk('seen', word, seen, hits.length >= most);
  }
  return best;
}

function firstAsk(kind: FirstAsk['kind'], text: string, hits: readonly Hit[], more: boolean): FirstAsk {
  return { text, kind, found: hits.length, more, ids: hits.slice(0, SHOWN).map(({ id }) => id) };
}

/** It is on the picture, not merely written somewhere. */
function seenMatch({ why = [] }: Hit): boolean {
  return why.includes('seen');
}

/** "photos from May 2026" */
export function monthAsk(time: number, locale: string): string {
  const date = new Date(time);
  if (isVietnamese(locale)) return `ảnh tháng ${date.getMonth() + 1} năm ${date.getFullYear()}`;
  return `photos from ${date.toLocaleDateString('en', { month: 'long', year: 'numeric' })}`;
}

export function monthTries(now: number, locale: string): string[] {
  const today = new Date(now);
  return Array.from({ length: MONTHS_TRIED }, (_, back) =>
    monthAsk(new Date(today.getFullYear(), today.getMonth() - back, 1).getTime(), locale),
  );
}

function isVietnamese(locale: string): boolean {
  return /^vi\b/i.test(locale);
}
