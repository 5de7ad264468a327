// Prepares a picture that a person picked: cut or fitted to a bounded size, never enlarged, and encoded small. A
// failure is an error whose message is one of the words below.
import { dataAddressOf } from '../../core/host/data-address.ts';

export type ImageUploadFailure = 'not-an-image' | 'read-failed' | 'decode-failed' | 'canvas-unavailable';

export interface PreparedImage {
  /** In base64. */
  content: string;
  contentType: 'image/webp' | 'image/jpeg';
}

export interface ImageUploadOptions {
  /** The longest side, in pixels. */
  max?: number;
  /** "cover" cuts the middle square out; "contain" keeps the whole picture, on white. */
  mode?: 'cover' | 'contain';
}

const QUALITY = 0.9;

export async function prepareImageUpload(
  file: Blob,
  { max = 512, mode = 'cover' }: ImageUploadOptions = {},
): Promise<PreparedImage> {
  if (!file.type.startsWith('image/')) throw failure('not-an-image');
  const original = await dataAddressOf(file).catch(() => {
    throw failure('read-failed');
  });
  const picture = await decode(original);
  const canvas = document.createElement('canvas');
  if (mode === 'cover') drawSquare(canvas, picture, max);
  else drawWhole(canvas, picture, max);

  const webp = canvas.toDataURL('image/webp', QUALITY);
  // A browser without that encoder answers another type.
  const isWebp = webp.startsWith('data:image/webp');
  const address = isWebp ? webp : canvas.toDataURL('image/jpeg', QUALITY);
  return {
    content: address.slice(address.indexOf(',') + 1),
    contentType: isWebp ? 'image/webp' : 'image/jpeg',
  };
}

/** The whole picture, no larger than a screen, as an address that holds it. */
export async function compressImageToDataUrl(picture: Blob): Promise<string> {
  const { content, contentType } = await prepareImageUpload(picture, { max: 1600, mode: 'contain' });
  return `data:${contentType};base64,${content}`;
}

function drawSquare(canvas: HTMLCanvasElement, picture: HTMLImageElement, max: number): void {
  const { naturalWidth: width, naturalHeight: height } = picture;
  const side = Math.min(width, height) || 1;
  const size = Math.min(max, side);
  const context = surfaceOf(canvas, size, size);
  context.drawImage(picture, (width - side) / 2, (height - side) / 2, side, side, 0, 0, size, size);
}

function drawWhole(canvas: HTMLCanvasElement, picture: HTMLImageElement, max: number): void {
  const [width, height] = [picture.naturalWidth || 1, picture.naturalHeight || 1];
  const scale = Math.min(1, max / Math.max(width, height));
  const [w, h] = [width, height].map((side) => Math.max(1, Math.round(side * scale))) as [number, number];
  const context = surfaceOf(canvas, w, h);
  context.fillStyle = '#ffffff';
  context.fillRect(0, 0, w, h);
  context.drawImage(picture, 0, 0, w, h);
}

function surfaceOf(canvas: HTMLCanvasElement, width: number, height: number): CanvasRenderingContext2D {
  canvas.width = width;
  canvas.height = height;
  const context = canvas.getContext('2d');
  if (!context) throw failure('canvas-unavailable');
  context.imageSmoothingQuality = 'high';
  return context;
}

async function decode(address: string): Promise<HTMLImageElement> {
  const picture = new Image();
  picture.src = address;
  try {
    await picture.decode();
  } catch {
    throw failure('decode-failed');
  }
  return picture;
}

function failure(word: ImageUploadFailure): Error {
  return new Error(word);
}
