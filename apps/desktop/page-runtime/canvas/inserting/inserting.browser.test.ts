/*
 * Runs insertions in a real browser and checks where the new object lands and what that does to
 * the caret, the stacking and the undo history. The tests enter at different depths: some call the
 * functions that work out a place, others send whole toolbar or media commands, and then they read
 * back style, cells or order. Pictures load in their own time, so tests that insert one poll the
 * page until the result is there. The body is emptied after each test.
 */
import { afterEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { CANVAS_COMMANDS } from '#shared/frame/canvas-commands.ts';
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { openFrame } from '../../core/test-frame.ts';
import { handleMediaCommand } from '../../documents/media/media-commands.ts';
import { startTextEditing } from '../../editing/session/text-session.ts';
import { applyToolbarAction } from '../../editing/toolbar/dispatcher.ts';
import { openPage } from '../../editing/written-page.ts';
import { drawing } from '../drawing/open-drawing.ts';
import { keepDrawingOpen } from '../drawing/reporting.ts';
import { installDrawings } from '../drawing/start-drawing.ts';
import { readGridPlacement } from '../grid/grid-placement.ts';
import { provideLayout } from '../start-canvas.ts';
import { canvasBoxPlacement, canvasRectPlacement } from './canvas-placement.ts';
import { flowInsertViaIntersection, insertIntoPage } from './insert-into-page.ts';
import { canvasInsertTarget, contractInsertTarget, insertingAt } from './insert-spaces.ts';
import { defaultMediaRect, freeMediaRect } from './media-rectangle.ts';
import { buildShapeBox } from './new-objects.ts';
import { sizeImageBlockToAspect } from './picture-sizing.ts';
import { installInserting } from './start-inserting.ts';

const SLIDE = 'data-lumivex-slide data-lumivex-canvas style="position:relative;width:400px;height:200px"';
/**
 * Without the margin of the body the first slide begins at the corner of the window, so 4 px are
 * one percent across and 2 px one percent down.
 */
const deck = (...slides: string[]) =>
  `<style>body{margin:0}</style><div data-lx-visual="presentation@v1">${slides.join('')}</div>`;
const picture = (width: number, height: number) =>
  `data:image/svg+xml,<svg xmlns='http://www.w3.org/2000/svg' width='${width}' height='${height}'/>`;

afterEach(() => document.body.replaceChildren());

test('something new goes to the slide on stage, also to an empty one, and never to the deck around it', () => {
  const { at } = openFrame(
    deck(
      `<section ${SLIDE}><div data-lumivex-box>one</div></section>`,
      `<section ${SLIDE} data-lxp-on-stage></section>`,
    ),
  );
  expect(canvasInsertTarget()).toBe(at('[data-lxp-on-stage]'));
  at('[data-lxp-on-stage]').removeAttribute('data-lxp-on-stage');
  expect(canvasInsertTarget()).toBeNull();
  // nearestSpace passes over what has no child element, so the empty second slide can't be chosen
  // here.
  expect(contractInsertTarget()).toBe(at('section'));
});

test.each([
  [{ left: 40, top: 20, width: 200, height: 100 }, '10 10 50 50'],
  [{ left: 396, top: 198, width: 8, height: 2 }, '96 97 4 3'],
  [{ left: 300, top: -20, width: 200, height: 100 }, '50 0 50 50'],
])('the rectangle %j takes its place on a slide', (rect, expected) => {
  const { at } = openFrame(deck(`<section ${SLIDE}></section>`));
  const { left, top, width, height } = rect;
  // The second rectangle would be 2% by 1%, is raised to 4% by 3%, and then moves from 99 and 99
  // to 96 and 97 so that it ends within the slide. The third is moved back in the same way, from
  // 75 to 50, and keeps its size.
  const style = canvasRectPlacement(at('section'), new DOMRect(left, top, width, height));
  expect(style).toMatch(/^position:absolute;left:[\d.]+%;top:[\d.]+%;width:[\d.]+%;height:[\d.]+%;margin:0;$/);
  expect(style!.match(/[\d.]+(?=%)/g)!.join(' ')).toBe(expected);
});

test('new boxes stand a little further on each time, and begin anew with every fifth', () => {
  const { at } = openFrame(deck(`<section ${SLIDE}><i ${OVERLAY_ATTR}="x"></i></section>`));
  const slide = at('section');
  // Each box is counted once it is on the slide: one gives 30 + 1 * 4 = 34, and with five the step
  // is 0 and the place 30 again. The overlay element in the slide must not count.
  const lefts = Array.from({ length: 6 }, () => {
    const box = buildShapeBox('ellipse')!;
    slide.append(box);
    return /left:(\d+)%/.exec(canvasBoxPlacement(slide, 'shape'))![1];
  });
  expect(lefts).toEqual(['34', '38', '42', '46', '30', '34']);
  expect(canvasBoxPlacement(slide, 'text')).toContain('width:42%;height:16%');
  expect(buildShapeBox('nothing')).toBeNull();
});

test('what has no room below its place begins further up', () => {
  const { at } = openFrame(deck(`<section ${SLIDE} data-lxp-on-stage></section>`));
  const slide = at('section');
  const { height, bottom } = slide.getBoundingClientRect();
  // On a slide of 200 px the second form begins at 38%, or 76 px, and is 160 px high, which ends
  // at 236. That is 18% too low, and with the edge of 4% it goes up by 22 to 16%. The first one
  // ends at 128 and stays at 34%.
  const tops = [0.3, 0.8].map((share) => {
    const form = document.createElement('div');
    form.innerHTML = `<p style="margin:0;height:${share * height}px">Name</p>`;
    insertIntoPage(form);
    expect(form.firstElementChild!.getBoundingClientRect().bottom).toBeLessThan(bottom);
    return Number.parseFloat(form.style.top);
  });
  expect(tops[0]).toBeGreaterThan(30);
  expect(tops[1]).toBeLessThan(17);
});

test('on a grid a new block stands below the others, where the grid can say it', () => {
  const { at } = openFrame(
    `<main data-lx-visual="fluid@v1" style="display:grid;grid-template-columns:repeat(12,30px)"><p style="grid-column:1 / 7;grid-row:1 / 3">one</p></main>`,
  );
  const block = document.createElement('p');
  insertIntoPage(block);
  expect(block.parentElement).toBe(at('main'));
  expect(readGridPlacement(block)).toEqual({ c1: 4, c2: 10, r1: 3, r2: 7 });
});

test.each([
  [5, 'new one two'],
  [35, 'one new two'],
  [500, 'one two new'],
])('in a text a rectangle at %i pixels is between the blocks there', (top, order) => {
  openFrame(
    '<style>body{margin:0}p{margin:0;height:40px}</style><main><p data-lumivex-ele-id="1">one</p><p data-lumivex-ele-id="2">two</p></main>',
  );
  const block = document.createElement('p');
  block.textContent = 'new';
  const rect = new DOMRect(10, top, 120, 10);
  // The blocks reach from 0 to 40 and from 40 to 80. A rectangle from 35 to 45 touches both, and
  // as 35 is below the middle of the first, at 20, it goes behind that one. At 500 nothing is
  // touched and nothing lies below, so it comes last.
  insertingAt(rect, () => flowInsertViaIntersection(block, rect));
  expect([...document.querySelectorAll('p')].map((p) => p.textContent).join(' ')).toBe(order);
  expect(block.style.width).toBe('120px');
});

test('a picture keeps its form in the middle of the slide', async () => {
  const { at } = openFrame(deck(`<section ${SLIDE}></section>`));
  const rectFor = async (value: string) => {
    const { x, y, width, height } = (await defaultMediaRect(at('section'), 'insertImage', value))!;
    return [x, y, width, height].map(Math.round);
  };
  expect(await rectFor(JSON.stringify({ src: picture(200, 100) }))).toEqual([100, 50, 200, 100]);
  // On this slide the height stops at 120 px, 60% of 200, and the width follows: 100 by 400
  // becomes 30 by 120, centred at 185.
  expect(await rectFor(picture(100, 400))).toEqual([185, 40, 30, 120]);
  // What can't be loaded is taken for a photograph, which is as high as it may be.
  expect(await rectFor('data:image/png,nothing')).toEqual([120, 40, 160, 120]);
});

test('a picture comes to the slide for which it was chosen, also when another one is shown by then', async () => {
  const page = openPage('');
  const { at } = openFrame(deck(`<section ${SLIDE} id="a"></section>`, `<section ${SLIDE} id="b"></section>`));
  const show = (id: string) => {
    for (const slide of document.querySelectorAll<HTMLElement>('section')) {
      slide.style.display = slide.id === id ? '' : 'none';
      slide.toggleAttribute('data-lxp-on-stage', slide.id === id);
    }
  };
  installInserting();
  show('a');
  handleMediaCommand({ command: 'insertImage', value: picture(200, 100) });
  // The other slide is shown before the picture has loaded. By then the first one has no box in
  // the window, so its place has to come from the rectangle kept with the request.
  show('b');
  await expect.poll(() => document.querySelector('img')).not.toBeNull();
  expect(page && at('#b').childElementCount).toBe(0);
  expect(at('#a figure').getAttribute('style')).toContain('left:25%;top:25%;width:50%');
});

test('something new covers what stands on the slide, also after somebody has restacked its boxes', async () => {
  openPage('');
  const box = (height: number) => `<div data-lumivex-box style="position:absolute;z-index:${height}">x</div>`;
  // The box with the highest z-index stands first, so the last box in the page doesn't give the
  // right answer; the picture takes 2 + 1.
  const { at } = openFrame(deck(`<section ${SLIDE} data-lxp-on-stage>${box(2)}${box(1)}</section>`));
  provideLayout();
  installInserting();
  handleMediaCommand({ command: 'insertImage', value: picture(200, 100) });
  await expect.poll(() => document.querySelector('figure')).not.toBeNull();
  expect(at('figure').style.zIndex).toBe('3');
});

test('a picture that comes late lets whoever has begun to write since write on', async () => {
  openPage('');
  const { at } = openFrame(deck(`<section ${SLIDE}><div data-lumivex-box><p>Title</p></div></section>`));
  installInserting();
  startTextEditing(at('p'));
  getSelection()!.collapse(at('p').firstChild, 5);
  const slide = { el: at('section'), around: at('section').getBoundingClientRect(), isLate: true };
  insertingAt(null, () => handleMediaCommand({ command: 'insertImage', value: picture(200, 100) }), slide);
  await expect.poll(() => document.querySelector('figure')?.parentElement).toBe(at('section'));
  // The keys show that the caret is still behind the title: the e goes, an s comes, and the
  // picture isn't deleted in its place.
  await userEvent.keyboard('{Backspace}s');
  expect([at('p').textContent, document.querySelectorAll('img').length]).toEqual(['Titls', 1]);
});

test('a film covers nothing, or as little as it can', () => {
  const title = { x: 0.05, y: 0.05, w: 0.9, h: 0.15 };
  const beside = freeMediaRect([title], 16 / 9, 16 / 9);
  expect(beside).toMatchObject({ w: 0.5, clear: true });
  expect(beside.y).toBeGreaterThanOrEqual(0.2);
  const full = freeMediaRect([{ x: 0, y: 0, w: 1, h: 0.9 }], 16 / 9, 16 / 9);
  expect(full.clear).toBe(false);
  expect(freeMediaRect([], 0.2, 16 / 9)).toMatchObject({ clear: false, y: expect.closeTo(0.04) });
});

test.each([
  ['repeat(12,80px)', 2000, { c1: 4, c2: 11 }],
  ['repeat(4,80px)', 2000, { c1: 1, c2: 5 }],
])('on the grid %s a picture takes cells in its own form', async (columns, width, expected) => {
  const { at } = openFrame(
    `<main data-lx-visual="fluid@v1" style="display:grid;width:max-content;grid-template-columns:${columns};grid-auto-rows:40px"><figure style="grid-column:1 / 2;grid-row:2 / 3"><img></figure></main>`,
  );
  const img = at<HTMLImageElement>('img');
  sizeImageBlockToAspect(img, at('figure'));
  img.src = picture(width, width / 2);
  await expect.poll(() => readGridPlacement(at('figure'))).toMatchObject({ ...expected, r1: 2 });
});

test('a new drawing is open, and undo takes back its shapes first and then the drawing, which redo brings back with them', async () => {
  const page = openPage('<p>Before^</p><p>After</p>');
  installInserting();
  installDrawings();
  const before = page.shown();
  applyToolbarAction({ command: CANVAS_COMMANDS.insertDrawing });
  applyToolbarAction({ command: CANVAS_COMMANDS.insertShape, value: 'ellipse' });
  expect(document.querySelectorAll('[data-lx-draw] [data-lx-shape]')).toHaveLength(1);
  await userEvent.keyboard('{Control>}z{/Control}');
  // The selector matches a drawing or a shape, so one match means that the empty drawing is left.
  expect(document.querySelectorAll('[data-lx-draw], [data-lx-shape]')).toHaveLength(1);
  await userEvent.keyboard('{Control>}z{/Control}');
  expect([drawing.canvas, page.shown()]).toEqual([null, before]);
  // One redo brings back the drawing together with its shape, and from then on one undo takes both
  // away.
  await userEvent.keyboard('{Control>}y{/Control}');
  expect(document.querySelectorAll('[data-lx-draw] [data-lx-shape]')).toHaveLength(1);
  await userEvent.keyboard('{Control>}z{/Control}');
  expect([drawing.canvas, page.shown()]).toEqual([null, before]);
  await userEvent.keyboard('{Control>}y{/Control}');
  expect(document.querySelectorAll('[data-lx-draw] [data-lx-shape]')).toHaveLength(1);
});

test('undo leaves a new drawing in which a colleague has drawn since', async () => {
  openPage('<p>Before^</p>');
  installInserting();
  installDrawings();
  applyToolbarAction({ command: CANVAS_COMMANDS.insertDrawing });
  applyToolbarAction({ command: CANVAS_COMMANDS.insertShape, value: 'ellipse' });
  // Added straight to the canvas, past the commands, as a change from elsewhere would be. One undo
  // then has to leave both shapes.
  drawing.canvas!.append(buildShapeBox('ellipse')!);
  keepDrawingOpen();
  await userEvent.keyboard('{Control>}z{/Control}');
  expect(document.querySelectorAll('[data-lx-draw] [data-lx-shape]')).toHaveLength(2);
});
