/*
 * Takes small written tables through the whole path from cells to drawing: a chart is guessed from
 * the block, its data is read out by that description, and the SVG is searched as text. Axis ticks
 * and titles are also tested on their own, since their results are plain values. The block helper
 * supplies the cells, so what counts as a number here is decided by the same parser that formulas
 * have.
 */
import { expect, test } from 'vitest';
import { parseNumericText } from '../../sheets/formula/numeric-text.ts';
import { type SheetBlock, sheetChartData } from './chart-data.ts';
import { guessSheetChart, titleOf } from './guess.ts';
import { niceTicks, renderSheetChart } from './render.ts';
import { readSheetChart, SHEET_CHART_TYPES, sheetChartAttrs } from './sheet-chart-spec.ts';

/**
 * Rows are split at line breaks and cells at "|". A cell that the parser can't read as a number
 * gets null, as with "n/a" or an empty one.
 */
function block(text: string): SheetBlock {
  return text
    .split('\n')
    .map((row) => row.split('|').map((cell) => ({ text: cell.trim(), number: parseNumericText(cell) })));
}

// Only the fields named in a case are compared. The case with years of founding shows that a
// column of years below a name doesn't cost the first row its role as header.
test.each([
  ['Month|Sales|Costs\nJan|1|2\nFeb|3|4', { type: 'line', x: 0, series: [1, 2], title: 'Sales and Costs' }],
  ['Region|Sales\nNorth|1\nSouth|2', { type: 'column', title: 'Sales by Region', legend: 'none' }],
  ['Region|2024|2025\nNorth|10|8\nSouth|7|9', { headers: true, series: [1, 2], title: '2024 and 2025' }],
  ['Founded|Members\n1999|2003\n2004|2010', { headers: true }],
  ['1|2\n3|4', { headers: false, x: -1, series: [0, 1], title: '' }],
])('the first chart for %j', (text, spec) => {
  expect(guessSheetChart(block(text), 'A1:C3')).toMatchObject(spec);
});

// The cells hold 0.4 and 0.6, so the percent sign has to come from the format found in their
// texts. "60%" is looked for as the top tick of the axis, "40%" in the title of a bar.
test('shares are shown as shares', () => {
  const cells = block('Region|Share\nNorth|40%\nSouth|60%');
  const spec = guessSheetChart(cells, 'A1:B3');
  const svg = renderSheetChart(sheetChartData(cells, spec), spec, 600, 371);
  expect(svg).toContain('North, Share: 40%');
  expect(svg).toContain('>60%</text>');
  expect(svg).not.toContain('0.4');
});

test('days that stand beside amounts are no amounts', () => {
  const [head, ...rows] = block('Region|Sales|Paid on\nNorth|1|2026-01-31\nSouth|2|3/2/26');
  // Gives the dates a number, as workbooks do. Without it the column would be left out simply for
  // not being numeric, and the check for days would go untested.
  const days = rows.map((row) => row.map((cell, col) => (col === 2 ? { ...cell, number: 46053 } : cell)));
  expect(guessSheetChart([head!, ...days], 'A1:C3')).toMatchObject({ series: [1], title: 'Sales by Region' });
});

test('a figure gives back its chart, and every type draws whatever the cells hold', () => {
  // Has an empty label, an empty value, a negative one and a text among the numbers, so that gaps
  // and the side below zero are drawn too.
  const cells = block('Day|A|B\nx|1|\n|-2|3\ny|n/a|4');
  const first = guessSheetChart(cells, 'B2:D5');
  for (const type of SHEET_CHART_TYPES) {
    const spec = { ...first, type, series: [1, 2], title: 'A & B' };
    const attrs = new Map(sheetChartAttrs(spec));
    expect(readSheetChart((name) => attrs.get(name) ?? null)).toEqual(spec);
    const svg = renderSheetChart(sheetChartData(cells, spec), spec, 600, 371);
    expect(svg).not.toMatch(/NaN|Infinity|undefined/);
  }
});

test.each([
  ['Latin', 'Consultation ', 6],
  ['Japanese', '初回カウンセリング', 11],
])('%s names below a chart, and in its legend, stand beside each other', (_script, name, letterWidth) => {
  // Nine long labels and four long series names are more than fit in full at a width of 600, which
  // forces labels to be skipped or cut.
  const rows = Array.from({ length: 9 }, (_, at) => `${name}${at}|${at + 1}|2|3|4`);
  const cells = block(`${['|A', 'B', 'C', 'D'].map((letter) => letter + name).join('|')}\n${rows.join('\n')}`);
  const spec = { ...guessSheetChart(cells, 'A1:E10'), type: 'column' as const };
  const svg = renderSheetChart(sheetChartData(cells, spec), spec, 600, 371);
  const texts = [...svg.matchAll(/<text x="([\d.]+)" y="([\d.]+)"( text-anchor="middle")?[^>]*>([^<]*)/g)];
  // Texts at the same height form a line. The two with more than one text are the category labels
  // and the legend.
  const lines = Map.groupBy(texts, ([, , y]) => y);
  const alongside = [...lines.values()].filter((line) => line.length > 1);
  expect(alongside).toHaveLength(2);
  for (const line of alongside) {
    let end = 0;
    for (const [, x, , isCentred, words] of line) {
      const width = words!.replace('…', '').length * letterWidth;
      // The x of a centred text is its middle, so half its estimated width is taken off before
      // comparing it with the end of the one before.
      const start = Number(x) - (isCentred ? width / 2 : 0);
      expect(start, words).toBeGreaterThanOrEqual(end);
      end = start + width;
    }
  }
});

// Covers both ways of having no span, zero and not zero, as well as an axis across zero and an end
// that isn't a number.
test.each([
  [0, 93, [0, 25, 50, 75, 100]],
  [5, 5, [0, 2, 4, 6]],
  [0, 0, [0, 0.25, 0.5, 0.75, 1]],
  [-3, -3, [-3, -2, -1, 0]],
  [0.2, 0.9, [0.2, 0.4, 0.6, 0.8, 1]],
  [-40, 120, [-50, 0, 50, 100, 150]],
  [Number.NaN, 1, [0, 1]],
])('an axis from %d to %d', (min, max, ticks) => {
  expect(niceTicks(min, max)).toEqual(ticks);
});

// "Month" appears only in English titles with a single name; the last case falls back to commas
// because its language is no valid tag.
test.each([
  ['en', ['Sales'], 'Sales by Month'],
  ['en', ['Sales', 'Costs'], 'Sales and Costs'],
  ['de', ['Miete'], 'Miete'],
  ['de', ['Miete', 'Strom', 'Gas'], 'Miete, Strom und Gas'],
  ['de_DE', ['Miete', 'Strom'], 'Miete und Strom'],
  ['en_US', ['Sales'], 'Sales by Month'],
  ['my language', ['Sales', 'Costs'], 'Sales, Costs'],
])('a title in "%s" for %j is %s', (lang, names, title) => {
  expect(titleOf(names, 'Month', lang)).toBe(title);
});
