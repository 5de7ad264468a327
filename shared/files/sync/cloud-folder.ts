// The files of one cloud folder, through the service's file routes. What fails is answered as false or null.

import type { FolderWish } from '../../service/files.ts';
import { addressOfRoute, type NamesIn, type ServiceRoutes } from '../../service/routes.ts';
import {
  type CloudFileMeta,
  type CloudState,
  deletionQuery,
  filesInListing,
  isTextFile,
  NO_FILE,
  retryWithBackoff,
  WHOLE_FOLDER,
  wholeListing,
} from '../folder-sync.ts';
import { encodeMediaPath } from '../media-address.ts';
import { contentOf, type FileContent } from './file-content.ts';

export interface CloudFolder {
  /** The service's origin. */
  origin: string;
  /** The folder's drive path. */
  path: string;
  /** The cloud has it. Once somebody gives it another name, nothing more makes one of the old name. */
  isThere?: boolean;
  /** The person's token for the service. Without one, their session says who asks. */
  token: string;
  /** What every request says about its sender. */
  headers?: () => Record<string, string>;
  fetch: typeof fetch;
  wait: (ms: number) => Promise<unknown>;
  /** By this, a sync knows a content again. */
  digestOf: (content: FileContent) => string | Promise<string>;
  /** Pictures and sounds are offered in one request before they go in pieces. */
  offersWhole?: boolean;
}

/** What a folder holds, for `filesInListing` and `foldersInListing`; nothing when there is no such folder, null when it can't be asked. */
export async function cloudListing(folder: CloudFolder): Promise<unknown> {
  const listed = async (path: string): Promise<unknown> => {
    const answer = await ask(folder, 'GET', `dirs/${encodeURIComponent(path)}?${WHOLE_FOLDER}=1`);
    if (path === folder.path) folder.isThere = answer?.status !== 404;
    return answer?.status === 404 ? [] : jsonOf(answer);
  };
  return wholeListing(await listed(folder.path), folder.path, listed);
}

/** Every file below the folder. */
export async function cloudListFiles(folder: CloudFolder): Promise<CloudFileMeta[] | null> {
  return filesInListing(await cloudListing(folder));
}

export interface CloudWriteResult {
  ok: boolean;
  /** Absent when no answer came. */
  status?: number;
  /** Why it failed, for the person. */
  reason?: string;
}

interface TextWish {
  /** A file that has another one by now is left alone. */
  revision?: string | undefined;
  /** What is replaced stays in the page's history, however new it is. */
  keepsVersion?: boolean;
}

export async function cloudWriteFile(
  folder: CloudFolder,
  relPath: string,
  content: string,
  { revision, keepsVersion }: TextWish = {},
): Promise<CloudWriteResult> {
  const body = { content, revision, ...(keepsVersion && { keepVersion: true }), ...wishFor(folder) };
  try {
    const answer = await request(folder, 'POST', fileRoute(folder, relPath), body);
    const { ok, status } = answer;
    if (ok) folder.isThere = true;
    return ok ? { ok, status } : { ok, status, reason: await reasonOf(answer) };
  } catch (error) {
    return { ok: false, reason: (error as Error)?.message || 'network error' };
  }
}

/** Goes along with each new file. */
export function wishFor({ isThere, path }: CloudFolder): FolderWish {
  return isThere ? { within: path } : {};
}

/** Makes an empty folder exist in the cloud. */
export async function cloudWriteFolderMarker(folder: CloudFolder, relPath: string): Promise<boolean> {
  return (await cloudWriteFile(folder, `${relPath}/.folder`, '')).ok;
}

/** With what the caller has seen there, a file that somebody has changed since stays. */
export async function cloudDeleteFile(
  folder: CloudFolder,
  relPath: string,
  seen?: CloudState,
): Promise<boolean> {
  const item = encodeURIComponent(keyOf(folder, relPath));
  return (await ask(folder, 'DELETE', `items/${item}${deletionQuery(seen)}`))?.ok ?? false;
}

/** Gives a page another path, with all that belongs to it. False where the service can't do that. */
export async function cloudRenamePage(folder: CloudFolder, relPath: string, newPath: string): Promise<boolean> {
  const body = { sourcePath: keyOf(folder, relPath), destPath: keyOf(folder, newPath) };
  return (await askRoute(folder, 'POST /items/renamed', {}, body))?.ok ?? false;
}

/** Whether the service says that there is no such file; null when it says nothing to that. */
export async function cloudFileIsGone(folder: CloudFolder, relPath: string): Promise<boolean | null> {
  const answer = await ask(folder, 'GET', fileRoute(folder, relPath));
  await answer?.body?.cancel();
  if (answer?.status === 404) return true;
  return answer?.ok ? false : null;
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
  if (isWhole && (!size || size === new TextEncoder().encode(text.content).length)) return text;
  const retries = isTextFile(key) ? 0 : maxRetries;
  const file = await retryWithBackoff(() => cloudDownloadBinary(folder, key), retries, folder.wait);
  if (file) return { content: contentOf(key, file.bytes), revision: text?.revision, tag: file.tag };
  return isWhole ? text : null;
}

/**
 * Whether the cloud still holds what the caller has seen there; `seen` is null when it had no such file. False when it
 * holds something else, null when it can't be asked.
 */
export async function cloudStillHolds(
  folder: CloudFolder,
  file: CloudFileMeta,
  seen: string | null,
): Promise<CloudState | false | null> {
  const now = seen === null ? null : await safeCloudRead(folder, file, 0);
  if (now) return (await folder.digestOf(now.content)) === seen && now;
  const isGone = await cloudFileIsGone(folder, file.key);
  if (seen === null) return isGone ? { revision: NO_FILE, tag: NO_FILE } : isGone;
  return isGone ? false : null;
}

/** Writes a text, but not over anything that the caller hasn't seen. */
export async function safeCloudWrite(
  folder: CloudFolder,
  file: CloudFileMeta,
  text: string,
  seen: string | null,
  { keepsVersion = false } = {},
): Promise<CloudWriteResult> {
  const now = await cloudStillHolds(folder, file, seen);
  if (!now) return { ok: false, reason: 'it has just been changed in the cloud, or the cloud is out of reach' };
  return cloudWriteFile(folder, file.key, text, { revision: now.revision, keepsVersion });
}

async function cloudReadFile(
  folder: CloudFolder,
  relPath: string,
): Promise<(CloudState & { content: string }) | null> {
  const answer = await jsonOf(await ask(folder, 'GET', fileRoute(folder, relPath)));
  if (typeof answer?.content !== 'string') return null;
  const { content, revision } = answer;
  return { content, ...(typeof revision === 'string' ? { revision } : {}) };
}

/** False when there is no such file: trying again would not help. */
async function cloudDownloadBinary(
  folder: CloudFolder,
  relPath: string,
): Promise<{ bytes: Uint8Array<ArrayBuffer>; tag: string | undefined } | false | null> {
  const answer = await ask(folder, 'GET', `media/raw/${encodeMediaPath(keyOf(folder, relPath))}`);
  if (answer?.status === 404) return false;
  if (!answer?.ok) return null;
  return answer.arrayBuffer().then(
    (bytes) => ({ bytes: new Uint8Array(bytes), tag: answer.headers.get('etag') ?? undefined }),
    () => null,
  );
}

async function reasonOf(answer: Response): Promise<string> {
  const status = `HTTP ${answer.status}`;
  const text = await answer.text().catch(() => '');
  if (!text) return status;
  try {
    const { message } = JSON.parse(text) ?? {};
    return typeof message === 'string' && message ? message : status;
  } catch {
    return `${status}: ${text.slice(0, 120)}`;
  }
}

/** A request to a route of the service's list. Null when no answer came. */
export function askRoute<Route extends keyof ServiceRoutes>(
  folder: CloudFolder,
  route: Route,
  names: Readonly<Record<NamesIn<Route>, string>>,
  ...[body]: ServiceRoutes[Route] extends { body: infer Body extends object } ? [Body] : []
): Promise<Response | null> {
  const { method, path } = addressOfRoute(route, names);
  return ask(folder, method, path.slice(1), body);
}

export async function jsonOf(answer: Response | null): Promise<Record<string, unknown> | null> {
  return answer?.ok ? (answer.json().catch(() => null) as Promise<Record<string, unknown> | null>) : null;
}

export function keyOf(folder: CloudFolder, relPath: string): string {
  return `${folder.path}/${relPath}`;
}

/** Asks a route below "/api/v1/". Null when no answer came. */
function ask(folder: CloudFolder, method: string, route: string, body?: object): Promise<Response | null> {
  return request(folder, method, route, body).catch(() => null);
}

async function request(
  { origin, token, headers, fetch }: CloudFolder,
  method: string,
  route: string,
  body?: object,
): Promise<Response> {
  const url = new URL(`/api/v1/${route}`, origin);
  if (url.pathname + url.search !== `/api/v1/${route}`)
    throw new Error('This name would make it another route');
  return fetch(url.href, {
    method,
    headers: {
      ...headers?.(),
      ...(token && { Authorization: `Bearer ${token}` }),
      ...(body && { 'Content-Type': 'application/json' }),
    },
    ...(body && { body: JSON.stringify(body) }),
  });
}

function fileRoute(folder: CloudFolder, relPath: string): string {
  return `files/${encodeURIComponent(keyOf(folder, relPath))}`;
}
