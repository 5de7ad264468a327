/**
 * The person deletes again what they had taken back. Others may have gone on in a word of it since, of which they had deleted the
 * beginning: no part of such a word goes.
 */
/** `left` is what a redo would make of what is `there`, and `wanted` what the step had made. */
export function withWordsWhole(left: string, there: string, wanted: string): string {
  const wordsOf = (html: string): string[] => html.replace(TAG, ' ').match(WORD) ?? [];
  const [rest, whole, known] = [wordsOf(left), wordsOf(there), new Set(wordsOf(wanted))];
  const cut = whole.flatMap((word, at) => (rest.includes(word) ? [] : [{ word, at }]));
  let place = -1;
  return left.replace(WORD_OR_TAG, (part) => {
    if (part.startsWith('<') || part.startsWith('&')) return part;
    place++;
    if (whole.includes(part) || known.has(part)) return part;
    const words = cut.filter(({ word }) => word.endsWith(part) || word.startsWith(part));
    // "k brown" is left of "quick brown", not of "walk home".
    const beside = words.filter(({ word, at }) =>
      word.endsWith(part) ? whole[at + 1] === rest[place + 1] : whole[at - 1] === rest[place - 1],
    );
    return [words, beside].map(only).find(Boolean) ?? part;
  });
}

/** Null when they are several. */
function only(words: readonly { word: string }[]): string | null {
  const [word, ...more] = new Set(words.map(({ word }) => word));
  return word && !more.length ? word : null;
}

const TAG = /<[^<>]*>|&#?\w+;/g;
const WORD = /[\p{L}\p{M}\p{N}]+/gu;
const WORD_OR_TAG = new RegExp(`${TAG.source}|${WORD.source}`, 'gu');
