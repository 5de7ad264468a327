// Takes the picture of the page in a loaded frame and stores it with the service.
import { isPictured, picturedPlaces } from '#shared/page/pictured-places.ts';
import { ask } from '../../../core/service/ask.ts';
import { fileAddress } from '../read-file.ts';
import { fingerprintHtml } from './page-fingerprint.ts';
import { pagePicture } from './page-picture.ts';
import { downscaleToJpeg } from './picture-ink.ts';

/** The fingerprints of the pages that were captured since the app started, by path. */
export const lastCapture = new Map<string, string>();

const LARGEST_SIDE_PX = 480;
const JPEG_QUALITY = 0.82;
/** A title of two words is more than this. */
const LEAST_INK = 0.0004;

/** True when a thumbnail was stored. Without `force` none is stored of a page that is as it was the last time. */
export async function captureAndUploadThumbnail(
  frame: HTMLIFrameElement,
  path: string,
  html: string,
  force: boolean,
): Promise<boolean> {
  const page = frame.contentDocument;
  const fingerprint = fingerprintHtml(html);
  if (!page?.body || !isPageAt(page, path) || (!force && lastCapture.get(path) === fingerprint)) return false;
  const places = picturedPlaces(page.location.pathname);
  const isShown = (file: URL) => file.protocol === 'blob:' || isPictured(file, places);
  const drawn = await pagePicture(page, (file) => (isShown(file) ? file : null));
  const picture = await downscaleToJpeg(drawn, LARGEST_SIDE_PX, JPEG_QUALITY);
  if (!picture || picture.ink < LEAST_INK) return false;
  const body = { path, content: picture.jpeg, fingerprint };
  await ask('POST /thumbnails', {}, { body, credentials: 'include', silent: true });
  lastCapture.set(path, fingerprint);
  return true;
}

/** After a load that never answered, the frame still holds the page before. A refusal is no page either. */
function isPageAt(page: Document, path: string): boolean {
  const wanted = new URL(fileAddress(path), location.href).pathname;
  return page.contentType === 'text/html' && page.location.pathname === wanted;
}
