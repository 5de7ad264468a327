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

/** A file's own bytes, under the same rights as its viewer. */
export function fileSrcUrl(path: string): string {
  return PREVIEW + encodeMediaPath(path);
}
