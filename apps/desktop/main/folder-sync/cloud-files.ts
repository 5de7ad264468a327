// The files of one cloud folder, through the service's file routes. What fails is answered as false or null.
import {
  type CloudFileMeta,
  type CloudState,
  deletionQuery,
  filesInListing,
  foldersInListing,
  isTextFile,
  NO_FILE,
  retryWithBackoff,
  WHOLE_FOLDER,
  wholeListing,
} from '#shared/files/folder-sync.ts';
import { encodeMediaPath } from '#shared/files/media-address.ts';
import type { FolderWish } from '#shared/service/files.ts';
import { addressOfRoute, type NamesIn, type ServiceRoutes } from '#shared/service/routes.ts';
import { contentOf, digestOf, type FileContent } from './file-content.ts';

export interface CloudFolder {
  /** The service's origin. */
  origin: string;
  /** The folder's drive path. */
  path: string;
  /** The cloud has it. Once somebody gives it another name, nothing more makes one of the old name. */
  isThere?: boolean;
  /** The person's token for the service. */
  token: string;
  /** What every request of the desktop program says about itself. */
  headers?: () => Record<string, string>;
  fetch: typeof fetch;
  wait: (ms: number) => Promise<unknown>;
}

/** Every file below the folder; none when the cloud has no such folder, null when it can't be asked. */
export async function cloudListFiles(folder: CloudFolder): Promise<CloudFileMeta[] | null> {
  const answer = await listing(folder);
  const files = answer === 'no folder' ? [] : filesInListing(answer);
  folder.isThere = answer !== 'no folder';
  return files;
}

/** The paths of all folders that aren't hidden, below the folder. */
export async function cloudListDirsRelative(folder: CloudFolder): Promise<string[]> {
  return foldersInListing(await listing(folder));
}

export interface CloudText {
  content: string;
  /** Handed back with a save, it keeps that from replacing a newer text. Not every service gives one. */
  revision?: string;
}

export async function cloudReadFile(folder: CloudFolder, relPath: string): Promise<CloudText | null> {
  const answer = await jsonOf(await ask(folder, 'GET', fileRoute(folder, relPath)));
  if (typeof answer?.content !== 'string') return null;
  const { content, revision } = answer;
  return { content, ...(typeof revision === 'string' ? { revision } : {}) };
}

export async function cloudWriteFile(
  folder: CloudFolder,
  relPath: string,
  content: string,
  revision?: string,
  { keepsVersion = false } = {},
): Promise<boolean> {
  const body = { content, revision, ...(keepsVersion && { keepVersion: true }), ...wishFor(folder) };
  const answer = await ask(folder, 'POST', fileRoute(folder, relPath), body);
  if (answer?.ok) folder.isThere = true;
  return answer?.ok ?? false;
}

/** Goes along with each new file. */
export function wishFor({ isThere, path }: CloudFolder): FolderWish {
  return isThere ? { within: path } : {};
}

/** Makes an empty folder exist in the cloud. */
export function cloudWriteFolderMarker(folder: CloudFolder, relPath: string): Promise<boolean> {
  return cloudWriteFile(folder, `${relPath}/.folder`, '');
}

/** With what the caller has seen there, a file that somebody has changed since stays. */
export async function cloudDeleteFile(
  folder: CloudFolder,
  relPath: string,
  seen?: CloudState,
): Promise<boolean> {
  const item = encodeURIComponent(keyOf(folder, relPath));
  const answer = await ask(folder, 'DELETE', `items/${item}${deletionQuery(seen)}`);
  return answer?.ok ?? false;
}

/** Gives a page another path, with all that belongs to it. False where the service can't do that. */
export async function cloudRenamePage(folder: CloudFolder, relPath: string, newPath: string): Promise<boolean> {
  const body = { sourcePath: keyOf(folder, relPath), destPath: keyOf(folder, newPath) };
  return (await askRoute(folder, 'POST /items/renamed', {}, body))?.ok ?? false;
}

/** Whether the service says that there is no such file. No answer is no such word. */
export async function cloudFileIsGone(folder: CloudFolder, relPath: string): Promise<boolean> {
  const answer = await ask(folder, 'GET', fileRoute(folder, relPath));
  await answer?.body?.cancel();
  return answer?.status === 404;
}

export async function cloudDownloadBinary(
  folder: CloudFolder,
  relPath: string,
): Promise<{ bytes: Buffer; tag?: string } | null> {
  const answer = await ask(folder, 'GET', `media/raw/${encodeMediaPath(keyOf(folder, relPath))}`);
  if (!answer?.ok) return null;
  const tag = answer.headers.get('etag') ?? undefined;
  return answer.arrayBuffer().then(
    (bytes) => ({ bytes: Buffer.from(bytes), tag }),
    () => null,
  );
}

export interface CloudContent extends CloudState {
  content: FileContent;
}

/**
 * What a file holds, byte for byte. A service may answer text without its byte order mark, or in another encoding than
 * the stored one: then, and for all files that aren't text, the bytes are asked for.
 */
export async function safeCloudRead(
  folder: CloudFolder,
  { key, size }: CloudFileMeta,
  maxRetries?: number,
): Promise<CloudContent | null> {
  const text = isTextFile(key) ? await cloudReadFile(folder, key) : null;
  const isWhole = text && !text.content.includes('\ufffd');
  if (isWhole && (!size || size === Buffer.byteLength(text.content))) return text;
  const retries = isTextFile(key) ? 0 : maxRetries;
  const file = await retryWithBackoff(() => cloudDownloadBinary(folder, key), retries, folder.wait);
  if (file) return { content: contentOf(key, file.bytes), revision: text?.revision, tag: file.tag };
  return isWhole ? text : null;
}

/** Whether the cloud still holds what the caller has seen there; `seen` is null when it had no such file. */
export async function cloudStillHolds(
  folder: CloudFolder,
  file: CloudFileMeta,
  seen: string | null,
): Promise<CloudState | null> {
  if (seen === null)
    return (await cloudReadFile(folder, file.key)) ? null : { revision: NO_FILE, tag: NO_FILE };
  const now = await safeCloudRead(folder, file, 0);
  return now && digestOf(now.content) === seen ? now : null;
}

/**
 * Writes a text, but not over anything that the caller hasn't seen. With `keepsVersion`, what it replaces stays in the page's
 * history, however new it is.
 */
export async function safeCloudWrite(
  folder: CloudFolder,
  file: CloudFileMeta,
  text: string,
  seen: string | null,
  versions?: { keepsVersion: boolean },
): Promise<boolean> {
  const now = await cloudStillHolds(folder, file, seen);
  return now !== null && cloudWriteFile(folder, file.key, text, now.revision, versions);
}

/** The same question for a route of the service's list. Null when no answer came. */
export function askRoute<Route extends keyof ServiceRoutes>(
  folder: CloudFolder,
  route: Route,
  names: Readonly<Record<NamesIn<Route>, string>>,
  ...[body]: ServiceRoutes[Route] extends { body: infer Body extends object } ? [Body] : []
): Promise<Response | null> {
  const { method, path } = addressOfRoute(route, names);
  return ask(folder, method, path.slice(1), body);
}

/** Sends a request to a route below "/api/v1/". Null when no answer came. */
export async function ask(
  folder: CloudFolder,
  method: string,
  route: string,
  body?: object,
): Promise<Response | null> {
  const headers: Record<string, string> = { ...folder.headers?.(), Authorization: `Bearer ${folder.token}` };
  if (body) headers['Content-Type'] = 'application/json';
  try {
    const url = new URL(`/api/v1/${route}`, folder.origin);
    // A name such as ".." would make it another route.
    if (url.pathname + url.search !== `/api/v1/${route}`) return null;
    return await folder.fetch(url, { method, headers, body: body && JSON.stringify(body) });
  } catch {
    return null;
  }
}

export async function jsonOf(answer: Response | null): Promise<Record<string, unknown> | null> {
  return answer?.ok ? (answer.json().catch(() => null) as Promise<Record<string, unknown> | null>) : null;
}

export function keyOf(folder: CloudFolder, relPath: string): string {
  return `${folder.path}/${relPath}`;
}

function fileRoute(folder: CloudFolder, relPath: string): string {
  return `files/${encodeURIComponent(keyOf(folder, relPath))}`;
}

async function listing(folder: CloudFolder): Promise<unknown> {
  const listed = (path: string) => ask(folder, 'GET', `dirs/${encodeURIComponent(path)}?${WHOLE_FOLDER}=1`);
  const answer = await listed(folder.path);
  if (answer?.status === 404) return 'no folder';
  return wholeListing(await jsonOf(answer), folder.path, async (path) => {
    const inside = await listed(path);
    return inside?.status === 404 ? [] : jsonOf(inside);
  });
}
