// A picture of the drive, ready to be drawn. A photograph is drawn from a smaller copy, which is quick and small enough
// to keep for every version; its bytes stay at hand for a close crop and for putting it back.
import type { PictureSize } from '#shared/service/image-routes.ts';
import { fetchFileBytes } from '../../../core/service/file-bytes.ts';
import { readableContext } from './draw-picture.ts';

export type Bitmap = ImageBitmap | HTMLCanvasElement;

export interface DecodedPicture {
  bytes: Blob;
  natural: PictureSize;
  source: Bitmap;
}

const MOST_DRAWN_SIDE_PX = 2400;

export async function readPicture(key: string): Promise<DecodedPicture> {
  const bytes = new Blob([await fetchFileBytes(key)]);
  const whole = await decodeBitmap(bytes);
  const natural = { width: whole.width, height: whole.height };
  const scale = MOST_DRAWN_SIDE_PX / Math.max(natural.width, natural.height);
  if (scale >= 1) return { bytes, natural, source: whole };
  const source = drawnAt(whole, {
    width: Math.ceil(whole.width * scale),
    height: Math.ceil(whole.height * scale),
  });
  if ('close' in whole) whole.close();
  return { bytes, natural, source };
}

export async function decodeBitmap(bytes: Blob): Promise<Bitmap> {
  if (typeof createImageBitmap === 'function') return createImageBitmap(bytes);
  const address = URL.createObjectURL(bytes);
  try {
    const image = new Image();
    await new Promise((resolve, reject) => {
      image.onload = resolve;
      image.onerror = () => reject(new Error('decode'));
      image.src = address;
    });
    return drawnAt(image, { width: image.naturalWidth, height: image.naturalHeight });
  } finally {
    URL.revokeObjectURL(address);
  }
}

function drawnAt(picture: CanvasImageSource, size: PictureSize): HTMLCanvasElement {
  const context = readableContext(size);
  if (!context) throw new Error('decode');
  context.imageSmoothingQuality = 'high';
  context.drawImage(picture, 0, 0, size.width, size.height);
  return context.canvas;
}
