import { expect, test } from 'vitest';
import { allShapes, DEFAULT_TEXT_INSET } from './shapes.ts';

/** These hold their words between their parts, or have no inside. */
const OPEN = new Set(['ring', 'frame', 'line', 'arc', 'bracket', 'wave']);

test.each(allShapes().map((shape) => [shape.id, shape] as const))(
  '%s stays in its box, and its words in it',
  (id, shape) => {
    document.body.innerHTML = `<svg viewBox="0 0 100 100" width="100" height="100"><path fill-rule="evenodd" d="${shape.path}"/></svg>`;
    const path = document.querySelector('path')!;
    const { x, y, width, height } = path.getBBox();
    expect(
      [Math.min(x, y) >= -0.5, Math.max(x + width, y + height) <= 100.5],
      `${x} ${y} ${width} ${height}`,
    ).toEqual([true, true]);
    const [top, right, bottom, left] = shape.textInset ?? DEFAULT_TEXT_INSET;
    expect([top + bottom < 90, left + right < 90]).toEqual([true, true]);
    if (OPEN.has(id)) return;
    const svg = document.querySelector('svg')!;
    const turn = svg
      .createSVGMatrix()
      .translate(50, 50)
      .rotate(-(shape.rotate ?? 0))
      .translate(-50, -50);
    // The words stand in the middle, a line high: their ends are the first to leave the shape.
    const middle = (top + 100 - bottom) / 2;
    for (const across of [left + 2, (left + 100 - right) / 2, 98 - right]) {
      const point = Object.assign(svg.createSVGPoint(), { x: across, y: middle }).matrixTransform(turn);
      expect(path.isPointInFill(point), `${across} ${middle}`).toBe(true);
    }
  },
);
