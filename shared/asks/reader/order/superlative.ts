// "The biggest video", "das älteste Foto", "最大的文件". What it is measured by depends on what is asked for.

import type { SortOrder } from '../../records/ask-reading.ts';
import type { AskToken } from '../../records/ask-token.ts';
import { closedHits } from '../attributes/closed.ts';
import { kindContext } from '../attributes/kind-context.ts';
import { joinTokens } from '../joined-tokens.ts';
import { ORDER_WORDS } from './order-words.ts';
import type { UsedFlags } from './used-flags.ts';

export interface SuperlativeReading {
  sort: SortOrder;
  /** Its first token, and the one after its last. */
  from: number;
  to: number;
  /** Its folded text, where it is only a part of its tokens. */
  cut?: string;
}

export function readSuperlative(
  tokens: readonly AskToken[],
  skip: UsedFlags,
  ask: string,
): SuperlativeReading | null {
  const joined = joinTokens(tokens);
  let best: { start: number; end: number; row: (typeof ORDER_WORDS)[number] } | undefined;
  for (const row of ORDER_WORDS) {
    for (const hit of closedHits(joined.text, row.field)) {
      if (!best || hit.start < best.start) best = { ...hit, row };
    }
  }
  if (!best) return null;
  const { start, end, row } = best;
  const [from, to] = joined.tokensOf(start, end);
  if (skip.subarray(from, to).includes(1)) return null;
  const sort: SortOrder = { by: sortKey(row.by, row.dir, ask, tokens), dir: row.dir };
  return { sort, from, to, ...(!joined.isWhole(start, end) && { cut: joined.text.slice(start, end) }) };
}

function sortKey(
  by: (typeof ORDER_WORDS)[number]['by'],
  dir: SortOrder['dir'],
  ask: string,
  tokens: readonly AskToken[],
): SortOrder['by'] {
  const context = kindContext(ask, tokens);
  if (by === 'duration') return context.timed() || !context.paged() ? 'duration' : 'pages';
  if (by !== 'size' || context.sizedOnly()) return by;
  if (context.money()) return 'amount';
  // The smallest picture is the one with fewest pixels; the biggest takes most space.
  return dir === 'asc' && context.pictured() ? 'pixels' : 'size';
}
