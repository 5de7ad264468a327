/** Where the words stand in the text as whole words, in either case; sorted by their beginning. */
export function marks(text: string, words: readonly string[]): [start: number, end: number][] {
  return words
    .filter((word) => word !== '')
    .flatMap((word) => {
      const literal = RegExp.escape(word);
      const whole = new RegExp(`(?<![\\p{L}\\p{N}])${literal}(?![\\p{L}\\p{N}])`, 'giu');
      return [...text.matchAll(whole)].map(({ index, 0: { length } }): [number, number] => [
        index,
        index + length,
      ]);
    })
    .toSorted(([a], [b]) => a - b);
}
