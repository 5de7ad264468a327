// Which characters each typeface of a document must be able to draw.

/** The code points by family key, families in the order of their first use. */
export type FontDemand = Map<string, Set<number>>;
/** How each family was first written, by its key. */
export type FamilyNames = Map<string, string>;

/** "Open Sans" and "opensans" are one family. Families are compared by this key only. */
export function normalizeFamily(family: string): string {
  return family.toLowerCase().replace(/\s+/g, '');
}

/** Notes a text under the first family of its CSS font stack. */
export function addFontDemand(demand: FontDemand, stack: string, text: string, names: FamilyNames): void {
  const [family = ''] = familiesOf(stack);
  if (!family || !text) return;
  const key = normalizeFamily(family);
  if (!names.has(key)) names.set(key, family);
  let needed = demand.get(key);
  if (!needed) demand.set(key, (needed = new Set()));
  for (const character of text) needed.add(character.codePointAt(0)!);
}

/** The names of a CSS font stack, without their quotes. */
export function familiesOf(stack: string): string[] {
  return stack.split(',').map((name) => name.trim().replace(/^["']|["']$/g, ''));
}
