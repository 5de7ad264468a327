// Plain forms of single characters: the digits of other scripts, and letters that no decomposition takes apart.

/** The digit zero of each script whose decimal digits we know; its nine others follow it. */
export const DIGIT_ZEROS = [
  0x0660, 0x06f0, 0x07c0, 0x0966, 0x09e6, 0x0a66, 0x0ae6, 0x0b66, 0x0be6, 0x0c66, 0x0ce6, 0x0d66, 0x0de6,
  0x0e50, 0x0ed0, 0x0f20, 0x1040, 0x1090, 0x17e0, 0x1810, 0xff10,
];

const VARIANTS: [from: number, to: string][] = [
  [0x066b, '.'],
  [0x066c, ','],
  [0x066a, '%'],
  [0x0111, 'd'],
  [0x0110, 'd'],
  [0x0131, 'i'],
  [0x00df, 'ss'],
  [0x1e9e, 'ss'],
  [0x0671, '\u0627'],
  [0x064a, '\u06cc'],
  [0x0649, '\u06cc'],
  [0x06d0, '\u06cc'],
  [0x0643, '\u06a9'],
  [0x0629, '\u0647'],
  [0x06c1, '\u0647'],
  [0x06d5, '\u0647'],
];

export const CHAR_MAP: ReadonlyMap<string, string> = new Map([
  ...DIGIT_ZEROS.flatMap((zero) =>
    Array.from({ length: 10 }, (_, digit): [string, string] => [
      String.fromCodePoint(zero + digit),
      String(digit),
    ]),
  ),
  ...VARIANTS.map(([from, to]): [string, string] => [String.fromCodePoint(from), to]),
]);

export const LATIN_SPECIAL_FOLD: Readonly<Record<string, string>> = {
  đ: 'd',
  Đ: 'd',
  ð: 'd',
  Ð: 'd',
  ø: 'o',
  Ø: 'o',
  ł: 'l',
  Ł: 'l',
  æ: 'ae',
  Æ: 'ae',
  œ: 'oe',
  Œ: 'oe',
  ß: 'ss',
  þ: 'th',
  Þ: 'th',
  ı: 'i',
};

const LATIN_SPECIALS = new RegExp(`[${Object.keys(LATIN_SPECIAL_FOLD).join('')}]`, 'g');

/** Runs before a fold that keeps only ASCII letters, which would drop these. */
export function foldLatinSpecials(text: string): string {
  return text.replace(LATIN_SPECIALS, (letter) => LATIN_SPECIAL_FOLD[letter]!);
}
