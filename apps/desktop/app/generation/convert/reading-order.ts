// Scripts that are read from right to left lie in a printed file as they look: the last letter of a line first.

const RIGHT_TO_LEFT = /[\p{Script=Arabic}\p{Script=Hebrew}\p{Script=Syriac}\p{Script=Thaana}\p{Script=Nko}]/u;
const LEFT_TO_RIGHT = /[\p{L}\p{N}]/u;
/** Letters in the shape that they have within a word. */
const SHAPED = /[\ufb1d-\ufdff\ufe70-\ufefc]+/g;

export function isRightToLeft(text: string): boolean {
  const letters = text.match(/\p{L}/gu) ?? [];
  return letters.filter((letter) => RIGHT_TO_LEFT.test(letter)).length * 2 > letters.length;
}

/** Takes and gives the pieces of a line, in the order of the file and of the text. */
export function inReadingOrder(pieces: readonly string[]): readonly string[] {
  if (!RIGHT_TO_LEFT.test(pieces.join(''))) return pieces;
  const texts = pieces.map((text) => text.replace(SHAPED, (letters) => letters.normalize('NFKC')));
  if (!isRightToLeft(texts.join(''))) return texts;
  const ordered: string[] = [];
  let other: string[] = [];
  for (const text of texts.toReversed()) {
    const isOther = LEFT_TO_RIGHT.test(text) && !RIGHT_TO_LEFT.test(text);
    // Numbers and foreign words among them are read the other way.
    if (isOther) other.unshift(text);
    else {
      ordered.push(...other, text);
      other = [];
    }
  }
  return [...ordered, ...other];
}
