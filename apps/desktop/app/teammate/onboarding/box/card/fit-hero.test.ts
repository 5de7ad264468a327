/*
 * Gives fitHero a 4:3 picture and checks the scale it answers together with the size it measured
 * last.
 */
import { expect, test } from 'vitest';
import { fitHero } from './fit-hero.ts';

/** The words below the picture are 120 px high. */
test.each<[what: string, avail: number, maxW: number, width: number, media: number, fit: number]>([
  ['has room', 700, 600, 600, 450, 1],
  ['has a smaller picture', 500, 600, 507, 380, 1],
  ['is no narrower than that, but cut', 300, 600, 320, 180, 1],
  ['is half as high at least, then drawn smaller', 200, 600, 320, 120, 200 / 240],
  ['is never drawn too small to read', 60, 600, 320, 120, 0.5],
  ['is as narrow as the phone', 900, 280, 280, 210, 1],
])('a result that %s', (_, avail, maxW, width, media, fit) => {
  let seen = [0, 0];
  const measure = (w: number, height: number): number => {
    // Each call overwrites the one before: with 500 px to fill, 600 by 450 makes 570, so (500 -
    // 120) * 4/3 gives 507 by 380.
    seen = [Math.round(w), height];
    return height + 120;
  };
  expect([fitHero({ aspect: 4 / 3, measure }, avail, maxW).fit, ...seen]).toEqual([fit, width, media]);
});
