/*
 * Random stories are played from seeds, and what the shared page holds afterwards is compared with
 * a record of what was typed. The first person rewrites the page with its rows in another order,
 * the other two replace the text of single cells, and messages are delivered in between. A last
 * exchange then brings all pages together before the rows are checked. Each story draws from one
 * random source, so adding or reordering a draw turns a known seed into another story.
 */
import { expect, test } from 'vitest';
import { adjustFormulaRefs, followSortedRow } from '#shared/sheets/formula/adjust-references.ts';
import { type Random, seedsToPlay } from '../../../../../scripts/seeded-random.ts';
import { meet, storyFrom } from './test-people.ts';

/**
 * One person sorts a sheet up and down, or carries its rows elsewhere, while two others type numbers and formulas over what it holds. In the
 * end each cell holds what was typed in it last, and each formula names its own row, also where one of them was cut off for a while.
 *
 * When it breaks it prints its seed. `VITE_SEED=7` runs that one again, and `VITE_SEED=1-500` many.
 */
const SEEDS = seedsToPlay(15);

const ID = 'data-lumivex-ele-id';
const NUMBER = ' data-lx-grid-num=""';
const formula = (text: string) => ` data-lx-grid-formula="${text}"`;
const NAMES = ['a', 'b', 'c', 'd', 'e', 'f'];
/** Two columns to type in, and one with three times the first. Many cells hold the same. */
const ROWS = NAMES.map((id, at) => {
  // The strings begin inside the cell's tag and close it themselves. Row c, at 2, gets 12, 1 and
  // `=A3*3`.
  const cells = [`${NUMBER}>${10 + at}`, `${NUMBER}>1`, `${formula(`=A${at + 1}*3`)}${NUMBER}>0`];
  return `<tr ${ID}="${id}">${cells.map((cell, c) => `<td ${ID}="${id}-${c}"${cell}</td>`).join('')}</tr>`;
});
const START = `<section ${ID}="s" data-lx-sheet-tab=""><table ${ID}="t" data-lx-grid=""><tbody ${ID}="body">${ROWS.join('\n')}\n</tbody></table></section>`;
/** As long as a sheet of some thousand rows. */
const LONG = START.replace('</section>', () => `<p ${ID}="p">${'word '.repeat(220_000)}</p></section>`);
const ROW = /<tr\b.*?<\/tr>/gs;

function rowsOf(page: string): string[] {
  return page.match(ROW)!;
}

/**
 * The row's own id comes before those of its cells, so the first match is the right one.
 */
function idOf(row: string): string {
  return /ele-id="([^"]*)"/.exec(row)![1]!;
}

function sorted(page: string, isDown: boolean): string {
  const rows = rowsOf(page);
  const next = rows.toSorted((one, other) => (idOf(one) < idOf(other) === isDown ? 1 : -1));
  const isMoved = next.map((row, to) => rows[to] !== row);
  const [first, last] = [isMoved.indexOf(true), isMoved.lastIndexOf(true)];
  // Where the row that now stands at `to` came from. Sorted down from the start, row a stands at 5
  // and came from 0: it has moved by 5, and its `=A1*3` has to end as `=A6*3`.
  const from = next.map((row) => rows.indexOf(row));
  const sort = ` data-lx-grid="" data-lx-grid-sort="0:${isDown ? 'desc' : 'asc'}"`;
  return withRows(page, next, (text, to) => followSortedRow(text, to - from[to]!, first, last)).replace(
    / data-lx-grid=""(?: data-lx-grid-sort="[^"]*")?/,
    sort,
  );
}

function carried(page: string, random: Random): string {
  const rows = rowsOf(page);
  // `to` counts after the row has been taken out: from 1 to 3 gives a, c, d, b, e, f. Both may be
  // equal, and then nothing moves.
  const [from, to] = [random(rows.length), random(rows.length)];
  const next = rows.toSpliced(from, 1).toSpliced(to, 0, rows[from]!);
  return withRows(page, next, (text) => adjustFormulaRefs(text, { kind: 'moveRow', from, to }));
}

/**
 * Fills the places of the old rows in turn and keeps what stands between them, so `rows` must be
 * as many as the page has.
 */
function withRows(page: string, rows: readonly string[], asNow: (text: string, at: number) => string): string {
  let at = -1;
  return page.replace(ROW, () => {
    at++;
    return rows[at]!.replace(/(?<=grid-formula=")[^"]*/g, (text) => asNow(text, at));
  });
}

interface Story {
  sorts: boolean;
  isLong?: boolean;
  isCutOff?: boolean;
}

function play(seed: number, { sorts, isLong, isCutOff }: Story, tell?: (news: string) => void): string[] {
  const random = storyFrom(seed);
  const { people, deliver, exchange, exchangeAtRandom, cutOff, comeBack, shared } = meet(
    ['ada', 'ben', 'cem'],
    isLong ? LONG : START,
    tell,
  );
  // Ben types in the first column and Cem in the second. No cell has two writers, so what was
  // typed last is never in doubt.
  const [ada, ...others] = people as [(typeof people)[0], (typeof people)[0], (typeof people)[0]];
  let isDown = false;
  const typed = new Map<string, string>();
  const pace = 6 + random(6);
  if (isCutOff) exchange();
  // Gone from step 14 at the latest and for 13 steps at most, so whoever is away is back by step
  // 27, before the loop ends.
  const away = isCutOff ? { who: others[random(2)]!, from: random(15), steps: 2 + random(12) } : null;
  for (let step = 0; step < 30; step++) {
    if (step === away?.from) cutOff(away.who);
    if (away && step === away.from + away.steps) comeBack(away.who);
    const way = random(pace);
    if (way === 0) {
      isDown = !isDown;
      ada.write(sorts ? sorted(ada.page, isDown) : carried(ada.page, random));
    } else if (way < 4) {
      const who = random(2);
      const name = NAMES[random(NAMES.length)]!;
      const one = others[who]!;
      // The row as this person sees it, which may be out of date. A formula typed as `=A3*2` must
      // still follow its row if that has meanwhile gone elsewhere.
      const at = rowsOf(one.page).findIndex((row) => idOf(row) === name);
      const isFormula = who === 1 && random(3) > 0;
      const words = isFormula ? `${formula(`=A${at + 1}*2`)}${NUMBER}>0` : `${NUMBER}>${100 + step}`;
      // A row that two have joined may be on its way.
      if (at < 0) continue;
      // A bare `=` stands for a formula, as its row number is known only at the end. Typed numbers
      // run from 100 to 129, so they differ from those at the start and tell their step.
      typed.set(`${name}-${who}`, isFormula ? '=' : String(100 + step));
      one.write(
        one.page.replace(new RegExp(`(ele-id="${name}-${who}")[^>]*>[^<]*`), (_, id) => `${id}${words}`),
      );
    } else deliver(people[random(3)]!, random(2) === 1);
  }
  if (!exchangeAtRandom(random)) return ['they correct each other for ever'];
  const text = shared();
  const rows = rowsOf(text);
  const odd = rows.flatMap((row, at) => {
    const name = idOf(row);
    const holds = (c: number) => {
      const [, tag, words] = new RegExp(`ele-id="${name}-${c}"([^>]*)>([^<]*)`).exec(row)!;
      return /formula="([^"]*)"/.exec(tag!)?.[1] ?? words!;
    };
    // With row c at 5, `=` becomes `=A6*2`, while a number has no `=` and stays. A cell in which
    // nobody typed is compared with itself.
    const wanted = [0, 1].map((c) => typed.get(`${name}-${c}`)?.replace('=', `=A${at + 1}*2`) ?? holds(c));
    const now = [0, 1, 2].map(holds).join();
    return now === `${wanted},=A${at + 1}*3` ? [] : [`${name} in row ${at + 1} has ${now}, not ${wanted}`];
  });
  // The check above sees just the rows that are there, so a lost one would go unnoticed without
  // this.
  if (rows.length !== NAMES.length) odd.push(`there are ${rows.length} rows`);
  return people.some(({ page }) => page !== text) ? [...odd, 'they see other things'] : odd;
}

test.each<[string, Story]>([
  ['sorts the rows up and down', { sorts: true }],
  ['carries rows elsewhere', { sorts: false }],
  ['carries rows of a long sheet elsewhere', { sorts: false, isLong: true }],
  ['sorts the rows, and one of them is cut off for a while,', { sorts: true, isCutOff: true }],
])('what others type while somebody %s stays in its cell, and formulas name their own row', (_, story) => {
  // The long page has over a million letters, and each change writes it anew.
  const seeds = story.isLong ? SEEDS.slice(0, 3) : SEEDS;
  const wrong = seeds.flatMap((seed) => {
    const log: string[] = [];
    const problems = play(seed, story, SEEDS.length === 1 ? (news) => log.push(news) : undefined);
    if (problems.length > 0 && log.length > 0) console.log(log.join('\n'));
    return problems.map((problem) => `SEED=${seed}: ${problem}`);
  });
  expect(wrong).toEqual([]);
});
