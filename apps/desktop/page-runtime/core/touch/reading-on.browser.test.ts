/*
 * Scrolls, types and moves a mouse in one tall page, and checks which booleans reach the host as
 * page:reads-on. The page, the listeners and the list of messages last through both tests, so
 * expectations look only at what came after a known count. The second test starts from the false
 * that ends the first.
 */
import { beforeAll, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { beginFrame } from '../frame/test-mode.ts';
import { openFrame, type TestFrame } from '../test-frame.ts';
import { installReadingOn } from './reading-on.ts';

let frame: TestFrame;
beforeAll(() => {
  installReadingOn();
  frame = openFrame('<p contenteditable="true">one</p><div style="height: 5000px"></div>');
  beginFrame({ touch: true });
});

const told = () => frame.posted('page:reads-on');
const nextFrames = () => new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));
async function scrollThrough(...places: number[]): Promise<boolean[]> {
  const before = told().length;
  for (const top of places) {
    scrollTo({ top, behavior: 'instant' });
    // Places set without a wait between them would come as one scroll event; the frames let each
    // be heard by itself.
    await nextFrames();
  }
  return told().slice(before);
}

test('whoever reads on or writes has the words free, until they go back or leave the writing', async () => {
  // It is opened there.
  expect(await scrollThrough(1000)).toEqual([]);
  // From 1000, 10 px is under the 24 that count and 40 is over; 1490 is only 10 behind the
  // furthest, 1500.
  expect(await scrollThrough(1010, 1040, 1500, 1490)).toEqual([true]);
  expect(await scrollThrough(1470, 1460, 1100)).toEqual([false]);
  const text = frame.at('p');
  text.focus();
  text.dispatchEvent(new InputEvent('input', { bubbles: true }));
  text.dispatchEvent(new InputEvent('input', { bubbles: true }));
  expect(told().slice(2)).toEqual([true]);
  text.blur();
  await vi.waitFor(() => expect(told().slice(2)).toEqual([true, false]));
});

test('beside a mouse, nothing has to step aside in a wide window; in a small one it is back when the mouse moves', async () => {
  beginFrame({ touch: false });
  await page.viewport(1100, 700);
  expect(await scrollThrough(2000, 3000, 2000)).toEqual([]);
  await page.viewport(640, 300);
  await nextFrames();
  const before = told().length;
  const move = (movementX: number) =>
    document.dispatchEvent(new PointerEvent('pointermove', { pointerType: 'mouse', movementX }));
  frame.at('p').dispatchEvent(new InputEvent('input', { bubbles: true }));
  // No movement means a mouse that rests, so the true stands until the next call.
  move(0);
  expect(told().slice(before)).toEqual([true]);
  move(3);
  expect(told().slice(before)).toEqual([true, false]);
});
