/** At most `max` code units of a text, and never half an emoji at its end. */
export function cutWhole(text: string, max: number): string {
  return text.slice(0, max).replace(/[\ud800-\udbff]$/, '');
}
