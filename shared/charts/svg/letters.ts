// How much room words take in a drawing, which nobody can measure: in letters as wide as a Latin one. A Chinese, Japanese or
// Korean one takes nearly two of them.

const WIDE =
  /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hangul}\u3000-\u303f\uff01-\uff60]/u;
const MAY_BE_WIDE = /[\u1100-\u{10ffff}]/u;
const WIDE_LETTER = 1.75;

export function lettersIn(text: string): number {
  if (!MAY_BE_WIDE.test(text)) return text.length;
  let letters = 0;
  for (const letter of text) letters += WIDE.test(letter) ? WIDE_LETTER : letter.length;
  return letters;
}

/** What is longer ends in "…". */
export function cutTo(text: string, letters: number): string {
  if (lettersIn(text) <= letters) return text;
  let cut = '';
  for (const letter of text) {
    if (lettersIn(cut + letter) > letters - 1) break;
    cut += letter;
  }
  return `${cut.trimEnd()}…`;
}
