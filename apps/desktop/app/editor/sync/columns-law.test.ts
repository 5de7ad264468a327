import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { randomFrom, seedsToPlay } from '../../../../../scripts/seeded-random.ts';
import { meet } from './test-people.ts';

/**
 * Ben adds rows to a sheet, with a word under his heading, while Ada puts in columns, deletes some and takes that back. Whatever is on its way
 * then, each word stands under that heading in the end.
 *
 * When it breaks it prints its seed. `VITE_SEED=7` runs that one again, and `VITE_SEED=1-500` many.
 */
const SEEDS = seedsToPlay(40);

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

interface Cell {
  id: string;
  words: string;
}
interface Row {
  id: string;
  cells: Cell[];
}

function written(rows: readonly Row[]): string {
  const text = rows.map(({ id, cells }) => {
    const inner = cells
      .map((cell) => `<td${cell.id && ` data-lumivex-ele-id="${cell.id}"`}>${cell.words}</td>`)
      .join('');
    return `<tr data-lumivex-ele-id="${id}">${inner}</tr>`;
  });
  return `<section data-lx-sheet-tab=""><table data-lumivex-ele-id="t" data-lx-grid=""><tbody data-lumivex-ele-id="b">${text.join('\n')}\n</tbody></table></section>`;
}

function rowsIn(page: string): Row[] {
  return Array.from(page.matchAll(/<tr data-lumivex-ele-id="([^"]*)">(.*?)<\/tr>/g), ([, id, inner]) => ({
    id: id!,
    cells: Array.from(
      inner!.matchAll(/<td(?: data-lumivex-ele-id="([^"]*)")?[^>]*>([^<]*)/g),
      ([, id, words]) => ({
        id: id ?? '',
        words: words!,
      }),
    ),
  }));
}

function play(seed: number, tell: (news: string) => void): string[] {
  const random = randomFrom(seed);
  let ids = 0;
  const heads = ['x', 'x', 'ben', 'name'];
  const start = [heads, ['1', '1', '1', '1'], ['2', '2', '2', '2']].map((words, r) => ({
    id: `r${r}`,
    cells: words.map((word, c) => ({ id: `r${r}-${c}`, words: word })),
  }));
  const { people, deliver, exchange, shared } = meet(['ada', 'ben'], written(start), (news) =>
    tell(
      news.replace(
        /\n[\s\S]*/,
        (page) =>
          ` ${rowsIn(page)
            .map(({ cells }) => cells.map(({ words }) => words).join('|'))
            .join(' / ')}`,
      ),
    ),
  );
  const [ada, ben] = people as [(typeof people)[0], (typeof people)[0]];
  const words: string[] = [];
  /** What she has deleted or put in last. */
  const done: ({ at: number; gone: Map<string, Cell> } | { ids: Set<string> })[] = [];
  const columnAct = () => {
    const rows = rowsIn(ada.page);
    const last = done.length > 0 && random(3) === 0 ? done.pop()! : null;
    const width = rows[0]!.cells.findIndex(({ words }) => words === 'ben');
    const at = random(Math.max(1, width));
    if (last && 'ids' in last) {
      for (const row of rows) row.cells = row.cells.filter(({ id }) => !last.ids.has(id));
    } else if (last) {
      for (const row of rows)
        row.cells.splice(last.at, 0, last.gone.get(row.id) ?? { id: `n${++ids}`, words: '' });
    } else if (width > 0 && random(2)) {
      const gone = new Map(rows.map((row) => [row.id, row.cells.splice(at, 1)[0]!]));
      done.push({ at, gone });
    } else {
      const made = rows.map(() => `n${++ids}`);
      for (const [r, row] of rows.entries()) row.cells.splice(at, 0, { id: made[r]!, words: '' });
      done.push({ ids: new Set(made) });
    }
    ada.write(written(rows));
  };
  for (let step = 0; step < 40; step++) {
    vi.setSystemTime(Date.now() + random(150));
    const way = random(8);
    if (way === 0 && words.length < 6) {
      const rows = rowsIn(ben.page);
      const word = `w${words.length}`;
      words.push(word);
      const id = `b${words.length}`;
      const at = rows[0]!.cells.findIndex(({ words }) => words === 'ben');
      const cells = rows[0]!.cells.map((_, c) => ({ id: `${id}-${c}`, words: c === at ? word : '' }));
      ben.write(written([...rows, { id, cells }]));
    } else if (way === 1) columnAct();
    else deliver(people[random(2)]!, random(2) === 1);
  }
  exchange(() => random(2) === 1);
  const rows = rowsIn(shared());
  const wrong = words.flatMap((word) => {
    const places = rows.flatMap(({ cells }) =>
      cells.flatMap((cell, at) => (cell.words === word ? [rows[0]!.cells[at]?.words || '-'] : [])),
    );
    return String(places) === 'ben' ? [] : [`${word} stands under "${places}"`];
  });
  if (people.some(({ page }) => page !== shared())) wrong.push('they see other things');
  return wrong;
}

test('words in new rows stay under their heading while others change the columns', () => {
  const wrong = SEEDS.flatMap((seed) => {
    const log: string[] = [];
    const problems = play(seed, (news) => log.push(news));
    if (problems.length > 0 && SEEDS.length === 1) console.log(log.join('\n'));
    return problems.map((problem) => `SEED=${seed}: ${problem}`);
  });
  expect(wrong).toEqual([]);
});
