// Stores the picture of a document's cover beside its page.
import { bytesOfDataUrl } from '#shared/files/data-url.ts';
import { segmentsOf } from '#shared/files/drive-path.ts';
import { createLogger } from '../../core/log/logger.ts';

export type CoverResult = { ok: true; url: string } | { ok: false; reason: string };

export interface CoverPicture {
  name: string;
  type: string;
  dataUrl: string;
}

/** Stores a file under a key of the workspace. */
export type UploadCover = (file: File, key: string, type: string) => Promise<unknown>;

const EXTENSIONS: Readonly<Record<string, string>> = {
  'image/png': 'png',
  'image/jpeg': 'jpg',
  'image/webp': 'webp',
  'image/gif': 'gif',
  'image/avif': 'avif',
};
const MAX_BYTES = 15 * 1024 * 1024;

const log = createLogger('doc-cover');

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
  const folder = segmentsOf(filePath).slice(0, -1).join('/');
  const bytes = Object.hasOwn(EXTENSIONS, type) && dataUrl.startsWith('data:') ? bytesOfDataUrl(dataUrl) : null;
  if (!folder || !bytes?.length || bytes.length > MAX_BYTES) return { ok: false, reason: 'upload' };
  const url = `media/${coverUploadName(name, type)}`;
  try {
    await upload(new File([bytes], url.slice('media/'.length), { type }), `${folder}/${url}`, type);
    log.debug('uploaded', { bytes: bytes.length, type });
    return { ok: true, url };
  } catch (error) {
    log.warn('upload failed', (error as { status?: number }).status);
    return { ok: false, reason: 'upload' };
  }
}
