// Fetches the pictures of a page that is written into a file.
import { ASKING_PAGE_PARAM } from '#shared/documents/form-routes.ts';
import type { FetchedPicture } from '#shared/exports/model/doc-model.ts';
import { MEDIA_API_PATH, PREVIEW_PATH } from '#shared/page/media-references.ts';
import { createLogger } from '../../core/log/logger.ts';
import { apiResourceUrl } from '../../core/service/api-address.ts';
import { credentialHeaders } from '../../core/service/api-client.ts';

export type PictureFetcher = (src: string) => Promise<FetchedPicture | undefined>;

/**
 * The address by which a page gets a file of the app: only what it shows when it is open. Whoever has written it may have named any other
 * file of the person's, and may get what is made here.
 */
export function askedByPage(address: URL, filePath: string): URL {
  const asked = new URL(address);
  if (filePath && FILES.some((route) => address.pathname.startsWith(route)))
    asked.searchParams.set(ASKING_PAGE_PARAM, filePath);
  return asked;
}

/** For the page at a drive path. Only the app's own addresses are asked, and a picture that can't be had is left out. */
export function docPictureFetcher(filePath: string): PictureFetcher {
  const folder = filePath.split('/').slice(0, -1).filter(Boolean).map(encodeURIComponent);
  const base = new URL(`/api/v1/preview/${folder.map((name) => `${name}/`).join('')}`, location.origin);
  return async (src) => {
    try {
      const address = new URL(src, base);
      const isData = address.protocol === 'data:';
      if (!isData && address.origin !== location.origin) return undefined;
      const answer = isData
        ? await fetch(address)
        : await fetch(apiResourceUrl(askedByPage(address, filePath).href), {
            credentials: 'include',
            headers: credentialHeaders(),
          });
      if (!answer.ok) return undefined;
      const bytes = new Uint8Array(await answer.arrayBuffer());
      if (!isData && bytes.length > LARGEST) return undefined;
      return { bytes, type: answer.headers.get('content-type')?.toLowerCase() ?? '' };
    } catch (error) {
      log.warn('picture not fetched', error);
      return undefined;
    }
  };
}

const FILES = [PREVIEW_PATH, MEDIA_API_PATH];
const LARGEST = 25 * 1024 * 1024;
const log = createLogger('export');
