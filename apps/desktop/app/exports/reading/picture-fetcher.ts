// Fetches the pictures of a page that is written into a file.
import type { FetchedPicture } from '#shared/exports/model/doc-model.ts';
import { createLogger } from '../../core/log/logger.ts';
import { getAuthToken } from '../../core/session/auth-token.ts';

export type PictureFetcher = (src: string) => Promise<FetchedPicture | undefined>;

/** For the page at a drive path. Only the app's own addresses are asked, and a picture that can't be had is left out. */
export function docPictureFetcher(filePath: string): PictureFetcher {
  const folder = filePath.split('/').slice(0, -1);
  return async (src) => {
    try {
      const isData = /^data:/i.test(src);
      const address = isData ? src : addressOf(src, folder);
      if (!address) return undefined;
      const token = isData ? null : getAuthToken();
      const answer = await fetch(address, {
        credentials: 'include',
        headers: token ? { Authorization: `Bearer ${token}` } : {},
      });
      if (!answer.ok) return undefined;
      const bytes = new Uint8Array(await answer.arrayBuffer());
      if (!isData && bytes.length > LARGEST) return undefined;
      return { bytes, type: answer.headers.get('content-type')?.toLowerCase() ?? '' };
    } catch (error) {
      log.warn('[export] picture not fetched', String(error).slice(0, 80));
      return undefined;
    }
  };
}

const LARGEST = 25 * 1024 * 1024;
const log = createLogger('export');

function addressOf(src: string, folder: readonly string[]): string | undefined {
  const own = new URL(location.href).origin;
  if (/^[a-z][a-z\d+.-]*:|^[/\\]/i.test(src)) {
    const address = new URL(src, own);
    return address.origin === own ? address.href : undefined;
  }
  const segments = [...folder, ...src.split('/')].filter(Boolean);
  return `/api/v1/preview/${segments.map(encodeURIComponent).join('/')}`;
}
