/*
 * Runs prepareImageUpload in a real browser and looks at the pixels it gives back. Each picture
 * comes from striped, which draws a PNG with a clear strip on top and red edges beside a green
 * middle. The answer is decoded again by pixelsOf, so size, cropping and background are read from
 * the encoded result. The failure words and the JPEG fallback have tests of their own, and spies
 * are undone after each test.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { type ImageUploadOptions, prepareImageUpload } from './image-upload.ts';

afterEach(() => vi.restoreAllMocks());

// With max 720 the scale is 720 / 3000 = 0.24, so 2000 becomes 480. The 300 by 200 rows stay below
// 512 and must not grow.
test.each<[number, number, ImageUploadOptions, number, number]>([
  [3000, 2000, {}, 512, 512],
  [3000, 2000, { max: 720, mode: 'contain' }, 720, 480],
  [300, 200, {}, 200, 200],
  [300, 200, { mode: 'contain' }, 300, 200],
])('%i by %i with %j becomes %i by %i', async (width, height, options, w, h) => {
  const { content, contentType } = await prepareImageUpload(await striped(width, height), options);
  expect(contentType).toBe('image/webp');
  const pixels = await pixelsOf(`data:${contentType};base64,${content}`);
  expect([pixels.width, pixels.height]).toEqual([w, h]);
  // The outer sixths are red, and transparent at the top: a square of the middle has none of them.
  expect(pixels.at(2, h / 2)).toBe(options.mode === 'contain' ? 'red' : 'green');
  // Row 0 lies in the strip that was left clear: "contain" has painted white beneath it, while
  // "cover" keeps the transparency.
  expect(pixels.at(w / 2, 0)).toBe(options.mode === 'contain' ? 'white' : 'clear');
});

test('what is no picture, or a broken one, is refused by a word', async () => {
  await expect(prepareImageUpload(new File(['x'], 'a.txt', { type: 'text/plain' }))).rejects.toThrow(
    'not-an-image',
  );
  await expect(prepareImageUpload(new File(['x'], 'a.png', { type: 'image/png' }))).rejects.toThrow(
    'decode-failed',
  );
});

test('without a WebP encoder the picture is a JPEG', async () => {
  // Taken before the spy replaces it; otherwise the mock would call itself without end.
  const encode = HTMLCanvasElement.prototype.toDataURL;
  vi.spyOn(HTMLCanvasElement.prototype, 'toDataURL').mockImplementation(function (
    this: HTMLCanvasElement,
    type,
    q,
  ) {
    // A canvas answers PNG for a type it can't encode, and that is imitated here.
    return encode.call(this, type === 'image/webp' ? 'image/png' : type, q);
  });
  expect((await prepareImageUpload(await striped(30, 20))).contentType).toBe('image/jpeg');
});

async function striped(width: number, height: number): Promise<File> {
  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext('2d')!;
  const top = height / 10;
  context.fillStyle = 'red';
  context.fillRect(0, top, width, height);
  context.fillStyle = 'green';
  // The middle square of 300 by 200 begins at x = 50, just where the red sixth ends.
  context.fillRect(width / 6, top, (width * 4) / 6, height);
  return new File([await canvas.convertToBlob()], 'a.png', { type: 'image/png' });
}

async function pixelsOf(address: string) {
  const picture = new Image();
  picture.src = address;
  await picture.decode();
  const { naturalWidth: width, naturalHeight: height } = picture;
  const context = new OffscreenCanvas(width, height).getContext('2d')!;
  context.drawImage(picture, 0, 0);
  const at = (x: number, y: number): string => {
    const [r = 0, g = 0, b = 0, a = 0] = context.getImageData(x, y, 1, 1).data;
    // The limits are wide because lossy encoding shifts colours a little.
    if (a < 128) return 'clear';
    return r > 200 && g > 200 && b > 200 ? 'white' : r > g ? 'red' : 'green';
  };
  return { width, height, at };
}
