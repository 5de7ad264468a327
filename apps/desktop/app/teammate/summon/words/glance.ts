import type { FindRow } from '#shared/asks/records/find-row.ts';
import type { MineResult } from '#shared/teammate/records/mine.ts';
import { type FileNoun, mediaGroup, nounOf } from './file-noun.ts';

/** How many of the first rows are the set that was asked for. Null for an ask that wants one file. */
export function glanceCount(
  glance: MineResult['glance'],
  rows: readonly FindRow[],
): { n: number; noun: FileNoun } | null {
  if (glance?.cardinality !== 'several') return null;
  const n = Math.min(glance.likely, rows.length);
  return n > 0 ? { n, noun: nounOf(rows.slice(0, n).map(mediaGroup)) } : null;
}
