/*
 * Feeds small, round numbers to the drawing code and compares the points or text that come out,
 * without a DOM. Outlines are compared as path strings, connectors by their corners, and links by
 * the sides they pick and the shapes they miss. The markup tests run completeDrawMarkup from end
 * to end, so routing, outlines, labels and styles are checked there as they work together. Many
 * expected values are exact strings, so a change in rounding, attribute order or spacing fails
 * here too.
 */
import { describe, expect, test } from 'vitest';
import type { CanvasPoint, Site } from '../page/format/drawing-values.ts';
import { AI_MARK_BRAND, aiMarkSvg } from './ai-mark.ts';
import { bestSites, crosses, facingSites, hugs, runsAlong } from './best-sites.ts';
import type { CanvasRect } from './canvas-geometry.ts';
import { completeDrawMarkup } from './complete-markup.ts';
import { type Connector, curveControls, elbowWaypoints, layout, pathData } from './connector.ts';
import { connectorMarkup } from './connector-markup.ts';
import { arrowRight, regular, ring, roundRect, sector, snipRect, star, sun } from './shape-paths.ts';
import { allShapes, shapeById } from './shapes.ts';
import { withStyle } from './tag-text.ts';

// Long outlines are cut to their beginning, and splitting at ' Z ' picks the second closed part of
// a path. Corners lie on a circle of radius 50 round 50,50: the second one of regular(3) is 120
// degrees on from the top, at 50 + 43.3 = 93.3 and 50 + 25 = 75.
test.each([
  [regular(3), 'M 50 0 L 93.3 75 L 6.7 75 Z'],
  [regular(4, 0), 'M 100 50 L 50 100 L 0 50 L 50 0 Z'],
  [star(5, 0.5).slice(0, 38), 'M 50 0 L 64.69 29.77 L 97.55 34.55 L 7'],
  [roundRect(10, 10, 10, 10).slice(0, 42), 'M 10 0 L 90 0 A 10 10 0 0 1 100 10 L 100 9'],
  [snipRect(true, false, false, false), 'M 20 0 L 100 0 L 100 100 L 0 100 L 0 20 Z'],
  [snipRect(false, true, false, true), 'M 0 0 L 80 0 L 100 20 L 100 100 L 20 100 L 0 80 Z'],
  [arrowRight(), 'M 0 25 L 60 25 L 60 0 L 100 50 L 60 100 L 60 75 L 0 75 Z'],
  [ring(0.5).split(' Z ')[1], 'M 50 25 A 25 25 0 0 0 50 75 A 25 25 0 0 0 50 25 Z'],
  [sector(0, 90), 'M 50 50 L 100 50 A 50 50 0 0 1 50 100 Z'],
  [sector(0, 270, 'arc'), 'M 100 50 A 50 50 0 1 1 50 0'],
  [sector(180, 360, 'chord'), 'M 0 50 A 50 50 0 0 1 100 50 Z'],
  [sun().split(' Z ')[1], 'M 82 56 L 100 50 L 82 44'],
])('the outline %s', (path, expected) => {
  expect(path).toBe(expected);
});

test('every shape has an id of its own and can be drawn', () => {
  const shapes = allShapes();
  expect(new Set(shapes.map(({ id }) => id)).size).toBe(shapes.length);
  // A path has to start with a move and go on to at least one more command; the id is the message
  // when it doesn't.
  for (const { path, id } of shapes) expect(path, id).toMatch(/^M [^a-zA-Z]+[A-Z]/);
  expect(shapeById('')).toBeUndefined();
});

describe('connectors', () => {
  const end = (x: number, y: number, site?: Site) => ({ at: { x, y }, ...(site && { site }) });
  const written = (points: CanvasPoint[]) => points.map(({ x, y }) => `${x},${y}`).join(' ');

  // The rows go through the branches of elbowWaypoints: two or one corner, round one side,
  // straight, and ends without a site. In the last one the end lies behind the 'e' side, so the
  // single corner is ruled out and the route turns halfway, at x 15.
  test.each([
    [end(20, 30, 'e'), end(60, 70, 'w'), '20,30 40,30 40,70 60,70'],
    [end(20, 30, 'e'), end(60, 70, 'n'), '20,30 60,30 60,70'],
    [end(20, 30, 's'), end(60, 70, 'w'), '20,30 20,70 60,70'],
    [end(20, 30, 'n'), end(60, 70, 'n'), '20,30 20,27 60,27 60,70'],
    [end(20, 30, 'e'), end(60, 30, 'w'), '20,30 60,30'],
    [end(20, 30), end(60, 40), '20,30 40,30 40,40 60,40'],
    [end(20, 30), end(30, 70), '20,30 20,50 30,50 30,70'],
    [end(20, 30), end(60, 70, 'w'), '20,30 20,50 60,50 60,70'],
    [end(20, 30), end(60, 70, 'n'), '20,30 40,30 40,70 60,70'],
    [end(20, 30, 'e'), end(10, 70, 'n'), '20,30 15,30 15,70 10,70'],
  ])('an elbow from %j to %j', (from, to, route) => {
    expect(written(elbowWaypoints(from, to))).toBe(route);
  });

  test('a curve reaches out at least a little', () => {
    const { c1, c2 } = curveControls(end(20, 30, 'e'), end(60, 70, 'w'), 2);
    expect([c1.x, c1.y, c2.x, c2.y].map((number) => number.toFixed(2))).toEqual([
      '34.91',
      '30.00',
      '45.09',
      '70.00',
    ]);
    // The distance is 2.24, a third of it 0.75, so the least reach of 4 applies. Without sites
    // each control heads for the other end: 20 + 4 and 22 - 4.
    expect(curveControls(end(20, 30), end(22, 31), 1)).toEqual({ c1: { x: 24, y: 30 }, c2: { x: 18, y: 31 } });
  });

  test('line art fills the box of its line', () => {
    const line: Connector = {
      kind: 'line',
      from: end(20, 30),
      to: end(60, 70),
      startCap: 'none',
      endCap: 'none',
    };
    expect(pathData(layout(line, 2))).toBe('M 0 0 L 100 100');
    const { style, svg } = connectorMarkup(line, 2, 'k');
    expect(style).toBe('position:absolute;left:20%;top:30%;width:40%;height:40%');
    // The box is 40 wide and 40 high in percent; at aspect 2 it is seen as 80 by 40. The stroke
    // below is 2 * 100 / 540 = 0.37 in the same units.
    expect(svg).toContain('viewBox="0 0 80 40"');
    expect(svg).toContain('d="M 0 0 L 80 40" fill="none" stroke="#5f6368" stroke-width="0.37"');
    expect(svg).not.toContain('marker');
    // An aspect of 0 would make the viewBox empty; the width is held at 0.001 instead.
    expect(connectorMarkup(line, 0, 'k').svg).toContain('viewBox="0 0 0.001 40"');
  });
});

describe('links between shapes', () => {
  const rect = (left: number, top: number, width = 20, height = 20): CanvasRect => ({
    left,
    top,
    width,
    height,
  });

  // A shared stretch of height decides first, then one of width: the second pair shares x 15 to
  // 30, so it joins 's' to 'n'. The last pair only touches at a corner, which is an overlap of 0
  // and counts as diagonal.
  test.each([
    [rect(10, 10), rect(50, 20), 'e', 'w'],
    [rect(10, 10), rect(15, 50), 's', 'n'],
    [rect(10, 10), rect(50, 50), 'e', 'n'],
    [rect(50, 50), rect(10, 10), 'w', 's'],
    [rect(10, 10), rect(30, 30), 'e', 'n'],
  ])('%j faces %j', (a, b, from, to) => {
    expect(facingSites(a, b, 1)).toEqual({ from, to });
  });

  test('a line is judged by what it passes', () => {
    const at = (x: number, y: number) => ({ x, y });
    // The inside begins 0.6 within the edge at 10, so a line at 10.6 still passes by.
    expect(crosses(at(0, 10.6), at(90, 10.6), rect(10, 10))).toBe(false);
    expect(crosses(at(0, 10.7), at(90, 10.7), rect(10, 10))).toBe(true);
    expect(hugs(at(0, 10.3), at(90, 10.3), rect(10, 10))).toBe(true);
    // The two lines share x 9.5 to 10, more than the 0.4 that is needed; in the next case only
    // 0.25 is left.
    expect(runsAlong(at(0, 0), at(10, 0), at(9.5, 0.3), at(20, 0.3))).toBe(true);
    expect(runsAlong(at(0, 0), at(10, 0), at(9.75, 0.3), at(20, 0.3))).toBe(false);
  });

  // Straight across costs 40 for the length, 6 for the leg and 400 for the shape. Going from 'n'
  // to 'n' costs 66 + 18 + 20 = 104, with both sides unnatural, and wins.
  test('a link goes round the shape between its ends', () => {
    const between = rect(40, 10);
    const { points } = bestSites(rect(10, 10), rect(70, 10), [between], [], 1);
    for (let at = 1; at < points.length; at++)
      expect(crosses(points[at - 1]!, points[at]!, between)).toBe(false);
  });
});

describe('a drawing of bare markup', () => {
  const shape = (key: string, left: number, more = '') =>
    `<div data-lx-shape="pill" data-lx-key="${key}" style="left:${left}%;top:20%;width:20%;height:20%"${more}><div data-lx-shape-text>${key}</div></div>`;
  const link = '<div data-lx-line data-lx-line-from-el="a" data-lx-line-to-el="b"></div>';
  const drawing = `<div data-lx-draw>${shape('a', 5)}${shape('b', 60)}${link}</div>`;

  test('gets outlines, names, places for its words, and a way for its links', () => {
    const html = completeDrawMarkup(drawing, { idPrefix: 'x' });
    expect(html).toContain('aspect-ratio:16/7');
    // One outline for each shape; the link's own svg has a viewBox of another size.
    expect(html.match(/viewBox="0 0 100 100"/g)).toHaveLength(2);
    expect(html).toContain('aria-label="Pill"');
    expect(html).toContain('data-lx-shape-text style="position:absolute;top:10%;right:16%');
    expect(html).toContain('data-lx-line-from-el="x-1" data-lx-line-to-el="x-2"');
    expect(html).toContain('data-lx-line="elbow"');
    expect(html).toContain('marker-end');
  });

  // This holds only while each step recognises its own output, such as the svg right after a
  // shape's tag.
  test('is complete once it has been completed', () => {
    const html = completeDrawMarkup(drawing);
    expect(completeDrawMarkup(html)).toBe(html);
  });

  test('loses links to nowhere, keeps what it says itself, and is left alone without a canvas', () => {
    expect(completeDrawMarkup(drawing.replace('to-el="b"', 'to-el="z"'))).not.toContain('data-lx-line');
    // Any background property counts as a ground, so the white one isn't added.
    expect(completeDrawMarkup('<div data-lx-draw style="background-color:red"></div>')).not.toContain('#fff');
    expect(completeDrawMarkup(shape('a', 5))).toBe(shape('a', 5));
    expect(completeDrawMarkup('<div data-lx-draw><div data-lx-shape="blob"></div></div>')).toContain(
      'data-lx-shape="round-rectangle"',
    );
  });

  test('keeps the styles of its tags', () => {
    expect(withStyle(`<div style='a:"x"'>`, [['b', '1']])).toBe('<div style="a:&quot;x&quot;;b:1">');
    // The spaces round the colon don't hide the property, and with nothing to add the tag comes
    // back unchanged.
    expect(withStyle('<div style="b : 2">', [['b', '1']])).toBe('<div style="b : 2">');
  });
});

// Fills are listed in the order of the markup: the first is the mark's own, the other two follow
// `eye`. The delay is matched by pattern, not by value.
test.each([
  [{ tone: 'brand' }, [AI_MARK_BRAND, '#fff', '#fff'], /style="--aim-delay:[\d.]+s"/],
  [
    { color: 'red', eye: '#222' },
    ['currentColor', '#222', '#222'],
    /style="color:red;--aim-eye:#222;--aim-delay/,
  ],
] as const)('Vyr’s mark as markup with %j is coloured by itself', (options, fills, style) => {
  const svg = aiMarkSvg(options);
  expect([...svg.matchAll(/fill="([^"]+)"/g)].map(([, fill]) => fill)).toEqual(fills);
  expect(svg).toMatch(style);
});
