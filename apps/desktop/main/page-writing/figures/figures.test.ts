/*
 * Checks, without a browser, the steps between loosely formed input and a drawn figure.
 * Expressions are compiled and evaluated at one x, or must be refused; the readers get faulty
 * entries and must drop those but keep the rest, or return undefined when nothing usable is left.
 * Two further tests look at results: the number of pieces in a curve's path, and the places of
 * packed rooms. The tests share no state and can run in any order.
 */
import { expect, it } from 'vitest';
import { compileExpr } from './expression.ts';
import { readFloorPlanSpec } from './floor-plan.ts';
import { readGeometrySpec } from './geometry.ts';
import { buildGraphFigure, readGraphSpec } from './graph.ts';
import { packRooms } from './pack-rooms.ts';
import { readVennSpec } from './venn.ts';

// Each row is a text, an x and the expected y. Powers group from the right, so 2^3^x at 2 is 2^9 =
// 512. The comma is a decimal point in 0,5x but parts the arguments in max(0,5), which gives 5 + 4
// = 9. The cube root of -8 is -2 here, where Math.pow(-8, 1 / 3) gives NaN.
it.each([
  ['y = -x^2 + 3', 2, -1],
  ['f(x) = 2x(x+1)(x-1)', 3, 48],
  ['2^3^x', 2, 512],
  ['f(x) = x² − 2x³ + x¹⁰', 2, 1012],
  ['2ˣ + e²ˣ', 0, 2],
  ['2ˣ', 3, 8],
  ['y = 0,5x + x⁻¹', 2, 1.5],
  ['max(0,5) + x^{2}', 2, 9],
  ['sin²(x)', 1, Math.sin(1) ** 2],
  ['2^-x', 1, 0.5],
  ['sin 2x / x', 1, Math.sin(2)],
  ['sin^2(x) + cos^2(x)', 0.7, 1],
  ['2|x - 1| + |x||x|', -2, 10],
  ['3 · √(x+2) − 1/2π', 2, 6 - Math.PI / 2],
  ['x^(1/3)', -8, -2],
  ['1e3x', 2, 2000],
  ['Math.max(x, 4)', 1, 4],
])('reads %s', (text, x, y) => {
  expect(compileExpr(text)?.(x)).toBeCloseTo(y, 9);
});

// Refusal means undefined, not an exception. The 150 brackets are balanced, so it is their depth
// that is refused.
it.each([
  '',
  'x +',
  '(x',
  'x)',
  'alert(1)',
  'constructor',
  'x; 1',
  'sin⁻¹(x)',
  'pow(x)',
  'y',
  `${'('.repeat(150)}x${')'.repeat(150)}`,
  `x[0]`,
])('reads nothing in %j', (text) => {
  expect(compileExpr(text)).toBe(undefined);
});

const ends = ({ min, max }: { min: number; max: number }) => [min, max];

// Columns: a name, the answer, then the expected ends of x and y. In the loose case 2x spans 10 on
// 0 to 5, far less than the stated 1000, so its own heights are used with a tenth added at both
// ends: -1 to 11.
it.each([
  [
    'widened to its points',
    {
      points: [
        { x: 3, y: 1 },
        { x: 9, y: 2 },
      ],
    },
    [-5, 9],
    [0, 2],
  ],
  [
    'too loose',
    { curves: [{ expr: '2x' }], x: { min: 0, max: 5 }, y: { min: 0, max: 1000 } },
    [0, 5],
    [-1, 11],
  ],
  ['stated so that a point is missed', { points: [{ x: 1, y: 10 }], y: { min: 0, max: 5 } }, [-5, 5], [-1, 11]],
  ['stated well', { curves: [{ expr: 'x' }], y: { min: -6, max: 6 } }, [-5, 5], [-6, 6]],
  ['turned round', { curves: [{ expr: 'x' }], x: { min: 4, max: 2 } }, [-5, 5], [-5, 5]],
  ['cut where a curve runs away', { curves: [{ expr: '1/x^3' }] }, [-5, 5], [-100, 100]],
  ['whole where a cut would show nothing', { curves: [{ expr: 'x + 10000' }] }, [-5, 5], [-1000.5, 11005.5]],
])('a graph has ranges: %s', (_, answer, x, y) => {
  const spec = readGraphSpec(answer)!;
  expect(ends(spec.x)).toEqual(x);
  expect(ends(spec.y)[0]).toBeCloseTo(y[0]!, 6);
  expect(ends(spec.y)[1]).toBeCloseTo(y[1]!, 6);
});

it('drops what a figure cannot hold', () => {
  expect(readGraphSpec({ curves: [{ expr: 'nonsense(x)' }], points: [{ x: '1', y: 2 }] })).toBe(undefined);
  // The blank set takes none of the three places, and Fish comes too late for one. Set names match
  // whatever their case and outer spaces, and a repeated one counts once.
  const venn = readVennSpec({
    sets: ['Cats', ' ', 'Dogs', 'Birds', 'Fish'],
    items: [
      { text: 'Pet', in: ['dogs ', 'CATS', 'cats', 'Stones'] },
      { text: 'Rock', in: ['Stones'] },
      { in: ['Cats'] },
    ],
  });
  expect(venn).toMatchObject({
    sets: ['Cats', 'Dogs', 'Birds'],
    items: [
      { text: 'Pet', in: [0, 1] },
      { text: 'Rock', in: [] },
    ],
  });
  // The sizes 0 and 10,000 lie just outside what is allowed; a width given as text is converted.
  const rooms = [
    { name: 'A', width: 0, depth: 2 },
    { name: 'B', width: '3', depth: 2 },
    { name: 'C', width: 2, depth: 10_000 },
  ];
  expect(readFloorPlanSpec({ rooms, unit: ' ' })).toMatchObject({
    rooms: [{ name: 'B', width: 3, depth: 2 }],
    unit: 'm',
  });
  const points = [
    { name: 'A', x: 0, y: 0 },
    { name: 'B', x: 1, y: 0 },
    { name: 'A', x: 9, y: 9 },
  ];
  expect(readGeometrySpec({ points, segments: [{ from: 'A', to: 'A' }] })).toBe(undefined);
  const geometry = readGeometrySpec({
    points,
    segments: [{ from: 'A ', to: 'B' }],
    angles: [
      { at: 'Z', from: 'A', to: 'B' },
      { at: 'A', from: 'B', to: 'B', right: 'true' },
    ],
  });
  expect(geometry?.points.get('A')).toEqual({ x: 0, y: 0 });
  expect(geometry?.angles).toMatchObject([{ at: 'A', right: false }]);
});

// tan has poles near ±1.57 within this range, hence three pieces; floor(x/4) takes the values -2,
// -1, 0 and 1, hence four. The steep sine must stay whole.
it.each([
  ['1/x', 2],
  ['tan(x)', 3],
  ['floor(x/4)', 4],
  ['x^9', 1],
  ['100 sin(40x)', 1],
  ['sqrt(x)', 1],
])('draws %s in %i pieces', (expr, pieces) => {
  const spec = readGraphSpec({ curves: [{ expr }], x: { min: -4.5, max: 4.5 }, y: { min: -5, max: 5 } })!;
  const html = buildGraphFigure(spec, { id: 'a', lang: 'en', surface: 'doc' });
  // The stroke width tells the curve from the grid and the axes.
  const line = html.match(/d="([^"]*)" stroke-width="2.6"/)![1]!;
  expect(line.match(/M/g)).toHaveLength(pieces);
});

it('puts rooms beside each other, never over each other', () => {
  for (let seed = 1; seed < 60; seed++) {
    // Sizes run from 1 to 9 in steps of a half and depend only on the seed and the index, so a
    // failure can be repeated.
    const size = (i: number) => 1 + ((seed * 7919 + i * 104729) % 17) / 2;
    const rooms = Array.from({ length: 1 + (seed % 10) }, (_, i) => ({
      name: 'r',
      width: size(i),
      depth: size(i + 20),
    }));
    const { places, width, height } = packRooms(rooms);
    for (const [i, a] of places.entries()) {
      expect([a.width, a.height]).toEqual([rooms[i]!.width, rooms[i]!.depth]);
      expect(a.x + a.width <= width + 1e-9 && a.y + a.height <= height + 1e-9).toBe(true);
      for (const b of places.slice(i + 1)) {
        // Two rooms are apart as soon as one direction separates them; 1e-9 lets walls touch
        // despite rounding.
        const apart =
          a.x + a.width <= b.x + 1e-9 ||
          b.x + b.width <= a.x + 1e-9 ||
          a.y + a.height <= b.y + 1e-9 ||
          b.y + b.height <= a.y + 1e-9;
        expect(apart, `seed ${seed}`).toBe(true);
      }
    }
  }
});
