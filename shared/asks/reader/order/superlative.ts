// "The biggest video", "das älteste Foto", "最大的文件". What it is measured by depends on what is asked for.

import type { SortOrder } from '../../records/ask-reading.ts';
import type { AskToken } from '../../records/ask-token.ts';
import { closedHits } from '../attributes/closed.ts';
import { kindContext } from '../attributes/kind-context.ts';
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
  const starts: number[] = [];
  let joined = '';
  for (const { f } of tokens) {
    if (starts.length > 0) joined += ' ';
    starts.push(joined.length);
    joined += f;
  }
  let best: { start: number; end: number; row: (typeof ORDER_WORDS)[number] } | undefined;
  for (const row of ORDER_WORDS) {
    for (const hit of closedHits(joined, row.field)) {
      if (!best || hit.start < best.start) best = { ...hit, row };
    }
  }
  if (!best) return null;
  const { start, end, row } = best;
  const from = starts.findLastIndex((offset) => offset <= start);
  const last = starts.findLastIndex((offset) => offset < end);
  if (skip.subarray(from, last + 1).includes(1)) return null;
  const isWhole = starts[from] === start && starts[last]! + tokens[last]!.f.length === end;
  const sort: SortOrder = { by: sortKey(row.by, row.dir, ask, tokens), dir: row.dir };
  return { sort, from, to: last + 1, ...(!isWhole && { cut: joined.slice(start, end) }) };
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
