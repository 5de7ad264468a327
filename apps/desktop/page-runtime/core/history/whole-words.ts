/**
 * The person deletes again what they had taken back. Others may have gone on in a word of it since, of which they had deleted the
 * beginning: no part of such a word goes.
 */
/** `left` is what a redo would make of what is `there`, and `wanted` what the step had made. */
export function withWordsWhole(left: string, there: string, wanted: string): string {
  const [kept, whole, known] = [left, there, wanted].map((html) => new Set(html.replace(TAG, ' ').match(WORD)));
  const cut = [...whole!].filter((word) => !kept!.has(word));
  return left.replace(WORD_OR_TAG, (part) => {
    if (part.startsWith('<') || whole!.has(part) || known!.has(part)) return part;
    const words = cut.filter((word) => word.endsWith(part) || word.startsWith(part));
    return words.length === 1 ? words[0]! : part;
  });
}

const TAG = /<[^<>]*>|&#?\w+;/g;
const WORD = /[\p{L}\p{M}\p{N}]+/gu;
const WORD_OR_TAG = new RegExp(`${TAG.source}|${WORD.source}`, 'gu');
