// Long names and paths lose their middle: how they begin and end tells them apart.

export const CHIP_MAX = 32;
export const ELL = '…';

const SHORTEST = 5;
const HEAD_SHARE = 0.55;
const letters = new Intl.Segmenter();

export function middleTrim(given: string, max = CHIP_MAX): string {
  const text = given.trim();
  const characters = chars(text);
  if (characters.length <= max || max < SHORTEST) return text;
  const pieces = text.split(/[\\/]/).filter(Boolean);
  if (pieces.length > 2) return pathTrim(pieces, text.includes('/') ? '/' : '\\', max);
  const keep = max - 1;
  const head = Math.ceil(keep * HEAD_SHARE);
  const [start, end] = [characters.slice(0, head), characters.slice(head - keep)];
  return start.join('').trimEnd() + ELL + end.join('').trimStart();
}

/** What a person takes for one character, with its accents. */
export function chars(text: string): string[] {
  return Array.from(letters.segment(text), ({ segment }) => segment);
}

/** The first folder, and as many of the last ones as there is room for. */
function pathTrim(pieces: readonly string[], separator: string, max: number): string {
  const [first, last] = [pieces[0]!, pieces.at(-1)!];
  const shown = (tail: string) => [first, ELL, tail].join(separator);
  const fits = (tail: string) => chars(shown(tail)).length <= max;
  let tail = last;
  for (const piece of pieces.slice(1, -1).reverse()) {
    const longer = piece + separator + tail;
    if (!fits(longer)) break;
    tail = longer;
  }
  if (fits(tail)) return shown(tail);
  return ELL + separator + middleTrim(last, Math.max(SHORTEST, max - 2));
}
