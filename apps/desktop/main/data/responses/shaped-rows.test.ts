// Answers that are kept between requests tell the same as a fresh read, whatever has come in meanwhile.
import { appendFile, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { GENERIC_ENTRY_CONTRACT } from '#shared/page/capture/entry-contracts.ts';
import type { DatasetRow } from '#shared/responses/page-forms.ts';
import { workedMs } from '../../../../../scripts/worked-ms.ts';
import { RowReader } from '../row-reader.ts';
import type { ResponseRow } from './pipeline.ts';
import { orderedRows } from './row-order.ts';
import { type DateRange, ShapedRows } from './shaped-rows.ts';
import { viewRows } from './table-rows.ts';

let folder: string;
// Each test gets a folder of its own, so no rows are left over from another.
beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'lx-rows-'));
});
afterEach(() => rm(folder, { recursive: true, force: true }));

const line = (row: object) => `${JSON.stringify(row)}\n`;

// One reader and one `ShapedRows` live on through the rounds, and after each they are compared
// with new ones that read the whole file. This covers rows that are added to a list already
// shaped.
test('random answers, saves, tests and periods: what is kept equals what is read afresh', async () => {
  // Each failure message names the seed, which is all that is needed to repeat the same rounds.
  const seed = Math.trunc(Math.random() * 1e9);
  let state = seed;
  const upTo = (most: number): number => {
    // The product stays near 1e14, below what a number holds exactly, so a seed gives the same
    // sequence everywhere. `upTo(6)` gives 0 to 5.
    state = (state * 48_271 + 11) % 2_147_483_647;
    return state % most;
  };
  const path = join(folder, 'rows.jsonl');
  await writeFile(path, '');
  const reader = new RowReader();
  let kept: ShapedRows | undefined;
  let source: readonly DatasetRow[] | undefined;
  for (let round = 0, id = 0; round < 60; round++) {
    // The few entry ids, cookies and times are meant to collide: entries are saved again, by two
    // submitters, out of order and at equal times. About one row in four has no entry id.
    const rows = Array.from({ length: upTo(6) }, () => ({
      id: `r${id++}`,
      at: upTo(40),
      from: { isTest: upTo(5) === 0, cookieId: `c${upTo(2)}` },
      data: {
        ...(upTo(4) && { entryId: `e${upTo(9)}`, revision: upTo(3) }),
        responses: { [`f${upTo(3)}`]: upTo(9) },
      },
    }));
    // Now and then the file is written anew instead of growing. Some appends end in a line cut
    // short, which the next append then runs on from.
    if (upTo(9) === 0) await writeFile(path, rows.map(line).join(''));
    else await appendFile(path, rows.map(line).join('') + (upTo(12) ? '' : '{"id":"cut'));
    const read = await reader.read(path);
    const fresh = await new RowReader().read(path);
    expect(read, `seed ${seed}, round ${round}`).toEqual(fresh);
    // As long as the reader hands out the same list, the kept rows stay and have to catch up with
    // what was added to it.
    if (read !== source) kept = new ShapedRows({ id: 'd', name: '', contract: null, rows: read });
    source = read;
    const anew = new ShapedRows({ id: 'd', name: '', contract: null, rows: fresh });
    // Times run from 0 to 39, so a period such as 5 to 25 cuts through entries and leaves some
    // with only part of their saves.
    const range: DateRange = upTo(2) ? {} : { from: upTo(20), to: 20 + upTo(20), realOnly: upTo(2) === 0 };
    expect(kept!.entries(range), `seed ${seed}, round ${round}`).toEqual(anew.entries(range));
    expect(kept!.rows(range), `seed ${seed}, round ${round}`).toEqual(anew.rows(range));
  }
});

// Merging all earlier saves again at each new one would handle some 450 million rows. The limit
// holds only if the entry is merged once, after all its saves are collected.
test('an answer that somebody has saved very many times holds up nobody', () => {
  const rows = Array.from({ length: 30_000 }, (_, at): DatasetRow => {
    return { id: `r${at}`, at, data: { entryId: 'e', revision: at, responses: { name: `Ada ${at}` } } };
  });
  const began = workedMs();
  const entries = new ShapedRows({ id: 'd', name: '', contract: null, rows }).entries({});
  expect(entries.map(({ data }) => data)).toEqual([{ name: 'Ada 29999' }]);
  expect(workedMs() - began).toBeLessThan(2000);
});

// The first answer calls itself a test and gives another name, but `from` says neither, so it
// stays and is shown as Ada's. The second is a test by `from` and drops out.
test('what the service knows of somebody counts, whatever the answer says', () => {
  const rows: DatasetRow[] = [
    {
      id: 'a',
      at: 1,
      data: { responses: { x: 1 }, userFullName: 'The head', isTest: true },
      from: { displayName: 'Ada' },
    },
    { id: 'b', at: 2, data: { responses: { x: 2 } }, from: { isTest: true } },
  ];
  const set = { id: 'd', name: '', contract: GENERIC_ENTRY_CONTRACT, fields: [], rows };
  expect(viewRows([set], { realOnly: true })).toMatchObject([
    { id: 'a', isTest: false, data: { userFullName: 'Ada', x: 1 } },
  ]);
});

test('a column is sorted by numbers, then words, and those without a value come last both ways', () => {
  const values = ['10', 'b', undefined, 9, 'A', '', '9.5', 'a', null];
  // The id is the position in `values`, by which the sorted rows are turned back into the values
  // they came from.
  const rows = values.map((value, at) => ({ id: String(at), data: { v: value } }) as unknown as ResponseRow);
  const sorted = (direction: 'asc' | 'desc') =>
    orderedRows(rows, 'v', direction).map(({ id }) => values[Number(id)]);
  // 'A' and 'a' count as equal and keep the order they came in, in both directions. So do the
  // three without a value.
  expect(sorted('asc')).toEqual([9, '9.5', '10', 'A', 'a', 'b', undefined, '', null]);
  expect(sorted('desc')).toEqual(['b', 'A', 'a', '10', '9.5', 9, undefined, '', null]);
  // No row has such a column of its own, so all nine count as without a value and none is lost.
  expect(orderedRows(rows, '__proto__', 'asc')).toHaveLength(9);
});
