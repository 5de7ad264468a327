/*
 * Compresses a picture in a real browser and decodes the result to measure it.
 */
import { expect, test } from 'vitest';
import { compressImageToDataUrl } from './image-upload.ts';

test('a large picture shrinks in its own proportions, and what is no picture is refused', async () => {
  const canvas = new OffscreenCanvas(4000, 1000);
  // A canvas without a context can't be converted to a blob.
  canvas.getContext('2d');
  const address = await compressImageToDataUrl(await canvas.convertToBlob());
  const { width, height } = await createImageBitmap(await (await fetch(address)).blob());
  // Both sides shrink by 0.4: 4000 to 1600, 1000 to 400.
  expect([width, height]).toEqual([1600, 400]);
  await expect(compressImageToDataUrl(new Blob(['words'], { type: 'image/png' }))).rejects.toThrow();
});
