/*
 * Runs `placeCard` through a table of situations: no anchor, an anchor at either side, in the
 * middle, at the foot or in a corner, and cards too tall for their place. Every case starts from
 * the same window and card and overrides only what it is about.
 */
import { expect, test } from 'vitest';
import { type CardPlacement, type CardPlacementInput, placeCard } from './place-card.ts';

const window = { cardW: 300, cardH: 200, vw: 1000, vh: 800 };
/**
 * A 40 by 40 anchor, so its centre lies 20 further in: `at(100, 300)` has its centre at 120,
 * within the 280 that count as the side.
 */
const at = (left: number, top: number) => ({ anchor: { left, top, width: 40, height: 40 } });

test.each<[string, Partial<CardPlacementInput>, Partial<CardPlacement>]>([
  ['no anchor', {}, { side: 'none', top: 300, left: 350, pointerX: 150, pointerY: 28 }],
  ['an anchor at the left', at(100, 300), { side: 'beside', left: 152, top: 292, pointerY: 28 }],
  ['the same in a narrow window', { ...at(100, 300), vw: 700 }, { side: 'below', left: 12, pointerX: 108 }],
  ['right to left, at the right', { ...at(860, 300), rtl: true }, { side: 'beside', left: 548 }],
  ['right to left, at the left', { ...at(100, 300), rtl: true }, { side: 'below' }],
  ['the middle', at(480, 300), { side: 'below', top: 352, left: 350 }],
  ['the middle, above wished for', { ...at(480, 300), prefer: 'above' }, { side: 'above', top: 88 }],
  ['above wished for without room', { ...at(480, 100), prefer: 'above' }, { side: 'below', top: 152 }],
  ['the foot of the window', at(480, 700), { side: 'above', top: 488 }],
  ['a card too tall for either side', { ...at(480, 400), cardH: 700 }, { side: 'below', top: 88 }],
  ['a card taller than the window', { ...at(480, 400), cardH: 900 }, { side: 'below', top: 12 }],
  ['an anchor in the corner', at(960, 300), { left: 688, pointerX: 280 }],
  ['the foot at the left', at(10, 780), { side: 'beside', top: 588, pointerY: 182 }],
])('%s', (_where, input, expected) => {
  // Compares only the figures that a case names. For the last case, 772 is cut to 588 so that the
  // card ends 12 above the foot, and the pointer, 212 down the card, is held at 182.
  expect(placeCard({ ...window, ...input })).toMatchObject(expected);
});
