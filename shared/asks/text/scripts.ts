// Which script a letter belongs to. Only letters are asked about, so a range may run over the signs between them.
import { firstWhere } from '../../values/first-where.ts';

/**
 * Both ends of a row count as inside it. The rows must ascend and must not overlap, because
 * scriptOf takes the first row that ends at or after the letter and looks at no other. A script
 * may have several rows, as Arabic does.
 */
const SCRIPT_RANGES: readonly (readonly [first: number, last: number, script: string])[] = [
  [0x0080, 0x02af, 'Latin'],
  [0x0370, 0x03ff, 'Greek'],
  [0x0400, 0x052f, 'Cyrillic'],
  [0x0530, 0x058f, 'Armenian'],
  [0x0590, 0x05ff, 'Hebrew'],
  [0x0600, 0x06ff, 'Arabic'],
  [0x0750, 0x077f, 'Arabic'],
  [0x0870, 0x08ff, 'Arabic'],
  [0x0900, 0x097f, 'Devanagari'],
  [0x0980, 0x09ff, 'Bengali'],
  [0x0a00, 0x0a7f, 'Gurmukhi'],
  [0x0a80, 0x0aff, 'Gujarati'],
  [0x0b00, 0x0b7f, 'Oriya'],
  [0x0b80, 0x0bff, 'Tamil'],
  [0x0c00, 0x0c7f, 'Telugu'],
  [0x0c80, 0x0cff, 'Kannada'],
  [0x0d00, 0x0d7f, 'Malayalam'],
  [0x0d80, 0x0dff, 'Sinhala'],
  [0x0e00, 0x0e7f, 'Thai'],
  [0x0e80, 0x0eff, 'Lao'],
  [0x0f00, 0x0fff, 'Tibetan'],
  [0x1000, 0x109f, 'Myanmar'],
  [0x10a0, 0x10ff, 'Georgian'],
  [0x1100, 0x11ff, 'Hangul'],
  [0x1200, 0x139f, 'Ethiopic'],
  [0x1780, 0x17ff, 'Khmer'],
  [0x1800, 0x18af, 'Mongolian'],
  [0x1c80, 0x1c8f, 'Cyrillic'],
  [0x1d00, 0x1d25, 'Latin'],
  [0x1e00, 0x1eff, 'Latin'],
  [0x1f00, 0x1fff, 'Greek'],
  [0x2c60, 0x2c7f, 'Latin'],
  [0x2de0, 0x2dff, 'Cyrillic'],
  [0x3005, 0x3007, 'Han'],
  [0x3041, 0x309f, 'Hiragana'],
  [0x30a1, 0x30ff, 'Katakana'],
  [0x3131, 0x318e, 'Hangul'],
  [0x31f0, 0x31ff, 'Katakana'],
  [0x3400, 0x4dbf, 'Han'],
  [0x4e00, 0x9fff, 'Han'],
  [0xa640, 0xa69f, 'Cyrillic'],
  [0xa722, 0xa7ff, 'Latin'],
  [0xa960, 0xa97f, 'Hangul'],
  [0xac00, 0xd7ff, 'Hangul'],
  [0xf900, 0xfaff, 'Han'],
  [0xfb00, 0xfb06, 'Latin'],
  [0xfb1d, 0xfb4f, 'Hebrew'],
  [0xfb50, 0xfdff, 'Arabic'],
  [0xfe70, 0xfefe, 'Arabic'],
  [0xff21, 0xff5a, 'Latin'],
  [0xff66, 0xff9d, 'Katakana'],
  [0xffa0, 0xffdc, 'Hangul'],
  [0x20000, 0x323af, 'Han'],
];

const LETTER = /^\p{L}/u;

/** The script of a character by its Unicode name, such as "Latin"; nothing for what is no letter. */
export function scriptOf(character: string): string | undefined {
  // An empty string has no code point and becomes 0, which the next line turns into no script. A
  // surrogate pair is read whole, so '𠮷' reaches the rows above 0xffff.
  const code = character.codePointAt(0) ?? 0;
  if (code < 128) return /^[a-z]/i.test(character) ? 'Latin' : undefined;
  if (!LETTER.test(character)) return undefined;
  // Only the upper end is searched for, so the letter may still lie in a gap before the row.
  // U+02B0 finds the Greek row, whose start 0x0370 is above it, and the next line answers
  // undefined.
  const range = SCRIPT_RANGES[firstWhere(SCRIPT_RANGES, ([, last]) => last >= code)];
  return range && range[0] <= code ? range[2] : undefined;
}
