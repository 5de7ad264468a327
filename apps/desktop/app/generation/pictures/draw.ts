// Has the picture engine of this computer draw something, and keeps what it has drawn.
import { DEVICE_IMAGE_PATHS } from '#shared/device-ai/device-request.ts';
import { leafOf } from '#shared/files/drive-path.ts';
import { uploadMediaAuto } from '../../drive/uploads/media-upload.ts';
import { askEngine } from '../device/ask-engine.ts';

export interface PictureRequest {
  /** In the person's words. */
  request: string;
  kind?: 'any';
  /** Where the picture goes, such as "picture" or "banner". */
  place: string;
  /** The page's title. */
  page?: string;
  language?: string;
  /** A picture that is drawn again keeps its description. */
  description?: string;
  seed?: number;
}

export interface Drawn {
  /** In base64. */
  png: string;
  seed: number;
  width: number;
  height: number;
  alt: string;
}

/** The error is "unavailable", "refused", "busy", "cancelled" or "failed". */
export type DrawnPicture = Drawn | { error: string };

export interface DrawOptions {
  signal?: AbortSignal;
  /** Hears how far it is. */
  onEvent?(event: Record<string, unknown>): void;
}

export function drawOnDevice(
  request: PictureRequest,
  { signal, onEvent = () => {} }: DrawOptions = {},
): Promise<DrawnPicture> {
  const log = { tag: '[device-picture]', what: 'request' };
  return askEngine<DrawnPicture>({ path: DEVICE_IMAGE_PATHS.draw, body: request, signal, onEvent, ...log });
}

export function isDrawn(picture: DrawnPicture): picture is Drawn {
  return 'png' in picture && Boolean(picture.png) && !('error' in picture);
}

/** Answers the key under which it lies now. */
export async function savePicture(key: string, png: string): Promise<string> {
  const file = new File([Uint8Array.fromBase64(png)], leafOf(key) || 'picture.png', { type: 'image/png' });
  return (await uploadMediaAuto(file, key, 'image/png')).key;
}

export function namedPicture(drawn: Drawn, words: string): { name: string; drawn: Drawn } {
  return { name: `${pictureSlug(words || drawn.alt)}-${drawn.seed.toString(36).slice(-4)}.png`, drawn };
}

/** The beginning of a picture's file name. */
export function pictureSlug(words: string): string {
  return slugOf(words) || 'picture';
}

/** Letters and digits of any script, and hyphens between them. */
export function slugOf(words: string): string {
  return words
    .normalize('NFC')
    .toLowerCase()
    .replace(/[^\p{L}\p{M}\p{N}]+/gu, '-')
    .slice(0, 40)
    .replace(/^-+|-+$/g, '');
}
