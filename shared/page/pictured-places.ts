// A page's thumbnail is drawn with the rights of whoever looks at it, and is there for all who see the page. So it shows the pictures of
// the page's own folder, and none from places that are closed to some of them.
import { encodeMediaPath } from '../files/media-address.ts';
import { keyFromPath, MEDIA_API_PATH, PREVIEW_PATH } from './media-references.ts';

/** Below these paths lie the pictures that the thumbnail of a page shows. `pathname` is where the page is loaded from. */
export function picturedPlaces(pathname: string): string[] {
  const key = keyFromPath(pathname.slice(PREVIEW_PATH.length)) ?? [];
  const folder = key.slice(0, -1);
  // Private folders lie at a workspace's top.
  if (folder.length === 1) folder.push('media');
  const own = folder.length ? [PREVIEW_PATH, MEDIA_API_PATH] : [];
  return ['/static/', ...own.map((route) => `${route}${encodeMediaPath(folder.join('/'))}/`)];
}

/** Whether one of these places holds what an address leads to. */
export function isPictured({ pathname }: URL, places: readonly string[]): boolean {
  const segments = keyFromPath(pathname);
  return (
    segments !== null && places.some((place) => `/${encodeMediaPath(segments.join('/'))}`.startsWith(place))
  );
}
