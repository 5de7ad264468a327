import { expect, it } from 'vitest';
import type { ChartSpec } from '../table/chart-types.ts';
import { barH } from './bars.ts';

const SPEC = { kind: 'bar-h', format: null } as ChartSpec;

it.each([
  ['Potter', 6, ['Potter']],
  ['Boat builder', 6, ['Boat builder']],
  ['Bookbinders and their friends', 6, ['Bookbinders and', 'their friends']],
  ['Bookbinders and their friends', 15, ['Bookbinders and', 'their friends']],
  ['Donaudampfschifffahrtsgesellschaft', 6, ['Donaudampfschifffahrtsgesellschaft']],
])('the whole name “%s” stands before one of %i lying bars', (name, count, lines) => {
  const svg = barH(Array(count).fill({ label: name, value: 3, series: null }), SPEC, 560, 260);
  const texts = [
    ...svg.matchAll(/<text x="([\d.]+)" y="([\d.]+)" text-anchor="end" font-size="([\d.]+)"[^>]*>([^<]*)/g),
  ];
  expect(texts.slice(0, lines.length).map((text) => text[4])).toEqual(lines);
  let above = 0;
  for (const [, end, y, size, words] of texts) {
    expect(words!.length * 0.5 * Number(size)).toBeLessThanOrEqual(Number(end));
    expect(Number(y) - above).toBeGreaterThan(Number(size) - 0.1);
    above = Number(y);
  }
});
