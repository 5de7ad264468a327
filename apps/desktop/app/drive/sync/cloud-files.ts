// The files of one cloud folder, through the service's file routes. What fails is answered as false, null or nothing.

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
} from '#shared/files/folder-sync.ts';
import { encodeMediaPath } from '#shared/files/media-address.ts';
import type { FolderWish, SeenFile } from '#shared/service/files.ts';
import { addressOfRoute, type NamesIn, type ServiceRoutes } from '#shared/service/routes.ts';
import { apiBase } from '../../core/service/api-address.ts';
import { contentOf, type FileContent, md5Browser } from './file-content.ts';

export interface CloudWriteResult {
  ok: boolean;
  /** Absent when no answer came. */
  status?: number;
  /** Why it failed, for the person. */
  reason?: string;
}

export async function cloudListFiles(cloudPath: string, token: string): Promise<CloudFileMeta[]> {
  return filesInListing(await cloudListing(cloudPath, token)) ?? [];
}

/** What `cloudListing` answers when there is no such folder: nothing is in it. */
export const NO_FOLDER: readonly never[] = [];

/** The service's answer about a folder; null when it can't be asked. */
export async function cloudListing(cloudPath: string, token: string): Promise<unknown> {
  const listed = async (path: string): Promise<unknown> => {
    const answer = await ask('GET', `dirs/${encodeURIComponent(path)}?${WHOLE_FOLDER}=1`, token);
    return answer?.status === 404 ? NO_FOLDER : jsonOf(answer);
  };
  return wholeListing(await listed(cloudPath), cloudPath, listed);
}

/**
 * With `revision`, a file that has another by now is left alone. With `keepsVersion`, what is replaced stays in the page's
 * history, however new it is.
 */
export async function cloudWriteFile(
  cloudPath: string,
  relPath: string,
  content: string,
  token: string,
  revision?: string,
  { keepsVersion = false, within }: { keepsVersion?: boolean } & FolderWish = {},
): Promise<CloudWriteResult> {
  try {
    const body = { content, revision, within, ...(keepsVersion && { keepVersion: true }) };
    const answer = await request('POST', fileRoute(cloudPath, relPath), token, body);
    const { ok, status } = answer;
    return ok ? { ok, status } : { ok, status, reason: await reasonOf(answer) };
  } catch (error) {
    return { ok: false, reason: (error as Error)?.message || 'network error' };
  }
}

/** Makes an empty folder exist in the cloud. */
export async function cloudWriteFolderMarker(
  cloudPath: string,
  relDir: string,
  token: string,
  wish?: FolderWish,
): Promise<boolean> {
  return (await cloudWriteFile(cloudPath, `${relDir}/.folder`, '', token, undefined, wish)).ok;
}

export async function cloudUploadBinary(
  cloudPath: string,
  relPath: string,
  base64: string,
  contentType: string,
  token: string,
  wish?: FolderWish & SeenFile,
): Promise<boolean> {
  const body = { key: `${cloudPath}/${relPath}`, content: base64, contentType, ...wish };
  return (await askRoute('POST /media/upload', {}, token, body))?.ok ?? false;
}

/** With what the caller has seen there, a file that somebody has changed since stays. */
export async function cloudDeleteFile(
  cloudPath: string,
  relPath: string,
  token: string,
  seen?: CloudState,
): Promise<boolean> {
  const item = encodeURIComponent(`${cloudPath}/${relPath}`);
  return (await ask('DELETE', `items/${item}${deletionQuery(seen)}`, token))?.ok ?? false;
}

/** Gives a page another path, with all that belongs to it. False where the service can't do that. */
export async function cloudRenamePage(
  cloudPath: string,
  relPath: string,
  newPath: string,
  token: string,
): Promise<boolean> {
  const body = { sourcePath: `${cloudPath}/${relPath}`, destPath: `${cloudPath}/${newPath}` };
  return (await askRoute('POST /items/renamed', {}, token, body))?.ok ?? false;
}

/** Whether the service says that there is no such file; null when it says nothing to that. */
export async function cloudFileIsGone(
  cloudPath: string,
  relPath: string,
  token: string,
): Promise<boolean | null> {
  const answer = await ask('GET', fileRoute(cloudPath, relPath), token);
  await answer?.body?.cancel();
  if (answer?.status === 404) return true;
  return answer?.ok ? false : null;
}

export interface CloudContent extends FileContent, CloudState {}

/**
 * What a file holds, byte for byte. A service may answer text without its byte order mark, or in another encoding than
 * the stored one: then, and for all files that aren't text, the bytes are asked for.
 */
export async function safeCloudRead(
  cloudPath: string,
  { key, size }: Pick<CloudFileMeta, 'key' | 'size'>,
  token: string,
  maxRetries?: number,
): Promise<CloudContent | null> {
  const text = isTextFile(key) ? await cloudReadFile(cloudPath, key, token) : null;
  const isWhole = text && !text.content.includes('\ufffd');
  if (isWhole && (!size || size === new TextEncoder().encode(text.content).length)) return text;
  const file = await retryWithBackoff(
    () => cloudDownloadBinary(cloudPath, key, token),
    isTextFile(key) ? 0 : maxRetries,
  );
  if (file) return { ...contentOf(key, file.bytes), revision: text?.revision, tag: file.tag };
  return isWhole ? text : null;
}

/**
 * Whether the cloud still holds what the caller has seen there; `seen` is null when it had no such file. False when it
 * holds something else, null when it can't be asked.
 */
export async function cloudStillHolds(
  cloudPath: string,
  file: Pick<CloudFileMeta, 'key' | 'size'>,
  seen: string | null,
  token: string,
): Promise<CloudState | false | null> {
  const now = seen === null ? null : await safeCloudRead(cloudPath, file, token, 0);
  if (now) return (await md5Browser(now.content)) === seen && now;
  const isGone = await cloudFileIsGone(cloudPath, file.key, token);
  if (seen === null) return isGone ? { revision: NO_FILE, tag: NO_FILE } : isGone;
  return isGone ? false : null;
}

async function cloudReadFile(cloudPath: string, relPath: string, token: string): Promise<CloudContent | null> {
  const answer = (await jsonOf(await ask('GET', fileRoute(cloudPath, relPath), token))) as Record<
    string,
    unknown
  > | null;
  if (typeof answer?.content !== 'string') return null;
  const { content, revision } = answer;
  return { isText: true, content, ...(typeof revision === 'string' ? { revision } : {}) };
}

/** False when there is no such file: trying again would not help. */
async function cloudDownloadBinary(
  cloudPath: string,
  relPath: string,
  token: string,
): Promise<{ bytes: Uint8Array; tag: string | undefined } | false | null> {
  const answer = await ask('GET', `media/raw/${encodeMediaPath(`${cloudPath}/${relPath}`)}`, token);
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

export async function jsonOf(answer: Response | null): Promise<unknown> {
  return answer?.ok ? answer.json().catch(() => null) : null;
}

/** The same question for a route of the service's list. */
export function askRoute<Route extends keyof ServiceRoutes>(
  route: Route,
  names: Readonly<Record<NamesIn<Route>, string>>,
  token: string,
  ...[body]: ServiceRoutes[Route] extends { body: infer Body extends object } ? [Body] : []
): Promise<Response | null> {
  const { method, path } = addressOfRoute(route, names);
  return ask(method, path.slice(1), token, body);
}

/** Null when no answer came. */
export function ask(method: string, route: string, token: string, body?: object): Promise<Response | null> {
  return request(method, route, token, body).catch(() => null);
}

/** Without a token, the session's cookie says who asks. */
function request(method: string, route: string, token: string, body?: object): Promise<Response> {
  return fetch(`${apiBase()}/${route}`, {
    method,
    credentials: 'include',
    headers: {
      ...(token ? { Authorization: `Bearer ${token}` } : {}),
      ...(body ? { 'Content-Type': 'application/json' } : {}),
    },
    ...(body ? { body: JSON.stringify(body) } : {}),
  });
}

function fileRoute(cloudPath: string, relPath: string): string {
  return `files/${encodeURIComponent(`${cloudPath}/${relPath}`)}`;
}
