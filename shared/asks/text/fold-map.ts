// Readers match folded text, and their callers cut, mark or strip the person's own. Folding therefore keeps the way
// back: for each unit of the folded text, where the character stood from which it came.

import { CHAR_MAP } from '#shared/text/character-map.ts';
import { foldText } from '#shared/text/fold.ts';

export interface FoldedText {
  folded: string;
  /** Offsets in the source, one for each unit of `folded`; they never decrease. */
  map: number[];
}

const CHAR_FOLD_MAX = 8192;
const CHAR_FOLD = new Map<string, string>();

/** Folds a text as the phrases of the lexicons are folded. The offsets are those of the text given, so compose it first. */
export function foldWithMap(text: string): FoldedText {
  let folded = '';
  const map: number[] = [];
  for (let at = 0; at < text.length; ) {
    const code = text.codePointAt(at)!;
    if (code < 128) {
      folded += code >= 65 && code <= 90 ? String.fromCharCode(code + 32) : text[at];
      map.push(at);
      at += 1;
      continue;
    }
    const character = String.fromCodePoint(code);
    const form = foldedCharacter(character);
    folded += form;
    for (let unit = 0; unit < form.length; unit++) map.push(at);
    at += character.length;
  }
  return { folded, map };
}

/** The stretch of the source that a stretch [start, end) of its folded text came from. */
export function sourceRange(
  map: readonly number[],
  sourceLength: number,
  start: number,
  end: number,
): [start: number, end: number] {
  return [map[start] ?? sourceLength, map[end] ?? sourceLength];
}

const FOREIGN_DIGITS =
  /[\u0660-\u066c\u06f0-\u06f9\u07c0-\u07c9\u0966-\u096f\u09e6-\u09ef\u0a66-\u0a6f\u0ae6-\u0aef\u0b66-\u0b6f\u0be6-\u0bef\u0c66-\u0c6f\u0ce6-\u0cef\u0d66-\u0d6f\u0de6-\u0def\u0e50-\u0e59\u0ed0-\u0ed9\u0f20-\u0f29\u1040-\u1049\u1090-\u1099\u17e0-\u17e9\u1810-\u1819\uff10-\uff19]/g;

/** The text with the digits of other scripts, and the Arabic separators of numbers, written in ASCII. */
export function asciiDigits(text: string): string {
  return text.replace(FOREIGN_DIGITS, (character) => {
    const plain = CHAR_MAP.get(character);
    return plain?.length === 1 && plain !== '%' ? plain : character;
  });
}

function foldedCharacter(character: string): string {
  const known = CHAR_FOLD.get(character);
  if (known !== undefined) return known;
  if (CHAR_FOLD.size >= CHAR_FOLD_MAX) CHAR_FOLD.clear();
  const form = foldText(character);
  CHAR_FOLD.set(character, form);
  return form;
}
