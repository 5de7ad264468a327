// The addresses under which the service gives the bytes of a file.

const PREVIEW = '/api/v1/preview/';
const MEDIA_RAW = '/api/v1/media/raw/';

/** A drive path in an address: each segment encoded. */
export function encodeMediaPath(path: string): string {
  return path.split('/').map(encodeURIComponent).join('/');
}

/** The stored bytes of a picture, sound or film. */
export function mediaRawUrl(path: string): string {
  return MEDIA_RAW + encodeMediaPath(path);
}

/** The drive path of a picture that a page in `folder` names in this way; null when it lies elsewhere. */
export function mediaKeyOf(src: string, folder: string, ownOrigin = ''): string | null {
  const base = new URL(`${MEDIA_RAW}${encodeMediaPath(folder)}/`, 'http://page.invalid');
  if (!src || !URL.canParse(src, base)) return null;
  const { pathname, host, origin } = new URL(src, base);
  const isOwn = host === base.host || origin === ownOrigin;
  const start = isOwn ? [MEDIA_RAW, PREVIEW].find((route) => pathname.startsWith(route)) : undefined;
  if (!start) return null;
  try {
    return decodeURIComponent(pathname.slice(start.length)) || null;
  } catch {
    return null;
  }
}

/** A file's own bytes, under the same rights as its viewer. */
export function fileSrcUrl(path: string): string {
  return PREVIEW + encodeMediaPath(path);
}
