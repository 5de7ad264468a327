// Fetches the pictures of a page that is written into a file.
import type { FetchedPicture } from '#shared/exports/model/doc-model.ts';
import { createLogger } from '../../core/log/logger.ts';
import { apiResourceUrl } from '../../core/service/api-address.ts';
import { credentialHeaders } from '../../core/service/api-client.ts';

export type PictureFetcher = (src: string) => Promise<FetchedPicture | undefined>;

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
        : await fetch(apiResourceUrl(address.href), { credentials: 'include', headers: credentialHeaders() });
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

const LARGEST = 25 * 1024 * 1024;
const log = createLogger('export');
