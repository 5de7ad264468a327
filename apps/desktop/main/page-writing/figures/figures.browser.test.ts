// Labels are placed by estimated widths; only a browser knows the true ones.
import axe from 'axe-core';
import { expect, it } from 'vitest';
import type { ElementBuildOptions } from '../builders/build-options.ts';
import { buildFloorPlanFigure, readFloorPlanSpec } from './floor-plan.ts';
import { buildGeometryFigure, readGeometrySpec } from './geometry.ts';
import { buildGraphFigure, readGraphSpec } from './graph.ts';
import { buildVennFigure, readVennSpec } from './venn.ts';

/**
 * Wide capitals, a long word and Japanese characters differ much in width, so an estimate that
 * suits only one kind of text shows up as an overlap.
 */
const WORDS = 'Wohnzimmer of the old mill, MMM kitchen with a view, WC, 会議室と台所, storage'.split(' ');
/**
 * The index in front keeps names distinct that are looked up later, such as those of sets and
 * rooms. The whole list follows the shifted one, so that the cut at length has enough to cut:
 * words(5, 12) gives "5 MMM kitche".
 */
const words = (i: number, length: number) =>
  `${i} ${WORDS.slice(i % 9).join(' ')} ${WORDS.join(' ')}`.slice(0, length);
const many = <Entry>(length: number, entry: (i: number) => Entry) => Array.from({ length }, (_, i) => entry(i));

const sets = [words(0, 30), words(1, 30), words(2, 30)];
/**
 * Bit n of the mask puts the item into set n: 7 means all three sets, while i % 8 runs through all
 * eight combinations three times.
 */
const VENN_ITEMS = (of: (i: number) => number) =>
  many(24, (i) => ({ text: words(i, 30), in: sets.filter((_, n) => (of(i) >> n) & 1) }));
const OPTIONS: ElementBuildOptions = { id: 'a', lang: 'en', surface: 'page' };

/**
 * Functions, not strings, so that a figure that throws fails its own test and not the whole file.
 * Each input passes through its reader, so the reader's limits hold here too.
 */
const FIGURES: Record<string, () => string> = {
  'graph with eight points on a heap': () =>
    buildGraphFigure(
      readGraphSpec({
        curves: [
          { expr: 'x^3 - 4x', label: words(1, 40) },
          { expr: 'e^x' },
          { expr: '3', label: words(2, 40) },
        ],
        points: many(8, (i) => ({ x: i / 5, y: i / 9, label: words(i, 40) })),
        x: { label: words(3, 30) },
        y: { label: words(4, 30) },
      })!,
      OPTIONS,
    ),
  'Venn diagram with all items in its middle': () =>
    buildVennFigure(readVennSpec({ sets, items: VENN_ITEMS(() => 7) })!, OPTIONS),
  'Venn diagram with items everywhere': () =>
    buildVennFigure(readVennSpec({ sets, items: VENN_ITEMS((i) => i % 8) })!, OPTIONS),
  'Venn diagram of two sets': () =>
    buildVennFigure(readVennSpec({ sets: sets.slice(1), items: VENN_ITEMS((i) => i % 8) })!, OPTIONS),
  'floor plan with ten rooms': () =>
    buildFloorPlanFigure(
      readFloorPlanSpec({
        rooms: many(10, (i) => ({ name: words(i, 30), width: 1 + ((i * 7) % 5), depth: 1 + ((i * 3) % 4) })),
        entrance: { room: words(4, 30), label: words(0, 20) },
      })!,
      OPTIONS,
    ),
  'floor plan with a hall and closets': () =>
    buildFloorPlanFigure(
      readFloorPlanSpec({
        rooms: [
          { name: 'Hall', width: 90, depth: 40 },
          ...many(6, (i) => ({ name: words(i, 30), width: 1, depth: 1 + i })),
        ],
        entrance: { room: 'hall', label: 'In' },
      })!,
      OPTIONS,
    ),
  'polygon with every diagonal named': () =>
    buildGeometryFigure(
      readGeometrySpec({
        points: many(12, (i) => ({ name: `P${i}`, x: Math.cos(i / 1.91), y: Math.sin(i / 1.91) })),
        segments: many(20, (i) => ({
          from: `P${i % 12}`,
          to: `P${(i + (i < 12 ? 1 : 5)) % 12}`,
          label: words(i, 16),
        })),
        angles: many(8, (i) => ({ at: `P${i + 1}`, from: `P${i}`, to: `P${i + 2}`, label: words(i, 12) })),
      })!,
      OPTIONS,
    ),
};

it.each(Object.keys(FIGURES))('%s: no label lies on another or leaves the picture', async (name) => {
  // The figure must stand in the page before it is measured, because an element outside the
  // document has no layout.
  document.body.innerHTML = `<main style="width:560px;font-family:Verdana,'DejaVu Sans',sans-serif">${FIGURES[name]!()}</main>`;
  const frame = document.querySelector('svg')!.getBoundingClientRect();
  const labels = [...document.querySelectorAll('text')].map((text) => ({
    text: text.textContent!,
    box: text.getBoundingClientRect(),
  }));
  // With no labels the loop below would pass without having checked anything.
  expect(labels.length).toBeGreaterThan(5);
  for (const [i, { text, box }] of labels.entries()) {
    expect(box.left >= frame.left - 1 && box.right <= frame.right + 1, `${text} leaves the picture`).toBe(true);
    expect(box.top >= frame.top - 2 && box.bottom <= frame.bottom + 2, `${text} leaves the picture`).toBe(true);
    // Only later labels, so each pair is compared once. Boxes from 10 to 50 and from 49 to 90
    // share 1 pixel across and pass; a clash needs more than 2 pixels across and more than 5 down
    // at once.
    for (const other of labels.slice(i + 1)) {
      // The boxes of letters are higher than the letters.
      const isOver =
        Math.min(box.right, other.box.right) - Math.max(box.left, other.box.left) > 2 &&
        Math.min(box.bottom, other.box.bottom) - Math.max(box.top, other.box.top) > 5;
      expect(isOver, `"${text}" lies on "${other.text}"`).toBe(false);
    }
  }
  const { violations } = await axe.run(document.querySelector('main')!);
  // Comparing rule ids with an empty list makes a failure name the broken rules.
  expect(violations.map((found) => found.id)).toEqual([]);
});
