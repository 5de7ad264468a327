/*
 * Runs view zoom in a real browser: `hear` plays the shell's messages and `posted` reads what the
 * frame answers. The listeners are installed once and the zoom state outlives a test, so after
 * each one the mode goes back to "off" and the inline styles and viewport are reset.
 */
import { afterEach, beforeAll, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { openFrame } from '../test-frame.ts';
import { anchoredScroll, installViewZoom, stageFitWidth, viewUiZoom } from './view-zoom.ts';

beforeAll(() => {
  installViewZoom();
});
afterEach(async () => {
  openFrame('').hear('view-zoom:set', { mode: 'off', zoom: 1 });
  document.documentElement.removeAttribute('style');
  document.body.removeAttribute('style');
  await page.viewport(414, 896);
});

/**
 * `dispatchEvent` answers false once a listener has prevented the default, so the result tells
 * whether the frame took the event.
 */
const wheel = (ctrlKey: boolean) =>
  document.body.dispatchEvent(
    new WheelEvent('wheel', {
      deltaY: -40,
      ctrlKey,
      clientX: 100,
      clientY: 50,
      bubbles: true,
      cancelable: true,
    }),
  );
const key = (name: string) =>
  document.body.dispatchEvent(
    new KeyboardEvent('keydown', { key: name, ctrlKey: true, bubbles: true, cancelable: true }),
  );

test('keys and the wheel are the browser’s until the shell zooms, then they are handed to it', () => {
  const { hear, posted } = openFrame('<p>x</p>');
  expect([key('='), wheel(true)]).toEqual([true, true]);
  hear('view-zoom:set', { mode: 'frame', zoom: 1 });
  // A wheel turn without Ctrl is ordinary scrolling and stays with the browser in every mode.
  expect([key('='), wheel(true), wheel(false)]).toEqual([false, false, true]);
  expect(posted('view-zoom:key')).toEqual([{ action: 'in' }]);
  expect(posted('view-zoom:wheel')).toEqual([{ deltaY: -40, deltaMode: 0, x: 100, y: 50 }]);
});

test.each([
  ['frame', 2, 0.5],
  ['frame', 0.6, 1.667],
  ['stage', 2, 1],
  ['off', 2, 1],
] as const)('in mode "%s" at %s the tools are drawn by %s', (mode, zoom, factor) => {
  openFrame('').hear('view-zoom:set', { mode, zoom });
  expect(viewUiZoom()).toBe(factor);
});

test('a slide fits with room around it and above what the shell covers', async () => {
  await page.viewport(1000, 600);
  // The width decides: 1000 - 40 = 960, while the height would allow (600 - 32) * 16 / 9, about
  // 1010.
  expect(stageFitWidth()).toBe(960);
  document.documentElement.style.setProperty('--lx-stage-reserve-b', '120px');
  // With the reserve the height decides: (600 - 32 - 120) * 16 / 9 is about 796.4.
  expect(stageFitWidth()).toBeCloseTo(796.4, 1);
  const { hear, posted } = openFrame('');
  hear('view-zoom:set', { mode: 'stage', zoom: 1 });
  expect(posted('view-zoom:metrics').at(-1)).toEqual({ fit: stageFitWidth() / 1280 });
});

test('a document tells the width of its paper, any other page none', () => {
  const { hear, posted } = openFrame(
    '<div data-lx-doc data-lx-doc-mode="paged"><section data-lx-doc-tab style="width:300px"></section></div>',
  );
  // 300 px of paper and 48 px around it make the 348 expected below.
  hear('view-zoom:set', { mode: 'frame', zoom: 1 });
  document.body.innerHTML = '<p>x</p>';
  hear('view-zoom:set', { mode: 'frame', zoom: 1 });
  expect(posted('view-zoom:metrics')).toEqual([
    { docW: 348, viewW: innerWidth },
    { docW: null, viewW: innerWidth },
  ]);
});

// Scroll and anchor before, widths of the frame before and after, of the page before and after; the scroll afterwards.
test.each([
  ['the anchor keeps its place', { sx: 0, sy: 100, ax: 0, ay: 50, w0: 800, w1: 400 }, { x: 0, y: 125 }],
  ['never above the page', { sx: 0, sy: 0, ax: 0, ay: 100, w0: 400, w1: 800 }, { x: 0, y: 0 }],
  ['a frame without width', { sx: 3, sy: 4, ax: 0, ay: 0, w0: 0, w1: 800 }, { x: 3, y: 4 }],
  [
    'a share of the page',
    { sx: 0, sy: 0, ax: 400, ay: 0, w0: 800, w1: 400, sw0: 800, sw1: 600 },
    { x: 100, y: 0 },
  ],
])('anchored scrolling: %s', (_, view, scroll) => {
  // First row: the ratio is 0.5, so y = 100 + 50 - 50 * 0.5 = 125. Last row: the anchor lies at
  // 400 / 800, half of the page, so x = 0.5 * 600 - 400 * 0.5 = 100, within the limit of 600 -
  // 400.
  expect(anchoredScroll(view)).toEqual(scroll);
});

test('the line under the pointer stays there, also when all lines above it break anew', async () => {
  await page.viewport(800, 600);
  const line = (name: string) => `<p id="${name}" style="margin:0">${'apples and ladders '.repeat(12)}</p>`;
  const { hear, at } = openFrame(Array.from({ length: 60 }, (_, i) => line(`p${i}`)).join(''));
  hear('view-zoom:set', { mode: 'frame', zoom: 1 });
  scrollTo(0, 900);
  const target = document.elementFromPoint(100, 300)!;
  const words = at(`#${target.id}`);
  const { top } = words.getBoundingClientRect();
  // The wheel turn only records the anchor and its line; the smaller viewport below stands for the
  // shell's answer, and its resize does the scrolling.
  words.dispatchEvent(
    new WheelEvent('wheel', {
      deltaY: -40,
      ctrlKey: true,
      clientX: 100,
      clientY: top + 5,
      bubbles: true,
      cancelable: true,
    }),
  );
  await page.viewport(400, 300);
  // Half the width means half the distance from the top. The precision of -1 allows a difference
  // of up to 5 px.
  await expect.poll(() => Math.round(words.getBoundingClientRect().top)).toBeCloseTo(Math.round(top / 2), -1);
});

// A pause of 250 ms outlasts the 240 ms in which the frame follows the slide, so that row relies
// on the last correction made by the timer.
test.each([0, 250])(
  'a slide keeps the point under the anchor while it grows, after a pause of %i ms',
  async (busyMs) => {
    await page.viewport(800, 450);
    const { hear, at } = openFrame(
      '<main><section data-lumivex-slide data-lxp-on-stage style="aspect-ratio:16/9;background:#eee"></section></main>',
    );
    document.body.style.margin = '0';
    hear('view-zoom:set', { mode: 'stage', zoom: 1 });
    // The share of the slide's width that lies left of the anchor at x = 300.
    const shareAt = () => {
      const { left, width } = at('section').getBoundingClientRect();
      return (300 - left) / width;
    };
    await expect.poll(() => Math.round(at('section').getBoundingClientRect().width)).toBe(1280);
    const before = shareAt();
    hear('view-zoom:set', { mode: 'stage', zoom: 2, anchor: { x: 300, y: 200 }, animate: true });
    // Blocks the thread on purpose, so that neither frames nor timers run meanwhile.
    for (const begun = performance.now(); performance.now() - begun < busyMs; );
    await expect.poll(() => Math.round(at('section').getBoundingClientRect().width)).toBe(2560);
    await expect.poll(shareAt).toBeCloseTo(before, 2);
  },
);
