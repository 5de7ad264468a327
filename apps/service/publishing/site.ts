// One folder or page on the web: what it holds, and how a file comes onto it or goes.
import { posix } from 'node:path';
import { isHtmlName, isInside } from '#shared/files/drive-path.ts';
import type { SiteVisibility } from '#shared/service/publishing.ts';
import type { Hash } from './site-copies.ts';

export interface Site {
  /** Its path below the workspace. */
  folder: string;
  /** The one page of the folder that is published; null for all of it. */
  file: string | null;
  visibility: SiteVisibility;
  /** It stays the same when the site is published again. */
  token: string;
  /** Whether it may be shown in the public feed. */
  feedListed: boolean;
  publishedAt: string;
  /** Galleries know new sites by it. Missing for those from before it was kept. */
  firstPublishedAt?: string;
  /** By their paths from the folder; what lies beside it begins with "../". */
  files: Map<string, Hash>;
  /** What pages name under the service's own routes, by its path below the workspace. */
  media: Map<string, Hash>;
  /** Pages and folders that were taken out again. They stay off the web until somebody publishes them themselves. */
  without: string[];
  /** What was moved out of the folder since it was published, by the paths below the workspace: back there, it is on the web again. */
  away: Map<string, Hash>;
  /** The id of whoever published it last. Missing for those from before it was kept. */
  by?: string;
  feed?: FeedFacts;
}

/** What the public feed knows of a site beside its files. */
export interface FeedFacts {
  /** Its name in the feed, in place of one that nobody could guess. */
  slug?: string;
  category?: string;
  /** It is for adults. */
  mature?: true;
  isCurated?: true;
  /** The ids of people who liked it from the beginning. */
  likedBy?: readonly string[];
}

/** The path below the workspace of what a site knows by its path from the folder. */
export function at(folder: string, name: string): string {
  return folder || name ? posix.join(folder, name) : '';
}

/** Whether people get a file with the site, by its path below the workspace. */
export function isOn({ folder, files, media }: Site, path: string): boolean {
  return media.has(path) || files.has(posix.relative(folder, path));
}

/** Whether it knows something by the path of an item below the workspace, or of something in that. */
export function names({ folder, files, without, away }: Site, rel: string): boolean {
  const below = folder ? (isInside(rel, folder) ? rel.slice(folder.length + 1) : null) : rel;
  if (below !== null && files.has(below)) return true;
  for (const name of files.keys()) {
    // What lies beside it is seldom there, and takes longer.
    if (
      name.startsWith('../') ? isInside(at(folder, name), rel) : below !== null && name.startsWith(`${below}/`)
    )
      return true;
  }
  return (
    without.some((name) => isInside(at(folder, name), rel)) || away.keys().some((path) => isInside(path, rel))
  );
}

/** Of its own: those that people see once they have sent a form only come along. */
export function hasPages({ file, files }: Site): boolean {
  if (file !== null) return files.has(file);
  return [...files.keys()].some((name) => isHtmlName(name) && !name.startsWith('../'));
}

/** Without `isMeant` all of it, also what is put there later. */
export function takeOut(site: Site, rel: string, isMeant?: (name: string) => boolean): void {
  const names = [...site.files.keys()].filter(
    (name) => isInside(at(site.folder, name), rel) && (isMeant?.(name) ?? true),
  );
  if (names.length === 0) return;
  for (const name of names) site.files.delete(name);
  const off = isMeant ? names : [posix.relative(site.folder, rel)];
  site.without = [...new Set([...site.without, ...off])];
}

/** What lies in the site's folder again is on the web as before; `left`: as it was where it lay meanwhile. */
export function comeBack({ folder, files, without, away }: Site, left: ReadonlyMap<string, Hash>): void {
  for (const [path, hash] of away) {
    const name = posix.relative(folder, path);
    if (name.startsWith('../')) continue;
    away.delete(path);
    if (!files.has(name) && !without.some((off) => isInside(name, off)))
      files.set(name, left.get(path) ?? hash);
  }
}

/** The closest site speaks for an item, and one for everybody before an unlisted one. */
export function rank({ visibility, folder, file }: Site, rel: string): number {
  const isUnlisted = visibility === 'unlisted' ? 1000 : 0;
  return isUnlisted + rel.length - at(folder, file ?? '').length;
}
