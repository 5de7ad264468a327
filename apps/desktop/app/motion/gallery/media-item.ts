// A picture, film or sound that can go into a page, wherever it comes from.
import { leafOf } from '#shared/files/drive-path.ts';
import type { GalleryMedia, MediaItem } from '#shared/service/media-gallery.ts';

export type { GalleryMedia, MediaItem };

export interface ListedExplainer {
  filePath?: string | null;
  title?: unknown;
  seconds?: unknown;
}

/** Stands before the path of an explainer, whose film is prepared when it is chosen. */
export const EXPLAINER_URL_PREFIX = 'explainer:';

/** Uploads are named after their moment first. */
const UPLOADED_AT = /^\d{13}-/;

/** Null for what is no page. */
export function explainerToMedia({ filePath, title, seconds }: ListedExplainer): MediaItem | null {
  const path = filePath?.trim() ?? '';
  if (!/\.html?$/i.test(path)) return null;
  const length = typeof seconds === 'number' ? Math.round(seconds) : 0;
  return {
    type: 'video',
    url: EXPLAINER_URL_PREFIX + path,
    origin: 'workspace',
    source: 'generated',
    title: (typeof title === 'string' && title.trim()) || leafOf(path).replace(/\.html?$/i, ''),
    explainerPath: path,
    ...(length > 0 && { seconds: length }),
  };
}

export function isMade({ source }: MediaItem): boolean {
  return source === 'generated';
}

export function shownTitle({ title }: MediaItem): string {
  return title.replace(UPLOADED_AT, '');
}
