// A package as files of the workspace: a folder of its own, named after its sender, with its pages, comments and forms.

import { rm } from 'node:fs/promises';
import type { CommentSet } from '#shared/comments/comment-record.ts';
import type { ReadPackage } from '#shared/crypto/share/archive.ts';
import type { PackageManifest } from '#shared/crypto/share/manifest.ts';
import { resolvePackageUrls } from '#shared/crypto/share/package-addresses.ts';
import { safePackagePath } from '#shared/crypto/share/package-path.ts';
import { markCarried } from '#shared/crypto/share/signed-comments.ts';
import { isHtmlName } from '#shared/files/drive-path.ts';
import { MAX_NAME_BYTES, nameProblem } from '#shared/files/local-key.ts';
import { mediaRawUrl } from '#shared/files/media-address.ts';
import type { PageForms } from '#shared/responses/page-forms.ts';
import { cutWhole } from '#shared/text/cut-whole.ts';
import { oneLine } from '#shared/text/one-line.ts';
import type { LocalStore } from '../workspace/local-store.ts';
import type { ShareContext } from './context.ts';
import { sha256Of } from './pack-item.ts';
import type { Version } from './records.ts';
import { COPIES } from './written-by-others.ts';

/** A new copy in a folder of its own, which doesn't stay behind when the landing fails. */
export async function landCopy(
  context: Pick<ShareContext, 'store' | 'comments' | 'datasets'>,
  received: ReadPackage,
  sender: string,
  title: string,
): Promise<{ copyRel: string } & Awaited<ReturnType<typeof landPackage>>> {
  const { store } = context;
  const copyRel = await copyFolderFor(store, sender, title);
  try {
    return { copyRel, ...(await landPackage(context, received, copyRel)) };
  } catch (error) {
    await rm(await store.resolve(copyRel), { recursive: true, force: true });
    throw error;
  }
}

export async function copyFolderFor(store: LocalStore, sender: string, title: string): Promise<string> {
  const copies = await store.createFolder('', COPIES);
  const from = await store.createFolder(copies, `From ${cleanedName(sender)}`);
  return store.createFolder(from, cleanedName(title), { ensureUnique: true, uniqueStyle: 'paren' });
}

/** A comment set or a form that doesn't fit is left out; a file that can't be written fails the landing. */
export async function landPackage(
  { store, comments, datasets }: Pick<ShareContext, 'store' | 'comments' | 'datasets'>,
  { manifest, entries }: ReadPackage,
  copyRel: string,
): Promise<{ files: number; comments: number; forms: number }> {
  const counts = { files: 0, comments: 0, forms: 0 };
  for (const [path, bytes] of entries.files) {
    if (!safePackagePath(path)) continue;
    await store.write(
      `${copyRel}/${path}`,
      isHtmlName(path) ? fromPackageHtml(store, bytes, copyRel, entries.files) : bytes,
    );
    counts.files++;
  }
  const carrier = { id: manifest.sender.userId, name: manifest.sender.name };
  for (const [path, bytes] of entries.comments) {
    const set = readJson(bytes) as CommentSet | null;
    if (!entries.files.has(path) || set?.v !== 1 || !set.comments) continue;
    await quietly(async () => {
      await comments.mergeIn(`${copyRel}/${path}`, markCarried(set, carrier));
      counts.comments += Object.keys(set.comments).length;
    });
  }
  for (const [path, bytes] of entries.forms) {
    if (!entries.files.has(path)) continue;
    const answers = entries.answers.get(path);
    await quietly(async () => {
      const forms = { ...(readJson(bytes) as Partial<PageForms>), rows: (answers && readJson(answers)) ?? {} };
      counts.forms += (await datasets.importForms(`${copyRel}/${path}`, forms as Partial<PageForms>)).datasets;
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

/** The digests of a copy's files as they lie here: while they hold, nobody has changed it. */
export async function writtenVersion(
  store: LocalStore,
  copyRel: string,
  { files }: Pick<PackageManifest, 'files'>,
): Promise<Version> {
  const written: Version = {};
  for (const { path } of files) written[path] = sha256Of(await store.readBytes(`${copyRel}/${path}`));
  return written;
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
