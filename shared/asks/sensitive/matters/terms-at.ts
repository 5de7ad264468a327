// Long lists of words in many languages, looked up word by word: a long text costs no more for a long list.
import { fold } from '#shared/text/fold.ts';

/**
 * `terms` are beginnings of words, and phrases, as they are written; "|" stands between them, and "$" behind a whole word. Answers whether one begins at
 * a place of a folded text.
 */
export function termFinder(terms: string): (folded: string, at: number) => boolean {
  const byStart = Map.groupBy(
    terms.split('|').map((written) => ({
      isWhole: written.endsWith('$'),
      term: fold(written.replace(/\$$/, '').normalize('NFC')),
    })),
    ({ term }) => term.slice(0, START),
  );
  return (folded, at) => {
    const likely = byStart.get(folded.slice(at, at + START));
    if (!likely) return false;
    return likely.some(
      ({ term, isWhole }) =>
        folded.startsWith(term, at) && !(isWhole && /\p{L}/u.test(folded.charAt(at + term.length))),
    );
  };
}

/** No term is shorter. */
const START = 2;
