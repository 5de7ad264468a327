/*
 * Checks which box a pointer is matched to, on which side and along which axis.
 */
import { expect, test } from 'vitest';
import { type DropBox, dropSlot } from './drop-slot.ts';

const box = (left: number, top: number): DropBox => ({ left, top, right: left + 10, bottom: top + 10 });

test.each<[string, [number, number], DropBox[], string | null]>([
  ['left half of a box in a row', [22, 5], [box(0, 0), box(20, 0)], 'before 1 x'],
  ['right half of it', [28, 5], [box(0, 0), box(20, 0)], 'after 1 x'],
  ['below the last of a column', [5, 40], [box(0, 0), box(0, 20)], 'after 1 y'],
  ['as near to both, by the centre', [14.9, 2], [box(0, 0), box(20, -6)], 'after 0 x'],
  ['nothing there', [1, 1], [], null],
])('%s', (_, [x, y], boxes, expected) => {
  const slot = dropSlot(x, y, boxes);
  expect(slot && `${slot.insertBefore ? 'before' : 'after'} ${slot.index} ${slot.axis}`).toBe(expected);
});
