// The words that are left of an ask once others were understood.

import { foldText } from '#shared/text/fold.ts';
import type { AskToken } from '../records/ask-token.ts';
import { askTokens } from '../time/tokens.ts';
import { isYearWord } from './ask-words.ts';
import { NEG_SPACELESS } from './negation/except-words.ts';
import type { UsedFlags } from './order/used-flags.ts';

/** What a reader took from an ask. */
export interface Consumption {
  /** Folded words. */
  consumed: readonly string[];
  /** Folded pieces to be cut out of words. */
  cuts?: readonly string[];
  /** Consumed words of which so many stay, one for each time that they stand here. */
  kept?: readonly string[];
}

/** A query without the words that were understood. Years stay, for they stand in the names of files. */
export function withoutConsumed(query: string, { consumed, cuts = [], kept = [] }: Consumption): string {
  if (consumed.length === 0 && cuts.length === 0) return query;
  const gone = new Set(
    consumed.flatMap((word) => (word.length > 3 && word.endsWith('s') ? [word, word.slice(0, -1)] : [word])),
  );
  const left = new Map<string, number>();
  for (const word of kept) left.set(word, (left.get(word) ?? 0) + 1);
  return askTokens(query)
    .flatMap(({ f, raw }) => {
      if (isYearWord(f) || !gone.has(f)) {
        const word = withoutCuts(raw, cuts);
        return word === '' ? [] : [word];
      }
      const count = left.get(f) ?? 0;
      left.set(f, count - 1);
      return count > 0 ? [raw] : [];
    })
    .join(' ');
}

/** What joins two words of a language without spaces, where the first one is gone. */
export const PARTICLES = /^[のでをはにがもとや的之嘅]+/u;

/** The tokens that nobody used, without some folded pieces. */
export function keptWords(tokens: readonly AskToken[], used: UsedFlags, cuts: readonly string[] = []): string {
  return tokens
    .flatMap(({ raw }, at) => {
      if (used[at]) return [];
      const word = withoutCuts(raw, cuts);
      const isJoined = word !== raw || (at > 0 && used[at - 1]);
      return [isJoined && NEG_SPACELESS.test(word) ? word.replace(PARTICLES, '') : word];
    })
    .filter(Boolean)
    .join(' ');
}

function withoutCuts(raw: string, cuts: readonly string[]): string {
  const folded = foldText(raw);
  const cut = cuts.reduce((word, piece) => word.replaceAll(piece, ''), folded);
  return cut === folded ? raw : cut;
}
