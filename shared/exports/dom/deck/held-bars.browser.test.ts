/*
 * Compares where a sticky and a fixed bar stand on the page before holdBars and after a long
 * scroll.
 */
import { expect, test } from 'vitest';
import { holdBars, scrollDownTo } from './held-bars.ts';

test('while a long page is scrolled, its bars stay where they were on it', () => {
  document.body.innerHTML = `<main style="position:relative;margin:30px">
    <nav style="position:sticky;top:0">Menu</nav><p style="height:5000px">Words</p>
    <aside style="position:fixed;right:10px;bottom:20px;padding:5px">Help</aside></main>`;
  const places = () =>
    [...document.querySelectorAll('nav, aside')].map((bar) => {
      const { left, top, width, height } = bar.getBoundingClientRect();
      // With scrollY added, a bar that still followed the window would come out about 2000 lower.
      return [left, top + scrollY, width, height].map(Math.round);
    });
  const before = places();
  holdBars();
  expect(scrollDownTo(2000)).toBe(2000);
  expect(places()).toEqual(before);
});
