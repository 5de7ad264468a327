/*
 * Makes its own pictures, noise and a short film in the browser, and checks what the preview code
 * turns them into. The first tests call the sizing and redrawing directly; the later ones go
 * through sources, as built from picked files or from the phone's photos, and ask each for its
 * preview or its original. Results are judged by decoded size, by identity or by bytes, so no
 * picture files have to be kept beside the tests.
 */
import { expect, test } from 'vitest';
import { bytesToB64 } from '#shared/crypto/base64.ts';
import { previewJpeg, previewSize } from './previews.ts';
import { fileSources, phoneSources, pickedFiles } from './sources.ts';

// Each row is the true size, then the shown one. 8000 by 1000 is scaled by 0.2; 400 by 300 is
// never enlarged; 5000 by 1 would get a height of 0.32, which rounds to 0 and is lifted to 1; a
// width of 0 gives the square.
test.each([
  [8000, 1000, 1600, 200],
  [400, 300, 400, 300],
  [5000, 1, 1600, 1],
  [0, 900, 1600, 1600],
])('%i by %i pixels are shown as %i by %i', (w, h, shownW, shownH) => {
  expect(previewSize(w, h)).toEqual({ w: shownW, h: shownH });
});

/** Noise can't be made small. */
async function picture(w: number, h: number, type = 'image/jpeg', isNoise = false): Promise<Blob> {
  const surface = new OffscreenCanvas(w, h);
  const context = surface.getContext('2d')!;
  context.fillStyle = '#c96';
  context.fillRect(0, 0, w, h);
  if (isNoise) {
    const noise = context.createImageData(w, h);
    // Every fourth byte is opacity and stays 255. The others jump about but are the same in each
    // run, so the JPEG is heavy and the test repeatable.
    for (let at = 0; at < noise.data.length; at++) noise.data[at] = at % 4 === 3 ? 255 : (at * 7919) % 251;
    context.putImageData(noise, 0, 0);
  }
  return surface.convertToBlob({ type, quality: 1 });
}
const bytesOf = async (blob: Blob) => new Uint8Array(await blob.arrayBuffer());
const sizeOf = async (jpeg: Uint8Array<ArrayBuffer>) => {
  // A JPEG begins with these two bytes; a PNG that was passed on unchanged would stop here.
  expect([...jpeg.subarray(0, 2)]).toEqual([0xff, 0xd8]);
  const { width, height } = await createImageBitmap(new Blob([jpeg]));
  return [width, height];
};

test('a small thumbnail goes as it is, a heavy or large one is drawn anew, a broken one stays', async () => {
  const small = await bytesOf(await picture(300, 200));
  // Compares identity, not content: the very same array must come back, which shows that nothing
  // was drawn.
  expect(await previewJpeg(small)).toBe(small);
  const heavy = await bytesOf(await picture(900, 600, 'image/jpeg', true));
  // Guards the test itself. Below this limit a picture of 900 by 600 would be passed on, and
  // nothing would be redrawn.
  expect(heavy.length).toBeGreaterThan(160_000);
  const redrawn = await previewJpeg(heavy);
  expect(await sizeOf(redrawn)).toEqual([900, 600]);
  expect(redrawn.length).toBeLessThan(heavy.length);
  expect(await sizeOf(await previewJpeg(await bytesOf(await picture(3200, 1600))))).toEqual([1600, 800]);
  const broken = new Uint8Array([1, 2, 3]);
  expect(await previewJpeg(broken)).toBe(broken);
});

test('files that were picked show a JPEG whatever they are, and keep their order and their bytes', async () => {
  const film = await recordedFilm();
  const files = [
    new File([await picture(2000, 1000, 'image/png')], 'a.png', { type: 'image/png' }),
    new File(['%PDF'], 'lease.pdf', { type: 'application/pdf' }),
    new File([film], 'b.webm', { type: 'video/webm' }),
  ];
  const sources = fileSources(pickedFiles(files));
  expect(sources.map(({ id, kind }) => [id, kind])).toEqual([
    ['f:0', 'photo'],
    ['f:1', 'photo'],
    ['f:2', 'video'],
  ]);
  const sizes = await Promise.all(sources.map(async ({ preview }) => sizeOf(await preview())));
  // The PNG is scaled by 0.8, the PDF has no picture and gets the square tile, and the film is
  // small enough to keep its own size.
  expect(sizes).toEqual([
    [1600, 800],
    [240, 240],
    [320, 180],
  ]);
  expect(await sources[1]!.original()).toMatchObject({
    name: 'lease.pdf',
    type: 'application/pdf',
    bytes: files[1],
  });
});

test('papers are told apart by their tiles, also those with long names', async () => {
  const names = [
    'Lease 2024.pdf',
    'Lease 2025.pdf',
    `${'Annual report '.repeat(20)}A.pdf`,
    `${'漢'.repeat(300)}B`,
  ];
  // The two leases differ in one digit, the long names only in their last letter. A tile that cut
  // off the end, not the middle, would make such names look alike. The name of 300 equal signs has
  // no place to break, so it is also split inside a word.
  const sources = fileSources(pickedFiles(names.map((name) => new File(['%PDF'], name))));
  const tiles = await Promise.all(sources.map(async ({ preview }) => bytesToB64(await preview())));
  expect(new Set(tiles).size).toBe(names.length);
});

test('the phone’s own photos are read only when they are needed; one without a thumbnail can’t be shown', async () => {
  // One byte more than a multiple of three, so the base64 ends in padding, and a mistake there
  // would change the length.
  const long = new Uint8Array(3_000_001).fill(7);
  const photos = {
    thumb: async (id: string) => (id === 'none' ? '' : bytesToB64(await bytesOf(await picture(100, 50)))),
    export: async () => ({ name: 'IMG_1.HEIC', mime: 'image/heic', dataBase64: bytesToB64(long) }),
  };
  const [one, none] = phoneSources(photos, [
    { id: 'one', kind: 'photo' },
    { id: 'none', kind: 'video' },
  ]);
  expect(await sizeOf(await one!.preview())).toEqual([100, 50]);
  await expect(none!.preview()).rejects.toThrow('no preview');
  // The bytes are taken out, to be read from the Blob and compared by content; the rest is
  // compared as a plain object.
  const { bytes, ...about } = await one!.original();
  expect(about).toEqual({ name: 'IMG_1.HEIC', type: 'image/heic' });
  expect(await bytesOf(bytes as Blob)).toEqual(long);
});

async function recordedFilm(): Promise<Blob> {
  const canvas = Object.assign(document.createElement('canvas'), { width: 320, height: 180 });
  const context = canvas.getContext('2d')!;
  const parts: Blob[] = [];
  const recorder = new MediaRecorder(canvas.captureStream(25), { mimeType: 'video/webm' });
  recorder.ondataavailable = ({ data }) => parts.push(data);
  // Listens before the recording starts. The recorder hands over its last data before it says that
  // it has stopped, so the parts are complete once this resolves.
  const stopped = new Promise((resolve) => recorder.addEventListener('stop', resolve));
  recorder.start();
  for (let at = 0; at < 12; at++) {
    context.fillStyle = `hsl(${at * 30} 60% 50%)`;
    context.fillRect(0, 0, 320, 180);
    // 40 ms is one frame at 25 a second, so each colour has time to be captured. Twelve of them
    // make about half a second of film.
    await new Promise((resolve) => setTimeout(resolve, 40));
  }
  recorder.stop();
  await stopped;
  return new Blob(parts, { type: 'video/webm' });
}
