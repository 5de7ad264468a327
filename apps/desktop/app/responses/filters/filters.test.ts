/*
 * Drives the chip editor through its keys as a person would, without a screen, and checks the
 * bounds of the date presets. The helper press recomputes the suggestions before each key, since
 * the highlighted place only means something against the list of that moment. Editors are never
 * changed in place, so a test can branch off from an earlier one and compare the two.
 */
import { expect, test } from 'vitest';
import {
  type ChipEditor,
  editChip,
  pick,
  pressKey,
  startEditor,
  stepOf,
  suggestionsFor,
} from './chip-editor.ts';
import { computePresetRange } from './date-presets.ts';
import type { FilterField } from './fields.ts';

/**
 * One field with options and one without, so that both picking and typing a value are covered.
 */
const FIELDS: FilterField[] = [
  { name: 'place', label: 'Place', kind: 'enum', options: ['Loft', 'Quay'] },
  { name: 'age', label: 'Age', kind: 'number', options: [] },
];

/** What these keys make of the editor; a word of several letters is typed. */
function press(editor: ChipEditor, ...keys: string[]): ChipEditor {
  let now = editor;
  for (const key of keys) {
    // A capital first letter marks the name of a key, as in "Enter"; other words replace the whole
    // input at once. That is why typed words here are in lower case.
    const isKey = key === ' ' || /^[A-Z]/.test(key);
    const suggestions = suggestionsFor(now, FIELDS, (_, op) => op);
    // A null from pressKey means the key isn't handled, and the editor stays as it is.
    now = isKey ? (pressKey(now, key, suggestions) ?? now) : { ...now, input: key, at: 0 };
  }
  return now;
}

test('a condition is made by keys alone, and taken back into the field', () => {
  // Labels are the operators' own names here, so "gte" leaves a single suggestion for Enter. The
  // spaces around 18 are trimmed on commit.
  const made = press(startEditor([]), 'age', 'Enter', 'gte', 'Enter', ' 18 ', 'Enter');
  expect(made).toMatchObject({ draft: {}, input: '', conditions: [{ field: 'age', op: 'gte', value: '18' }] });
  expect(made.conditions[0]!.id).toMatch(/^\d+-[a-z\d]{5}$/);
  const back = editChip(made, made.conditions[0]!);
  expect(back).toMatchObject({ conditions: [], input: '18', draft: { field: 'age', op: 'gte' } });
  expect(press(back, 'Enter').conditions).toHaveLength(1);
});

test('several values are chosen before they become one condition; an empty choice becomes none', () => {
  const choosing = press(startEditor([]), 'place', 'Enter', 'Enter');
  expect(stepOf(choosing)).toBe('value');
  // The very same object, not just an equal one: an empty choice must not look like a change.
  expect(press(choosing, 'Enter')).toBe(choosing);
  // Space takes Loft at place 0. The first ArrowDown goes to place 1, the second stays there as
  // the list has two values, and the next space takes Quay.
  const made = press(choosing, ' ', 'ArrowDown', 'ArrowDown', ' ', 'Enter');
  expect(made.conditions).toMatchObject([{ op: 'is_any_of', value: ['Loft', 'Quay'] }]);
  expect(editChip(made, made.conditions[0]!)).toMatchObject({ chosen: ['Loft', 'Quay'], input: '' });
});

test('Backspace goes back step by step, then takes the last condition', () => {
  const empty = suggestionsFor(press(startEditor([]), 'place', 'Enter'), FIELDS, (_, op) => op);
  const made = pick(
    press(startEditor([]), 'place', 'Enter'),
    empty.find((one) => 'op' in one && one.op === 'empty')!,
  );
  // The second Enter picks the first operator for numbers, so the draft stands at the value step
  // beside the finished condition.
  const drafted = press(made, 'age', 'Enter', 'Enter');
  const steps = [drafted];
  for (let step = 0; step < 3; step++) steps.push(press(steps.at(-1)!, 'Backspace'));
  expect(steps.map((one) => [stepOf(one), one.conditions.length])).toEqual([
    ['value', 1],
    ['operator', 1],
    ['field', 1],
    ['field', 0],
  ]);
});

// Months count from 0, so [2026, 2, 8] is 8 March, a Sunday: its week still began on Monday the
// 2nd. The quarter and half cases cross into the year before.
test.each([
  ['this_week', [2026, 2, 8], [2026, 2, 2], null],
  ['this_week', [2026, 2, 2], [2026, 2, 2], null],
  ['last_week', [2026, 2, 8], [2026, 1, 23], [2026, 2, 1]],
  ['last_month', [2026, 0, 15], [2025, 11, 1], [2025, 11, 31]],
  ['last_quarter', [2026, 4, 10], [2026, 0, 1], [2026, 2, 31]],
  ['last_quarter', [2026, 1, 10], [2025, 9, 1], [2025, 11, 31]],
  ['this_half', [2026, 8, 3], [2026, 6, 1], null],
  ['last_half', [2026, 2, 3], [2025, 6, 1], [2025, 11, 31]],
  ['last_year', [2026, 2, 3], [2025, 0, 1], [2025, 11, 31]],
] as const)('%s on %j', (preset, on, from, to) => {
  // The middle of the afternoon, so that a start which kept the time of day would fail.
  const now = new Date(on[0], on[1], on[2], 15, 30);
  expect(computePresetRange(preset, now)).toEqual({
    from: new Date(from[0], from[1], from[2]).toISOString(),
    to: (to ? new Date(to[0], to[1], to[2], 23, 59, 59, 999) : now).toISOString(),
  });
});

// "last_constructor" names something every object inherits; it must count as unknown, just as
// "decade" does.
test('without a period there are no bounds', () => {
  expect(
    ['all', 'this', 'this_decade', 'last_constructor', ''].map((name) => computePresetRange(name)),
  ).toEqual([{}, {}, {}, {}, {}]);
});
