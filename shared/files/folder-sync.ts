// Keeping a folder of the drive in step with a folder on a disk. The desktop program and the browser each do it in
// their own way; what both must do alike stands here.
//
// A mirror makes one side, the target, like the other, the source. It removes only what a sync once copied, and a file
// that has changed on the target since then is left as it is and reported: the person chooses which one to keep.

import { isMainPageName, leafOf } from './drive-path.ts';
import { MAX_DEPTH } from './local-key.ts';

/** What a mirror did. The first two lists name files by their path below the folder. */
export interface MirrorResult {
  /** What the cloud now holds as it is here, and after `DELETED` what was removed there. */
  uploaded: string[];
  /** What this computer now holds as it is in the cloud, and after `DELETED` what was removed here. */
  downloaded: string[];
  /** Files that differ and were left alone. Each has a line in `errors` too. */
  conflicts: string[];
  /** Files that only the target has and that no sync brought there: they stay. */
  left: string[];
  errors: string[];
}

/** Why a run of the desktop program ended before it changed anything: then the only entry in `errors`. */
const MIRROR_GUARDS = [
  'LOCAL_FOLDER_MISSING',
  'LOCAL_FOLDER_EMPTY_REFUSING_TO_WIPE_CLOUD',
  'CLOUD_EMPTY_REFUSING_TO_WIPE_LOCAL',
  'CLOUD_FOLDER_UNREACHABLE',
] as const;

export type MirrorGuard = (typeof MIRROR_GUARDS)[number];

/** The texts that say so. */
export const GUARD_WORDS: Readonly<Record<MirrorGuard, string>> = {
  LOCAL_FOLDER_MISSING: 'desktop.sync.folderMissing',
  LOCAL_FOLDER_EMPTY_REFUSING_TO_WIPE_CLOUD: 'desktop.sync.folderEmpty',
  CLOUD_EMPTY_REFUSING_TO_WIPE_LOCAL: 'desktop.sync.cloudEmpty',
  CLOUD_FOLDER_UNREACHABLE: 'desktop.sync.cloudUnreachable',
};

/** What stopped a run before it changed anything. */
export function guardOf({ errors }: MirrorResult): MirrorGuard | undefined {
  return MIRROR_GUARDS.find((guard) => guard === errors[0]);
}

/** Stands before the path of a removed file. */
export const DELETED = '(deleted) ';

/** How the conflict dialog takes a file of `MirrorResult.conflicts`. */
export interface SyncConflict {
  relativePath: string;
}

/** The digests of what both sides held when the person was asked; null where there was no such file. */
export interface ConflictSides {
  here: string | null;
  there: string | null;
}

/** By the files' paths, in composed form. */
export type ConflictsAsked = Map<string, ConflictSides>;

export type ConflictChoice = 'keep-local' | 'keep-cloud';

/**
 * What a mirror does with one file: nothing, since both sides are alike; copy it over; remove it from the target; leave
 * it, since no sync brought it there; or leave it and report it.
 */
export type MirrorStep = 'same' | 'copy' | 'remove' | 'leave' | 'conflict';

/**
 * `source` and `target` are the digests of what each side holds now, null where it has no such file. `synced` is the
 * digest of what both held after the last sync, undefined when there was none.
 */
export function mirrorStep(
  source: string | null,
  target: string | null,
  synced: string | undefined,
): MirrorStep {
  if (source === target) return 'same';
  if (target === null) return 'copy';
  if (target !== synced) return source === null && synced === undefined ? 'leave' : 'conflict';
  return source === null ? 'remove' : 'copy';
}

/**
 * Whether the cloud has another folder under this name than the one that was synced: that was deleted, and somebody has made a new
 * one. It has none of the files that both sides held, but for main pages, which are called alike everywhere. Nothing that a sync
 * once copied may then be removed or replaced on this computer. `sizeHere` tells how large a file is that lies here.
 */
export async function isAnotherFolder(
  synced: Iterable<string>,
  cloud: ReadonlyMap<string, Pick<CloudFileMeta, 'size'>>,
  sizeHere: (key: string) => number | undefined | Promise<number | undefined>,
): Promise<boolean> {
  const known = [...synced].filter((key) => !isMainPageName(leafOf(key)));
  if (known.length < 2 || cloud.size === 0 || known.some((key) => cloud.has(key))) return false;
  // A folder in it may only have got another name: then its files are there, as large as before. A new one can have the same names.
  // Where the service gives no size, the name has to do.
  const there = new Set([...cloud].map(([key, { size }]) => `${size || ''}/${leafOf(key)}`));
  let moved = 0;
  for (const name of known) {
    const leaf = `/${leafOf(name)}`;
    if (there.has(leaf) || there.has((await sizeHere(name)) + leaf)) moved++;
  }
  return moved * 2 < known.length;
}

/** What a tie knows of a cloud folder: the files that both sides held, and those that have its name now. */
export interface KnownAndThere {
  synced: readonly string[];
  cloud: readonly CloudFileMeta[];
}

/** The tie whose cloud folder has swapped names with that of `own` since they were synced. `lookAt` asks the cloud about one. */
export async function swappedWith<Tie>(
  own: Tie,
  others: readonly Tie[],
  lookAt: (tie: Tie) => Promise<KnownAndThere>,
): Promise<Tie | undefined> {
  if (others.length === 0) return undefined;
  const ownFiles = await lookAt(own);
  // Most often nothing has changed its place, and the others needn't be asked about.
  if (!hasOnlyOthers(ownFiles)) return undefined;
  for (const other of others) if (haveSwapped(ownFiles, await lookAt(other))) return other;
  return undefined;
}

/** Whether a cloud folder has files, but none of those that it had. Main pages tell nothing: they are called alike everywhere. */
function hasOnlyOthers({ synced, cloud }: KnownAndThere): boolean {
  const known = new Set(synced.filter((key) => !isMainPageName(leafOf(key))));
  return known.size > 1 && cloud.length > 0 && !cloud.some(({ key }) => known.has(key.normalize('NFC')));
}

/** Each has none of the files that it had, and most of the other one's. */
function haveSwapped(one: KnownAndThere, other: KnownAndThere): boolean {
  const hasMostOf = ({ cloud }: KnownAndThere, { synced }: KnownAndThere): boolean => {
    const there = new Set(cloud.map(({ key }) => key.normalize('NFC')));
    const known = synced.filter((key) => !isMainPageName(leafOf(key)));
    return known.filter((key) => there.has(key)).length * 2 > known.length;
  };
  return hasOnlyOthers(one) && hasOnlyOthers(other) && hasMostOf(one, other) && hasMostOf(other, one);
}

/** The paths that several files have on a disk: some keep "é" in two forms, and people see no difference. Such files are left alone. */
export function namedTwice(paths: readonly string[]): Set<string> {
  const seen = new Set<string>();
  return new Set(paths.map((path) => path.normalize('NFC')).filter((key) => seen.size === seen.add(key).size));
}

/** Whether a disk that passes over letter case finds another file of the cloud's under this path: "Plan" in place of "plan". */
export function isFoundForAnother(
  key: string,
  here: Pick<ReadonlySet<string>, 'has'>,
  cloud: Iterable<string>,
): boolean {
  const isAlike = (other: string) => other !== key && other.toLowerCase() === key.toLowerCase();
  return !here.has(key) && [...cloud].some((other) => isAlike(other) && here.has(other));
}

/** Why neither of two such files is copied. */
export const OTHER_HAS_NAME = 'another file has the same name';

/** Hidden names, and the packages that a project fetches, stay on their own side. */
export function takesPart(path: string): boolean {
  return !path.split('/').some((name) => name.startsWith('.') || name === 'node_modules');
}

/** Files that travel as text; all others travel as bytes. */
export const TEXT_EXTENSIONS: ReadonlySet<string> = new Set(
  (
    'html htm css js ts jsx tsx json xml svg md txt yaml yml toml ini cfg conf env sh bat ps1 py rb php java c cpp h ' +
    'go rs swift kt vue svelte astro'
  ).split(' '),
);

/** A name without a dot counts as its own extension: "env" is text. */
export function isTextFile(path: string): boolean {
  return TEXT_EXTENSIONS.has(extensionOf(path));
}

/** The type that a file is uploaded with. */
export function getContentType(path: string): string {
  return CONTENT_TYPES.get(extensionOf(path)) ?? 'application/octet-stream';
}

/** One file of a cloud folder. `key` is its path below the folder; `etag` is empty when the service gave none. */
export interface CloudFileMeta {
  key: string;
  size: number;
  etag: string;
}

/**
 * One state of a file, or that there is none: handed back with a new one, or with its deletion, either keeps that from touching what nobody
 * has seen.
 */
export interface CloudState {
  /** With a text. Not every service gives one. */
  revision?: string;
  /** With bytes. */
  tag?: string | undefined;
}

export function deletionQuery({ revision, tag }: CloudState = {}): string {
  if (revision) return `?revision=${encodeURIComponent(revision)}`;
  return tag ? `?replaces=${encodeURIComponent(tag)}` : '';
}

/** The files of a folder listing, at any depth. Null for an answer that is no listing. */
export function filesInListing(answer: unknown): CloudFileMeta[] | null {
  const nodes = nodesOf(answer);
  return nodes && [...walk(nodes)].filter(({ isFolder }) => !isFolder).map(({ file }) => file);
}

/** The paths of the folders in a folder listing, each before those inside it, without hidden ones. */
export function foldersInListing(answer: unknown): string[] {
  return [...walk(nodesOf(answer) ?? [])]
    .filter(({ isFolder, file }) => isFolder && !/(?:^|\/)\./.test(file.key))
    .map(({ file }) => file.key);
}

/** No file has this revision: a save that names it makes a new one, and replaces nothing. */
export const NO_FILE = 'none';

/**
 * In the query of a folder's list: its own entries are all wanted, however many they are. A screen could not show them all, but what a sync
 * doesn't hear of stays away without a word.
 */
export const WHOLE_FOLDER = 'whole';

/**
 * The listing of the folder at `path` with all that is in it. One answer has room for so many entries: folders that it names without their
 * `children` are asked for by themselves. Null when one of them can't be: nobody is to take a part of a folder for the whole.
 */
export async function wholeListing(
  answer: unknown,
  path: string,
  ask: (path: string) => Promise<unknown>,
): Promise<unknown> {
  for (const node of nodesOf(answer) ?? []) {
    if (typeof node?.name !== 'string' || !isFolderNode(node) || !takesPart(node.name)) continue;
    const place = `${path}/${node.name}`;
    // No folder lies deeper: this service answers the same whatever it is asked.
    if (place.split('/').length > MAX_DEPTH + 1) return null;
    const inside = await wholeListing(node.children ?? (await ask(place)), place, ask);
    const children = nodesOf(inside);
    if (!children) return null;
    node.children = children;
  }
  return answer;
}

const WAITS_MS = [1_000, 3_000, 10_000];

/** The operation's first answer that isn't null, or null when the last try has none either. A failure counts as null. */
export async function retryWithBackoff<T>(
  operation: () => Promise<T | null>,
  maxRetries = 3,
  wait = (ms: number) => new Promise<unknown>((done) => setTimeout(done, ms)),
): Promise<T | null> {
  for (let tried = 0; ; tried++) {
    const answer = await operation().catch(() => null);
    if (answer !== null || tried >= maxRetries) return answer;
    await wait(WAITS_MS[Math.min(tried, WAITS_MS.length - 1)]!);
  }
}

function extensionOf(path: string): string {
  const name = path.slice(path.lastIndexOf('/') + 1);
  return name.slice(name.lastIndexOf('.') + 1).toLowerCase();
}

const CONTENT_TYPES = new Map(
  Object.entries({
    png: 'image/png',
    jpg: 'image/jpeg',
    jpeg: 'image/jpeg',
    gif: 'image/gif',
    webp: 'image/webp',
    svg: 'image/svg+xml',
    ico: 'image/x-icon',
    bmp: 'image/bmp',
    mp3: 'audio/mpeg',
    wav: 'audio/wav',
    ogg: 'audio/ogg',
    aac: 'audio/aac',
    mp4: 'video/mp4',
    webm: 'video/webm',
    mov: 'video/quicktime',
    woff: 'font/woff',
    woff2: 'font/woff2',
    ttf: 'font/ttf',
    otf: 'font/otf',
    pdf: 'application/pdf',
    zip: 'application/zip',
  }),
);

type ListedNode = Record<string, unknown>;

function isFolderNode({ isDirectory, type }: ListedNode): boolean {
  return isDirectory === true || type === 'folder';
}

/** Services answer the nodes as `tree`, as `files`, or bare. */
function nodesOf(answer: unknown): ListedNode[] | null {
  const { tree, files } = (answer ?? {}) as ListedNode;
  const nodes = tree ?? files ?? answer;
  return Array.isArray(nodes) ? nodes : null;
}

function* walk(nodes: ListedNode[], above = ''): Generator<{ file: CloudFileMeta; isFolder: boolean }> {
  for (const node of nodes) {
    if (typeof node?.name !== 'string') continue;
    const key = above + node.name;
    const isFolder = isFolderNode(node);
    const size = typeof node.size === 'number' ? node.size : 0;
    yield { file: { key, size, etag: typeof node.etag === 'string' ? node.etag : '' }, isFolder };
    if (isFolder && Array.isArray(node.children)) yield* walk(node.children, `${key}/`);
  }
}
