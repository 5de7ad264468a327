// Where a text stands alone inside a longer one: "120" in "120 USD", but not in "1,200" or "x120". What glues a word to
// its neighbour differs by script.

import { DIGIT_ZEROS } from '../../text/character-map.ts';

export interface Place {
  at: number;
  len: number;
}

/** The digits of every numeral system that we read, for a class of characters. */
export const DIGITS = ['0-9', ...DIGIT_ZEROS.map((zero) => `${character(zero)}-${character(zero + 9)}`)].join(
  '',
);
const DIGIT = new RegExp(`[${DIGITS}]`, 'u');
const WORD = /[\p{L}\p{M}\p{N}_]/u;
const NUM_JOIN = /[.,'’٫٬]/;
const UNSPACED =
  /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Thai}\p{Script=Lao}\p{Script=Khmer}\p{Script=Myanmar}\p{Script=Tibetan}]/u;
const HANGUL = /\p{Script=Hangul}/u;
const INDIC =
  /[\p{Script=Devanagari}\p{Script=Bengali}\p{Script=Gurmukhi}\p{Script=Gujarati}\p{Script=Oriya}\p{Script=Tamil}\p{Script=Telugu}\p{Script=Kannada}\p{Script=Malayalam}\p{Script=Sinhala}]/u;
const ARABIC = /\p{Script=Arabic}/u;

/** And, so, with, to, like, from the and their like, which Arabic writes together with the next word. */
const PROCLITICS = new Set('و ف ب ل ك س ال وال فال بال كال لل ولل فلل وب ول وك فب فل'.split(' '));

const SPACES = /[ \u00a0\u202f\u2009]+/;
const SPACE_RUN = '[ \\u00a0\\u202f\\u2009]+';

/** The places of a text in another where it stands alone. Its words may stand apart by any run of spaces. */
export function findPlaces(text: string, wanted: string): Place[] {
  const words = wanted.split(SPACES).filter(Boolean);
  if (!words.length) return [];
  if (words.length > 1) {
    const pattern = new RegExp(
      words.map((word) => word.replace(/[\\^$.*+?()[\]{}|/]/g, '\\$&')).join(SPACE_RUN),
      'gu',
    );
    return [...text.matchAll(pattern)]
      .map(({ index, 0: found }) => ({ at: index, len: found.length }))
      .filter(({ at, len }) => standsAlone(text, at, len));
  }
  const places: Place[] = [];
  for (let at = text.indexOf(wanted); at >= 0; ) {
    const isAlone = standsAlone(text, at, wanted.length);
    if (isAlone) places.push({ at, len: wanted.length });
    at = text.indexOf(wanted, at + (isAlone ? wanted.length : 1));
  }
  return places;
}

export function standsAlone(text: string, at: number, len: number): boolean {
  if (len <= 0) return false;
  const end = at + len;
  const [first, last] = [characterAt(text, at), characterBefore(text, end)];
  const [before, after] = [characterBefore(text, at), characterAt(text, end)];
  if (DIGIT.test(first) && NUM_JOIN.test(before) && DIGIT.test(characterBefore(text, at - before.length)))
    return false;
  if (DIGIT.test(last) && NUM_JOIN.test(after) && DIGIT.test(characterAt(text, end + after.length)))
    return false;
  return !joins(before, first, 'before', text, at) && !joins(after, last, 'after', text, end);
}

/** Whether the character outside a stretch glues to the one at its end; `edge` is that end. */
export function joins(
  outer: string,
  inner: string,
  side: 'before' | 'after',
  text: string,
  edge: number,
): boolean {
  if (!WORD.test(outer) || !WORD.test(inner)) return false;
  if (DIGIT.test(outer) && DIGIT.test(inner)) return true;
  if (UNSPACED.test(outer) || UNSPACED.test(inner)) return false;
  if (side === 'after') {
    if (HANGUL.test(outer) && HANGUL.test(inner)) return false;
    return !(INDIC.test(outer) && INDIC.test(inner) && !DIGIT.test(inner));
  }
  if (!ARABIC.test(outer) || !ARABIC.test(inner)) return true;
  let start = edge;
  for (
    let one = characterBefore(text, start);
    ARABIC.test(one) && WORD.test(one);
    one = characterBefore(text, start)
  ) {
    start -= one.length;
  }
  return !PROCLITICS.has(text.slice(start, edge));
}

/** The places of a value's texts inside a phrase that says where it is meant, the longest texts first. */
export function anchoredPlaces(text: string, anchor: string, spots: readonly string[]): Place[] {
  const found: Place[] = [];
  const byLength = [...spots].sort((a, b) => b.length - a.length);
  const forms =
    anchor.normalize('NFC') === anchor.normalize('NFD') ? (['NFC'] as const) : (['NFC', 'NFD'] as const);
  for (const form of forms) {
    const phrase = anchor.normalize(form);
    if (!phrase.trim()) continue;
    for (const { at, len } of findPlaces(text, phrase)) {
      const stretch = text.slice(at, at + len);
      for (const spot of byLength) {
        for (const place of findPlaces(stretch, spot.normalize(form))) {
          const moved = { at: at + place.at, len: place.len };
          if (!found.some((kept) => moved.at < kept.at + kept.len && kept.at < moved.at + moved.len))
            found.push(moved);
        }
      }
    }
  }
  return found;
}

/** Written without spaces between its words, as Chinese, Japanese and Thai are. */
export function isDenseScript(text: string): boolean {
  return UNSPACED.test(text);
}

function characterAt(text: string, at: number): string {
  const code = at < 0 ? undefined : text.codePointAt(at);
  return code === undefined ? '' : String.fromCodePoint(code);
}

function characterBefore(text: string, end: number): string {
  if (end <= 0) return '';
  const isPair = end > 1 && (text.codePointAt(end - 2) ?? 0) > 0xffff;
  return text.slice(end - (isPair ? 2 : 1), end);
}

function character(code: number): string {
  return String.fromCodePoint(code);
}
