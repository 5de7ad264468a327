/*
 * Draws shapes in boxes of set widths and checks how their words are laid out: whether they stay
 * within the shape, keep to their line, keep a layout that the page gave them, and shrink by zoom.
 * The tests share one adopted sheet, whose rules the last test exchanges, so it has to run after
 * the others.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { DOCUMENT_DRAWING_CSS, NARROW_DRAWING_CSS } from '#shared/draw/narrow-drawing-css.ts';
import { SHAPE_WORDS_CSS } from '#shared/draw/shape-words-css.ts';
import css from './draw-widget.css?raw';

const styles = new CSSStyleSheet();
/**
 * Kept apart, since the last test joins the same rules with others.
 */
const own = css.replaceAll(/@import[^;]+;/g, '');
styles.replaceSync(own + NARROW_DRAWING_CSS + SHAPE_WORDS_CSS);
document.adoptedStyleSheets.push(styles);

test.each([340, 500, 700])('in a drawing that is %i px wide, a shape shows its words whole', (width) => {
  const place = (inset: string) => `position:absolute;${inset};display:flex;align-items:center`;
  document.body.innerHTML = `<div style="width:${width}px"><div data-lx-draw>
    <div data-lx-shape="pill" style="left:2%;top:38%;width:16%;height:24%">
      <div data-lx-shape-text style="${place('inset:10% 16%')};overflow:hidden;font-size:13px">A maker applies</div>
    </div></div></div>`;
  // A range measures the words themselves. The box around them would keep its size while its
  // hidden overflow cut them off.
  const words = document.createRange();
  words.selectNodeContents(document.querySelector('[data-lx-shape-text]')!);
  const [text, shape] = [words, document.querySelector('[data-lx-shape]')!].map((each) =>
    each.getBoundingClientRect(),
  );
  expect(text!.width).toBeLessThanOrEqual(shape!.width);
  expect(text!.height).toBeLessThanOrEqual(shape!.height);
});

test('a bold or found word in a shape stays in its line', () => {
  const style =
    'position:absolute;width:300px;height:80px;display:flex;align-items:center;justify-content:center';
  document.body.innerHTML = `<div data-lx-draw><div data-lx-shape-text style="${style};text-align:center"></div></div>`;
  const box = document.querySelector('[data-lx-shape-text]')!;
  const placeOf = (words: string) => {
    box.innerHTML = words;
    const range = document.createRange();
    range.selectNodeContents(box);
    const { left, top, width } = range.getBoundingClientRect();
    return [left, top, width].map(Math.round);
  };
  // In a flex box, a marked word becomes an item of its own, and the spaces beside it are lost.
  // That would show here as another left edge or width than the plain words have.
  expect(placeOf('at the <mark>stall</mark> map')).toEqual(placeOf('at the stall map'));
});

test.each([
  'flex-direction:column;text-align:center',
  'align-items:flex-end;text-align:center',
  'justify-content:center',
])('a shape whose page lays its words out itself keeps them so: %s', (style) => {
  document.body.innerHTML = `<div data-lx-draw><div data-lx-shape-text style="display:flex;${style}"><b>Stall</b><small>Map</small></div></div>`;
  // In a plain block, the direction and alignment that these styles name for flex items would do
  // nothing.
  expect(getComputedStyle(document.querySelector('[data-lx-shape-text]')!).display).toBe('flex');
});

test('letters that shrink with their drawing, and those of a document on a computer, keep their size', async () => {
  document.body.innerHTML = `<div style="width:340px"><div data-lx-draw>
    <div data-lx-shape-text style="font-size:3cqw">Maker</div><div data-lx-shape-text style="font-size:13px">Grant</div>
  </div></div>`;
  const zooms = () =>
    [...document.querySelectorAll('[data-lx-shape-text]')].map((text) => getComputedStyle(text).zoom);
  // A size in cqw follows the width of its container already, so it isn't zoomed as well. The 13
  // px are shown at 0.7, which is about 9.1 px.
  expect(zooms()).toEqual(['1', '0.7']);
  // The sheet stays adopted, so its new rules apply to the drawing that is already there.
  styles.replaceSync(own + DOCUMENT_DRAWING_CSS);
  await page.viewport(390, 800);
  expect(zooms()).toEqual(['1', '0.7']);
  // The drawing is still 340 px wide. The window alone has grown, and the zoom goes.
  await page.viewport(1200, 800);
  expect(zooms()).toEqual(['1', '1']);
  // The paper has no room, either, but this drawing was small before.
  await page.viewport(800, 800);
  expect(zooms()).toEqual(['1', '1']);
  document.querySelector<HTMLElement>('[data-lx-draw]')!.parentElement!.style.width = '540px';
  // The window is as wide as for the check before, but a drawing of 540 px does shrink its
  // letters: 13 px become 10.4.
  expect(zooms()).toEqual(['1', '0.8']);
});
