// Fetches a picture from the web for a page that keeps it.
import { decoded } from '#shared/text/decoded.ts';
import { LocalHttpError } from './answers.ts';
import { fetchFromWeb, isOnTheWeb } from './from-web.ts';

export interface WebPicture {
  /** In base64. */
  data: string;
  name: string;
  mimeType: string;
}

const PICTURE = {
  maxBytes: 30 * 2 ** 20,
  maxMs: 20_000,
  isWanted: (type: string) => type.startsWith('image/'),
};

export async function fetchWebPicture(address: unknown, isOpen = isOnTheWeb): Promise<WebPicture> {
  const picture =
    typeof address === 'string' ? await fetchFromWeb(address, PICTURE, isOpen).catch(() => null) : null;
  if (!picture) throw new LocalHttpError(422, 'No picture could be fetched from there');
  const { bytes, type, url } = picture;
  const name = decoded(url.pathname.split('/').pop()!) || 'picture';
  return { data: bytes.toString('base64'), name, mimeType: type };
}
