// Fetches a picture from the web for a page that keeps it.
import type { WebPicture } from '#shared/service/files.ts';
import { decoded } from '#shared/text/decoded.ts';
import { LocalHttpError } from './answers.ts';
import { fetchFromWeb, isOnTheWeb } from './from-web.ts';

const PICTURE = {
  maxBytes: 30 * 2 ** 20,
  maxMs: 20_000,
  isWanted: (type: string) => type.startsWith('image/'),
};

export async function fetchWebPicture(address: unknown, isOpen = isOnTheWeb): Promise<WebPicture> {
  // An address that is no string and a fetch that fails both end as null, so the caller gets the
  // same 422 for either.
  const picture =
    typeof address === 'string' ? await fetchFromWeb(address, PICTURE, isOpen).catch(() => null) : null;
  if (!picture) throw new LocalHttpError(422, 'No picture could be fetched from there');
  const { bytes, type, url } = picture;
  // From the address after any redirects: /the%20quay.png gives "the quay.png". A name that comes
  // out empty becomes "picture".
  const name = decoded(url.pathname.split('/').pop()!) || 'picture';
  return { data: bytes.toString('base64'), name, mimeType: type };
}
