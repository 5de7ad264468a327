/*
 * Builds themes from pairs of colours and measures the contrast of their texts against the paper,
 * then checks that malformed ids give null.
 */
import { expect, test } from 'vitest';
import { contrastRatio, customDocThemeId, docThemeById, docThemes } from './doc-themes.ts';

// Too pale a text is mixed towards a dark base on light paper, and towards a light one on dark
// paper.
test.each([
  ['#ffffff', '#cccccc', false],
  ['#ffffff', '#ffff00', false],
  ['#101010', '#202040', true],
  ['#003366', '#003366', true],
])('on %s, text that was wished in %s can be read', (paper, text, dark) => {
  const theme = docThemeById(customDocThemeId(paper, text))!;
  expect(theme).toMatchObject({ paper, dark });
  expect(contrastRatio(theme.heading, paper)).toBeGreaterThanOrEqual(4.5);
  expect(contrastRatio(theme.ink, paper)).toBeGreaterThanOrEqual(7);
  expect(contrastRatio(theme.muted, paper)).toBeGreaterThanOrEqual(4.5);
});

test('a colour that can be read stays as it was chosen, and every theme’s text can be read', () => {
  expect(docThemeById('custom-ffffff-7a2e12')?.heading).toBe('#7a2e12');
  expect(docThemes().filter(({ ink, paper }) => contrastRatio(ink, paper) < 7)).toEqual([]);
  expect(docThemes().filter(({ muted, paper }) => contrastRatio(muted, paper) < 4.5)).toEqual([]);
});

// The id goes into a selector in docThemeCss, so the pattern must match it from end to end.
test.each([null, '', 'custom-fff-000', 'custom-ffffff-000000"]{}'])('%s names no theme', (id) => {
  expect(docThemeById(id)).toBeNull();
});
