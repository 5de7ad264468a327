/** Whether a line is read from the right: its first letter decides, and without any what is `around` it. */
export function beginsRtl(words: string, around = false): boolean {
  const [letter] = /\p{L}/u.exec(words) ?? [];
  return letter ? /[\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufeff]/.test(letter) : around;
}
