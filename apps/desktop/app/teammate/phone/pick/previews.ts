// The small pictures that everybody sees who has the address of a photo link. They are JPEG in every case.
import { LINK_LIMITS } from '#shared/crypto/link/link-key.ts';
import { createLogger } from '../../../core/log/logger.ts';

/** A preview that is already small enough, and shorter than this, goes as it is. */
const PASSED_ON_BYTES = 160_000;
const FIRST_DATA_MS = 8000;
const SEEK_MS = 1500;
const TILE = {
  px: 240,
  colour: '#d9d7d3',
  quality: 0.7,
  ink: '#33322f',
  font: '500 24px system-ui, sans-serif',
  line: 30,
  lines: 6,
  edge: 16,
};
const log = createLogger('teammate');

export interface PreviewSize {
  w: number;
  h: number;
}

/** Never larger than the picture. Without a size of its own it is a square. */
export function previewSize(w: number, h: number, edge: number = LINK_LIMITS.previewPixels): PreviewSize {
  if (!(w > 0 && h > 0)) return { w: edge, h: edge };
  const scale = Math.min(1, edge / Math.max(w, h));
  return { w: Math.max(1, Math.round(w * scale)), h: Math.max(1, Math.round(h * scale)) };
}

/** From a JPEG. One that can't be drawn anew goes as it came. */
export async function previewJpeg(bytes: Uint8Array<ArrayBuffer>): Promise<Uint8Array<ArrayBuffer>> {
  try {
    const picture = await createImageBitmap(new Blob([bytes], { type: 'image/jpeg' }));
    const size = previewSize(picture.width, picture.height);
    const isOwnSize = size.w === picture.width && size.h === picture.height;
    if (isOwnSize && bytes.length < PASSED_ON_BYTES) {
      picture.close();
      return bytes;
    }
    return await drawn(picture, size);
  } catch (error) {
    log.warn('[pick] preview redraw failed; using the shell thumbnail', { name: (error as Error)?.name });
    return bytes;
  }
}

/** Fails when it is no picture that the browser knows. */
export async function photoJpeg(photo: Blob): Promise<Uint8Array<ArrayBuffer>> {
  const picture = await createImageBitmap(photo);
  return drawn(picture, previewSize(picture.width, picture.height));
}

/** A picture out of a film; null when there is none in time. */
export async function videoPoster(film: Blob): Promise<Uint8Array<ArrayBuffer> | null> {
  const video = document.createElement('video');
  const address = URL.createObjectURL(film);
  try {
    Object.assign(video, { muted: true, playsInline: true, preload: 'auto' });
    const hasData = happens(video, 'loadeddata', FIRST_DATA_MS);
    video.src = address;
    if (!(await hasData)) return null;
    const { duration } = video;
    const seconds = Number.isFinite(duration) && duration > 0 ? duration : 1;
    const isThere = happens(video, 'seeked', SEEK_MS);
    video.currentTime = Math.min(0.5, seconds / 4);
    await isThere;
    return await drawn(video, previewSize(video.videoWidth, video.videoHeight));
  } catch {
    return null;
  } finally {
    video.removeAttribute('src');
    video.load();
    URL.revokeObjectURL(address);
  }
}

/** What stands for a file that has no picture: its name, where several would look the same. */
export async function plainTile(name = ''): Promise<Uint8Array<ArrayBuffer>> {
  const surface = new OffscreenCanvas(TILE.px, TILE.px);
  const context = surface.getContext('2d')!;
  context.fillStyle = TILE.colour;
  context.fillRect(0, 0, TILE.px, TILE.px);
  context.fillStyle = TILE.ink;
  context.font = TILE.font;
  context.textBaseline = 'middle';
  context.textAlign = 'center';
  const lines = inLines(name, (text) => context.measureText(text).width <= TILE.px - 2 * TILE.edge);
  const top = (TILE.px - (lines.length - 1) * TILE.line) / 2;
  for (const [at, line] of lines.entries()) context.fillText(line, TILE.px / 2, top + at * TILE.line);
  return jpegOf(surface, TILE.quality).catch(() => new Uint8Array());
}

/** Broken where words end if they fit, else anywhere; what is too long loses its middle, and keeps how it ends. */
function inLines(name: string, fits: (text: string) => boolean): string[] {
  const lines: string[] = [];
  for (const part of name.split(/(?<=[\s_.-])/u)) {
    const last = lines.at(-1);
    if (last !== undefined && fits(last + part)) lines[lines.length - 1] = last + part;
    else {
      lines.push('');
      for (const sign of part) {
        if (!fits(lines.at(-1) + sign)) lines.push('');
        lines[lines.length - 1] += sign;
      }
    }
  }
  const said = lines.map((line) => line.trim());
  return said.length > TILE.lines ? [...said.slice(0, TILE.lines - 2), '…', said.at(-1)!] : said;
}

async function drawn(
  picture: ImageBitmap | HTMLVideoElement,
  { w, h }: PreviewSize,
): Promise<Uint8Array<ArrayBuffer>> {
  const surface = new OffscreenCanvas(w, h);
  const context = surface.getContext('2d')!;
  context.imageSmoothingQuality = 'high';
  context.drawImage(picture, 0, 0, w, h);
  if (picture instanceof ImageBitmap) picture.close();
  return jpegOf(surface, LINK_LIMITS.previewQuality);
}

async function jpegOf(surface: OffscreenCanvas, quality: number): Promise<Uint8Array<ArrayBuffer>> {
  const jpeg = await surface.convertToBlob({ type: 'image/jpeg', quality });
  return new Uint8Array(await jpeg.arrayBuffer());
}

/** False when it fails or takes too long. */
function happens(video: HTMLVideoElement, event: string, withinMs: number): Promise<boolean> {
  return new Promise((resolve) => {
    const timer = setTimeout(resolve, withinMs, false);
    const settle = (isThere: boolean) => () => {
      clearTimeout(timer);
      resolve(isThere);
    };
    video.addEventListener(event, settle(true), { once: true });
    video.addEventListener('error', settle(false), { once: true });
  });
}
