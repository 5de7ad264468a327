/*
 * Checks cropping in a real browser, both the geometry helpers on their own and the whole tool as
 * it is used. A picture of known size is drawn once, each test opens a page around it, and the
 * tool is then driven through toolbar commands, pointer events and keys. Results are read from the
 * laid-out rectangles, the inline styles and the undo stack. The open cropper is module state
 * shared by the tests, so it is torn down after each one.
 */
import { afterEach, beforeAll, expect, test } from 'vitest';
import { performUndo, undoManager } from '../../core/history/undo-history.ts';
import { applyToolbarAction } from '../toolbar/dispatcher.ts';
import { openPage } from '../written-page.ts';
import {
  cropBoxOf,
  cropPicture,
  imageContentRect,
  isCroppableImage,
  turnCrop,
  uncropPicture,
} from './crop-box.ts';
import { __cropTeardown, dragged, MIN } from './image-cropper.ts';

let src: string;
beforeAll(() => {
  const canvas = document.createElement('canvas');
  // The expected numbers below rest on this natural size, a ratio of 2 to 1.
  [canvas.width, canvas.height] = [200, 100];
  const paint = canvas.getContext('2d')!;
  for (let i = 0; i < 4; i++) {
    paint.fillStyle = ['red', 'lime', 'blue', 'gold'][i]!;
    paint.fillRect(i * 50, 0, 50, 100);
  }
  src = canvas.toDataURL();
});
afterEach(() => __cropTeardown?.());

async function openPicture(
  style = '',
  around = (img: string) => `<p>^a ${img}</p>`,
): Promise<HTMLImageElement> {
  openPage(around(`<img alt="" style="${style}" src="${src}">`));
  const img = document.querySelector<HTMLImageElement>('[data-lx-doc-tab] img')!;
  // Until the picture is decoded its natural size may be 0, and `imageContentRect` would then just
  // return the whole box.
  await img.decode();
  return img;
}

const tool = (selector: string) => document.querySelector<HTMLElement>(selector)!;
const press = (key: string) => window.dispatchEvent(new KeyboardEvent('keydown', { key, cancelable: true }));

function drag(mode: string, dx: number, dy: number): void {
  const handle = tool(`.lxk-crop-layer [data-mode="${mode}"]`);
  const at = (type: string, x: number, y: number) =>
    handle.dispatchEvent(
      new PointerEvent(type, { clientX: x, clientY: y, bubbles: true, cancelable: true, button: 0 }),
    );
  // Only the distance from the starting point matters to the tests, so each drag begins at the
  // same spot wherever the handle really is.
  at('pointerdown', 100, 100);
  at('pointermove', 100 + dx, 100 + dy);
  at('pointerup', 100 + dx, 100 + dy);
}

// Contained in a square of 100, the picture is 100 by 50; the 50 left over is halved, so y is 25.
// Covering, it is 200 wide and the free width is -100: `right` puts x at -100, while a length such
// as 10px is taken as it is.
test.each([
  ['contain', '50% 50%', [0, 25, 100, 50]],
  ['cover', '50% 50%', [-50, 0, 200, 100]],
  ['contain', 'left top', [0, 0, 100, 50]],
  ['cover', 'right 10px', [-100, 10, 200, 100]],
  ['none', '0 0', [0, 0, 200, 100]],
  ['fill', '50% 50%', [0, 0, 100, 100]],
])('a picture that is drawn to %s at %s', async (fit, position, [x, y, w, h]) => {
  const img = await openPicture(
    `width: 100px; height: 100px; object-fit: ${fit}; object-position: ${position}`,
  );
  expect(imageContentRect(img, 100, 100)).toEqual({ x, y, w, h });
});

test('a small picture is not made larger by "scale-down"', async () => {
  const img = await openPicture('object-fit: scale-down');
  // Fitting would give 400 by 200, more than the natural width, so it falls back to 200 by 100.
  // The offsets are (400 - 200) / 2 and (400 - 100) / 2.
  expect(imageContentRect(img, 400, 400)).toEqual({ x: 100, y: 150, w: 200, h: 100 });
});

test('which pictures can be cropped', async () => {
  expect(isCroppableImage(await openPicture())).toBe(true);
  expect(isCroppableImage(await openPicture('width: 39px; height: 50px'))).toBe(false);
  expect(isCroppableImage(await openPicture('', (img) => `<div data-lx-media>${img}</div>`))).toBe(false);
  const drawing = await openPicture();
  // The type is matched whatever its case, so a vector picture in a data URL is refused here too.
  drawing.setAttribute('src', 'DATA:image/SVG+xml,<svg/>');
  expect(isCroppableImage(drawing)).toBe(false);
});

test('no edge leaves the picture or passes the other', () => {
  const start = { x: 20, y: 20, w: 100, h: 50 };
  const host = { width: 200, height: 100 };
  // The right edge is at 120 and stays there; the left one stops `MIN` before it.
  expect(dragged(start, 'w', 500, 0, host)).toEqual({ x: 120 - MIN, y: 20, w: MIN, h: 50 });
  expect(dragged(start, 'se', 500, 500, host)).toEqual({ x: 20, y: 20, w: 180, h: 80 });
  expect(dragged(start, 'nw', -500, -500, host)).toEqual({ x: 0, y: 0, w: 120, h: 70 });
  // Moving keeps the size, so x ends at 200 - 100.
  expect(dragged(start, 'move', 500, -500, host)).toEqual({ x: 100, y: 0, w: 100, h: 50 });
});

test('a crop shows its part, is one step, and can be taken off', async () => {
  const img = await openPicture('width: 200px; filter: sepia(1)');
  applyToolbarAction({ command: 'cropImage', value: 'img' });
  expect(__cropTeardown).not.toBe(null);
  // The left edge goes to 50 and the right one from 200 to 100, which leaves a window of 50 that
  // begins 50 into the picture.
  drag('w', 50, 0);
  drag('e', -100, 0);
  press('Enter');
  expect(__cropTeardown).toBe(null);

  const box = cropBoxOf(img)!;
  const [window, whole] = [box.getBoundingClientRect(), img.getBoundingClientRect()];
  expect([window.width, window.height]).toEqual([50, 100]);
  expect([whole.left - window.left, whole.width, whole.height]).toEqual([-50, 200, 100]);
  expect(undoManager.undoStack).toHaveLength(1);

  // Half the room: the same part, half as large.
  box.parentElement!.style.width = '100px';
  // The box is a quarter of min(200px, 100%), so a parent of 100px gives 25. The picture's margin
  // is in percent of the box and shrinks along.
  expect(box.getBoundingClientRect().width).toBe(25);
  expect(img.getBoundingClientRect().left - box.getBoundingClientRect().left).toBe(-25);
  box.parentElement!.style.width = '';

  // A double click opens the cropper again with the earlier window as its frame. The first button
  // of the bar is the reset, which is a step of its own.
  img.dispatchEvent(new MouseEvent('dblclick', { bubbles: true, cancelable: true }));
  const frame = tool('.lxk-crop-frame').getBoundingClientRect();
  expect([Math.round(frame.left - whole.left), Math.round(frame.width)]).toEqual([50, 50]);
  tool('[data-veskarune-overlay="crop-bar"] button').click();
  expect([cropBoxOf(img), img.getAttribute('style')]).toEqual([null, 'width: 200px; filter: sepia(1)']);
  expect(undoManager.undoStack).toHaveLength(2);
  performUndo();
  expect(document.querySelector('[data-lx-crop] > img')).not.toBe(null);
});

test('taking a crop off leaves the picture where it is now, and as pale', async () => {
  const around = (img: string) => `<div style="position: relative; width: 400px; height: 400px">${img}</div>`;
  const img = await openPicture('position: absolute; left: 10%; top: 10%; width: 50%; opacity: .5', around);
  const place = () =>
    [img.style.left, img.style.top, img.style.width].map((share) => Math.round(Number.parseFloat(share)));
  const crop = () => cropPicture(img, { x: 100, y: 0, w: 50, h: 50 }, { x: 0, y: 0, w: 200, h: 100 });
  uncropPicture(img, crop());
  // Of 400 pixels, 10% is 40; the crop moves the box to 140, and uncropping takes the 100 off
  // again.
  expect([...place(), img.style.opacity]).toEqual([10, 10, 50, '0.5']);
  const box = crop();
  box.style.left = '60%';
  img.style.opacity = '0.9';
  uncropPicture(img, box);
  // The box now stands at 240, so the whole picture begins at 140, which is 35%.
  expect([...place(), img.style.opacity]).toEqual([35, 10, 50, '0.9']);
});

test('a picture that is turned shows the same part', async () => {
  const img = await openPicture('width: 200px');
  const box = cropPicture(img, { x: 0, y: 50, w: 40, h: 20 }, { x: 0, y: 0, w: 200, h: 100 });
  const window = () => {
    const [whole, part] = [img.getBoundingClientRect(), box.getBoundingClientRect()];
    const lengths = [
      part.left - whole.left,
      part.top - whole.top,
      part.width,
      part.height,
      whole.width,
      whole.height,
    ];
    return lengths.map(Math.round);
  };
  turnCrop(img, box, 90);
  // After a quarter turn to the right, what lay below the window lies to its left: 100 - 50 - 20 =
  // 30. The next turn by 270 undoes this one.
  expect(window()).toEqual([30, 0, 20, 40, 100, 200]);
  turnCrop(img, box, 270);
  expect(window()).toEqual([0, 50, 40, 20, 200, 100]);
  turnCrop(img, box, 180);
  expect(window()).toEqual([160, 30, 40, 20, 200, 100]);
});

test('Escape leaves the picture as it was', async () => {
  const img = await openPicture();
  // The command gets the paragraph, not the picture. The drag proves that the cropper opened,
  // since without a handle it would throw.
  applyToolbarAction({ command: 'cropImage', value: 'p' });
  drag('w', 50, 0);
  press('Escape');
  expect([__cropTeardown, cropBoxOf(img), undoManager.undoStack.length]).toEqual([null, null, 0]);
});
