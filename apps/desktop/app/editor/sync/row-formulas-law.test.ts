import { expect, test } from 'vitest';
import { seedsToPlay } from '../../../../../scripts/seeded-random.ts';
import { meet, storyFrom } from './test-people.ts';

/**
 * One person puts rows into a sheet in which each row has a formula of its own, takes some out, and takes that back, while two others write in
 * its cells. In the end each formula names its own row, and nobody goes on correcting the others for ever.
 *
 * When it breaks it prints its seed. `VITE_SEED=7` runs that one again, and `VITE_SEED=1-500` many.
 */
const SEEDS = seedsToPlay(30);

interface Row {
  id: string;
  cells: string[];
  /** The row that its last formula names. */
  named: string | null;
}

function written(rows: readonly Row[]): string {
  const text = rows.map(({ id, cells, named }, r) => {
    const cell = (name: string, formula: string | null, words: string) =>
      `<td data-lumivex-ele-id="${id}-${name}"${formula ? ` data-lx-grid-formula="${formula}"` : ''}>${words}</td>`;
    const inner = cells.map((words, c) => cell(`${c}`, null, words)).join('');
    const [own, other] = [r, rows.findIndex((row) => row.id === named)];
    const formulas =
      cell('f', id.startsWith('n') ? null : `=A${own + 1}*3`, '') +
      cell('g', other < 0 ? null : `=A${other + 1}*2`, '');
    return `<tr data-lumivex-ele-id="${id}">${inner}${formulas}</tr>`;
  });
  return `<section data-lx-sheet-tab=""><table data-lumivex-ele-id="t" data-lx-grid=""><tbody data-lumivex-ele-id="body">${text.join('\n')}\n</tbody></table></section>`;
}

function rowsIn(page: string): Row[] {
  const rows = Array.from(page.matchAll(/<tr data-lumivex-ele-id="([^"]*)">(.*?)<\/tr>/g), ([, id, inner]) => ({
    id: id!,
    cells: Array.from(inner!.matchAll(/<td data-lumivex-ele-id="[^"]*-\d">([^<]*)/g), ([, words]) => words!),
    at: Number(/-g" data-lx-grid-formula="=A(\d+)/.exec(inner!)?.[1]) - 1,
  }));
  return rows.map(({ at, ...row }) => ({ ...row, named: rows[at]?.id ?? null }));
}

function play(seed: number, sorts: boolean, tell?: (news: string) => void): string[] {
  const random = storyFrom(seed);
  const start = written(
    ['a', 'b', 'c', 'n0', 'd', 'e', 'f'].map((id) => ({ id, cells: ['1', ''], named: null })),
  );
  const { people, deliver, exchangeAtRandom, shared } = meet(['ada', 'ben', 'cem'], start, tell);
  const [ada, ...others] = people as [(typeof people)[0], (typeof people)[0], (typeof people)[0]];
  let isNew = '';
  let isSorted = false;
  let gone: { at: number; row: Row } | null = null;
  const named = new Map<string, string>();
  for (let step = 0; step < 40; step++) {
    const way = random(8);
    if (way === 0 && sorts) {
      const rows = rowsIn(ada.page);
      if (plain(ada.page) !== written(rows)) continue;
      isSorted = !isSorted;
      const page = written(rows.toSorted((a, b) => (a.id < b.id === isSorted ? 1 : -1)));
      ada.write(isSorted ? page.replace(GRID, GRID + SORT) : page);
    } else if (way === 0) {
      const rows = rowsIn(ada.page);
      const at = 1 + random(rows.length - 1);
      const there = rows.findIndex(({ id }) => id === 'n0');
      const back = isNew && random(2) ? rows.findIndex(({ id }) => id === isNew) : -1;
      // Whoever sees formulas that are being mended waits a moment.
      if (ada.page !== written(rows)) continue;
      if (random(2)) {
        if (there >= 0) gone = { at: there, row: rows.splice(there, 1)[0]! };
        else rows.splice(gone!.at, 0, gone!.row);
        ada.write(written(rows));
        continue;
      }
      const id = `new${step}`;
      if (back >= 0) rows.splice(back, 1);
      else rows.splice(at, 0, { id, cells: ['', ''], named: null });
      isNew = back >= 0 ? '' : id;
      ada.write(written(rows));
    } else if (way < 4) {
      const who = random(2);
      const one = others[who]!;
      const id = 'abcdef'[3 * who + random(3)]!;
      const rows = rowsIn(one.page);
      const other = 'a';
      if (random(2))
        one.write(one.page.replace(new RegExp(`(="${id}-${who}">)[^<]*`), (_, tag) => `${tag}${10 + step}`));
      else if (plain(one.page) === written(rows)) {
        named.set(id, other);
        const page = written(rows.map((row) => (row.id === id ? { ...row, named: other } : row)));
        one.write(one.page.includes(SORT) ? page.replace(GRID, GRID + SORT) : page);
      }
    } else deliver(people[random(3)]!, random(2) === 1);
  }
  if (!exchangeAtRandom(random)) return ['they correct each other for ever'];
  const text = shared();
  const all = rowsIn(text);
  const odd = all.flatMap(({ id, named: other }, r) => {
    // What one names in a sheet that is just being sorted is anybody's guess.
    if (!sorts && (named.get(id) ?? null) !== other) return [`${id} names ${other}, not ${named.get(id)}`];
    const formula = new RegExp(`="${id}-f" data-lx-grid-formula="([^"]*)"`).exec(text)?.[1];
    return id.startsWith('n') || formula === `=A${r + 1}*3` ? [] : [`${id} in row ${r + 1} has ${formula}`];
  });
  return people.some(({ page }) => page !== text) ? [...odd, 'they see other things'] : odd;
}

const GRID = ' data-lx-grid=""';
const SORT = ' data-lx-grid-sort="0:desc"';

function plain(page: string): string {
  return page.replace(SORT, '');
}

test.each([
  ['put in rows, and take them back', false],
  ['sort them up and down', true],
])('each formula names its own row while others %s', (_, sorts) => {
  const wrong = SEEDS.flatMap((seed) => {
    const log: string[] = [];
    const problems = play(seed, sorts, SEEDS.length === 1 ? (news) => log.push(news) : undefined);
    if (problems.length > 0 && SEEDS.length === 1) console.log(log.join('\n'));
    return problems.map((problem) => `SEED=${seed}: ${problem}`);
  });
  expect(wrong).toEqual([]);
});

test.each([
  ['alike', 'fedcban', false],
  ['otherwise', 'dabcfen', false],
  ['otherwise, while one is cut off', 'dabcfen', true],
])('two people sort the rows at the same moment, %s, and each formula names its own', (_, other, isCutOff) => {
  const page = (ids: string) => {
    const rows = Array.from(ids, (id) => ({ id, cells: [id, '2'], named: null }));
    return written(rows).replace(/="(.)-f"[^<]*>/g, (tag, id) => `${tag}${2 + 2 * 'abcdef'.indexOf(id)}`);
  };
  const wrong = SEEDS.filter((seed) => {
    const random = storyFrom(seed);
    const { people, exchangeAtRandom, cutOff, comeBack, shared } = meet(['ada', 'ben'], page('abcdefn'));
    if (isCutOff) cutOff(people[1]!);
    people[0]!.write(page('fedcban'));
    people[1]!.write(page(other));
    if (isCutOff) comeBack(people[1]!);
    exchangeAtRandom(random);
    const ids = rowsIn(shared()).map(({ id }) => id);
    return ids.length !== 7 || shared().replaceAll('\n', '') !== page(ids.join('')).replaceAll('\n', '');
  });
  expect(wrong).toEqual([]);
});
