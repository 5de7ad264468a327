// The films of explainers that lie beside pages: "media/heart.3f1c09ad.landscape.mp4". Of one film there can be a file for each
// shape, with one still for all. The person sees one film.
import { leafOf, parentOf } from '#shared/files/drive-path.ts';
import { pageLabel } from '../insert/labels.ts';
import type { MediaItem } from './media-item.ts';

export interface PlacedCopy {
  slug: string;
  /** Of the explainer's script, as it was then. */
  key8: string;
  variant: string;
}

export interface ScannedFile {
  path: string;
}

/** Lower is better. */
export const VARIANT_RANK: ReadonlyMap<string, number> = new Map([
  ['landscape', 0],
  ['portrait', 1],
  ['short', 2],
]);
const LAST_RANK = 9;

export function placedCopyOf(name: string): PlacedCopy | null {
  const [, slug, key8, variant] = /^(.+)\.([\da-f]{8})\.([a-z]+)\.mp4$/i.exec(name) ?? [];
  return slug && key8 && variant ? { slug, key8, variant: variant.toLowerCase() } : null;
}

/** As the service names the copies of an explainer that lies there. */
export function explainerSlugOf(path: string): string {
  return slugOf(pageLabel(path));
}

function slugOf(title: string): string {
  const words = title
    .normalize('NFKD')
    .toLowerCase()
    .match(/[a-z\d]+/g);
  return words?.join('-').slice(0, 48) || 'video';
}

export function titleFromSlug(slug: string): string {
  const words = slug.replace(/[-_]+/g, ' ').trim();
  return words.charAt(0).toUpperCase() + words.slice(1);
}

/** In the order of the scan. What an explainer in the list shows already is left out. */
export function foldPlacedCopies(
  scanned: readonly ScannedFile[],
  explainers: readonly MediaItem[],
  rawAddress: (path: string) => string,
): MediaItem[] {
  const listed = new Set(
    // Its page or folder may have got another name than its title.
    explainers.flatMap(({ explainerPath: path, title }) =>
      path ? [explainerSlugOf(path), slugOf(title)] : [],
    ),
  );
  const films = new Map<string, { path: string; copy: PlacedCopy | null }>();
  for (const { path } of scanned) {
    const copy = placedCopyOf(leafOf(path));
    if (copy && listed.has(copy.slug)) continue;
    const film = copy ? `${parentOf(path)}/${copy.slug}.${copy.key8}` : path;
    const known = films.get(film);
    // An entry that is written again keeps its place.
    if (!known || rankOf(copy) < rankOf(known.copy)) films.set(film, { path, copy });
  }
  return [...films].map(([film, { path, copy }]) => ({
    type: 'video',
    url: rawAddress(path),
    origin: 'workspace',
    title: copy ? titleFromSlug(copy.slug) : leafOf(path),
    ...(copy && { thumbnailUrl: rawAddress(`${film}.poster.jpg`), source: 'generated' }),
  }));
}

function rankOf(copy: PlacedCopy | null): number {
  return VARIANT_RANK.get(copy?.variant ?? '') ?? LAST_RANK;
}
