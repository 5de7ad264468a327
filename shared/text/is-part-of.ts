/** The letters of the part stand in the whole in the same order, perhaps with others between them. */
export function isPartOf(part: string, whole: string): boolean {
  let at = 0;
  for (const letter of part) {
    at = whole.indexOf(letter, at) + 1;
    if (!at) return false;
  }
  return true;
}
