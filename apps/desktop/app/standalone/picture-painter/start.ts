// Runs in a hidden page for whoever saves a picture's adjustments: draws the file with the editor's own steps, so that
// it looks as the preview did.
import type { PaintPicture } from '#shared/service/image-routes.ts';
import { base64Of } from '../../core/host/file-text.ts';
import { drawFinished } from '../../drive/viewer/image-editor/draw-picture.ts';

const QUALITY = 0.92;

const paintPicture: PaintPicture = async ({ address, type, recipe }) => {
  const source = await createImageBitmap(await (await fetch(address)).blob()).catch(() => null);
  if (!source) return { refused: 'unreadable' };
  const canvas = drawFinished(source, recipe);
  const file = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, type, QUALITY));
  return file?.type === type ? { base64: await base64Of(file) } : { refused: 'tooLarge' };
};

Object.assign(globalThis, { paintPicture });
