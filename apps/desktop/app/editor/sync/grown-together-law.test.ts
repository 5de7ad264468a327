import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { cellIdInColumn, columnName } from '#shared/page/cells-of-columns.ts';
import { nextNumber } from '#shared/sheets/grown-numbers.ts';
import { seedsToPlay } from '../../../../../scripts/seeded-random.ts';
import { meet, storyFrom } from './test-people.ts';

/**
 * Several people write down a column each, below the data of a sheet, perhaps in a new column, while another puts rows into the table above.
 * In the end, what they wrote side by side stands so, each in its column, and no two windows go on correcting each other.
 *
 * When it breaks it prints its seed. `VITE_SEED=1-500` plays many.
 */
const SEEDS = seedsToPlay(40);
const WORDS = 6;

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

interface Row {
  id: string;
  cells: { id: string; words: string }[];
}

const idOf = (id: string) => (id ? ` data-lumivex-ele-id="${id}"` : '');

function written(rows: readonly Row[]): string {
  const text = rows.map(({ id, cells }) => {
    const inner = cells.map((cell) => `<td${idOf(cell.id)}>${cell.words}</td>`);
    return `<tr${idOf(id)}>${inner.join('')}</tr>`;
  });
  return `<section data-lx-sheet-tab=""><table${idOf('t')} data-lx-grid=""><tbody>${text.join('')}\n</tbody></table></section>`;
}

function rowsIn(page: string): Row[] {
  return Array.from(page.matchAll(/<tr data-lumivex-ele-id="([^"]*)">(.*?)<\/tr>/g), ([, id, inner]) => ({
    id: id!,
    cells: Array.from(
      inner!.matchAll(/<td(?: data-lumivex-ele-id="([^"]*)")?[^>]*>([^<]*)/g),
      ([, cell, words]) => ({ id: cell ?? '', words: words! }),
    ),
  }));
}

interface Story {
  /** Of each who writes. The table has four. */
  columns: readonly number[];
  /** Somebody else puts in three rows above. */
  areRowsPutIn?: boolean;
  /** Its cells have no ids. */
  isLong?: boolean;
  /** They begin in the first row, and not below the data. */
  areBeside?: boolean;
}

/** As the frame does it: the table grows up to the cell in which somebody writes. */
function write(rows: Row[], r: number, c: number, words: string, isLong: boolean): void {
  const ids = rows.map(({ id }) => id);
  for (let next = nextNumber('t-', ids); rows.length <= r; next++) rows.push({ id: `t-${next}`, cells: [] });
  const width = Math.max(c + 1, ...rows.map(({ cells }) => cells.length));
  const [first] = rows as [Row];
  for (const row of rows)
    while (row.cells.length < width) {
      const at = row.cells.length;
      const id = row === first ? `${row.id}-${at}` : cellIdInColumn(row.id, columnName(first.cells[at]!.id));
      row.cells.push({ id: isLong ? '' : id, words: '' });
    }
  rows[r]!.cells[c]!.words = words;
}

function play(
  seed: number,
  { columns, areRowsPutIn = false, isLong = false, areBeside = false }: Story,
): string[] {
  const random = storyFrom(seed);
  const start = [0, 1, 2, 3, 4].map((r) => ({
    id: `r${r}`,
    cells: [0, 1, 2, 3].map((c) => ({ id: isLong ? '' : `r${r}-x${c}`, words: `${r}${c}` })),
  }));
  const writers = ['ada', 'ben', 'cleo'].slice(0, columns.length);
  const { people, deliver, shared } = meet([...writers, ...(areRowsPutIn ? ['dana'] : [])], written(start));
  const done = writers.map(() => 0);
  let put = 0;
  const act = (who: number) => {
    const rows = rowsIn(people[who]!.page);
    const name = writers[who];
    if (name && done[who]! < WORDS) {
      const last = rows.findIndex(({ cells }) => cells.some(({ words }) => words === name + (done[who]! - 1)));
      const grown = rows.findIndex(({ id }) => id.startsWith('t-'));
      const first = areBeside ? 0 : grown >= 0 ? grown : rows.length;
      const r = last >= 0 ? last + 1 : first;
      write(rows, r, columns[who]!, name + done[who]!++, isLong);
    } else if (!name && put < 3) {
      const id = `d${put++}`;
      const cells = rows[0]!.cells.map((head) => ({
        id: isLong ? '' : cellIdInColumn(id, columnName(head.id)),
        words: '',
      }));
      rows.splice(1 + random(4), 0, { id, cells });
    } else return;
    people[who]!.write(written(rows));
  };
  const isOver = () =>
    done.every((count) => count >= WORDS) && people.every((one) => !one.out.length && !one.in.length);
  for (let messages = 0; !isOver(); messages++) {
    if (messages > 1500) return ['they go on correcting each other'];
    const who = random(people.length);
    if (random(3 * people.length) === 0) act(who);
    else deliver(people[who]!, random(2) === 1);
  }
  const rows = rowsIn(shared());
  const placesOf = (name: string, column: number) =>
    Array.from({ length: WORDS }, (_, at) => rows.findIndex(({ cells }) => cells[column]?.words === name + at));
  const places = writers.map((name, who) => String(placesOf(name, columns[who]!)));
  return [
    ...(new Set(places).size > 1 || places[0]!.includes('-1') ? [places.join(' / ')] : []),
    ...(people.some(({ page }) => page !== shared()) ? ['they see other things'] : []),
  ];
}

test.each<[string, Story]>([
  ['below a sheet', { columns: [1, 3] }],
  ['below a sheet, one of them in a new column', { columns: [1, 4] }],
  ['below a sheet, both in new columns', { columns: [4, 5] }],
  ['right of a sheet’s data', { columns: [4, 5, 6], areBeside: true }],
  ['below a sheet that gets rows above', { columns: [1, 3], areRowsPutIn: true }],
  ['below a sheet that gets rows above, one in a new column', { columns: [1, 4], areRowsPutIn: true }],
  ['below a long sheet', { columns: [1, 3], isLong: true }],
  ['below a long sheet, one of them in a new column', { columns: [1, 4], isLong: true }],
  ['below a long sheet, both in new columns', { columns: [4, 5], isLong: true }],
  ['below a long sheet that gets rows above', { columns: [1, 3], areRowsPutIn: true, isLong: true }],
])('what two people write side by side %s stays so', (_, story) => {
  const wrong = SEEDS.flatMap((seed) => play(seed, story).map((problem) => `SEED=${seed}: ${problem}`));
  expect(wrong).toEqual([]);
});
