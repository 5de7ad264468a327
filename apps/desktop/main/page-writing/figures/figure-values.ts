// Reads the numbers and texts of a figure's answer.

export function isNum(value: unknown): value is number {
  return typeof value === 'number' && Number.isFinite(value);
}

/** The first characters of a text or number; anything else reads as empty. */
export function textOf(value: unknown, length: number): string {
  if (typeof value !== 'string' && typeof value !== 'number') return '';
  const text = String(value).replace(/[\u0000-\u001f\u007f\u2028\u2029]+/g, ' ');
  return text.slice(0, length).replace(/[\ud800-\udbff]$/, '');
}

export function trimmed(value: unknown, length: number): string {
  return textOf(typeof value === 'string' ? value.trim() : value, length).trim();
}

/** The first entries of a list that are objects. */
export function entriesOf(value: unknown, most: number): Record<string, unknown>[] {
  if (!Array.isArray(value)) return [];
  const isEntry = (entry: unknown) => entry !== null && typeof entry === 'object' && !Array.isArray(entry);
  return value.slice(0, most).filter(isEntry);
}

/** For comparing the names by which an answer speaks of its own things. */
export function nameKey(name: string): string {
  return name.trim().toLowerCase();
}
