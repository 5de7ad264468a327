/*
 * Checks resizedBox as plain arithmetic, without a page: one box of 200 by 100 is dragged by a
 * handle, and left, top, width and height are compared.
 */
import { expect, test } from 'vitest';
import { type ResizeHandle, resizedBox, type Sizing } from './resize-box.ts';

const start = { left: 100, top: 50, width: 200, height: 100 };
const within = { width: 1000, height: 500 };

// In proportion from nw by -20, -50, the width would grow by 1.1 and the height by 1.5. The height
// leads, giving 300 by 150, and the fixed corner at (300, 150) puts left and top at 0.
test.each<[string, ResizeHandle, number, number, Sizing, number[]]>([
  ['the side that is dragged', 'e', 30, 99, {}, [100, 50, 230, 100]],
  ['two sides at a corner', 'nw', 30, -20, {}, [130, 30, 170, 120]],
  ['never to less than can be held', 'w', 500, 0, {}, [284, 50, 16, 100]],
  ['in proportion, led by what changed more', 'se', 100, 10, { keepAspect: true }, [100, 50, 300, 150]],
  ['in proportion from the other corner', 'nw', -20, -50, { keepAspect: true }, [0, 0, 300, 150]],
  ['a side has no proportion to keep', 's', 0, 50, { keepAspect: true }, [100, 50, 200, 150]],
  ['up to the edge, where the opposite side stays', 'w', -400, 0, { within }, [0, 50, 300, 100]],
  ['up to the edge below', 's', 0, 900, { within }, [100, 50, 200, 450]],
  ['up to the first edge in proportion', 'se', 5000, 0, { within, keepAspect: true }, [100, 50, 900, 450]],
])('a box grows and shrinks: %s', (_, handle, dx, dy, sizing, after) => {
  const { left, top, width, height } = resizedBox(start, handle, dx, dy, sizing);
  expect([left, top, width, height]).toEqual(after);
});
