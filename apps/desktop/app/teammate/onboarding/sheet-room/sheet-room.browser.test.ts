/*
 * Checks the arithmetic of the sheet's room on plain numbers, then the shared viewport variables
 * and the scrolling on the real page. The variables live on the page's root and are counted across
 * holders, so a test that takes them has to release them all.
 */
import { afterEach, expect, test } from 'vitest';
import '../../../core/kit/dialogs/dialogs.css';
import '../steps/step-frame.css';
import { revealDelta, revealInSheet } from './reveal.ts';
import { fitVars, holdViewportVars } from './viewport-vars.ts';

afterEach(() => document.body.replaceChildren());

test.each([
  [null, 800, 800, 0],
  [{ height: 100, offsetTop: 50 }, 800, 800, 0],
  [{ height: 900, offsetTop: 0 }, 800, 800, 0],
  [{ height: 400.4, offsetTop: 500 }, 800, 400, 400],
  [{ height: 400, offsetTop: Number.NaN }, 800, 400, 0],
  [{ height: 400, offsetTop: 0 }, Number.NaN, 400, 0],
])('of %o in %i there is room for %i from %i on', (visible, inner, vh, vt) => {
  // A height of 100 is below the least of 120, so the whole window counts. An offset of 500 is cut
  // to 800 - 400 = 400, and one that is no number becomes 0.
  expect(fitVars(visible, inner)).toEqual({ vh, vt });
});

test('the room is told for as long as one sheet is open', () => {
  const told = () => document.documentElement.style.getPropertyValue('--tmo-vh');
  const [first, second] = [holdViewportVars(), holdViewportVars()];
  expect(told()).toBe(`${innerHeight}px`);
  first();
  // Releasing twice must count once, or the variable would vanish while the second sheet still
  // holds it.
  first();
  expect(told()).not.toBe('');
  second();
  expect(told()).toBe('');
});

/** In a view from 100 to 500, whose lowest 50 and highest 20 are covered. */
test.each([
  ['inside', 130, 400, 0],
  ['below', 440, 480, 38],
  ['above', 90, 110, -38],
  ['taller than the view', 200, 900, 72],
  ['taller, and at its top', 125, 900, 0],
])('a row %s moves', (_, top, bottom, by) => {
  // With the default gap of 8, rows have from 120 to 450. "below" moves 480 - 450 + 8 = 38. The
  // row from 200 to 900 can't fit, so its top decides: 200 - 120 - 8 = 72.
  expect(revealDelta({ top, bottom }, { top: 100, bottom: 500 }, 50, 20)).toBe(by);
});

test('a row is scrolled to in its sheet alone', () => {
  document.body.innerHTML = `<p id="out"></p><div class="tmo-sheet" style="height: 200px; display: flex">
    <div class="tmo-body"><div style="flex: none; height: 2000px"></div><p id="in" style="height: 20px">Row</p></div></div>`;
  expect(revealInSheet(document.getElementById('out')!)).toBe(0);
  // The answer is the distance asked for, so the test needn't wait for a smooth scroll to finish.
  expect(revealInSheet(document.getElementById('in')!)).toBeGreaterThan(400);
});
