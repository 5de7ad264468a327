// "The last invoice" is the newest one; "the last supper" is a picture.

import { askTokens } from '../time/tokens.ts';
import { MONEY_THINGS, numOf, PAGED, PICTURED, TIMED } from './ask-words.ts';
import { readGenreWords } from './kinds/genre-words.ts';
import { pluralKinds } from './kinds/plural-kinds.ts';
import { familiesOf } from './named-things.ts';

/** How surely "last" asks for the newest; nothing without the word. */
export function lastReading(ask: string): 'strong' | 'soft' | null {
  const tokens = askTokens(ask);
  const last = tokens.findIndex(({ f }) => f === 'last');
  if (last < 0) return null;
  const at = numOf(tokens[last + 1]?.f) === undefined ? last + 1 : last + 2;
  const head = tokens[at]?.f;
  const { nouns } = readGenreWords();
  const costs = (word: string): boolean => MONEY_THINGS.has(word) || nouns.has(word);
  if (head === undefined) return 'strong';
  if ([PAGED, TIMED, PICTURED, pluralKinds()].some((words) => words.has(head))) return 'strong';
  const near = tokens.slice(at, at + 3);
  const names = (count: number): boolean =>
    familiesOf(
      near
        .slice(0, count)
        .map(({ raw }) => raw)
        .join(' '),
    ).length > 0;
  return near.some(({ f }, step) => costs(f) || names(step + 1)) ? 'strong' : 'soft';
}
