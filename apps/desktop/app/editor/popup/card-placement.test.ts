/*
 * Checks where the card opens and from which point it grows, with plain numbers and no DOM. Fixed
 * cases walk through the choices of `placeCard`, then random placements test the one rule that
 * holds for all of them: the card stays inside the window. The expected corners follow from the
 * gap of 12 and the margin of 8, so changing either one moves them.
 */
import { describe, expect, test } from 'vitest';
import { type CardPlacement, growOrigin, placeCard } from './card-placement.ts';

/**
 * The page fills the whole window here. That matters for the random test, because the card is held
 * across by the stage and not by the window's width.
 */
const SCREEN = { card: { width: 300, height: 200 }, stage: { l: 0, r: 1280 }, viewport: { w: 1280, h: 800 } };

describe('the card opens', () => {
  const cases: [string, Partial<CardPlacement>, { x: number; y: number }][] = [
    [
      'right of an element, a little above the pointer',
      { anchor: { left: 100, top: 100, width: 400, height: 300 }, pointer: { x: 300, y: 250 } },
      { x: 512, y: 226 },
    ],
    [
      'no lower than 40 above the element’s end',
      { anchor: { left: 100, top: 100, width: 400, height: 300 }, pointer: { x: 300, y: 399 } },
      { x: 512, y: 360 },
    ],
    [
      'above the top of an element that is lower than that',
      { anchor: { left: 100, top: 300, width: 400, height: 20 }, pointer: { x: 300, y: 310 } },
      { x: 512, y: 280 },
    ],
    [
      'left of an element that reaches the right end',
      { anchor: { left: 600, top: 100, width: 600, height: 300 }, pointer: { x: 900, y: 200 } },
      { x: 288, y: 176 },
    ],
    [
      'under an element as wide as the page',
      { anchor: { left: 20, top: 100, width: 1240, height: 100 }, pointer: { x: 20, y: 150 } },
      { x: 8, y: 212 },
    ],
    [
      'under a line of text, with room for the next one',
      { text: true, anchor: { left: 100, top: 100, width: 50, height: 20 }, pointer: { x: 500, y: 110 } },
      { x: 350, y: 152 },
    ],
    [
      'above a text at the window’s foot',
      { text: true, anchor: { left: 100, top: 700, width: 50, height: 20 }, pointer: { x: 500, y: 710 } },
      { x: 350, y: 488 },
    ],
    ['right of and below a pointer in the upper left', { pointer: { x: 300, y: 300 } }, { x: 312, y: 300 }],
    ['left of and above a pointer in the lower right', { pointer: { x: 900, y: 700 } }, { x: 588, y: 500 }],
    [
      'at the page’s left end when it is wider than the page',
      { stage: { l: 400, r: 600 }, pointer: { x: 500, y: 300 } },
      { x: 408, y: 300 },
    ],
  ];
  // The case is spread last and so replaces the defaults. Cases without an anchor are placed by
  // the pointer alone.
  test.each(cases)('%s', (_, placement, corner) => {
    expect(placeCard({ ...SCREEN, text: false, pointer: { x: 0, y: 0 }, ...placement })).toEqual(corner);
  });

  test('always inside the window', () => {
    const random = (most: number) => Math.floor(Math.random() * most);
    for (let run = 0; run < 2000; run++) {
      // Anchors may have no size or reach far past the window's edges, as an element partly out of
      // sight does.
      const placement: CardPlacement = {
        ...SCREEN,
        text: random(2) === 1,
        pointer: { x: random(1280), y: random(800) },
        anchor: { left: random(1280), top: random(800), width: random(900), height: random(900) },
      };
      const { x, y } = placeCard(placement);
      // 1272 and 792 are the window's 1280 and 800 less the margin of 8.
      const isInside = x >= 8 && y >= 8 && x + 300 <= 1272 && y + 200 <= 792;
      // The inputs differ with each run of the test, so the message carries them; without it a
      // failure couldn't be repeated.
      expect(isInside, JSON.stringify({ placement, x, y })).toBe(true);
    }
  });
});

// The element's middle, seen from the card, is 300 - 512 = -212 across, held to 0, and 250 - 226 =
// 24 down. Without an element, or with a card that has no width yet, the fixed point 24, 0 is
// used.
test('it grows from the side of its element', () => {
  const card = { x: 512, y: 226, width: 300, height: 200 };
  expect(growOrigin(card, { left: 100, top: 100, width: 400, height: 300 })).toEqual({ x: 0, y: 24 });
  expect(growOrigin(card, null)).toEqual({ x: 24, y: 0 });
  expect(growOrigin({ ...card, width: 0 }, { left: 0, top: 0, width: 9, height: 9 })).toEqual({ x: 24, y: 0 });
});
