/*
 * With a faked clock, checks that a callback given to `whenHandsRest` runs once writing has paused
 * in a page or a field, and at once on a button.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { takeFrameReport } from '../reports/frame-reports.ts';
import { whenHandsRest } from './hands-rest.ts';

afterEach(() => {
  vi.useRealTimers();
  document.body.replaceChildren();
});

const press = () =>
  document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', { key: 'a', bubbles: true }));
const writeInPage = () => takeFrameReport('operation', { type: 'textEdit', elementId: 'a', newOuterHTML: '' });

test.each([
  ['iframe', writeInPage, 3500],
  ['input', press, 3500],
  ['button', press, 0],
])('in %s: it comes when the last letter is a while ago', (name, write, at) => {
  vi.useFakeTimers();
  const place = document.body.appendChild(document.createElement(name));
  place.focus();
  let shownAt = -1;
  const began = Date.now();
  whenHandsRest(() => {
    shownAt = Date.now() - began;
  });
  // Nine letters fall at 300 to 2700 ms, each within the 800 ms rest and so restarting it: 2700 +
  // 800 = 3500. The last round only lets time pass.
  for (let letter = 0; letter < 10; letter++) {
    vi.advanceTimersByTime(300);
    if (letter < 9) write();
  }
  vi.advanceTimersByTime(5000);
  expect(shownAt).toBe(at);
});
