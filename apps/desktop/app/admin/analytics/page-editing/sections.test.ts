/*
 * Feeds small made-up censuses to peSections and checks the cells, rates, labels and order of the
 * rows that come out. Most tests write a census row as a short line, which row() takes apart and
 * sectionsOf() wraps up without calls. The first test takes its rows from censusOf instead, so
 * what an aid tells is held against the columns it has to land in. Several tests pick a section by
 * its place, so they rest on the order of PE_SECTIONS. A few go past the sections and call
 * cellsFor, rateFor and the text helpers directly.
 */
import { expect, test } from 'vitest';
import {
  censusOf,
  EDITOR_AI_BLOCKS,
  EDITOR_AI_CATEGORIES,
  type EditorAiCensusRow,
} from '#shared/telemetry/editor-ai.ts';
import { type Cells, cellsFor, fmtCell, fmtMs, fmtRate, rateFor } from './cells.ts';
import { subLabel } from './labels.ts';
import { peSections } from './sections.ts';

/** "at_menu block/table chosen 3" */
function row(line: string): EditorAiCensusRow {
  const [feature, what, action, n] = line.split(' ') as [string, string, string, string];
  // Without a slash the sub is empty: "block" is the part as a whole, "block/table" is its sub
  // "table".
  const [part, sub = ''] = what.split('/') as [string, string?];
  return { feature, part, sub, action, n: Number(n) };
}
const sectionsOf = (...lines: string[]) => peSections({ totals: lines.map(row), calls: {} });

/** What each aid tells, and of which kinds. */
const TOLD = {
  autocomplete: {
    actions: 'shown accepted accepted_word dismissed typed_past left undone local_tally off_offered turned_off',
    kinds: 'text rewrite element box gap asked',
  },
  page_intel: {
    actions: 'chip_shown sheet_opened sheet_closed row_hovered run tab_ask clicked dismissed',
    kinds: 'issue change',
  },
  at_menu: {
    actions: 'opened listed chosen asked dismissed',
    kinds: 'create suggested source block media link more',
  },
};

test.each(Object.entries(TOLD))('whatever %s tells is counted in a column, and has words', (feature, told) => {
  // Holds the fields for the three aids together; action, kind, block and category are set in each
  // round.
  const about = {
    feature,
    issues: 1,
    changes: 1,
    shown: 1,
    accepted: 1,
    trigger: 'at',
    how: 'blur',
    ask: 'fixed',
  };
  for (const action of told.actions.split(' '))
    for (const kind of told.kinds.split(' '))
      for (const what of [...EDITOR_AI_BLOCKS, ...EDITOR_AI_CATEGORIES]) {
        // The same word goes in as block and as category, so it is tried whichever of the two is
        // read.
        const totals = censusOf({ ...about, action, kind, block: what, category: what });
        const { rows } = peSections({ totals, calls: {} }).find((section) => section.feature === feature)!;
        // Only whole parts are added up. A row of a sub repeats what its part has already counted,
        // and would double the sum.
        const parts = rows.filter(({ sub }) => !sub);
        const counted = parts.flatMap(({ cells }) => Object.values(cells)).reduce((sum, n) => sum + n, 0);
        // A label has to begin with a capital or an opening quote and have no "_" or "-", which
        // would give away a raw key.
        const unnamed = rows.filter(({ label }) => !/^[A-Z“][^_-]*$/.test(label));
        // An action that no column takes makes the sum too low, one in two columns too high.
        // Action, kind and word stand on both sides so that a failure shows which round it was.
        expect([action, kind, what, counted, unnamed]).toEqual([action, kind, what, totals.length, []]);
      }
});

test('an offer is accepted in two ways and ignored in two', () => {
  const [writing] = sectionsOf(
    'autocomplete text shown 4',
    'autocomplete text accepted 3',
    'autocomplete text accepted_word 2',
    'autocomplete text typed_past 4',
    'autocomplete text left 1',
  );
  const { cells, rate } = writing!.rows[0]!;
  // Accepted is 3 + 2 and ignored 4 + 1. Dismissed and undone are columns without rows, so 0;
  // clicked is no column here, so a dash. 5 of 4 would be 125%, and is held at 100%.
  expect(cells).toEqual({ shown: 4, accepted: 5, dismissed: 0, ignored: 5, undone: 0 });
  // More than were shown: some were shown before the range began.
  expect([fmtRate(rate), rate!.title, fmtCell(cells.clicked)]).toEqual(['100%', 'accepted ÷ shown', '—']);
});

test('parts without a row of their own come last, and what was offered below its part', () => {
  const menu = sectionsOf(
    'at_menu unknown listed 1',
    'at_menu gap listed 1',
    'at_menu block/table listed 2',
    'at_menu block/list listed 2',
    'at_menu block/photo listed 9',
    'at_menu block listed 5',
  )[2]!;
  // The two parts come in the other order above: they are sorted by name, not by arrival.
  expect(menu.rows.slice(-2).map(({ label }) => label)).toEqual(['Gap', 'Unknown']);
  const block = menu.rows.findIndex(({ key }) => key === 'at_menu:block');
  // The part has 5 of its own and 9 + 2 + 2 from its subs, 18 in all. The two subs with 2 each are
  // put in the order of their labels.
  expect(menu.rows.slice(block, block + 4).map(({ label, cells }) => [label, cells.shown])).toEqual([
    ['Blocks', 18],
    ['Photo search', 9],
    ['Checklist', 2],
    ['Table', 2],
  ]);
  expect([menu.any, sectionsOf()[2]!.any]).toEqual([true, false]);
});

test('an action of another part, or of any, can be in a column', () => {
  // Part "a" is asked for, but the column names its own: "b" gives 2 + 4, "*" gives 1 + 2 + 4, and
  // "*" within sub "s" only the 4.
  const totals = ['x a run 1', 'x b run 2', 'x b/s run 4'].map(row);
  const cells = (spec: [string, string], sub: string | null) => cellsFor(totals, 'a', sub, { run: [spec] }).run;
  expect([cells(['b', 'run'], null), cells(['*', 'run'], null), cells(['*', 'run'], 's')]).toEqual([6, 7, 4]);
});

test.each([
  [{ shown: 0, accepted: 2 }, '—'],
  [{ shown: 3, accepted: 1 }, '33%'],
  [{ accepted: 1 }, '—'],
] as [Cells, string][])('the rate of %o is %s', (cells, text) =>
  expect(fmtRate(rateFor(cells, { num: ['accepted'], den: 'shown' }))).toBe(text),
);

test('texts', () => {
  // "constructor" is a name that plain objects inherit, so looking it up carelessly would find a
  // function and not a label.
  expect(['list', 'answer-key', '', 'constructor'].map(subLabel)).toEqual([
    'Checklist',
    'Answer key',
    '',
    'Constructor',
  ]);
  expect([999, 1000, 1234, null].map(fmtMs)).toEqual(['999 ms', '1.0 s', '1.2 s', null]);
});

test('what isn’t counted of each thing by itself is no 0', () => {
  const [, checks, menu] = sectionsOf(
    'page_intel issue listed 9',
    'page_intel issue/dates row_hovered 2',
    'at_menu menu/slash opened 3',
    'at_menu menu/escape dismissed 1',
  );
  // Finds a row by the end of its key: "issue" fits page_intel:issue, but not
  // page_intel:issue:dates.
  const cellsOf = (section = checks, key = '') => section?.rows.find((one) => one.key.endsWith(key))?.cells;
  expect(cellsOf(checks, 'issue')).toEqual({ shown: 9, clicked: 2, run: 0 });
  // The 9 were listed for the part as a whole, so the row of "dates" has no shown at all, while
  // its run stays a 0.
  expect(cellsOf(checks, 'issue:dates')).toEqual({ clicked: 2, run: 0 });
  expect([cellsOf(menu, 'slash'), cellsOf(menu, 'escape')]).toEqual([{ shown: 3 }, { dismissed: 1 }]);
});
