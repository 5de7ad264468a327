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

/** Also where a language writes without spaces. Such a text isn't folded yet: its words would be cut elsewhere. */
export function wordsOf(text: string): string[] {
  const runs = text.toLocaleLowerCase().match(/[\p{L}\p{N}][\p{L}\p{N}\p{M}]*/gu) ?? [];
  return runs.flatMap((run) => {
    if (!UNSPACED.test(run)) return run;
    segmenter ??= new Intl.Segmenter('und', { granularity: 'word' });
    return Array.from(segmenter.segment(run), ({ segment }) => segment);
  });
}

/** Two letters are a whole word in some scripts, and hardly ever one worth looking for in others. */
export function tellsMuch(word: string): boolean {
  return word.length > 2 || (word.length === 2 && UNSPACED.test(word));
}

const UNSPACED =
  /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Thai}\p{Script=Lao}\p{Script=Khmer}\p{Script=Myanmar}]/u;
let segmenter: Intl.Segmenter | undefined;

/** How much a word says that so many of the texts hold. */
export function worthOfWord(texts: number, holders: number): number {
  return Math.log(1 + texts / Math.max(1, holders));
}
