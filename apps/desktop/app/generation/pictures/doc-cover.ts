// The picture of a document's cover: drawn from a few words, or chosen by the person. It is stored beside its page.
import { bytesOfDataUrl } from '#shared/files/data-url.ts';
import { parentOf, segmentsOf } from '#shared/files/drive-path.ts';
import { createLogger } from '../../core/log/logger.ts';
import { isPrivateAi, privateAiAvailable } from '../../core/private-mode/private-ai.ts';
import { ApiError } from '../../core/service/api-client.ts';
import { ask } from '../../core/service/ask.ts';
import { drawOnDevice, isDrawn, namedPicture, savePicture } from './draw.ts';

/**
 * The reason is a code: "failed", "veto" or "unavailable" from drawing, "upload" from storing.
 */
export type CoverResult = { ok: true; url: string } | { ok: false; reason: string };

export interface CoverPicture {
  name: string;
  type: string;
  dataUrl: string;
}

/** Stores a file under a key of the workspace, beside the page that it is for. */
export type UploadCover = (file: File, key: string, type: string, page: string) => Promise<unknown>;

/**
 * Serves twice: as the list of types that may be uploaded, and for the ending of the stored name.
 * A type added here is accepted at once.
 */
const EXTENSIONS: Readonly<Record<string, string>> = {
  'image/png': 'png',
  'image/jpeg': 'jpg',
  'image/webp': 'webp',
  'image/gif': 'gif',
  'image/avif': 'avif',
};
/**
 * Compared with the decoded bytes, not with the base64 text, which is about a third longer.
 */
const MAX_BYTES = 15 * 1024 * 1024;
const LONGEST_BRIEF = 1000;
const DRAWN_WITHIN_MS = 180_000;

const log = createLogger('doc-cover');

/**
 * Draws on this computer or through the service, and gives both outcomes the same form. A page at
 * the top of the workspace has no folder to hold its media, so it is refused before anything is
 * drawn, as are blank words.
 */
export async function generateDocCover(filePath: string, brief: string, lang?: string): Promise<CoverResult> {
  const pageKey = pageKeyOf(filePath);
  const folderPath = parentOf(pageKey);
  const words = brief.trim().slice(0, LONGEST_BRIEF);
  if (!folderPath || !words) return { ok: false, reason: 'failed' };
  // Must stay ahead of the request: in private mode the words go to the device only, and a failure
  // there doesn't fall back on the service.
  if (privateAiAvailable() && isPrivateAi()) return drawnHere(folderPath, words, lang);
  const began = Date.now();
  try {
    const body = { folderPath, pageKey, brief: words, placement: 'doc-cover', ...(lang && { lang }) };
    // A drawing may take three minutes, and without a retry one click asks for one drawing.
    const options = { credentials: 'include', timeoutMs: DRAWN_WITHIN_MS, noRetry: true } as const;
    // An empty answer becomes an object without an address, and so ends as "failed" instead of
    // throwing.
    const { url } = (await ask('POST /images/draw', {}, { body, ...options })) ?? {};
    if (!url) return { ok: false, reason: 'failed' };
    log.debug('[doc-cover] drawn', Date.now() - began, words.length);
    return { ok: true, url };
  } catch (error) {
    const reason = coverFailureReason(error);
    // The logs hold times, a status and the length of the words, but not the words.
    log.warn('[doc-cover] draw failed', reason, (error as ApiError).status, Date.now() - began);
    return { ok: false, reason };
  }
}

async function drawnHere(folder: string, request: string, language = 'en'): Promise<CoverResult> {
  try {
    const drawn = await drawOnDevice({ request, place: 'banner', kind: 'any', language });
    if (!isDrawn(drawn)) {
      log.info('[doc-cover] not drawn on this Mac', drawn.error);
      // The device's "refused" is given the service's word "veto", so that callers need to know
      // one set of reasons. Others, such as "busy", become "failed".
      const reasons: Readonly<Record<string, string>> = { unavailable: 'unavailable', refused: 'veto' };
      return { ok: false, reason: reasons[drawn.error] ?? 'failed' };
    }
    const url = `media/${namedPicture(drawn, request).name}`;
    // The key has the folder, the answer only "media/…", since the page refers to it from its own
    // place. Saving comes first, so an address that is answered has its file.
    await savePicture(`${folder}/${url}`, drawn.png);
    return { ok: true, url };
  } catch (error) {
    log.warn('[doc-cover] device draw failed', String(error).slice(0, 120));
    return { ok: false, reason: 'failed' };
  }
}

/** The page's key in its workspace, as its media have them. */
export function pageKeyOf(filePath: string): string {
  return segmentsOf(filePath).join('/');
}

/** What the service refuses to draw is another matter than a failure. */
export function coverFailureReason(error: unknown): string {
  // An error of another kind, or one without data, leaves an empty object here, and the reason
  // becomes "failed".
  const { reason } = (error instanceof ApiError && (error.data as { reason?: unknown } | null)) || {};
  return reason === 'veto' || reason === 'unavailable' ? reason : 'failed';
}

/**
 * The time keeps a new cover from taking the name of an earlier one. "My Photo!.JPG" loses its
 * ending, becomes "my-photo-" and then "my-photo", so at 42 a JPEG is called
 * "cover-42-my-photo.jpg".
 */
export function coverUploadName(name: string, type: string, now = Date.now()): string {
  const stem = (name || 'cover')
    .replace(/\.[a-z0-9]+$/i, '')
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-+|-+$/g, '')
    .slice(0, 40);
  return `cover-${now}-${stem || 'cover'}.${EXTENSIONS[type] ?? 'png'}`;
}

/** Answers the picture's address, relative to the page. */
export async function uploadDocCover(
  filePath: string,
  { name, type, dataUrl }: CoverPicture,
  upload: UploadCover,
): Promise<CoverResult> {
  const page = pageKeyOf(filePath);
  const folder = parentOf(page);
  // `hasOwn` keeps a type such as "constructor" from being found on the prototype. Whatever isn't
  // accepted is not even decoded.
  const bytes = Object.hasOwn(EXTENSIONS, type) && dataUrl.startsWith('data:') ? bytesOfDataUrl(dataUrl) : null;
  if (!folder || !bytes?.length || bytes.length > MAX_BYTES) return { ok: false, reason: 'upload' };
  const url = `media/${coverUploadName(name, type)}`;
  try {
    // The file has the bare name, while the key has the folder and "media/" before it. The page
    // goes along so that the upload knows whom the picture belongs to.
    await upload(new File([bytes], url.slice('media/'.length), { type }), `${folder}/${url}`, type, page);
    log.debug('uploaded', { bytes: bytes.length, type });
    return { ok: true, url };
  } catch (error) {
    log.warn('upload failed', (error as { status?: number }).status);
    return { ok: false, reason: 'upload' };
  }
}
