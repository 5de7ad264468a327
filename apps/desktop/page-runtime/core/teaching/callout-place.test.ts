import { expect, test } from 'vitest';
import { type AvoidZone, type Box, placeCallout } from './callout-place.ts';

const viewport = { width: 1000, height: 600 };
const card = { width: 200, height: 80 };
const box = (left: number, top: number, width: number, height: number): Box => ({ left, top, width, height });
const button = (at: Box): AvoidZone => ({ ...at, weight: 2 });

test.each<[string, Box, AvoidZone[], ReturnType<typeof placeCallout>]>([
  ['below, by its middle', box(300, 100, 400, 50), [], { left: 400, top: 162, side: 'below', pointerX: 100 }],
  ['inside the left edge', box(0, 100, 20, 50), [], { left: 8, top: 162, side: 'below', pointerX: 18 }],
  ['inside the right edge', box(980, 100, 20, 50), [], { left: 792, top: 162, side: 'below', pointerX: 182 }],
  ['above near the foot', box(300, 500, 400, 50), [], { left: 400, top: 408, side: 'above', pointerX: 100 }],
  [
    'above rather than on a button',
    box(300, 200, 400, 50),
    [button(box(450, 270, 60, 30))],
    { left: 400, top: 108, side: 'above', pointerX: 100 },
  ],
  [
    'below when both sides cost the same',
    box(300, 200, 400, 50),
    [button(box(400, 262, 10, 10)), button(box(400, 108, 10, 10))],
    { left: 400, top: 262, side: 'below', pointerX: 100 },
  ],
  [
    'over a target that fills the view',
    box(0, 20, 1000, 560),
    [],
    { left: 400, top: 512, side: 'below', pointerX: 100 },
  ],
])('a card stands %s', (_where, target, avoid, place) => {
  expect(placeCallout(target, card, avoid, viewport)).toEqual(place);
});
