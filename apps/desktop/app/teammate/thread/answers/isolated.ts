/** A name inside a sentence of the other writing direction moves none of its words. */
export function isolated(text: string): string {
  return `\u2068${text}\u2069`;
}
