// The requests that change a picture. Each is sent once and never again by itself: it may have done its work.
import {
  type AdjustRecipe,
  editableTypeOf,
  IMAGE_ROUTES,
  type SaveAs,
  type WrittenPicture,
} from '#shared/service/image-routes.ts';
import { isLocalContext } from '../../../core/host/host.ts';
import { ApiError, apiFetch } from '../../../core/service/api-client.ts';
import type { Translate } from '../../../core/words/translate.ts';

export const AI_TIMEOUT_MS = 180_000;
const SAVE_TIMEOUT_MS = 60_000;

/** Whether the picture editor can open the file. */
export function canEditPicture(key: string): boolean {
  return editableTypeOf(key) !== null;
}

/** Whether Vyr can change or redraw the picture: only the service draws. */
export function canRedraw(key: string): boolean {
  return canEditPicture(key) && !isLocalContext();
}

/** `mask`: a PNG of the picture's size in base64, transparent over the spot. */
export function spotEdit(key: string, mask: string, instruction: string): Promise<WrittenPicture> {
  return post(IMAGE_ROUTES.spot, { key, mask, instruction }, AI_TIMEOUT_MS);
}

export function refineImage(key: string, instruction: string): Promise<WrittenPicture> {
  return post(IMAGE_ROUTES.refine, { key, instruction }, AI_TIMEOUT_MS);
}

export function redrawImage(key: string): Promise<WrittenPicture> {
  return post(IMAGE_ROUTES.redraw, { key }, AI_TIMEOUT_MS);
}

/** With `keepVersion`, a picture that is replaced can be had back from the trash. */
export function saveAdjust(
  key: string,
  recipe: AdjustRecipe,
  saveAs: SaveAs,
  keepVersion: boolean,
): Promise<WrittenPicture> {
  return post(IMAGE_ROUTES.adjust, { key, recipe, saveAs, keepVersion }, SAVE_TIMEOUT_MS);
}

/** The file holds a picture that somebody else has put there. */
export class PictureReplaced extends Error {
  override name = 'PictureReplaced';
}

/** What the person is told of a request that failed. */
export function editErrorMessage(error: unknown, t: Translate): string {
  if (error instanceof PictureReplaced) return t('imageEditor.replaced');
  if (!(error instanceof ApiError)) return t('imageEditor.failed');
  const { problem, message } = (error.data ?? {}) as { problem?: unknown; message?: unknown };
  const maskKey = `imageEditor.mask.${String(problem)}`;
  if (t(maskKey) !== maskKey) return t(maskKey);
  if (error.status === 403) return t('imageEditor.noAccess');
  if (error.status === 400 && typeof message === 'string' && message) return message;
  return t('imageEditor.failed');
}

function post(route: string, body: object, timeoutMs: number): Promise<WrittenPicture> {
  return apiFetch('POST', route, body, { timeoutMs, noRetry: true });
}
