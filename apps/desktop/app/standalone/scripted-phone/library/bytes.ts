// A picture or film of the library as a file.
import { BufferTarget, CanvasSource, Output, WebMOutputFormat } from 'mediabunny';
import { bytesToB64 } from '#shared/crypto/base64.ts';
import type { LibraryItem } from './items.ts';
import { SCENES } from './scenes.ts';

/**
 * Gives the film its frame rate and also the step of the loop in `filmOf`, so times and frames
 * agree.
 */
const PICTURES_A_SECOND = 12;

/** A JPEG in base64, whose longer side has at most `edge` pixels. */
export async function pictureOf(item: LibraryItem, edge: number, atS = 0): Promise<string> {
  // `toBlob` gives null when it can't encode; the caller then gets an empty string.
  const blob = await new Promise<Blob | null>((resolve) =>
    drawn(item, edge, atS).toBlob(resolve, 'image/jpeg', 0.86),
  );
  return blob ? bytesToB64(new Uint8Array(await blob.arrayBuffer())) : '';
}

/** A WebM in base64. */
export async function filmOf(item: LibraryItem): Promise<string> {
  const target = new BufferTarget();
  const output = new Output({ format: new WebMOutputFormat(), target });
  const canvas = drawn(item, item.width, 0);
  const track = new CanvasSource(canvas, { codec: 'vp8', bitrate: 1e6 });
  // The track has to be added before `start`, and the buffer is there only after `finalize`.
  output.addVideoTrack(track, { frameRate: PICTURES_A_SECOND });
  await output.start();
  // A film of 4 seconds gets 48 pictures, the last at 47/12, about 3.92 seconds.
  for (let picture = 0; picture < item.duration! * PICTURES_A_SECOND; picture++) {
    const at = picture / PICTURES_A_SECOND;
    // `add` takes what the canvas shows at that moment, so painting comes first.
    paint(canvas, item, at);
    await track.add(at, 1 / PICTURES_A_SECOND);
  }
  await output.finalize();
  return bytesToB64(new Uint8Array(target.buffer!));
}

function drawn(item: LibraryItem, edge: number, atS: number): HTMLCanvasElement {
  // Shrinks but does not enlarge: 2048 by 1536 with an edge of 512 gives 0.25, so 512 by 384.
  const scale = Math.min(1, edge / Math.max(item.width, item.height));
  const canvas = document.createElement('canvas');
  canvas.width = Math.max(1, Math.round(item.width * scale));
  canvas.height = Math.max(1, Math.round(item.height * scale));
  paint(canvas, item, atS);
  return canvas;
}

/**
 * Nothing is cleared between the pictures of a film, since each scene begins by covering the whole
 * canvas.
 */
function paint(canvas: HTMLCanvasElement, { scene, dusk, text }: LibraryItem, t: number): void {
  SCENES[scene](canvas.getContext('2d')!, canvas.width, canvas.height, { t, dusk, lines: text });
}
