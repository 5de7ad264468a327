/*
 * Checks the rules of the data section that are easiest to break: ages, colours of subjects, the
 * scale of demand, and when a panel has something to show or must withhold it. The helpers are
 * called directly with small made-up figures. Just the notice for empty panels is rendered, to
 * static markup, and searched for its words.
 */
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import type { EditSurvival } from '#shared/service/admin/analytics/data-quality.ts';
import { demandScale } from './demand-panel.tsx';
import { hasSurvival } from './edit-survival-panel.tsx';
import { subjectColor } from './pieces.tsx';
import { fmtRelative } from './relative-time.ts';
import { SuppressedOrEmpty } from './suppressed-or-empty.tsx';

// Stands on both sides of each change of unit. Ages are cut, not rounded up: 3599 seconds are
// still 59 minutes. A time ahead of now counts as 0.
test.each([
  [-5, '0s ago'],
  [59, '59s ago'],
  [60, '1m ago'],
  [3599, '59m ago'],
  [86_399, '23h ago'],
  [86_400, '1d ago'],
])('%i seconds back is %s', (seconds, text) => {
  // The present is fixed and handed in, so the result doesn't hang on the clock of the machine.
  const now = Date.parse('2026-03-10T12:00:00Z');
  expect(fmtRelative(new Date(now - seconds * 1000).toISOString(), now)).toBe(text);
});

test('what is no time is a dash, and no subject of ours is grey', () => {
  expect([fmtRelative(null), fmtRelative('soon')]).toEqual(['—', '—']);
  // Every plain object inherits `constructor`, so a bare lookup would find a function here in
  // place of a colour.
  expect(subjectColor('constructor')).toBe(subjectColor('other'));
});

const cell = (count: number) => ({ subject: 'math', contentType: 'quiz', gradeBand: 'adult', count });

// Without a classified total the shares are of the sum, 3 + 5 = 8; a given total of 40 wins over
// the sum. The scale ends at 1 at the least, also when each count is 0.
test.each([
  [
    { cells: [cell(3), cell(5)], totalClassified: 0 },
    { most: 5, total: 8 },
  ],
  [
    { cells: [cell(3)], totalClassified: 40 },
    { most: 3, total: 40 },
  ],
  [
    { cells: [cell(0)], totalClassified: 0 },
    { most: 1, total: 0 },
  ],
])('the scale of what is asked for (%#)', (demand, scale) => expect(demandScale(demand)).toEqual(scale));

const NOTHING: EditSurvival = {
  suppressed: false,
  generationsProbed: 0,
  dpoPairsHarvested: 0,
  meanSurvivalRatio: null,
  survivalByWindow: [],
  editTypeBreakdown: { kept: 0, reworded: 0, moved: 0, deleted: 0 },
  timeToFirstEditHistogram: [],
};

// One pair or one window is enough to show the panel. In the last case 9 probed generations are
// there and still don't count, because the figures are withheld.
test.each([
  [null, false],
  [NOTHING, false],
  [{ ...NOTHING, dpoPairsHarvested: 1 }, true],
  [{ ...NOTHING, survivalByWindow: [{ afterHours: 1, ratio: 1 }] }, true],
  [{ ...NOTHING, suppressed: true, generationsProbed: 9 }, false],
])('there is something to show of edits, or there isn’t (%#)', (data, isThere) =>
  expect(hasSurvival(data)).toBe(isThere),
);

// The minimum is 5 workspaces. Two are withheld, while five reach it, so an empty panel then
// simply has nothing. Static markup puts no separators between pieces of text, which lets "≥ 5" be
// found whole.
test.each([
  ['0/0', 'Nothing to show'],
  ['3/2', '≥ 5'],
  ['9/5', 'Nothing to show'],
])('%s records and workspaces: %s', (counts, text) => {
  const [totalCaptured = 0, distinctWorkspaces = 0] = counts.split('/').map(Number);
  const kAnon = { totalCaptured, distinctWorkspaces, kAnonMinWorkspaces: 5 };
  expect(renderToStaticMarkup(SuppressedOrEmpty({ kAnon }))).toContain(text);
});
