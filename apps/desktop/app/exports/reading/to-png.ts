// Pictures in a form that other programs draw.
import type { FetchedPicture } from '#shared/exports/model/doc-model.ts';
import { isTurned } from '#shared/exports/model/image-size.ts';

/**
 * PNG and JPEG pictures stay as they are, any other is drawn anew, and so is a photo that only browsers would turn upright.
 * Nothing for what isn't a picture.
 */
export async function toPng({ bytes, type }: FetchedPicture): Promise<FetchedPicture | undefined> {
  const [first, second] = bytes;
  if (first === 0x89 && second === 0x50) return { bytes, type: 'image/png' };
  const isJpeg = first === 0xff && second === 0xd8;
  if (isJpeg && !isTurned(bytes)) return { bytes, type: 'image/jpeg' };
  const isSvg =
    type.includes('svg') || /^\s*(?:<\?xml|<svg|<!--)/i.test(new TextDecoder().decode(bytes.slice(0, 64)));
  const file = new Blob([new Uint8Array(bytes)], { type: isSvg ? 'image/svg+xml' : type });
  const address = URL.createObjectURL(file);
  try {
    const picture = Object.assign(new Image(), { src: address });
    await picture.decode();
    const { naturalWidth: width, naturalHeight: height } = picture;
    const scale = Math.min(isSvg ? 2 : 1, LARGEST_SIDE / Math.max(width, height));
    const canvas = new OffscreenCanvas(Math.max(1, width * scale), Math.max(1, height * scale));
    canvas.getContext('2d')!.drawImage(picture, 0, 0, canvas.width, canvas.height);
    // As PNG, a photo is many times as large.
    const drawn = await canvas.convertToBlob({ type: isJpeg ? 'image/jpeg' : 'image/png', quality: 0.9 });
    return { bytes: new Uint8Array(await drawn.arrayBuffer()), type: drawn.type };
  } catch {
    return undefined;
  } finally {
    URL.revokeObjectURL(address);
  }
}

const LARGEST_SIDE = 4000;
