// What browsers need to be told about a file, by the ending of its name.

export function mediaTypeOf(name: string): string {
  // Only the last ending counts, in any case: "a.tar.GZ" gives "gz". A name without a dot, or with
  // other signs after the last one, as in "a.html~", gives the empty text.
  const ending = /\.([a-z\d]+)$/i.exec(name)?.[1]?.toLowerCase() ?? '';
  // The empty text is no key of the table, so such names get the general type for bytes, as
  // unknown endings do.
  return TYPES.get(ending) ?? 'application/octet-stream';
}

/**
 * Goes by the name alone, so a file with a wrong ending counts as what it is called. SVG is a
 * picture here too.
 */
export function isPicture(name: string): boolean {
  return mediaTypeOf(name).startsWith('image/');
}

/**
 * Written by type and turned round for the lookup: 'jpg jpeg jfif' becomes three entries that all
 * lead to 'image/jpeg'. Endings must be in lower case with a single space between them, or they
 * are never found. One that stands under two types gets the later.
 */
const TYPES = new Map(
  Object.entries({
    'text/html; charset=utf-8': 'html htm',
    'application/xhtml+xml': 'xhtml',
    'text/css; charset=utf-8': 'css',
    'text/javascript; charset=utf-8': 'js mjs',
    'application/json': 'json map',
    'text/plain; charset=utf-8': 'txt log',
    'text/markdown; charset=utf-8': 'md',
    'text/csv; charset=utf-8': 'csv',
    'text/tab-separated-values; charset=utf-8': 'tsv',
    'text/vtt; charset=utf-8': 'vtt',
    'application/xml': 'xml',
    'image/png': 'png',
    'image/jpeg': 'jpg jpeg jfif',
    'image/gif': 'gif',
    'image/webp': 'webp',
    'image/avif': 'avif',
    'image/svg+xml': 'svg',
    'image/bmp': 'bmp',
    'image/x-icon': 'ico',
    'image/tiff': 'tif tiff',
    'image/heic': 'heic heif',
    'video/mp4': 'mp4 m4v',
    'video/webm': 'webm',
    'video/quicktime': 'mov',
    'video/ogg': 'ogv',
    'audio/mpeg': 'mp3',
    'audio/mp4': 'm4a',
    'audio/wav': 'wav',
    'audio/ogg': 'ogg oga opus',
    'audio/flac': 'flac',
    'audio/aac': 'aac',
    'font/woff2': 'woff2',
    'font/woff': 'woff',
    'font/ttf': 'ttf',
    'font/otf': 'otf',
    'application/wasm': 'wasm',
    'application/pdf': 'pdf',
    'application/zip': 'zip',
    'application/vnd.openxmlformats-officedocument.wordprocessingml.document': 'docx',
    'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet': 'xlsx',
    'application/vnd.openxmlformats-officedocument.presentationml.presentation': 'pptx',
  }).flatMap(([type, endings]) => endings.split(' ').map((ending) => [ending, type] as const)),
);
