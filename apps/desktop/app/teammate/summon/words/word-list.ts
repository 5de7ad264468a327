import { listParts } from '../../../core/words/lists.ts';

/** "a, b and c", in the person's language. */
export function wordList(words: readonly string[], locale: string): string {
  return listParts([...words], locale)
    .map(({ value }) => value)
    .join('');
}
