// What people read when a picture that they chose can't be prepared.
import type { Translate } from '../../core/words/translate.ts';
import type { ImageUploadFailure } from '../../drive/files/image-upload.ts';

const TEXTS: Record<ImageUploadFailure, string> = {
  'not-an-image': 'wss.general.notAPicture',
  'read-failed': 'wss.general.pictureUnread',
  'decode-failed': 'wss.general.pictureUnread',
  'canvas-unavailable': 'wss.general.pictureUnread',
};

/** Null for every other failure. */
export function pictureProblem(error: unknown, t: Translate): string | null {
  const word = error instanceof Error ? error.message : '';
  return Object.hasOwn(TEXTS, word) ? t(TEXTS[word as ImageUploadFailure]) : null;
}
