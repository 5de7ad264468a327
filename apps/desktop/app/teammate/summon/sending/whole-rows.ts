import type { FindRow } from '#shared/asks/records/find-row.ts';
import type { MineHost, WholeSet } from '#shared/teammate/records/mine.ts';

/** The most that is told at once. */
const PAGE = 200;

/** Everything of a set. Fails when it isn't known any more: half of it is never taken for the whole. */
export async function readWholeSet(mine: MineHost, { key, sure }: WholeSet): Promise<FindRow[]> {
  const rows: FindRow[] = [];
  while (rows.length < sure) {
    const page = await mine.allPage?.(key, 'sure', rows.length, PAGE);
    if (!page?.rows.length) throw new Error('[send] the set is gone');
    rows.push(...page.rows);
  }
  return rows;
}
