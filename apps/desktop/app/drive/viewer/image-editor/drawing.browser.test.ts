/*
 * Draws pictures and masks on real canvases in a browser and checks the pixels that come out. The
 * recipe tests give a tiny picture with a letter in each pixel to `drawFinished` and read the
 * result back as text, so a wrong order of crop, turn and mirror shows as wrong letters. The mask
 * tests measure marked shapes, then decode the exported PNG and hold its pixels against the bounds
 * of the same spot.
 */
import { expect, test } from 'vitest';
import type { AdjustRecipe } from '#shared/service/image-routes.ts';
import { drawFinished, readableContext } from './draw-picture.ts';
import { emptyRecipe, flipped, turned } from './recipe.ts';
import { exportMaskPng, measureCoverage, spotBounds } from './spot-mask.ts';
import type { SpotShape } from './spot-shape.ts';

/** A picture of letters, a pixel each: "ab/cd". */
function picture(rows: string): Promise<ImageBitmap> {
  // The letter's code is the red of its pixel: "a" becomes 97, 0, 0, 255. Full alpha keeps the red
  // exact on its way through the canvas. The first slash gives the width, so the rows must be
  // equally long and there must be at least two.
  const pixels = [...rows.replaceAll('/', '')].flatMap((letter) => [letter.charCodeAt(0), 0, 0, 255]);
  return createImageBitmap(new ImageData(new Uint8ClampedArray(pixels), rows.indexOf('/')));
}

function lettersOf(canvas: HTMLCanvasElement): string {
  const rowAt = (y: number) => canvas.getContext('2d')!.getImageData(0, y, canvas.width, 1).data;
  // A row is read as four bytes a pixel, and each fourth byte from 0 on is a red.
  const rows = Array.from({ length: canvas.height }, (_, y) => rowAt(y).filter((_, at) => at % 4 === 0));
  return rows.map((reds) => String.fromCharCode(...reds)).join('/');
}

const STEPS: Record<string, (recipe: AdjustRecipe) => AdjustRecipe> = {
  right: (recipe) => turned(recipe, 90),
  left: (recipe) => turned(recipe, -90),
  mirror: (recipe) => flipped(recipe, 'flipH'),
  upend: (recipe) => flipped(recipe, 'flipV'),
  // Of the 4 by 3 letters this keeps 3 by 2: whole pixels, so no smoothing mixes neighbouring
  // letters.
  crop: (recipe) => ({ ...recipe, crop: { x: 0, y: 0, w: 0.75, h: 2 / 3 } }),
};

test.each([
  ['crop', 'abc/efg'],
  ['right', 'iea/jfb/kgc/lhd'],
  ['crop right', 'ea/fb/gc'],
  ['crop left', 'cg/bf/ae'],
  ['crop mirror', 'cba/gfe'],
  ['crop mirror right', 'gc/fb/ea'],
  ['crop right upend left', 'cba/gfe'],
])('%s acts on the picture as it is seen', async (steps, result) => {
  // Each step works on the recipe the steps before it have left. "crop right" first keeps abc/efg,
  // and the turn makes ea/fb/gc of that.
  const recipe = steps.split(' ').reduce((made, step) => STEPS[step]!(made), emptyRecipe());
  expect(lettersOf(drawFinished(await picture('abcd/efgh/ijkl'), recipe))).toBe(result);
});

test('a pill lies around its point, in its colour', async () => {
  const source = await createImageBitmap(new ImageData(400, 200));
  const label = { id: '1', text: 'Quay', x: 0.25, y: 0.5, style: 'pill', color: 'blue', size: 0.1 } as const;
  const context = drawFinished(source, { ...emptyRecipe(), texts: [label] }).getContext('2d')!;
  const at = (x: number, y: number) => [...context.getImageData(x, y, 1, 1).data];
  // The point lies at (100, 100). The middles of the pixels at 69 and 130 are both 30.5 away from
  // it, so the pair shows that the pill is centred upright.
  expect([at(100, 69), at(100, 130), at(100, 60), at(300, 100)]).toEqual([
    [0x16, 0x76, 0xc4, 255],
    [0x16, 0x76, 0xc4, 255],
    [0, 0, 0, 0],
    [0, 0, 0, 0],
  ]);
});

const band = (from: number, to: number, erase = false): SpotShape => ({
  kind: 'lasso',
  points: [
    [from, 0],
    [to, 0],
    [to, 1],
    [from, 1],
  ],
  erase,
});

// Shapes count in their order: marking 0 to 0.5 and then erasing from 0.25 leaves 0.25, while the
// other order leaves 0.5. The dab is π · 0.1² · 2, about 0.063, on a picture twice as wide as it
// is high.
test.each<[string, SpotShape[], number]>([
  ['only erasing', [band(0, 1, true)], 0],
  ['a thin ellipse', [{ kind: 'ellipse', cx: 0.5, cy: 0.5, rx: 0.002, ry: 0.5, erase: false }], 0],
  ['a dab', [{ kind: 'stroke', points: [[0.5, 0.5]], radius: 0.1, erase: false }], 0.063],
  ['erasing what was marked', [band(0, 0.5), band(0.25, 1, true)], 0.25],
  ['marking what was erased', [band(0.25, 1, true), band(0, 0.5)], 0.5],
])('the coverage of %s', (_, shapes, coverage) => {
  expect(measureCoverage(shapes, 2)).toBeCloseTo(coverage, 2);
});

test('the mask is transparent over the spot and black elsewhere', async () => {
  const shapes = [band(0.5, 0.75)];
  const file = await fetch(`data:image/png;base64,${await exportMaskPng(shapes, 4, 1)}`);
  const context = readableContext({ width: 4, height: 1 })!;
  context.drawImage(await createImageBitmap(await file.blob()), 0, 0);
  // Half to three quarters of four pixels is just the third one, and its alpha alone is 0.
  expect(context.getImageData(0, 0, 4, 1).data.join()).toBe('0,0,0,255,0,0,0,255,0,0,0,0,0,0,0,255');
  expect(spotBounds(shapes, 2)).toEqual({ x: 0.5, y: 0, w: 0.25, h: 1 });
});
