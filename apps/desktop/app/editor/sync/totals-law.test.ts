import { expect, test } from 'vitest';
import { seedsToPlay } from '../../../../../scripts/seeded-random.ts';
import { meet, storyFrom } from './test-people.ts';

// Two or three people put rows into a sheet above its total, and take some out, faster than they hear of each other. In the end the total
// counts each row, whoever it is from.
// `VITE_SEED=17 npx vitest run --project node totals-law` tells one story again, and `VITE_SEED=1-500` many.
const SEEDS = seedsToPlay(80);
/** Somebody takes out the row right above the total, and others put some in there; and a right total reads as it did before the rows came. */
if (SEEDS.length === 80) SEEDS.push(7057, 42038, 20125, 20149);
const STEPS = 12;

const row = (id: string, cell: string) =>
  `<tr data-lumivex-ele-id="${id}"><td data-lumivex-ele-id="${id}-0"${cell}</td></tr>`;
const total = (rows: number) => row('s', ` data-lx-grid-formula="=SUM(A1:A${rows})">`);
const sheet = (...rows: string[]) =>
  `<section data-lx-sheet-tab=""><table data-lumivex-ele-id="t" data-lx-grid=""><tbody>${rows.join('\n')}\n</tbody></table></section>`;
const rowsOf = (page: string) => page.match(/<tr.*?<\/tr>/g)!;

test.each(SEEDS)('the total counts all rows of several people: story %i', (seed) => {
  const random = storyFrom(seed);
  const start = sheet(...['a', 'b', 'c', 'd', 'e'].map((id, at) => row(id, `>${at}`)), total(5));
  const names = ['ada', 'ben', 'cem'].slice(0, 2 + random(2));
  const tell = SEEDS.length === 1 ? console.log : undefined;
  const { people, deliver, exchange, shared } = meet(names, start, tell);
  for (let step = 0; step < STEPS; step++) {
    const person = people[random(people.length)]!;
    const rows = rowsOf(person.page);
    const count = rows.length - 1;
    // Whoever sees a total that is being mended waits a moment.
    if (random(2) && rows.at(-1) === total(count)) {
      const at = 1 + random(count - 1);
      const isNew = random(3) > 0 || count < 4;
      const others = isNew ? rows.toSpliced(at, 0, row(`n${step}`, '>9')) : rows.toSpliced(at, 1);
      person.write(sheet(...others.slice(0, -1), total(others.length - 1)));
    }
    for (let messages = random(6); messages > 0; messages--)
      deliver(people[random(people.length)]!, random(2) === 0);
  }
  exchange(() => random(2) === 0);
  const rows = rowsOf(shared());
  expect(rows.at(-1)).toBe(total(rows.length - 1));
  expect(people.map(({ page }) => page)).toEqual(names.map(shared));
});

test.each([
  ['they know of it', ['a', 'n', 'b'], ['a', 'n', 'b', 'm']],
  ['they don’t yet', ['a', 'n', 'b'], ['a', 'b', 'm']],
])(
  'a row that comes back by an undo counts once beside one that somebody else puts in: %s',
  (_, back, theirs) => {
    const grid = (rows: readonly string[]) => sheet(...rows.map((id) => row(id, '>1')), total(rows.length));
    const { people, exchange, shared } = meet(['ada', 'ben'], grid(['a', 'n', 'b']));
    const [ada, ben] = people as [(typeof people)[0], (typeof people)[0]];
    ada.write(grid(['a', 'b']));
    exchange();
    ada.write(grid(back));
    if (theirs.includes('n')) exchange();
    ben.write(grid(theirs));
    ada.write(grid(['a', 'n', 'k', 'b']));
    exchange();
    expect(rowsOf(shared())).toEqual(rowsOf(grid(['a', 'n', 'k', 'b', 'm'])));
  },
);
