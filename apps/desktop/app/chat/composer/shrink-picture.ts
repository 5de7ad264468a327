// Makes a picture as small as a model needs it before it is uploaded.
import { createLogger } from '../../core/log/logger.ts';

export const CHAT_IMAGE_TARGET_BYTES = 1.5 * 2 ** 20;
export const CHAT_IMAGE_MAX_SIDE = 2048;
const QUALITY = 0.86;

const log = createLogger('chat');

/** The file itself when it is small enough, or can't be made smaller. */
export async function shrinkPicture(file: File): Promise<File> {
  if (file.type === 'image/gif' || /\.gif$/i.test(file.name)) return file;
  try {
    const picture = await createImageBitmap(file);
    try {
      return await fitted(file, picture);
    } finally {
      picture.close();
    }
  } catch (error) {
    log.warn('[chat-attach] shrink failed — sending the original', error);
    return file;
  }
}

async function fitted(file: File, picture: ImageBitmap): Promise<File> {
  const scale = Math.min(1, CHAT_IMAGE_MAX_SIDE / Math.max(picture.width, picture.height));
  if (scale === 1 && file.size <= CHAT_IMAGE_TARGET_BYTES) return file;
  const size = [picture.width, picture.height].map((side) => Math.max(1, Math.round(side * scale)));
  const encode = async (type: 'image/png' | 'image/jpeg') => {
    const canvas = new OffscreenCanvas(size[0]!, size[1]!);
    const context = canvas.getContext('2d');
    if (!context) return null;
    if (type === 'image/jpeg') {
      // What shows through would turn black.
      context.fillStyle = '#fff';
      context.fillRect(0, 0, canvas.width, canvas.height);
    }
    context.drawImage(picture, 0, 0, canvas.width, canvas.height);
    return canvas.convertToBlob({ type, quality: QUALITY });
  };
  let encoded = await encode(file.type === 'image/png' ? 'image/png' : 'image/jpeg');
  if (encoded?.type === 'image/png' && encoded.size > CHAT_IMAGE_TARGET_BYTES)
    encoded = await encode('image/jpeg');
  if (!encoded) return file;
  // The name tells the service what the bytes are.
  const isNamed = encoded.type === 'image/png' || /\.jpe?g$/i.test(file.name);
  const name = isNamed ? file.name : `${file.name.replace(/\.[^.]*$/, '')}.jpg`;
  return new File([encoded], name, { type: encoded.type });
}
