// A page or a folder as it travels: its files in a form that knows no place, with the pictures from elsewhere that it
// shows, its comments, its forms and, when asked, their answers.
import { createHash } from 'node:crypto';
import type { CommentSet } from '#shared/comments/comment-record.ts';
import type { PackageEntries } from '#shared/crypto/share/archive.ts';
import {
  PACKAGE_MAX_BYTES,
  type PackageDependency,
  PackageError,
  type PackageFile,
} from '#shared/crypto/share/manifest.ts';
import { carriedPath, toPackageHtml } from '#shared/crypto/share/package-addresses.ts';
import { pageReferences, rewriteOutside } from '#shared/crypto/share/page-references.ts';
import { markCarried } from '#shared/crypto/share/signed-comments.ts';
import { isHtmlName, isInside, isMainPageName } from '#shared/files/drive-path.ts';
import { baseName, parentRel } from '#shared/files/local-key.ts';
import { mediaRawUrl } from '#shared/files/media-address.ts';
import type { LocalStore } from '../workspace/local-store.ts';
import type { ShareContext } from './context.ts';
import { signedComment } from './keys/comment-keys.ts';
import type { ShareRecord, ShareRecords, Version } from './records.ts';
import { renamedPages } from './renamed-pages.ts';
import { signText } from './sign-text.ts';
import { takingAlong } from './taking-along.ts';
import { walkFiles } from './walk-files.ts';

export interface PackOptions {
  includeAnswers?: boolean;
  /** A copy that goes back carries nothing from outside itself: its page may name any file of this computer. */
  ownFilesOnly?: boolean;
  /** Fails with "too-large" before it reads what can't travel in one package. */
  isSent?: boolean;
  /** The version that was shared last. A page that is alone keeps its name there, whatever it is called here by now. */
  shared?: Version;
  /** Pages that keep the package path by which somebody else knows them: place to path. */
  known?: ReadonlyMap<string, string>;
}

export interface PackedItem {
  title: string;
  root: string;
  files: PackageFile[];
  dependencies: PackageDependency[];
  entries: PackageEntries;
  /** Package path to the file's place in this workspace. */
  places: ReadonlyMap<string, string>;
  /** The folder from which package paths count. */
  folder: string;
}

/** The item that a page stands for: the shared one that holds it, or the folder whose main page it is. */
export async function itemOf(records: ShareRecords, rel: string): Promise<string> {
  const [nearest] = await records.itemsAt(rel);
  return nearest ?? byItself(rel);
}

/**
 * What goes when somebody shares a page or a folder: nothing else of a folder that others were sent before, or that somebody
 * else has sent. Where that one holds nothing else, it stays the item, as its share is looked after over its page.
 */
export async function itemToShare({ records, store }: ShareContext, rel: string): Promise<string> {
  const [item, alone] = [await itemOf(records, rel), byItself(rel)];
  if (item === rel || item === alone) return item;
  const references = isHtmlName(alone) ? pageReferences(await store.read(alone), alone) : [];
  const shown = new Set(references.flatMap((one) => (one.kind === 'media' ? one.rel : [])));
  const hasMore = (await walkFiles(store, item)).some((file) => !isInside(file, alone) && !shown.has(file));
  return hasMore ? alone : item;
}

/** A folder's main page is the folder. */
function byItself(rel: string): string {
  return (isMainPageName(baseName(rel)) && parentRel(rel)) || rel;
}

export async function packItem(
  context: ShareContext,
  item: string,
  { includeAnswers = false, ownFilesOnly = false, isSent = false, shared = {}, known }: PackOptions = {},
): Promise<PackedItem> {
  const { store } = context;
  const mayCarry = takingAlong(store);
  const isFolder = (await store.stat(item))?.type === 'folder';
  const folder = isFolder ? item : parentRel(item);
  let leftOut = 0;
  const count = (more: number) => {
    leftOut += more;
  };
  const own = isFolder ? await walkFiles(store, item, count) : [item];
  const here = (rel: string) => (folder ? rel.slice(folder.length + 1) : rel);
  const renamed = renamedPage(own.map(here), Object.keys(shared));
  const inside = (rel: string) => known?.get(rel) ?? (here(rel) === renamed?.here ? renamed.shared : here(rel));
  const isHere = (rel: string) => !folder || rel.startsWith(`${folder}/`);

  /** Package path to place; what is read from it later. */
  const places = new Map<string, string>();
  const carried = new Map<string, string>();
  const dependencies: PackageDependency[] = [];
  for (const rel of own) places.set(inside(rel), rel);

  const taken = new Set(places.keys());
  const pages = [...places].filter(([path]) => isHtmlName(path));
  const texts = new Map<string, string>();
  const links = new Set<string>();
  for (const [path, rel] of pages) {
    const text = await store.read(rel);
    texts.set(path, text);
    for (const reference of pageReferences(text, rel)) {
      if (reference.kind === 'link') {
        if (!places.has(inside(reference.rel)) || !isHere(reference.rel)) links.add(reference.rel);
      } else if (isHere(reference.rel)) {
        const isNew = !places.has(inside(reference.rel)) && (await isFile(store, reference.rel));
        if (isNew && (await mayCarry(rel, reference.rel))) {
          places.set(inside(reference.rel), reference.rel);
          taken.add(inside(reference.rel));
        }
      } else if (
        !ownFilesOnly &&
        !carried.has(reference.rel) &&
        (await isFile(store, reference.rel)) &&
        (await mayCarry(rel, reference.rel))
      ) {
        carried.set(reference.rel, carriedPath(reference.rel, taken));
      }
    }
  }
  for (const [rel, path] of carried) places.set(path, rel);
  dependencies.push(...[...carried].map(() => ({ kind: 'included-outside' as const })));
  dependencies.push(...[...links].map(() => ({ kind: 'link-not-sent' as const })));
  if (leftOut) dependencies.push({ kind: 'left-out', count: leftOut });

  if (isSent) await refuseTooMuch(store, places.values());
  const entries: PackageEntries = {
    files: new Map(),
    comments: new Map(),
    forms: new Map(),
    answers: new Map(),
  };
  for (const [path, rel] of places) {
    const text = texts.get(path);
    entries.files.set(path, text === undefined ? await store.readBytes(rel) : encoded(atNoPlace(text, rel)));
  }
  for (const [path, rel] of pages) {
    await packComments(context, entries, path, rel);
    const kept = await packForms(context, entries, { path, rel, html: texts.get(path) ?? '' }, includeAnswers);
    if (kept) dependencies.push({ kind: 'answers-kept', count: kept });
  }

  function atNoPlace(text: string, rel: string): string {
    const absolute = rewriteOutside(text, rel, folder, (reference) =>
      carried.has(reference.rel) ? mediaRawUrl(store.keyOf(reference.rel)) : null,
    );
    return toPackageHtml(absolute, folder, carried);
  }

  return {
    title: baseName(item).replace(/\.html?$/i, ''),
    root: rootOf(isFolder ? pages.map(([path]) => path) : [inside(item)]),
    files: [...entries.files].map(([path, bytes]) => ({ path, size: bytes.length, sha256: sha256Of(bytes) })),
    dependencies,
    entries,
    places,
    folder,
  };
}

/** An item that is shared already, as it is now. */
export function packAgain(
  context: ShareContext,
  { itemRel, side, base, ...record }: ShareRecord,
  { isSent, known, includeAnswers = record.includeAnswers }: Omit<PackOptions, 'ownFilesOnly' | 'shared'> = {},
): Promise<PackedItem> {
  return packItem(context, itemRel, {
    includeAnswers,
    ownFilesOnly: side === 'received',
    isSent,
    shared: base,
    known,
  });
}

/**
 * An item as it is compared with what came back: a page that has got another name here, or there, since it was shared is still
 * the same one. `renamed` has the names that it has there, by those that it was shared with.
 */
export async function packForReview(
  context: ShareContext,
  record: ShareRecord,
  theirs: Version,
  renamed: ReadonlyMap<string, string>,
): Promise<PackedItem> {
  const { itemRel, movedPages = {} } = record;
  const own = await renamedHere(context, record);
  const known = new Map([...own].map(([place, path]) => [place, renamed.get(path) ?? path]));
  for (const path of new Set([...Object.keys(movedPages), ...renamed.keys()])) {
    const place = movedPages[path] ?? `${itemRel}/${path}`;
    const there = renamed.get(path) ?? path;
    const isTheirs = Object.hasOwn(theirs, there) && !Object.hasOwn(theirs, place.slice(itemRel.length + 1));
    const isFree = isInside(place, itemRel) && !(await context.store.exists(`${itemRel}/${there}`));
    if (isTheirs && isFree && (await context.store.exists(place))) known.set(place, there);
  }
  return packAgain(context, record, { known });
}

/** Pages of a copy of a folder that have another name here than their owner gave them: place to package path. */
async function renamedHere(context: ShareContext, record: ShareRecord): Promise<Map<string, string>> {
  if (record.side === 'sent') return new Map();
  const { places, entries } = await packAgain(context, record);
  const gone = Object.keys(record.base).filter((path) => isHtmlName(path) && !places.has(path));
  const names = renamedPages(gone, await context.records.baseFiles(record.shareId), entries.files);
  return new Map([...names].map(([path, now]) => [places.get(now)!, path]));
}

/** Otherwise a folder of films would fill the memory first. */
async function refuseTooMuch(store: LocalStore, files: Iterable<string>): Promise<void> {
  let bytes = 0;
  for (const rel of files) {
    bytes += (await store.stat(rel))?.size ?? 0;
    if (bytes > PACKAGE_MAX_BYTES) throw new PackageError('too-large');
  }
}

function renamedPage(paths: string[], sharedPaths: string[]): { here: string; shared: string } | null {
  const [[here, ...others], [shared, ...more]] = [paths.filter(isHtmlName), sharedPaths.filter(isHtmlName)];
  if (!here || !shared || others.length || more.length || paths.includes(shared)) return null;
  return parentRel(here) === parentRel(shared) ? { here, shared } : null;
}

export function sha256Of(bytes: Uint8Array): string {
  return createHash('sha256').update(bytes).digest('hex');
}

async function packComments(
  { comments, keys, person }: ShareContext,
  entries: PackageEntries,
  path: string,
  rel: string,
): Promise<void> {
  const set = await comments.read(rel);
  const records = Object.entries(set.comments);
  if (!records.length) return;
  const { id, name } = person();
  const { signPublicKey, signSecretKey } = keys();
  const identity = { userId: id, signPublicKey, sign: signText(signSecretKey) };
  const signed = records.map(
    ([key, record]) => [key, record.sig ? record : signedComment(record, identity)] as const,
  );
  const sent: CommentSet = { ...set, page: path, comments: Object.fromEntries(signed) };
  entries.comments.set(path, encoded(JSON.stringify(markCarried(sent, { id, name }))));
}

/** Answers how many answers stay behind: those of other pages' forms always do. */
async function packForms(
  { datasets }: ShareContext,
  entries: PackageEntries,
  { path, rel, html }: { path: string; rel: string; html: string },
  includeAnswers: boolean,
): Promise<number> {
  const others = await datasets.countOfOthers(html, rel);
  const forms = await datasets.formsForPage(html, rel, true);
  if (!forms) return others;
  const { rows, ...definition } = forms;
  entries.forms.set(path, encoded(JSON.stringify(definition)));
  const count = Object.values(rows).reduce((sum, answers) => sum + answers.length, 0);
  if (!includeAnswers) return others + count;
  if (count) entries.answers.set(path, encoded(JSON.stringify(rows)));
  return others;
}

/** The page that opens first: the main page nearest to the top. */
function rootOf(pages: string[]): string {
  const depth = (path: string) => path.split('/').length;
  const rank = (path: string) => depth(path) * 2 - (isMainPageName(baseName(path)) ? 1 : 0);
  return [...pages].sort((one, other) => rank(one) - rank(other))[0] ?? '';
}

async function isFile(store: ShareContext['store'], rel: string): Promise<boolean> {
  try {
    return (await store.stat(rel))?.type === 'file';
  } catch {
    return false;
  }
}

function encoded(text: string): Uint8Array {
  return new TextEncoder().encode(text);
}
