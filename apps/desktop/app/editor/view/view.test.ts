/*
 * Checks the numbers behind the stage: how much height floating bars reserve at the foot of a
 * frame, where the zoom pill finds room, and how steps, wheel turns and typed figures become
 * levels. The geometry works on plain rectangles built by one helper, so nothing has to be laid
 * out. Fixed cases pin exact distances, and a random run looks for overlaps that they miss.
 */
import { expect, test } from 'vitest';
import { INSET, PILL_H, PILL_W, placeFloatingPill } from './floating-pill.ts';
import { bottomReserve, overlap, type Rect } from './stage-reserve.ts';
import { steppedZoom, typedZoom, wheeledZoom } from './zoom-levels.ts';

const rect = (left: number, top: number, width: number, height: number): Rect => ({
  left,
  top,
  width,
  height,
  right: left + width,
  bottom: top + height,
});
const frame = rect(0, 50, 1000, 500);

// The frame ends at 550, so a bar whose top is at 500 reserves 550 − 500 + 12 = 62. The panel
// would come to 257 by the same sum, but is held at 200.
test.each([
  ['a bar at the foot', [rect(400, 500, 200, 40)], 62],
  ['a bar in the upper half', [rect(400, 100, 200, 40)], 0],
  ['a bar beside the frame', [rect(1000, 500, 200, 40)], 0],
  ['a bar without a size', [rect(400, 500, 0, 0)], 0],
  ['a panel over most of it', [rect(400, 305, 200, 300)], 200],
  ['the higher of two', [rect(0, 500, 90, 40), rect(200, 450, 90, 90)], 112],
])('%s: the frame keeps the right height free', (_, floaters, reserved) => {
  expect(bottomReserve(frame, floaters)).toBe(reserved);
  expect(bottomReserve(rect(0, 0, 0, 500), floaters)).toBe(0);
});

const canvas = rect(0, 50, 1000, 750);
const place = (...floaters: Rect[]) => placeFloatingPill(canvas, floaters, 1000, 800);

test('the pill floats in the corner, in line with its neighbour, beside what is there, or above it', () => {
  expect(place()).toEqual({ right: INSET, bottom: INSET });
  expect(place(rect(400, 740, 200, 44))).toEqual({ right: INSET, bottom: 20 });
  // The bar begins 100 from the right edge, and a gap of 10 makes 110. The next bar leaves no room
  // beside it, so the pill goes above: 800 − 740 + 10 = 70.
  expect(place(rect(900, 750, 80, 30))).toEqual({ right: 110, bottom: 17 });
  expect(place(rect(100, 740, 880, 44))).toEqual({ right: INSET, bottom: 70 });
  expect(placeFloatingPill(rect(0, 0, PILL_W + 2 * INSET - 1, 800), [], 1000, 800)).toBeNull();
});

test('the pill covers none of up to three bars, wherever they float', () => {
  const random = (from: number, to: number) => Math.round(from + Math.random() * (to - from));
  for (let run = 0; run < 2000; run++) {
    const bars = Array.from({ length: random(1, 3) }, () =>
      rect(random(0, 800), random(500, 760), random(40, 700), random(20, 60)),
    );
    const { right, bottom } = place(...bars)!;
    const pill = rect(1000 - right - PILL_W, 800 - bottom - PILL_H, PILL_W, PILL_H);
    const covered = bars.filter((bar) => overlap(pill, bar));
    expect(covered, JSON.stringify({ bars, pill })).toEqual([]);
  }
});

test('levels step from wherever they are, turn with the wheel and can be typed', () => {
  expect([steppedZoom(91.4, 'in'), steppedZoom(91.4, 'out'), steppedZoom(400, 'in')]).toEqual([100, 90, 400]);
  // 99.7 already reads as 100, so a step to 100 would look like no change.
  expect(steppedZoom(99.7, 'in')).toBe(110);
  expect(wheeledZoom(100, { deltaY: -100, deltaMode: 0 })).toBeCloseTo(124.6, 1);
  // Three lines count as 48, are held to 22, and give 100 · e^−0.22.
  expect(wheeledZoom(100, { deltaY: 3, deltaMode: 1 })).toBeCloseTo(80.3, 1);
  expect(['130', ' 62,6 %', '9', 'x', ''].map(typedZoom)).toEqual([130, 63, 25, null, null]);
});
