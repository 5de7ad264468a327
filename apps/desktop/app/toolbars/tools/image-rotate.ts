// Turns a picture that the page couldn't turn itself, because its site keeps the points from other pages, and stores it beside
// the document.
import { useEffect, useEffectEvent } from 'react';
import { bytesOfDataUrl } from '#shared/files/data-url.ts';
import { mediaRawUrl } from '#shared/files/media-address.ts';
import type { DocUiMessage } from '#shared/frame/doc-ui-message.ts';
import type { CommandName } from '#shared/frame/toolbar-action.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { apiFetch } from '../../core/service/api-client.ts';
import type { Translate } from '../../core/words/translate.ts';
import { hasPressed } from '../../editor/frame/pressed-in-page.ts';
import { onDocUi } from '../../editor/reports/frame-reports.ts';

interface Turned {
  blob: Blob;
  w: number;
  h: number;
}

const log = createLogger('DocImageRotate');

export interface ImageRotateOptions {
  send(command: CommandName, value: string): void;
  wsSlug: string;
  /** The document's folder on the drive. */
  folderPath: string;
  t: Translate;
}

export function useDocImageRotate({ send, wsSlug, folderPath, t }: ImageRotateOptions): void {
  const onMessage = useEffectEvent(async (message: DocUiMessage) => {
    const { open, selector, name = 'picture.png' } = message;
    if (open !== 'imageRotated' || !selector || !folderPath || !wsSlug) return;
    try {
      const turned = await turnedPicture(message, wsSlug);
      if (!turned) return;
      const file = new File([turned.blob], name.replace(/[^a-zA-Z0-9._-]+/g, '-'), { type: 'image/png' });
      const { uploadMediaAuto } = await import('../../drive/uploads/media-upload.ts');
      const { key } = await uploadMediaAuto(file, `${folderPath}/media/${Date.now()}-${file.name}`, file.type);
      const { w: width, h: height } = turned;
      send(
        'imageSwapSrc',
        JSON.stringify({ selector, was: message.src, src: mediaRawUrl(key), width, height }),
      );
    } catch (error) {
      log.warn('[image-rotate] failed', error);
      showToast(t('docfmt.rotateFailed'), { kind: 'error' });
    }
  });
  useEffect(() => onDocUi((message) => void onMessage(message)), []);
}

async function turnedPicture({ dataUrl, src, deg }: DocUiMessage, wsSlug: string): Promise<Turned | null> {
  if (dataUrl) {
    // An address would be asked for with the person's rights, and the page would get what stands there.
    const bytes = bytesOfDataUrl(dataUrl);
    if (!bytes) throw new Error('no data address');
    const blob = new Blob([bytes]);
    const { width: w, height: h } = await createImageBitmap(blob);
    return { blob, w, h };
  }
  // A page's own scripts could have any address of the web asked for as soon as it is opened.
  if (!src || !deg || !(await hasPressed())) return null;
  const { data, mimeType } = await apiFetch<{ data: string; mimeType: string }>(
    'POST',
    '/media/import-image-url',
    { wsSlug, url: src },
    { noRetry: true },
  );
  return turn(new Blob([Uint8Array.fromBase64(data)], { type: mimeType }), deg);
}

/** Clockwise. */
export async function turn(picture: Blob, deg: number): Promise<Turned> {
  const bitmap = await createImageBitmap(picture);
  const isUpright = deg % 180 === 0;
  const [w, h] = isUpright ? [bitmap.width, bitmap.height] : [bitmap.height, bitmap.width];
  const canvas = new OffscreenCanvas(w, h);
  const pen = canvas.getContext('2d')!;
  pen.translate(w / 2, h / 2);
  pen.rotate((deg * Math.PI) / 180);
  pen.drawImage(bitmap, -bitmap.width / 2, -bitmap.height / 2);
  bitmap.close();
  return { blob: await canvas.convertToBlob({ type: 'image/png' }), w, h };
}
