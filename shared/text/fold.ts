// Folds text for matching across languages: lower case, without diacritics. Every character becomes exactly one
// character, so a match found in the folded text covers the same span of the original.

const MOST_FOLDED = 8192;
const folded = new Map<string, string>();

const COMBINING = /[\u0300-\u036f]/g;
const ASCII_ONLY = /^[\0-\x7f]*$/;
const TO_FOLD = /[A-Z]+|[^\0-\x7f]+/g;

/** The folded text, as long as the text itself. */
export function fold(text: string | null | undefined): string {
  if (!text) return '';
  if (ASCII_ONLY.test(text)) return text.toLowerCase();
  // A book that is put together letter by letter takes a second.
  return text.replace(TO_FOLD, (piece) => (piece < '\x80' ? piece.toLowerCase() : foldedPiece(piece)));
}

/** Folds words of a lexicon the way the text is folded that they are matched against. */
export const foldText = fold;
export const foldDoc = fold;

function foldedPiece(piece: string): string {
  let out = '';
  for (const character of piece) out += character.length > 1 ? character : foldedCharacter(character);
  return out;
}

function foldedCharacter(character: string): string {
  const known = folded.get(character);
  if (known !== undefined) return known;
  if (folded.size >= MOST_FOLDED) folded.clear();
  const result = foldOnce(character);
  folded.set(character, result);
  return result;
}

function foldOnce(character: string): string {
  if (character === 'đ' || character === 'Đ') return 'd';
  const bare = character.normalize('NFD').replace(COMBINING, '');
  const lower = (bare.length === 1 ? bare : character).toLowerCase();
  return lower.length === 1 ? lower : character;
}
