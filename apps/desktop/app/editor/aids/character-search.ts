// Finds special characters by what they are called, by themselves, or by their number in Unicode.

export type NamedCharacter = [character: string, words: string];

export interface CharacterCategory {
  chars: readonly NamedCharacter[];
}

const MOST_FOUND = 120;

/** In the order of the categories, each character once. */
export function searchChars(categories: readonly CharacterCategory[], query: string): NamedCharacter[] {
  const typed = query.trim();
  const wanted = typed.toLowerCase().replace(/^u\+/, '');
  if (!wanted) return [];
  const isNumber = /^[\da-f]{4,6}$/.test(wanted);
  const found = new Map<string, NamedCharacter>();
  for (const pair of categories.flatMap(({ chars }) => chars)) {
    const [character, words] = pair;
    const fits =
      words.toLowerCase().includes(wanted) ||
      character === typed ||
      (isNumber && codePointsOf(character).includes(wanted));
    if (fits && !found.has(character)) found.set(character, pair);
    if (found.size === MOST_FOUND) break;
  }
  return [...found.values()];
}

function codePointsOf(character: string): string[] {
  return Array.from(character, (point) => point.codePointAt(0)!.toString(16).padStart(4, '0'));
}
