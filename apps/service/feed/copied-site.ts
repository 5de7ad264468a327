// Makes a published site somebody's own: a folder with everything that its visitors get, and nothing else. What its pages show
// from elsewhere in the author's workspace comes along, and its forms collect for whoever has the copy.
import { readFile } from 'node:fs/promises';
import { posix } from 'node:path';
import { carriedPath, rewriteAddresses } from '#shared/crypto/share/package-addresses.ts';
import { isHtmlName, isMainPageName } from '#shared/files/drive-path.ts';
import { encodeMediaPath } from '#shared/files/media-address.ts';
import { withBookingsOf } from '#shared/page/making/booking-template.ts';
import { keyFromPath, OWN_FILE_URL_PREFIXES, resolvePageRef } from '#shared/page/media-references.ts';
import { separateCopiedForms } from '../../desktop/main/data/copied-forms.ts';
import { whereItIs } from '../../desktop/main/local-api/when-followed.ts';
import { noteStrangers } from '../../desktop/main/private-share/written-by-others.ts';
import { textOf } from '../../desktop/main/workspace/file-text.ts';
import { datasetsOf } from '../forms/form-datasets.ts';
import { sitesOf } from '../publishing/published-sites.ts';
import { asStrangersSee } from '../publishing/seen-by-strangers.ts';
import { hasOtherWriters, markArrived, noteArrived } from '../sharing/arrived-pages.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { toTakeBack } from '../workspaces/take-back.ts';
import type { ListedPage } from './listed-pages.ts';

/** Answers the new folder's name and the page in it that opens first. Rejects when it can't be whole, and leaves nothing. */
export async function copySite(listed: ListedPage, to: Workspace): Promise<{ folder: string; page: string }> {
  const { workspace: from, rel: first, title } = listed;
  const places = placesIn(listed);
  const folder = await to.store.createFolder('', title, { ensureUnique: true });
  // It is there at once, and may get another name before all of it is.
  const folderNow = to.store.following(folder);
  const [was, now] = [
    { workspace: from, rel: listed.site.folder },
    { workspace: to, rel: folder },
  ];
  const isStrangers = hasOtherWriters(was, now);
  const made: (() => string)[] = [];
  // Nobody's visitors are to book with the author of what was copied.
  const withOwnBookings = (html: string) => (to === from ? html : withBookingsOf(html, to.id));
  try {
    for (const [path, place] of places) {
      const sites = sitesOf(from);
      const found = sites.find(path, null) ?? sites.findMedia(path, null);
      if (!found) continue;
      const bytes = await readFile(found.path);
      const content = isHtmlName(path)
        ? withOwnBookings(withPlaces(asStrangersSee(textOf(bytes, path)), path, places))
        : bytes;
      const folderOfFile = posix.join(folderNow(), posix.dirname(place));
      const { rel, created } = await to.store.createFile(folderOfFile, posix.basename(place), { content });
      if (created) made.push(to.store.following(rel));
      // Nobody opens it as a page of their own while the rest is still being copied.
      if (isStrangers && isHtmlName(path)) await noteStrangers(to.store, [rel]);
    }
    await separateCopiedForms(to.store, datasetsOf(to), folderNow(), datasetsOf(from));
    await whereItIs(to.store, folderNow, async (rel) => {
      await markArrived(was, { workspace: to, rel });
      await noteArrived(was, { workspace: to, rel });
    });
  } catch (error) {
    const own = made.map((placeNow) => placeNow());
    const gone = await toTakeBack(to.store, folderNow(), own).catch(() => []);
    for (const rel of gone) await to.store.trash(rel).catch(() => {});
    throw error;
  }
  return { folder: folderNow(), page: posix.join(folderNow(), places.get(first)!) };
}

/** Where each file of the site lies in the copy, by its path below the author's workspace. */
export function placesIn({ site, rel: first }: Pick<ListedPage, 'site' | 'rel'>): Map<string, string> {
  const places = new Map<string, string>();
  const names = [...site.files.keys()];
  const own = names.filter((name) => !name.startsWith('../'));
  const taken = new Set(own);
  // A page that was published alone becomes the one that its folder opens with.
  const isAlone = site.file !== null && !own.some((name) => isMainPageName(name));
  for (const name of own) {
    const path = posix.join(site.folder, name);
    places.set(path, isAlone && path === first ? 'index.html' : name);
  }
  const brought = names.filter((name) => name.startsWith('../')).map((name) => posix.join(site.folder, name));
  for (const path of [...brought, ...site.media.keys()])
    if (!places.has(path)) places.set(path, carriedPath(path, taken));
  return places;
}

/** The page, with the names that its files have in the copy. */
export function withPlaces(html: string, page: string, places: ReadonlyMap<string, string>): string {
  const here = posix.dirname(places.get(page)!);
  return rewriteAddresses(html, (written) => {
    const [address = ''] = written.trim().replaceAll('&amp;', '&').split(/[?#]/, 1);
    const route = OWN_FILE_URL_PREFIXES.find((prefix) => address.startsWith(prefix));
    const key = route
      ? keyFromPath(address.slice(route.length))
      : resolvePageRef(`w/${page}`, address)?.split('/');
    const path = key?.slice(1).join('/');
    const place = path && places.get(path);
    if (!place) return null;
    const next = encodeMediaPath(posix.relative(here, place));
    return next === address ? null : next + written.trim().slice(address.length);
  });
}
