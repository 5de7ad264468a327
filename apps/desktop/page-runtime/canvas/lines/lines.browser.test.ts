/*
 * Tests lines between shapes in a real page, from drawing and picking them to following, copying,
 * proposing links and placing the next shape. Each test starts with a fresh slide that holds the
 * rectangles a and b. Most draw a line with pointer positions in pixels and then compare a short
 * text made from the attributes on its box, in percent of the slide. Results that depend on layout
 * are therefore measured by the browser and not mocked.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Connector } from '#shared/draw/connector.ts';
import { LINE_ATTRS } from '#shared/page/format/drawing-values.ts';
import { openFrame, type TestFrame } from '../../core/test-frame.ts';
import { aspectOf } from './canvas-places.ts';
import { armConnectors, paintConnector, readConnector } from './connector-box.ts';
import { rebindCopiedConnectors, translateEnds } from './copied-connectors.ts';
import { startConnector } from './draw-connector.ts';
import { followAttached, followBox, rerouteAttached } from './following.ts';
import { applyLinks, connectShapesOf } from './links.ts';
import { acceptNext, placeNext } from './next-shape.ts';
import {
  buildDrawImage,
  buildDrawShape,
  drawShapeFormat,
  drawShapeNear,
  setDrawShapeFormat,
} from './shape-boxes.ts';

const place = (left: number, top: number, width = 20, height = 20) => ({ left, top, width, height });
/**
 * With a at 10,10 and b at 60,50, the middle of a's right side is 30,20 and that of b's left side
 * 60,60. These are the ends that most expectations name.
 */
const shape = (id: string, left: number, top: number, kind = 'rectangle') =>
  `<div data-lx-shape="${kind}" data-lumivex-ele-id="${id}" style="position:absolute;left:${left}%;top:${top}%;width:20%;height:20%"><div data-lx-shape-text>${id}</div></div>`;

let frame: TestFrame;
let slide: HTMLElement;
const idOf = (el: Element) => el.getAttribute('data-lumivex-ele-id')!;
const byId = (id: string) => slide.querySelector<HTMLElement>(`[data-lumivex-ele-id="${id}"]`);

/** A slide of 800 by 400 pixels, so that one percent is 8 across and 4 down. */
beforeEach(() => {
  frame = openFrame(
    `<style>body{margin:0}</style><section data-lumivex-slide style="position:relative;width:800px;height:400px">${shape('a', 10, 10)}${shape('b', 60, 50)}</section>`,
  );
  slide = frame.at('section');
});
afterEach(() => vi.restoreAllMocks());

/** "elbow 30,20:e@a > 60,60:w@b" */
function said(box: Element): string {
  const line = readConnector(box);
  if (!line) return 'none';
  const end = ({ at, site, el }: Connector['from']) =>
    `${at.x},${at.y}${site ? `:${site}` : ''}${el ? `@${el}` : ''}`;
  return `${line.kind} ${end(line.from)} > ${end(line.to)}`;
}

function draw(from: [number, number], to: [number, number], shift = false) {
  const line = startConnector(slide, ...from, idOf, null, 'arrow');
  line.move(...to, shift);
  return { box: line.box, stays: line.end() };
}

// 242,82 in pixels is 30.25,20.5 in percent, near enough to a's right side to be caught at 30,20.
// With Shift, 560,60 would be 70,15 but stays level at 70,10; in the last row both ways are 40
// pixels long, and the upright one wins.
test.each([
  ['from side to side', [242, 82], [478, 242], false, 'line 30,20:e@a > 60,60:w@b'],
  ['to a free place', [242, 82], [400, 200], false, 'line 30,20:e@a > 50,50'],
  ['level with Shift', [400, 40], [560, 60], true, 'line 50,10 > 70,10'],
  ['upright with Shift when both ways are as long', [400, 40], [440, 80], true, 'line 50,10 > 50,20'],
] as const)('a line is drawn %s', (_name, from, to, shift, expected) => {
  const { box, stays } = draw([...from], [...to], shift);
  expect([said(box), stays, box.isConnected]).toEqual([expected, true, true]);
  expect(slide.querySelector('[data-lx-site]')).toBeNull();
});

test('a click draws nothing, and the thin line is picked by a broad one', () => {
  // A move of 4 by 2 pixels is too short for a line, so end() answers false and the box is gone
  // from the page.
  const click = draw([400, 40], [404, 42]);
  expect([click.stays, click.box.isConnected]).toEqual([false, false]);
  const { box } = draw([280, 40], [400, 40]);
  const [line, hit] = box.querySelectorAll(':scope > svg > path');
  expect(hit!.getAttribute('d')).toBe(line!.getAttribute('d'));
  // The line runs at a height of 40. Five pixels below, the broad path still catches the pointer;
  // twenty pixels below, the slide does.
  expect(document.elementFromPoint(340, 45)).toBe(hit);
  expect(document.elementFromPoint(340, 60)).toBe(slide);
});

test('a line that has followed its shape can be picked where it runs now', () => {
  const { box } = draw([242, 82], [478, 242]);
  const picked = (x: number, y: number) => box.contains(document.elementFromPoint(x, y));
  expect(picked(360, 160)).toBe(true);
  // The line ran from 240,80 to 480,240, with its middle at 360,160. With b's left side now at
  // 60,20 it runs level at a height of 80, and the old middle must be free.
  byId('b')!.style.top = '10%';
  rerouteAttached(slide, null, byId);
  expect([picked(360, 80), picked(360, 160)]).toEqual([true, false]);
  // A colleague has moved it.
  const [line] = box.querySelectorAll(':scope > svg > path');
  // Only the visible path is changed here; armConnectors has to bring the broad one to the same
  // course.
  line!.setAttribute('d', 'M0 0L0 9');
  armConnectors(slide);
  expect(
    [...box.querySelectorAll('path')].filter((path) => path.getAttribute('d') === 'M0 0L0 9'),
  ).toHaveLength(2);
});

test('lines follow their shapes, and let go of what has left', () => {
  const { box } = draw([242, 82], [478, 242]);
  byId('b')!.style.left = '70%';
  // b has moved, but only a is named as moved, so the end at b is left alone.
  expect(rerouteAttached(slide, new Set(['a']), byId)).toEqual([]);
  expect(rerouteAttached(slide, null, byId)).toEqual([box]);
  expect(said(box)).toBe('line 30,20:e@a > 70,60:w@b');
  expect(rerouteAttached(slide, null, byId)).toEqual([]);
  // An end whose shape is gone keeps its last place and loses both the id and the site.
  byId('b')!.remove();
  rerouteAttached(slide, null, byId);
  expect(said(box)).toBe('line 30,20:e@a > 70,60');
});

test('a window of another size moves no line', () => {
  // A third of the width seldom falls on whole pixels, so the measured side differs a little from
  // the written end at each width. At 333 pixels, differences of up to about 0.019 percent count
  // as the same place.
  byId('a')!.style.left = '33.3333%';
  const { box } = draw([428, 82], [478, 242]);
  expect(said(box)).toContain('@a');
  for (const width of [333, 517, 1111]) {
    slide.style.width = `${width}px`;
    expect(rerouteAttached(slide, null, byId)).toEqual([]);
  }
});

test('a line that is moved by hand takes its ends along and lets go', () => {
  const { box } = draw([242, 82], [478, 242]);
  expect(followBox(box, aspectOf(slide))).toEqual([]);
  box.style.left = '35%';
  // The box went from 30 to 35 percent, so both ends move by 5. The shapes stayed behind, and
  // their ids are dropped; the sites do not change and are therefore not in the answer.
  expect(followBox(box, aspectOf(slide)).map(({ attribute, newValue }) => [attribute, newValue])).toEqual([
    [LINE_ATTRS.from, '35 20'],
    [LINE_ATTRS.to, '65 60'],
    [LINE_ATTRS.fromEl, null],
    [LINE_ATTRS.toEl, null],
  ]);
  expect(said(box)).toBe('line 35,20:e > 65,60:w');
});

test('an edit of a slide brings its lines along; one that fails leaves the others', () => {
  const { box } = draw([242, 82], [478, 242]);
  const emitted: unknown[] = [];
  // Keeping the boxes fails, yet the operation is still answered and emitted, and the error only
  // shows as a warning.
  const persist = vi.fn(() => {
    throw new Error('full');
  });
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const follow = (targets: Element[]) =>
    followAttached({} as never, {
      targetsOf: () => targets,
      byId: (_slide, id) => byId(id),
      replaceOp: (line, previous) => ({ line, previous }) as never,
      emit: (op) => emitted.push(op),
      persist,
    });
  const before = box.outerHTML;
  byId('a')!.style.top = '20%';
  // The paragraph is not in the page, so no slide counts as touched and the moved shape is not
  // noticed yet.
  expect(follow([document.createElement('p')])).toEqual([]);
  expect(follow([byId('a')!])).toEqual([{ line: box, previous: before }]);
  expect(emitted).toHaveLength(1);
  expect(persist).toHaveBeenCalledWith([box]);
  expect(warn).toHaveBeenCalledWith('[connector-follow] persist failed:', 'full');
});

test('copied lines join the copies, and drop what was not copied', () => {
  const { box } = draw([242, 82], [478, 242]);
  const [line, copy] = [box, byId('a')!].map((el) => el.cloneNode(true) as HTMLElement) as [
    HTMLElement,
    HTMLElement,
  ];
  copy.setAttribute('data-lumivex-ele-id', 'a2');
  // Only a has a copy: its end is bound to a2, while the end at b loses its id but keeps its site.
  rebindCopiedConnectors([line, copy], [{ element: copy, oldId: 'a' }], idOf);
  translateEnds(line, 2, 2);
  expect(said(line)).toBe('line 32,22:e@a2 > 62,62:w');
});

test('proposed links replace lines and arrow shapes, but only when one can be drawn', () => {
  slide.insertAdjacentHTML('beforeend', shape('c', 40, 30, 'arrow-right'));
  draw([242, 82], [400, 200]);
  // c is an arrow shape and cannot be the end of a link. As no link is left to draw, the old line
  // and the arrow stay, which makes four children with a and b.
  expect(applyLinks(slide, [{ from: 'a', to: 'c' }], null)).toEqual([]);
  expect(slide.childElementCount).toBe(4);
  const drawn = applyLinks(
    slide,
    [
      { from: 'a', to: 'b' },
      { from: 'a', to: 'gone' },
    ],
    null,
  );
  expect(drawn.map(said)).toEqual(['elbow 30,20:e@a > 70,50:n@b']);
  expect([...slide.children].map((el) => el.getAttribute('data-lx-shape'))).toEqual([
    'rectangle',
    'rectangle',
    null,
  ]);
  expect(connectShapesOf(slide, idOf)[1]).toEqual({
    id: 'b',
    label: 'b',
    shape: 'rectangle',
    x: 60,
    y: 50,
    w: 20,
    h: 20,
  });
});

test('the next shape stands beside the last, else below it, and is joined to it', () => {
  // The gap of 48 pixels is 6 percent of 800, so the next shape starts at 10 + 20 + 6 = 36.
  expect(placeNext(slide, byId('a')!)).toEqual(place(36, 10));
  byId('a')!.style.left = '70%';
  // With a at 70, the place to the right would start at 96 and leave the slide. The one below
  // spans 42 to 62 downwards and meets b, so the left one is taken: 70 - 20 - 6 = 44.
  const below = placeNext(slide, byId('a')!);
  // There is another one below.
  expect(below).toEqual(place(44, 10));
  const made = acceptNext(slide, byId('a')!, below!, { shape: 'nothing', label: 'Next' }, idOf, null)!;
  expect([made.shape.getAttribute('data-lx-shape'), made.shape.textContent]).toEqual([
    'round-rectangle',
    'Next',
  ]);
  // The pattern ends at the site, so the id of the new shape is left open.
  expect(said(made.connector)).toMatch(/^elbow 70,20:w@a > 64,20:e/);
});

test('shapes are found from above, and say and take their colours', () => {
  const round = buildDrawShape(document.body, 'ellipse', place(12, 12))!;
  slide.append(round);
  // This point lies in both a and the ellipse; the later one in the slide is on top and is found.
  expect(drawShapeNear(slide, 170, 90)).toEqual({ shape: round, edge: false });
  // Four pixels outside the ellipse's box still count as its edge, even though the point is inside
  // a.
  expect(drawShapeNear(slide, 92, 60)).toEqual({ shape: round, edge: true });
  expect(drawShapeNear(slide, 700, 20)).toBeNull();
  setDrawShapeFormat(round, 'text', '#ff0000');
  setDrawShapeFormat(round, 'line', 'none');
  expect(drawShapeFormat(round)).toEqual({ fill: '#f1f3f4', line: 'none', text: '#ff0000' });
  expect(drawShapeFormat(buildDrawImage(document.body, 'data:,', '', place(0, 0)))).toEqual({ line: 'none' });
  expect(buildDrawShape(document.body, 'nothing', place(0, 0))).toBeNull();
});

test('what a page says about a line never becomes markup', () => {
  const { box } = draw([242, 82], [478, 242]);
  // The quote and the bracket would end the attribute and open a tag if the value were put into
  // the markup as it stands. The stroke falls back to the default colour instead.
  box.setAttribute(LINE_ATTRS.colour, '"><img src=x onerror=alert(1)>');
  paintConnector(box, readConnector(box)!, slide);
  expect(box.querySelector('img')).toBeNull();
  expect(box.querySelector('path[marker-end]')!.getAttribute('stroke')).toBe('#5f6368');
});
