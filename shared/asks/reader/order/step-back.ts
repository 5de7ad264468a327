// "The one before the latest", "previous version", "second to last".

import type { OrderRecord } from '../../records/ask-reading.ts';
import type { AskToken } from '../../records/ask-token.ts';
import { wordSet } from '../ask-words.ts';
import { NEWEST_WORDS, ONE_WORDS, STATE_WORDS } from './order-words.ts';
import { take, type UsedFlags } from './used-flags.ts';

const DETERMINERS = wordSet('the my that');
const CLOSELY = wordSet('right just immediately');

/**
 * Scans from the left, and the first form found is marked in `used` and ends the search. If there
 * is none, the flags stay as they were. A null anchor means a step back from the newest file;
 * otherwise it is the state word to step back from.
 */
export function readStepBack(tokens: readonly AskToken[], used: UsedFlags): OrderRecord['stepBack'] {
  const word = (at: number): string => tokens[at]?.f ?? '';
  const isOne = (at: number): boolean => ONE_WORDS.has(word(at));
  const back = (from: number, isThere: boolean): number => (isThere ? from - 1 : from);
  const withOne = (to: number): number => (isOne(to) ? to + 1 : to);

  for (let at = 0; at < tokens.length; at++) {
    if (used[at]) continue;
    if (word(at) === 'before') {
      let anchor = at + 1;
      if (DETERMINERS.has(word(anchor))) anchor++;
      // Moves on to "recent", so that the end of the phrase is counted from its last word.
      if (word(anchor) === 'most' && word(anchor + 1) === 'recent') anchor++;
      const isNewest = NEWEST_WORDS.has(word(anchor));
      if (!isNewest && !STATE_WORDS.has(word(anchor))) continue;
      // The anchor must end the ask or be followed by a word for "one". In "the lease before the
      // latest invoice", "invoice" follows, so nothing is taken.
      if (tokens[anchor + 1] && !isOne(anchor + 1)) continue;
      // These steps run outward from "before", and each looks just left of the last. In "but the
      // one before the signed one", `from` goes from 3 to 2, 1 and 0.
      let from = back(at, CLOSELY.has(word(at - 1)));
      from = back(from, isOne(from - 1));
      from = back(from, word(from - 1) === 'the');
      from = back(from, word(from - 1) === 'but');
      take(used, from, withOne(anchor + 1));
      return { anchor: isNewest ? null : word(anchor) };
    }
    const length = stepLength(word, at, isOne(at + 1));
    if (length === 0) continue;
    take(used, back(at, word(at - 1) === 'the'), withOne(at + length));
    return { anchor: null };
  }
  return null;
}

/** The tokens of a form that says by itself to step back. */
function stepLength(word: (at: number) => string, at: number, isOneNext: boolean): number {
  const next = word(at + 1);
  switch (word(at)) {
    case 'previous':
    case 'prior':
      return isOneNext ? 1 : 0;
    case 'penultimate':
      return 1;
    case 'second':
      if (next === 'latest' || next === 'newest') return 2;
      return next === 'to' && word(at + 2) === 'last' ? 3 : 0;
    case 'next':
      return next === 'to' && word(at + 2) === 'last' ? 3 : 0;
    default:
      return 0;
  }
}
