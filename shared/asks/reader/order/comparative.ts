// "The later one", "the one that came in first", "first 3".

import type { SortOrder } from '../../records/ask-reading.ts';
import type { AskToken } from '../../records/ask-token.ts';
import { wordSet } from '../ask-words.ts';
import { ONE_WORDS } from './order-words.ts';
import { take, type UsedFlags } from './used-flags.ts';

const DIRECTIONS: Readonly<Record<string, SortOrder['dir']>> = {
  later: 'desc',
  newer: 'desc',
  earlier: 'asc',
  older: 'asc',
};
const ARRIVED = wordSet('came arrived got received sent');
const SMALL_NUMBER = /^(?:[2-9]|1\d|two|three|four|five)$/;

/**
 * Goes from left to right and returns at the first match, so a later phrase changes nothing; null
 * where none matches.
 */
export function readComparative(tokens: readonly AskToken[], used: UsedFlags): SortOrder | null {
  const word = (at: number): string => tokens[at]?.f ?? '';
  for (let at = 0; at < tokens.length; at++) {
    if (used[at]) continue;
    // The own-property check keeps a word such as "constructor" from finding something inherited.
    const dir = Object.hasOwn(DIRECTIONS, word(at)) ? DIRECTIONS[word(at)] : undefined;
    if (dir && ONE_WORDS.has(word(at + 1))) {
      take(used, word(at - 1) === 'the' ? at - 1 : at, at + 2);
      return { by: 'date', dir };
    }
    if (word(at) !== 'first') continue;
    const isIn = word(at - 1) === 'in' && (word(at - 2) === 'came' || word(at - 2) === 'arrived');
    if (isIn || ARRIVED.has(word(at - 1))) {
      // "The one that came in first" takes tokens 3 to 5, from "came" on; without "in", just the
      // verb and "first".
      take(used, isIn ? at - 2 : at - 1, at + 1);
      return { by: 'date', dir: 'asc' };
    }
    // "First 3" gives only the order, oldest first; the count isn't returned. "First 1" doesn't
    // match, as the numbers start at 2.
    if (SMALL_NUMBER.test(word(at + 1))) {
      take(used, at, at + 2);
      return { by: 'date', dir: 'asc' };
    }
  }
  return null;
}
