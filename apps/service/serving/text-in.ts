/** What somebody has written: trimmed, and no longer than that. Empty for everything that is no text. */
export function textIn(given: unknown, most: number): string {
  return typeof given === 'string' ? given.trim().slice(0, most) : '';
}
