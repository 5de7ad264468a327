// A package as files of the workspace: a folder of its own, named after its sender, with its pages, comments and forms.
import { rm, rmdir } from 'node:fs/promises';
import type { CommentSet } from '#shared/comments/comment-record.ts';
import type { ReadPackage } from '#shared/crypto/share/archive.ts';
import type { PackageManifest } from '#shared/crypto/share/manifest.ts';
import { resolvePackageUrls } from '#shared/crypto/share/package-addresses.ts';
import { safePackagePath } from '#shared/crypto/share/package-path.ts';
import { markCarried } from '#shared/crypto/share/signed-comments.ts';
import { isHtmlName } from '#shared/files/drive-path.ts';
import { MAX_NAME_BYTES, nameProblem, parentRel } from '#shared/files/local-key.ts';
import { mediaRawUrl } from '#shared/files/media-address.ts';
import type { PageForms } from '#shared/responses/page-forms.ts';
import { cutWhole } from '#shared/text/cut-whole.ts';
import { oneLine } from '#shared/text/one-line.ts';
import { revisionOfBytes } from '../workspace/file-revision.ts';
import type { LocalStore } from '../workspace/local-store.ts';
import { sayingItsEncoding } from '../workspace/page-declaration.ts';
import type { ShareContext } from './context.ts';
import { sha256Of } from './pack-item.ts';
import type { Version } from './records.ts';
import { COPIES } from './written-by-others.ts';

/** A new copy in a folder of its own, of which nothing stays behind when the landing fails. Its person may give it another name meanwhile. */
export async function landCopy(
  context: Pick<ShareContext, 'store' | 'comments' | 'datasets'>,
  received: ReadPackage,
  sender: string,
  title: string,
): Promise<{ copyRel: string; written: Version } & Awaited<ReturnType<typeof landPackage>>> {
  const { store } = context;
  const copyRel = await copyFolderFor(store, sender, title);
  const placeNow = store.following(copyRel);
  const written: Version = {};
  try {
    const landed = await landPackage(context, received, copyRel, written);
    return { copyRel: placeNow(), written, ...landed };
  } catch (error) {
    await removeLanded(store, placeNow(), written);
    throw error;
  }
}

/** What its person has written there by then stays. */
async function removeLanded(store: LocalStore, copyRel: string, written: Version): Promise<void> {
  const folders = new Set([copyRel]);
  for (const [path, digest] of Object.entries(written)) {
    const place = `${copyRel}/${path}`;
    for (let above = parentRel(place); above !== copyRel; above = parentRel(above)) folders.add(above);
    const here = await store.readBytes(place).catch(() => null);
    if (here && sha256Of(here) === digest) await rm(await store.resolve(place), { force: true });
  }
  const deepestFirst = [...folders].sort((one, other) => other.length - one.length);
  for (const folder of deepestFirst) await quietly(async () => rmdir(await store.resolve(folder)));
}

export async function copyFolderFor(store: LocalStore, sender: string, title: string): Promise<string> {
  const copies = await store.createFolder('', COPIES);
  const from = await store.createFolder(copies, `From ${cleanedName(sender)}`);
  return store.createFolder(from, cleanedName(title), { ensureUnique: true, uniqueStyle: 'paren' });
}

/**
 * A comment set or a form that doesn't fit is left out; a file that can't be written fails the landing. `written` gets the digest of each
 * file as it lies here: while they hold, nobody has changed the copy.
 */
export async function landPackage(
  context: Pick<ShareContext, 'store' | 'comments' | 'datasets'>,
  received: ReadPackage,
  copyRel: string,
  written: Version = {},
): Promise<{ files: number; comments: number; forms: number }> {
  const { store } = context;
  const placeNow = store.following(copyRel);
  for (const path of received.entries.files.keys()) {
    if (safePackagePath(path)) written[path] = await landFile(store, received, path, placeNow());
  }
  const counts = await landAround(context, received, placeNow);
  return { files: Object.keys(written).length, ...counts };
}

/** Answers the digest that the file has here. `write` is for whoever replaces only what they have looked at. */
export async function landFile(
  store: LocalStore,
  { entries }: Pick<ReadPackage, 'entries'>,
  path: string,
  copyRel: string,
  write: (place: string, content: string | Uint8Array) => Promise<string> = (...file) => store.write(...file),
): Promise<string> {
  const place = `${copyRel}/${path}`;
  const bytes = entries.files.get(path)!;
  if (!isHtmlName(path)) {
    await write(place, bytes);
    return sha256Of(bytes);
  }
  // At home, it may have told its encoding by its bytes alone.
  const html = sayingItsEncoding(fromPackageHtml(store, bytes, copyRel, entries.files));
  const revision = await write(place, html);
  // A page may have got a declaration on its way, and its person may have gone on with it already.
  const here = await store.readBytes(place).catch(() => null);
  return sha256Of(here && revisionOfBytes(here) === revision ? here : new TextEncoder().encode(html));
}

/** What has come with the files. */
export async function landAround(
  { comments, datasets }: Pick<ShareContext, 'comments' | 'datasets'>,
  { manifest, entries }: ReadPackage,
  placeNow: () => string,
): Promise<{ comments: number; forms: number }> {
  const counts = { comments: 0, forms: 0 };
  const carrier = { id: manifest.sender.userId, name: manifest.sender.name };
  for (const [path, bytes] of entries.comments) {
    const set = readJson(bytes) as CommentSet | null;
    if (!entries.files.has(path) || set?.v !== 1 || !set.comments) continue;
    await quietly(async () => {
      await comments.mergeIn(`${placeNow()}/${path}`, markCarried(set, carrier));
      counts.comments += Object.keys(set.comments).length;
    });
  }
  for (const [path, bytes] of entries.forms) {
    if (!entries.files.has(path)) continue;
    const answers = entries.answers.get(path);
    await quietly(async () => {
      const forms = { ...(readJson(bytes) as Partial<PageForms>), rows: (answers && readJson(answers)) ?? {} };
      const { datasets: count } = await datasets.importForms(
        `${placeNow()}/${path}`,
        forms as Partial<PageForms>,
      );
      counts.forms += count;
    });
  }
  return counts;
}

function fromPackageHtml(
  store: LocalStore,
  bytes: Uint8Array,
  copyRel: string,
  files: ReadonlyMap<string, unknown>,
): string {
  return resolvePackageUrls(
    new TextDecoder().decode(bytes),
    (path) => (safePackagePath(path) ? mediaRawUrl(store.keyOf(`${copyRel}/${path}`)) : null),
    (path) => files.has(path),
  );
}

export function baseOf({ files }: Pick<PackageManifest, 'files'>): Version {
  return Object.fromEntries(files.map(({ path, sha256 }) => [path, sha256]));
}

export function readJson(bytes: Uint8Array): unknown {
  try {
    return JSON.parse(new TextDecoder().decode(bytes));
  } catch {
    return null;
  }
}

/** The comments of a set that nobody has removed. */
export function liveComments(set: unknown): Record<string, unknown>[] {
  const { comments } = Object(set) as { comments?: unknown };
  const records = Object.values(Object(comments)) as unknown[];
  return records.filter((one): one is Record<string, unknown> => {
    return Boolean(one) && typeof one === 'object' && !(one as { deleted?: unknown }).deleted;
  });
}

export async function quietly(work: () => Promise<unknown>): Promise<void> {
  try {
    await work();
  } catch {}
}

/** A name that every disk takes. */
function cleanedName(name: string): string {
  const line = oneLine(name.replace(/[\\/:*?"<>|\u0000-\u001f]/g, ' '));
  let clean = cutWhole(line, 80)
    .toWellFormed()
    .replace(/^[.\s]+|[.\s]+$/g, '');
  // Room for "From " and for a number after the name.
  while (new TextEncoder().encode(clean).length > MAX_NAME_BYTES - 10)
    clean = cutWhole(clean, clean.length - 1).trim();
  if (nameProblem(clean) === 'a reserved name') clean = `_${clean}`;
  return clean && nameProblem(clean) === null ? clean : 'Shared';
}
