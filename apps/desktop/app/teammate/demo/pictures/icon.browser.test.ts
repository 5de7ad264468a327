/*
 * Draws the icon's address on a real canvas and samples three pixels: one outside the rounded
 * corner, one on the background and one inside the white letter, with their alpha.
 */
import { expect, test } from 'vitest';
import { mockIcon } from './icon.ts';

test('an icon is a round-cornered square in its colour, with its letter in the middle', async () => {
  const picture = await createImageBitmap(await (await fetch(mockIcon('#00ff00', 'I'))).blob());
  const pen = new OffscreenCanvas(96, 96).getContext('2d')!;
  pen.drawImage(picture, 0, 0);
  const at = (x: number, y: number) => [...pen.getImageData(x, y, 1, 1).data].join();
  expect([picture.width, picture.height]).toEqual([96, 96]);
  expect([at(9, 9), at(20, 48), at(48, 48)]).toEqual(['0,0,0,0', '0,255,0,255', '255,255,255,255']);
});
