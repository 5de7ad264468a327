/*
 * Checks the font list from its data to its keys: which rows a query or the recents give, where
 * the arrow and page keys lead, which sample text is shown, and how a missing font is told from an
 * installed one. Most cases run on the real FONT_GROUPS, so a change to those families can change
 * what is expected here. Widths and installed fonts are passed in as functions, so no canvas is
 * needed.
 */
import { expect, test } from 'vitest';
import { FONT_FAMILIES, FONT_GROUPS, matchFontFamily } from './font-families.ts';
import { buildRows, indexOfValue, moveActive } from './font-rows.ts';
import { sampleFor } from './font-sample.ts';
import { isFamilyInstalled, resolveFace } from './installed-faces.ts';

/**
 * Flattens rows to strings, with "# " before a heading, so that order and sections compare in one
 * list.
 */
const names = (options = {}) =>
  buildRows(FONT_GROUPS, options).map((row) => (row.kind === 'font' ? row.font.value : `# ${row.labelKey}`));

test('recent fonts stand on top; what nobody knows any more, and the page font, are no choices', () => {
  expect(names({ recents: ['', 'gone'] })).toEqual(names());
  expect(names({ recents: ['gone', 'georgia'] }).slice(0, 3)).toEqual([
    '# fontPicker.group.recent',
    'georgia',
    '# fontPicker.group.page',
  ]);
});

test('a font is found by its name, and all of a group by the name of that', () => {
  expect(names({ query: ' mono' })).toEqual(['# fontPicker.group.fixed', 'jetbrains-mono']);
  const hand = FONT_GROUPS.at(-1)!;
  // Only the last group gets a name. The others get an empty one, which cannot contain the query.
  const found = names({ query: 'script', groupName: (key: string) => (key === hand.labelKey ? 'Script' : '') });
  expect(found).toEqual([`# ${hand.labelKey}`, ...hand.fonts.map(({ value }) => value)]);
});

test('the keys move from font to font and stop at the ends', () => {
  const rows = buildRows(FONT_GROUPS, { recents: ['georgia'] });
  // Georgia is in the list twice here, and the row in its group has to win over the recent one.
  const at = indexOfValue(rows, 'georgia');
  expect(rows[at]).toMatchObject({ section: 'fontPicker.group.serif' });
  expect(indexOfValue(rows, 'nothing')).toBe(1);
  expect(moveActive(rows, 0, 'ArrowDown')).toBe(1);
  // Row 0 is the recent heading, so PageUp counts as coming from outside and lands on the last
  // font.
  expect(moveActive(rows, 0, 'PageUp')).toBe(rows.length - 1);
  expect(moveActive(rows, rows.length - 2, 'PageDown')).toBe(rows.length - 1);
  expect(moveActive([], 0, 'ArrowDown')).toBe(-1);
});

// The limit is 44 characters, and a space counts only beyond 44 * 0.6 = 26.4. A space at 30 cuts
// there, while one at 20 is too early, so 20 + 1 + 23 characters stay.
test.each([
  ['Hi!', 'Sample'],
  ['12 345', 'Sample'],
  ['  The   spring fair ', 'The spring fair'],
  [`${'a'.repeat(30)} ${'b'.repeat(30)}`, `${'a'.repeat(30)}…`],
  [`${'a'.repeat(20)} ${'b'.repeat(40)}`, `${'a'.repeat(20)} ${'b'.repeat(23)}…`],
])('%j is shown as %j', (text, sample) => {
  expect(sampleFor(text, 'Sample')).toBe(sample);
});

test('a font that is drawn like all others is missing', () => {
  // One differing base is enough: 12 against 10 is more than the 0.5 allowed.
  const widths: Record<string, number> = { '72px "Here", serif': 12 };
  const widthOf = (font: string) => widths[font] ?? 10;
  expect([isFamilyInstalled('Here', widthOf), isFamilyInstalled('Gone', widthOf)]).toEqual([true, false]);
});

test.each([
  ['serif', [], undefined, true, null],
  ['Gone, Georgia, serif', ['Georgia'], undefined, false, 'Georgia'],
  ['Gone, serif, Georgia', ['Georgia'], undefined, false, null],
  ['Fira, Other, "Fira Book", serif', ['Fira Book'], 'Fira', true, null],
])('%s', (stack, there, label, installed, shownAs) => {
  // In the third case Georgia is there but stands behind serif, where the search ends.
  const isThere = (family: string) => (there as string[]).includes(family);
  expect(resolveFace(stack, isThere, label)).toEqual({ installed, shownAs });
});

test.each([
  ['inherit', ''],
  ['GEORGIA', 'georgia'],
  ['"Times New Roman", Times', 'times-new-roman'],
  ['Unheard Of, serif', ''],
])('the page’s %s is the font %j', (family, value) => {
  expect(matchFontFamily(family)).toBe(value);
  // Each family's own stack has to lead back to its value, whatever the case above.
  for (const font of FONT_FAMILIES) expect(matchFontFamily(font.stack)).toBe(font.value);
});
