// "All invoices from last year" is one set: how much it is, its pages, and what is in it when it is to go to somebody. What has
// to be looked at before it is sent is no part of it.
import { randomUUID } from 'node:crypto';
import type { FindRow } from '#shared/asks/records/find-row.ts';
import type { MineAnswers } from '#shared/shell/mine-verbs.ts';
import type { WholeSet } from '#shared/teammate/records/mine.ts';
import type { AgentCore } from '../agent-core.ts';
import { cutOf, shown } from './answer-keystroke.ts';

const MOST_FILES = 2000;
const MOST_ROWS = 200;
/** Those that a window may still show. */
const MOST_KEPT = 8;

interface Kept {
  sure: FindRow[];
  possible: FindRow[];
}

/**
 * The rows found by "all" are kept under a random key, and the other two answer from them without
 * searching again, so pages and totals stay the same while files change. Both give null for a key
 * that is unknown or was pushed out.
 */
export function wholeSetVerbs({ ownFiles }: AgentCore): MineAnswers<'all' | 'allPage' | 'allHas'> {
  const kept = new Map<string, Kept>();

  return {
    async all(ask) {
      const startedAt = performance.now();
      // Asked before the search: if reading ended during it, the rows could still lack files, and
      // the set would pass for complete.
      const complete = !ownFiles.isReading();
      const { rows, wantsAll, isUnnamed } = await ownFiles.byWords(String(ask), MOST_FILES);
      if (!wantsAll || rows.length === 0) return null;
      const { shown: sureCount } = cutOf({ rows, breadth: 'many', isUnnamed });
      // Applied after the cut, so that what is held back can be counted. With 10 sure rows, 2 of
      // them sensitive, "sure" is 8 and "held" is 2. Rows held back among the possible ones are
      // not counted.
      const isFree = ({ sensitive, partial }: FindRow) => !sensitive?.length && !partial;
      const set = {
        sure: rows.slice(0, sureCount).filter(isFree).map(shown),
        possible: rows.slice(sureCount).filter(isFree).map(shown),
      };
      const key = randomUUID();
      kept.set(key, set);
      // A map gives its keys in the order they were added, so the ninth set pushes out the oldest.
      // Looking at a set doesn't renew its place.
      if (kept.size > MOST_KEPT) kept.delete(kept.keys().next().value!);
      return {
        key,
        sure: set.sure.length,
        possible: set.possible.length,
        held: sureCount - set.sure.length,
        bytes: bytesOf(set.sure),
        possibleBytes: bytesOf(set.possible),
        kinds: countsOf(set.sure),
        complete: complete && rows.length < MOST_FILES,
        ms: Math.round(performance.now() - startedAt),
      } satisfies WholeSet;
    },
    allPage(key, which, from, limit) {
      const rows = kept.get(key)?.[which === 'possible' ? 'possible' : 'sure'];
      if (!rows) return null;
      const start = Math.max(0, Number(from) || 0);
      // A limit of 500 becomes 200; a negative or unreadable one becomes 0, which gives no rows
      // but still the total.
      const count = Math.min(Math.max(0, Number(limit) || 0), MOST_ROWS);
      return { rows: rows.slice(start, start + count), total: rows.length };
    },
    allHas(key, refs) {
      const set = kept.get(key);
      if (!set || !Array.isArray(refs)) return null;
      // Only sure rows count, so refs of possible ones are dropped. The rest keep the order in
      // which they were given.
      const known = new Set(set.sure.map(({ ref }) => ref));
      return refs.filter((ref) => known.has(ref));
    },
  };
}

/**
 * A row without a size counts as 0 bytes, so the sum may be less than the real size.
 */
function bytesOf(rows: readonly FindRow[]): number {
  return rows.reduce((sum, { sizeBytes = 0 }) => sum + sizeBytes, 0);
}

function countsOf(rows: readonly FindRow[]): Record<string, number> {
  const counts = new Map<string, number>();
  for (const { kind = 'file' } of rows) counts.set(kind, (counts.get(kind) ?? 0) + 1);
  return Object.fromEntries(counts);
}
