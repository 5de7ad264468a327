import { expect, test } from 'vitest';
import { changedAgo } from './folder-pages.ts';
import { computeLayout, MOST_MAPPED, placesAround } from './site-map-layout.ts';

const pages = (count: number, home = -1) =>
  Array.from({ length: count }, (_, at) => ({ at, isHome: at === home }));

test.each([
  [0, [216, 268, 134, 161, 204, 243, 11, 760, 410]],
  [2, [214, 265, 133, 159, 202, 241, 11, 876, 473]],
  [7, [159, 197, 99, 118, 155, 183, 8, 1166, 630]],
  [20, [140, 174, 87, 104, 139, 164, 7, 1920, 1037]],
])('the sizes of a map with %d spokes', (n, sizes) => {
  const { spokeW, hubW, spokeThumbH, hubThumbH, spokeH, hubH, edgeW, W, H } = computeLayout(pages(n + 1));
  expect([spokeW, hubW, spokeThumbH, hubThumbH, spokeH, hubH, edgeW, W, H]).toEqual(sizes);
});

test('the hub is the home page, else the first', () => {
  expect(computeLayout(pages(3, 1))).toMatchObject({ home: { at: 1 }, spokes: [{ at: 0 }, { at: 2 }] });
  expect(computeLayout(pages(3)).home?.at).toBe(0);
  expect(computeLayout([])).toMatchObject({ home: null, n: 0 });
});

test('no node of any map touches another, with or without the add tile', () => {
  const touching: string[] = [];
  for (let n = 0; n <= MOST_MAPPED; n++) {
    const layout = computeLayout(pages(n + 1));
    for (const count of [n, n + 1]) {
      const spokes = placesAround(layout, count).map((place) => ({
        ...place,
        w: layout.spokeW,
        h: layout.spokeH,
      }));
      const boxes = [{ x: 0, y: 0, w: layout.hubW, h: layout.hubH }, ...spokes];
      const overlaps = boxes.some((a, at) =>
        boxes
          .slice(0, at)
          .some((b) => Math.abs(a.x - b.x) < (a.w + b.w) / 2 && Math.abs(a.y - b.y) < (a.h + b.h) / 2),
      );
      if (overlaps || spokes.length !== count) touching.push(`${count} around ${n}`);
    }
  }
  expect(touching).toEqual([]);
});

test('how long ago an item has changed is never in the future', () => {
  expect(changedAgo(Date.now() + 500_000, 'en')).toBe('now');
  expect([undefined, 0, -1].map((time) => changedAgo(time))).toEqual(['', '', '']);
});
