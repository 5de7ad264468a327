// Finds what says most of a few words: a word that few texts hold says more than one that stands everywhere.

/** Without case and accents. */
export function folded(text: string): string {
  // To part thousands of accents on one letter takes minutes.
  return text
    .replace(/\p{M}+/gu, '')
    .normalize('NFKD')
    .replace(/\p{M}/gu, '')
    .toLowerCase();
}

export function wordsOf(text: string): string[] {
  return text.toLocaleLowerCase().match(/[\p{L}\p{N}]+/gu) ?? [];
}

/** How much a word says that so many of the texts hold. */
export function worthOfWord(texts: number, holders: number): number {
  return Math.log(1 + texts / Math.max(1, holders));
}
