/*
 * Draws real files in a real browser and looks at the pixels that come out. The helpers make a
 * two-coloured canvas, turn it into a photo or a short film, wrap it as an `AgentFile`, and read a
 * picture back as its size and two colours. The tests compare those words, first for `ownPicture`
 * alone, then through `offeredPicture` when the computer's program has no picture.
 */
import { BufferTarget, CanvasSource, Output, WebMOutputFormat } from 'mediabunny';
import { expect, test } from 'vitest';
import type { AgentFile } from '#shared/shell/teammate-agent.ts';
import { testPdf } from '../thread/peek/test-pdf.ts';
import { offeredPicture } from './offered-picture.ts';
import { ownPicture } from './own-pictures.ts';

/** Left half red, right half blue. */
function twoColours(): HTMLCanvasElement {
  const canvas = Object.assign(document.createElement('canvas'), { width: 2000, height: 1000 });
  const context = canvas.getContext('2d')!;
  for (const [colour, x] of [
    ['#f00', 0],
    ['#00f', 1000],
  ] as const) {
    context.fillStyle = colour;
    context.fillRect(x, 0, 1000, 1000);
  }
  return canvas;
}

async function film(): Promise<Blob> {
  const target = new BufferTarget();
  const output = new Output({ format: new WebMOutputFormat(), target });
  const pictures = new CanvasSource(twoColours(), { codec: 'vp8', bitrate: 1e6 });
  output.addVideoTrack(pictures);
  await output.start();
  // One frame at 0 and one at 1, each a second long: a film of two seconds.
  for (const second of [0, 1]) await pictures.add(second, 1);
  await output.finalize();
  // The target has its bytes only once the output is finalized.
  return new Blob([target.buffer!], { type: 'video/webm' });
}

function fileOf(name: string, bytes: Blob): AgentFile {
  return { url: URL.createObjectURL(bytes), name, type: bytes.type, size: bytes.size };
}

/** Its size, and what is in its left and right half. */
async function seen(address: string | null): Promise<unknown> {
  if (!address) return null;
  const picture = await createImageBitmap(await (await fetch(address)).blob());
  const canvas = new OffscreenCanvas(picture.width, picture.height);
  const context = canvas.getContext('2d')!;
  context.drawImage(picture, 0, 0);
  const at = (share: number) => {
    const [red = 0, , blue = 0] = context.getImageData(picture.width * share, picture.height / 2, 1, 1).data;
    // Compares red with blue rather than with exact values, because film and picture are
    // compressed with loss.
    return red > 200 && blue > 200 ? 'white' : red > blue ? 'red' : 'blue';
  };
  return [picture.width, picture.height, at(0.2), at(0.8)].join(' ');
}

// The four requests at the end exceed the two that may be drawn at once, so the later ones must be
// let in as the earlier ones finish.
test('pictures, papers and films are drawn small; a text has no picture', async () => {
  const png = await new Promise<Blob>((resolve) => twoColours().toBlob((blob) => resolve(blob!)));
  const photo = fileOf('Fair.png', png);
  // The longer side shrinks from 2000 to 320, a scale of 0.16, so 1000 becomes 160. For a card it
  // is 0.32: 640 by 320.
  expect(await seen(await ownPicture(photo))).toBe('320 160 red blue');
  expect(await seen(await ownPicture(photo, 'card'))).toBe('640 320 red blue');
  expect(await seen(await ownPicture(fileOf('Clip.webm', await film()), 'tile', 0.1))).toBe('320 160 red blue');
  const paper = fileOf('Lease.pdf', new Blob([testPdf([['Lease']])], { type: 'application/pdf' }));
  // The size depends on the paper's format and is left open; both samples fall on blank paper.
  expect(await seen(await ownPicture(paper))).toMatch(/white white$/);
  expect(await ownPicture(fileOf('notes.txt', new Blob(['a'], { type: 'text/plain' })))).toBeNull();
  await expect(ownPicture(fileOf('broken.png', new Blob(['a'], { type: 'image/png' })))).rejects.toThrow();
  // A failure holds up nobody.
  expect(await Promise.all([1, 2, 3, 4].map(() => ownPicture(photo)))).toHaveLength(4);
});

test('what the computer’s program has no small picture of is drawn for whoever decides on it', async () => {
  const paper = fileOf('Lease.pdf', new Blob([testPdf([['Lease']])], { type: 'application/pdf' }));
  const asked: unknown[] = [];
  // `push` answers the new length, at least 1, so the expression always goes on to `paper`.
  const w3 = { invoke: async (...given: unknown[]) => asked.push(given) && paper };
  const none = offeredPicture({ candidateThumbnail: async () => null }, w3);
  expect(await seen((await none('a'))!.dataUrl)).toMatch(/white white$/);
  // The file is fetched once, and only because the small picture was null.
  expect(asked).toEqual([['agent:candidateFile', ['a']]]);
});
