/*
 * Checks the ink's geometry and its painting without a real canvas. Strokes come from
 * `makeStroke`, as in the drawing layer, so their boxes are right for erasing and for leaving out
 * what can't be seen. The painting tests hand a recording context from `paper` to the drawing
 * functions and read back the order, widths and opacities.
 */
import { expect, test } from 'vitest';
import {
  addStroke,
  appendPoint,
  eraseAt,
  type InkPoint,
  makeStroke,
  pointSegmentDistance,
  strokeHit,
} from './ink.ts';
import { drawLaser, drawStroke, LASER_MS, paint } from './ink-painting.ts';

const at = (x: number, y: number, p = 0.5): InkPoint => ({ x, y, p });
/**
 * Lies on y = 0 with a width of 4, so an eraser of radius 10 reaches it from up to 12 away.
 */
const line = makeStroke('a', 'pen', '#000', 4, [at(0, 0), at(100, 0)]);

test('an eraser takes every stroke that it touches, and only those', () => {
  const dot = makeStroke('b', 'highlighter', '#000', 20, [at(50, 60)]);
  const ink = addStroke([line], dot);
  const left = (x: number, y: number) => eraseAt(ink, x, y, 10).map(({ id }) => id);
  expect(left(50, 12)).toEqual(['b']);
  expect(left(50, 12.1)).toEqual(['a', 'b']);
  // The dot's reach is 10 + 20 / 2 = 20, exactly its distance from here.
  expect(left(50, 40)).toEqual(['a']);
  // 13 to the right of the line's end: near its direction, but out of reach.
  expect(left(113, 0)).toEqual(['a', 'b']);
});

test('the distance to a line is that to its nearest point', () => {
  expect(pointSegmentDistance(5, 3, 0, 0, 10, 0)).toBe(3);
  expect(pointSegmentDistance(13, 4, 0, 0, 10, 0)).toBe(5);
  // Both ends are the same point, so there is no length to divide by.
  expect(pointSegmentDistance(3, 4, 0, 0, 0, 0)).toBe(5);
  expect(strokeHit(makeStroke('c', 'pen', '#000', 2, [at(0, 0), at(0, 0)]), 0, 5, 4)).toBe(true);
  expect(strokeHit(makeStroke('d', 'pen', '#000', 2, []), 0, 0, 4)).toBe(false);
});

test('a pen that rests adds no points', () => {
  const points = [at(0, 0)];
  // The step is about 0.42, below the least step of 0.75. `toBe` matters, as the layer relies on
  // getting the same list back.
  expect(appendPoint(points, at(0.3, 0.3))).toBe(points);
  expect(appendPoint(points, at(2, 0))).toHaveLength(2);
});

/** Notes what is drawn: its way of drawing, its width and its opacity. */
function paper() {
  const drawn: string[] = [];
  // Properties that were set are kept and read back; any other name answers a function that notes
  // fills, strokes and arcs. `save` and `restore` therefore change nothing here.
  const context = new Proxy({} as Record<string, unknown>, {
    get: (state, name: string) =>
      name in state
        ? state[name]
        : (...args: unknown[]) => {
            if (name === 'fill' || name === 'stroke')
              drawn.push(
                `${name} ${state.globalCompositeOperation} ${state.lineWidth ?? ''} ${state.globalAlpha}`,
              );
            if (name === 'arc') drawn.push(`arc ${args[2]}`);
          },
  });
  return { drawn, context: context as unknown as CanvasRenderingContext2D };
}

test('highlighter marks lie under the pen’s; what is out of sight is not drawn', () => {
  const { drawn, context } = paper();
  const mark = makeStroke('m', 'highlighter', '#ff0', 20, [at(0, 0), at(50, 0)]);
  const far = makeStroke('f', 'pen', '#000', 4, [at(0, 900), at(50, 900)]);
  // The pen's line comes first in the ink, yet the highlighter must be drawn first. The far line's
  // box starts at y = 896, below a view 100 high.
  paint(context, 200, 100, 1, 0, 0, [line, mark, far], null, [], 0);
  expect(drawn.map((entry) => entry.split(' ')[1])).toEqual(['multiply', 'source-over']);
});

test('a tap leaves a dot; pressure changes the width along the line', () => {
  const { drawn, context } = paper();
  drawStroke(context, makeStroke('t', 'pen', '#000', 1, [at(0, 0)]));
  expect(drawn[0]).toBe('arc 0.75');
  // Emptied in place, because the context goes on writing to this very list.
  drawn.length = 0;
  drawStroke(context, makeStroke('p', 'pen', '#000', 10, [at(0, 0, 0.1), at(9, 0, 0.5), at(18, 0, 0.9)]));
  // The mean pressures are 0.3 and 0.7, so the widths are about 7.6 and 12.4.
  const widths = drawn.map((entry) => Number(entry.split(' ')[2]));
  expect(widths).toHaveLength(2);
  expect(widths[0]).toBeLessThan(widths[1]!);
});

test('the laser’s trail fades piece by piece', () => {
  const { drawn, context } = paper();
  const now = 10_000;
  // The ages are 1800, 1350 and 450 ms. Only the last piece is young enough, and it has half its
  // life left.
  const trail = [LASER_MS * 2, LASER_MS * 1.5, LASER_MS / 2].map((age, x) => ({ x, y: 0, t: now - age }));
  drawLaser(context, trail, now);
  expect(drawn[0]).toBe('stroke source-over 3 0.275');
  expect(drawn.filter((entry) => entry.startsWith('stroke'))).toHaveLength(1);
});
