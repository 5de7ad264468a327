/**
 * The person deletes again what they had taken back. Others may have gone on in a word of it since, of which they had deleted the
 * beginning: no part of such a word goes.
 */
/** `left` is what a redo would make of what is `there`, and `wanted` what the step had made of `before`. */
export function withWordsWhole(left: string, there: string, wanted: string, before = ''): string {
  const wordsOf = (html: string): string[] => html.replace(TAG, ' ').match(WORD) ?? [];
  const [rest, whole] = [wordsOf(left), wordsOf(there)];
  const [isLeft, isThere, known, was] = [rest, whole, wordsOf(wanted), wordsOf(before)].map(
    (words) => new Set(words),
  ) as [Set<string>, Set<string>, Set<string>, Set<string>];
  const cut = whole.flatMap((word, at) => (isLeft.has(word) ? [] : [{ word, at }]));
  let place = -1;
  return left.replace(WORD_OR_TAG, (part) => {
    if (part.startsWith('<') || part.startsWith('&')) return part;
    place++;
    if (isThere.has(part)) return part;
    const words = cut.filter(({ word }) => word.endsWith(part) || word.startsWith(part));
    // The person has cut it themselves, unless it was only being written then.
    if (known.has(part) && (!before || !words.length || words.some(({ word }) => was.has(word)))) return part;
    // What the step takes away itself has gone whole: "e" is left of "horse", not of "home".
    const stays = words.filter(({ word }) => known.has(word) || !was.has(word));
    // "k brown" is left of "quick brown", not of "walk home".
    const beside = words.filter(({ word, at }) =>
      word.endsWith(part) ? whole[at + 1] === rest[place + 1] : whole[at - 1] === rest[place - 1],
    );
    return [words, stays, beside].map(only).find(Boolean) ?? part;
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
