/*
 * Follows the way from a page to its slides: what a cut costs, which cuts `planPanes` picks, the
 * bands that `planBands` makes of them, and where a band stands on its slide. A last table checks
 * the brightness of colours. Costs are compared with the named penalties, so these can be tuned
 * without touching the table. The planner is also held against an exhaustive search over small
 * generated pages.
 */
import { expect, test } from 'vitest';
import { relativeLuminance } from '../colors.ts';
import { heightInReach, planBands } from './bands.ts';
import type { CutCandidate } from './composition.ts';
import { PENALTY, penaltyForBoundary } from './cut-penalty.ts';
import { planPanes, type ScoredCut } from './panes.ts';
import { placeBand, SLIDE_H_IN, SLIDE_W_IN } from './slide-size.ts';

const plain = { afterHeading: false, betweenSections: false, nextTag: 'p' };

// The order of the rules counts: a heading above the cut outweighs a section boundary, and a tag
// that decides the cost makes depth irrelevant. Otherwise depth is added, from 0 up to 8, so 12
// costs the same as 8.
test.each([
  [{ afterHeading: true, betweenSections: true }, PENALTY.AFTER_HEADING],
  [{ betweenSections: true, nextTag: 'h1' }, PENALTY.SECTION],
  [{ nextTag: 'H2' }, PENALTY.BEFORE_MAJOR_HEADING],
  [{ nextTag: 'h6' }, PENALTY.BEFORE_MINOR_HEADING],
  [{ nextTag: 'ARTICLE', depth: 5 }, PENALTY.SECTION],
  [{}, PENALTY.SIBLING],
  [{ depth: -1 }, PENALTY.SIBLING],
  [{ depth: 2 }, PENALTY.SIBLING + 2],
  [{ depth: 3 }, PENALTY.NESTED + 3],
  [{ depth: 12 }, PENALTY.NESTED + 8],
])('the cut %j costs %d', (cut, penalty) => {
  expect(penaltyForBoundary({ ...plain, ...cut })).toBe(penalty);
});

/** "100:30 700" is a cut at 100 that costs 30, and one at 700 that costs nothing. */
const cuts = (text: string): ScoredCut[] =>
  text
    .split(' ')
    .filter(Boolean)
    .map((cut) => {
      const [y, penalty = '0'] = cut.split(':');
      return { y: Number(y), penalty: Number(penalty) };
    });

// The last pane's emptiness is free: cutting 760 at 700 costs about 0.08 and leaves 60, while
// cutting at 300 costs about 34. In the last case nothing lies within 720 of the cut at 100, so
// the page is sliced evenly instead.
test.each([
  ['a page that fits', 500, '100 300', [0]],
  ['no page', Number.NaN, '100', [0]],
  ['the last pane may be nearly empty', 760, '300 700', [0, 700]],
  ['cuts at the ends and impossible ones', 1000, '0 500 1000 700:Infinity', [0, 500]],
  ['two at one height are the better one', 1400, '700:90 690:20 700:10', [0, 700]],
  ['too long a stretch without one', 2000, '100 1900', [0, 720, 1440]],
])('panes of 720: %s', (_, docHeight, text, starts) => {
  expect(planPanes(cuts(text), { paneHeight: 720, docHeight })).toEqual(starts);
});

test('no other way to cut a page costs less', () => {
  // The seed differs from run to run, and a failure names it so that the round can be repeated.
  const seed = Math.floor(Math.random() * 2 ** 31);
  let state = seed;
  const random = (below: number) => {
    state = (state * 48271) % 2147483647;
    return state % below;
  };
  for (let round = 0; round < 300; round++) {
    const docHeight = 101 + random(300);
    const all = Array.from({ length: 9 }, () => ({ y: 1 + random(docHeight - 1), penalty: random(40) }));
    // Counts as the planner does: each cut pays its penalty and for the pane that ends there, and
    // the last pane pays nothing. Since `slice(1)` shifts the indices, `starts[pane]` is where
    // that pane began.
    const costOf = (starts: number[]) => {
      const ends = [...starts.slice(1), docHeight];
      if (ends.some((end, pane) => end - starts[pane]! > 100)) return Number.POSITIVE_INFINITY;
      return starts.slice(1).reduce((cost, y, pane) => {
        const penalty = Math.min(...all.filter((cut) => cut.y === y).map((cut) => cut.penalty));
        return cost + penalty + 100 * (1 - (y - starts[pane]!) / 100) ** 2;
      }, 0);
    };
    const places = [...new Set(all.map(({ y }) => y))].sort((a, b) => a - b);
    let least = Number.POSITIVE_INFINITY;
    // Each bit of `choice` takes or leaves one place; nine cuts give at most 512 choices.
    for (let choice = 0; choice < 2 ** places.length; choice++)
      least = Math.min(least, costOf([0, ...places.filter((_, at) => choice & (1 << at))]));
    // Where no choice keeps all panes within 100, the planner slices at heights that aren't among
    // the cuts, and there is no cost to compare.
    if (least === Number.POSITIVE_INFINITY) continue;
    const planned = planPanes(all, { paneHeight: 100, docHeight });
    // Costs are compared, not starts, because different cuts can cost the same.
    expect(costOf(planned), `seed ${seed}, round ${round}`).toBeCloseTo(least, 6);
  }
});

test('a deck keeps its slides, as far as a file has room, and none is empty or taller than a screen', () => {
  const deckBands = Array.from({ length: 203 }, (_, at) => ({ top: at * 720, height: 720 }));
  deckBands[1]!.height = 0;
  deckBands[2]!.height = 900;
  const bands = planBands({ deckBands, docHeight: 203 * 720, breaks: [] });
  expect(bands).toHaveLength(200);
  expect(bands.slice(1, 3).map(({ height }) => height)).toEqual([1, 720]);
});

test('of a page that is too long, the slides hold whole blocks up to where they end', () => {
  // Two blocks of 500 don't fit in one pane of 720, so each pane holds one, and the sixty-first
  // would start at 30000.
  const breaks: CutCandidate[] = Array.from({ length: 200 }, (_, at) => ({ ...plain, y: (at + 1) * 500 }));
  const docHeight = heightInReach({ docHeight: 100_000, breaks });
  expect(docHeight).toBe(60 * 500);
  const bands = planBands({ deckBands: [], docHeight, breaks });
  expect(bands).toHaveLength(60);
  expect(bands.every(({ top, height }) => top % 500 === 0 && height === 500)).toBe(true);
});

// The smaller of the two possible scales wins: 1440 is twice the slide's height, so the strip is
// halved and leaves a quarter of the width free on either side.
test.each([
  [1280, 720, [SLIDE_W_IN / 1280, 0, 0, SLIDE_W_IN, SLIDE_H_IN]],
  [1280, 1440, [SLIDE_H_IN / 1440, SLIDE_W_IN / 4, 0, SLIDE_W_IN / 2, SLIDE_H_IN]],
  [1280, 360, [SLIDE_W_IN / 1280, 0, SLIDE_H_IN / 4, SLIDE_W_IN, SLIDE_H_IN / 2]],
])('a strip of %d by %d stands in the middle of its slide, as large as it can', (width, height, inches) => {
  const { scale, x, y, w, h } = placeBand(width, height);
  for (const [at, value] of [scale, x, y, w, h].entries()) expect(value).toBeCloseTo(inches[at]!, 9);
});

test.each([
  ['FFFFFF', 1],
  ['#000000', 0],
  ['fff', 1],
  ['', 1],
  ['#ff0000', 0.2126],
])('%j is as bright as %d', (colour, luminance) => {
  expect(relativeLuminance(colour)).toBeCloseTo(luminance, 9);
});
