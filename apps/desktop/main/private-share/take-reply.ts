// Taking in what was chosen of a copy that came back. Only what belongs to the share is replaced or thrown away; whatever
// else came takes a free name, and the pages name it there.
import { LXCOPY_SCHEME, resolvePackageUrls } from '#shared/crypto/share/package-addresses.ts';
import { safePackagePath } from '#shared/crypto/share/package-path.ts';
import { pageReferences, rewriteOutside } from '#shared/crypto/share/page-references.ts';
import { isHtmlName } from '#shared/files/drive-path.ts';
import { baseName, parentRel } from '#shared/files/local-key.ts';
import { encodeMediaPath, mediaRawUrl } from '#shared/files/media-address.ts';
import { pageRelativeUrl } from '#shared/page/media-references.ts';
import { freeName } from '../workspace/free-name.ts';
import type { LocalStore } from '../workspace/local-store.ts';
import { replaceKept, replaceSeen } from '../workspace/replace-seen.ts';
import { RevisionConflict } from '../workspace/write-fence.ts';
import { isPageOrText } from './named-files.ts';
import type { PackedItem } from './pack-item.ts';
import { quietly } from './private-copy.ts';
import type { Version } from './records.ts';
import { noteFiles, noteOtherWriter } from './written-by-others.ts';

export interface Reply {
  /** The item as it is here, and where it lies. */
  packed: PackedItem;
  itemRel: string;
  /** Where it is by now: what is new would else make a folder of the old name. */
  itemNow: () => string;
  /** The version that the other person has worked on. */
  base: Version;
  /** What came: package path to digest, and the bytes of the files that were chosen. */
  theirs: Version;
  files: ReadonlyMap<string, Uint8Array>;
  /** File of this workspace to the revision that was looked at. */
  revisions: ReadonlyMap<string, string>;
}

/** Answers where the files of the package lie now. Fails with a `RevisionConflict` where something has changed since it was looked at. */
export async function takeReply(
  store: LocalStore,
  reply: Reply,
  pages: Readonly<Record<string, string>>,
  paths: readonly string[],
): Promise<ReadonlyMap<string, string>> {
  const { packed, theirs, files, revisions } = reply;
  const chosen = paths.filter(
    (path) => safePackagePath(path) && (!isHtmlName(path) || !Object.hasOwn(theirs, path)),
  );
  const wanted = new Map(Object.entries(pages).filter(([path]) => safePackagePath(path) && isHtmlName(path)));
  const came = chosen.filter((path) => files.has(path));
  const places = new Map(packed.places);
  const moved = new Set<string>();
  const free: string[] = [];
  for (const path of [...came, ...wanted.keys()]) {
    const own = packed.places.get(path);
    if (own !== undefined && (isHtmlName(path) || isShared(reply, path))) continue;
    const place = await freePlace(store, packed.folder ? `${packed.folder}/${path}` : path, free);
    free.push(place);
    places.set(path, place);
    if (own !== undefined && Object.hasOwn(reply.base, path)) moved.add(own);
  }
  for (const [path, text] of await pagesThatShow(store, packed, moved)) {
    if (!wanted.has(path)) wanted.set(path, text);
  }
  const made: Made[] = [];
  const noteMade = async (place: string, write: () => Promise<string>): Promise<void> => {
    if (reply.itemNow() !== reply.itemRel) throw new RevisionConflict('');
    const placeNow = store.following(place);
    const revision = await write();
    if (free.includes(place)) made.push({ placeNow, revision });
  };
  try {
    for (const path of came) {
      const place = places.get(path)!;
      // It may be a script of pages here.
      if (isPageOrText(place)) await noteOtherWriter(store, place, { isNew: true });
      await noteMade(place, () => replaceKept(store, place, files.get(path)!, revisions.get(place) ?? ''));
    }
    for (const [path, merged] of wanted) {
      const place = places.get(path)!;
      const current = packed.places.has(path) ? await store.read(place) : '';
      const html = atItsPlace(store, reply, current ? merged : quoted(merged), current, place, places);
      const revision = revisions.get(place) ?? '';
      const isTheirs = Object.hasOwn(pages, path) && html !== current;
      // Who was sent one page has nothing of what lies around it.
      const within = isHtmlName(reply.itemRel) ? place : undefined;
      // Before their scripts can run.
      if (isTheirs && current) await noteOtherWriter(store, place, { within });
      await noteMade(place, () => replaceSeen(store, place, html, revision, { keepsVersion: true }));
      if (isTheirs && !current) await noteOtherWriter(store, place, { isNew: true, within });
      const along = came.map((file) => places.get(file)!);
      if (isTheirs) await noteFiles(store, place, along);
    }
  } catch (error) {
    // Tried again, it would all come a second time.
    for (const one of made) await quietly(() => takeBack(store, one));
    throw error;
  }
  for (const path of chosen) {
    if (Object.hasOwn(theirs, path) || !isShared(reply, path)) continue;
    const place = places.get(path)!;
    // Somebody may just have gone on with it.
    if ((await store.revision(place)) === revisions.get(place)) await store.trash(place);
  }
  return places;
}

/** A new file, as it was written. */
interface Made {
  placeNow: () => string;
  revision: string;
}

/** What somebody has put there, or has gone on with, is theirs. */
async function takeBack(store: LocalStore, { placeNow, revision }: Made): Promise<void> {
  const place = placeNow();
  if ((await store.revision(place)) === revision) await store.trash(place);
}

/** A picture that a shared page merely shows may stand in other pages, too: it isn't what was shared. */
export function isShared(
  { packed, itemRel, base }: Pick<Reply, 'packed' | 'itemRel' | 'base'>,
  path: string,
): boolean {
  const place = packed.places.get(path);
  const isInside = place === itemRel || Boolean(place?.startsWith(`${itemRel}/`));
  return isInside && Object.hasOwn(base, path);
}

async function freePlace(store: LocalStore, rel: string, taken: readonly string[]): Promise<string> {
  const folder = parentRel(rel);
  const placeOf = (name: string) => (folder ? `${folder}/${name}` : name);
  const isTaken = async (name: string) => taken.includes(placeOf(name)) || (await store.exists(placeOf(name)));
  return placeOf(await freeName(baseName(rel), 'paren', store.now, isTaken));
}

/** The shared pages that show one of these files, as they are. */
async function pagesThatShow(
  store: LocalStore,
  { places, entries }: PackedItem,
  files: ReadonlySet<string>,
): Promise<[string, string][]> {
  const pages: [string, string][] = [];
  if (!files.size) return pages;
  for (const [path, place] of places) {
    if (!isHtmlName(path)) continue;
    const shows = pageReferences(await store.read(place), place).some(({ rel }) => files.has(rel));
    if (shows) pages.push([path, new TextDecoder().decode(entries.files.get(path))]);
  }
  return pages;
}

/**
 * A page as it is written here. It may name the files of the share, those that were taken with it, and what it named
 * before: with any other, the next version would carry a file of this computer to whoever has put its name there.
 */
function atItsPlace(
  store: LocalStore,
  { packed, base }: Reply,
  merged: string,
  current: string,
  page: string,
  places: ReadonlyMap<string, string>,
): string {
  const known = new Set(pageReferences(current, page).map(({ rel }) => rel));
  const below = packed.folder && `${packed.folder}/`;
  // A file that both have made under one name: what the page showed here goes on showing it.
  const stays = (path: string) => !Object.hasOwn(base, path) && known.has(packed.places.get(path) ?? '');
  const placeOf = (path: string) => (stays(path) ? packed.places : places).get(path);
  const pathOf = (rel: string) => (rel.startsWith(below) ? rel.slice(below.length) : null);
  const here = new Set(packed.places.values());
  /** A page that the others know by another name, or not yet: what led to it here goes on leading there. */
  const isOnlyHere = (rel: string) =>
    known.has(rel) && here.has(rel) && packed.places.get(pathOf(rel) ?? '') !== rel;
  const named = rewriteOutside(merged, page, '\0', ({ rel, kind }) => {
    if (isOnlyHere(rel)) return null;
    const path = pathOf(rel);
    const place = path === null ? undefined : placeOf(path);
    if (path !== null && place !== undefined) return place === rel ? null : LXCOPY_SCHEME + path;
    return known.has(rel) || (kind === 'link' && path !== null) ? null : '';
  });
  const addressOf = (path: string): string => {
    const place = placeOf(path) ?? below + path;
    if (!places.has(path) && !known.has(place)) return '';
    const relative = pageRelativeUrl(store.keyOf(page), store.keyOf(place));
    return relative === null ? mediaRawUrl(store.keyOf(place)) : encodeMediaPath(relative);
  };
  return resolvePackageUrls(named, addressOf, (path) => places.has(path));
}

/** Addresses without quotes would only be seen once the page is written anew. */
function quoted(html: string): string {
  return html.replace(/<[a-z][^<>]*>/gi, (tag) =>
    tag.replace(/(\s(?:[\w:]+-)?(?:href|src|srcset|poster|background)\s*=\s*)([^\s"'>]+)/gi, '$1"$2"'),
  );
}
