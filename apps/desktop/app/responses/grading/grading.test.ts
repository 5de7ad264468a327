/*
 * Checks the plain functions behind grading with small tables of input and expected result,
 * without rendering anything. The cases sit at the edges: missing votes, a mark of zero, points
 * outside the levels, odd numbers and empty text. Marks are followed from the panel's points
 * through to the question whether an answer is fully marked.
 */
import { expect, test } from 'vitest';
import type { GradingCriterion } from '#shared/responses/grading.ts';
import { inPreferredOrder, withColumnMoved } from './column-prefs.ts';
import { fmtDuration } from './duration.ts';
import { filledFromPanel, isFullyMarked, judgementRows, scoreChoices, shownAnswer } from './marks.ts';
import { seatFailureNote } from './seat-failures.ts';

/**
 * The capital B shows that keys are matched whatever their case, and the empty label that such a
 * choice is shown by its key alone.
 */
const FRUIT = [
  { key: 'a', label: 'Apple' },
  { key: 'B', label: 'Pear' },
  { key: 'c', label: '' },
];
const criterion = (name: string, more: Partial<GradingCriterion> = {}): GradingCriterion => ({
  name,
  of: 4,
  earned: null,
  ...more,
});

// The second case splits into b, an empty part, c and d. The empty part is dropped, b finds the
// key B, and c and d stay bare because one has an empty label and the other no option.
test.each([
  ['A', 'A — Apple'],
  [' b ,, c, d', 'b — Pear · c · d'],
  ['', ''],
])('the choices %j read %j', (answer, shown) => expect(shownAnswer(answer, FRUIT)).toBe(shown));

// Without options the text is returned before it would be split at its commas.
test('an answer in own words keeps its commas', () =>
  expect(shownAnswer('First, the tide.')).toBe('First, the tide.'));

// The middle seat has no points for the idea, which is no disagreement with 2 and 2. For the style
// it gives 3 against 2, which is one. No seat names the spelling at all, so its votes are all
// undefined.
test('seats disagree only where they have both voted', () => {
  const seats = [2, undefined, 2].map((earned) => ({
    dims: [
      { name: 'idea', earned },
      { name: 'style', earned: earned ?? 3 },
    ],
  }));
  const rows = judgementRows([criterion('idea'), criterion('style'), criterion('spelling')], seats);
  expect(rows.map(({ votes, isSplit }) => [votes, isSplit])).toEqual([
    [[2, undefined, 2], false],
    [[2, 3, 2], true],
    [[undefined, undefined, undefined], false],
  ]);
});

// The mark of 1 stands against the panel's 4, and 0 is taken over as a real mark. The 3 isn't
// among the levels 0, 2 and 4, and the last criterion has no points from the panel.
test('the panel’s points are taken over where they may be given and nothing stands yet', () => {
  const criteria = [
    criterion('kept', { earned: 4 }),
    criterion('taken', { earned: 0 }),
    criterion('no level', { earned: 3, levels: [0, 2, 4] }),
    criterion('open'),
  ];
  const marks = filledFromPanel(new Map([['kept', 1]]), criteria);
  expect([...marks]).toEqual([
    ['kept', 1],
    ['taken', 0],
  ]);
  expect(isFullyMarked(marks, criteria)).toBe(false);
  expect(isFullyMarked(marks, criteria.slice(0, 2))).toBe(true);
});

// Levels lose what isn't a number and their duplicates, and are sorted. Without levels, only whole
// points up to 10 get a list of choices.
test.each([
  [{ levels: [4, Number.NaN, 0, 4] }, [0, 4]],
  [{ of: 2 }, [0, 1, 2]],
  [{ of: 2.5 }, null],
  [{ of: 100 }, null],
])('a criterion with %j is marked with %j', (more, choices) =>
  expect(scoreChoices(criterion('x', more))).toEqual(choices),
);

test.each([
  ['', true, null],
  ['refused refused', false, 'sAllUnavailable'],
  ['refused', true, 'UnavailableOne'],
  ['refused refused', true, 'UnavailableMany'],
  ['cancelled', false, null],
  ['cancelled', true, 'StoppedOne again'],
  ['cancelled refused', true, 'FailedMany again'],
  ['timeout', true, 'FailedOne again'],
])('failed seats "%s", partial: %s', (kinds, isPartial, told) => {
  const failed = kinds.split(' ').filter(Boolean);
  const note = seatFailureNote(
    failed.map((kind) => ({ kind })),
    isPartial,
  );
  // A missing note stays null through the &&, so it can be compared with the null in the table.
  // Otherwise the key loses its prefix and gains "again" if the panel may be asked once more.
  expect(note && note.key.replace('publish.gradeSeat', '') + (note.canRegrade ? ' again' : '')).toBe(told);
  if (note) expect(note.count).toBe(failed.length);
});

// 59,500 ms have to become 60 whole seconds before minutes are split off to read "1m 0s".
test.each([
  [400, '0s'],
  [59_500, '1m 0s'],
  [3_600_000, '1h 0m'],
  [0, '—'],
  [Number.NaN, '—'],
])('%d ms are "%s"', (ms, shown) => expect(fmtDuration(ms)).toBe(shown));

// The order doesn't know d, so it comes last. The first column can't move further to the front and
// the order stays as it is.
test('moved quizzes keep their places, new ones come behind', () => {
  const columns = ['a', 'b', 'c', 'd'].map((id) => ({ id }));
  const order = withColumnMoved(['a', 'b', 'c'], 'c', -1);
  expect(inPreferredOrder(columns, { hidden: [], order }).map(({ id }) => id)).toEqual(['a', 'c', 'b', 'd']);
  expect(withColumnMoved(['a', 'b'], 'a', -1)).toEqual(['a', 'b']);
});
