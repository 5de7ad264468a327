/** Whether a line is read from the right: its first letter decides. */
export function beginsRtl(words: string): boolean {
  const [letter = ''] = /\p{L}/u.exec(words) ?? [];
  return /[\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufeff]/.test(letter);
}
