// Sends one file in pieces and has the service put them together in its folder. A piece may arrive twice and an answer
// may be lost: the file is there once all the same. An upload that was interrupted goes on where it stood.

import { isInside } from '#shared/files/drive-path.ts';
import { filesInListing } from '#shared/files/folder-sync.ts';
import { encodeMediaPath } from '#shared/files/media-address.ts';
import type { PieceRoutes } from '#shared/service/files.ts';
import { addressOfRoute } from '#shared/service/routes.ts';
import { apiBase } from '../../core/service/api-address.ts';
import { credentialHeaders, NO_ANSWER } from '../../core/service/api-client.ts';
import { getAuthToken as getToken } from '../../core/session/auth-token.ts';
import { translateStandalone } from '../../core/words/translate.ts';
import { noteMovedFolder } from './moving-folders.ts';
import { sendResilient } from './resilient-step.ts';
import { isTransientUploadError, UploadHttpError } from './upload-errors.ts';
import { CHUNK_SIZE, tellOfUploads, type UploadJob, uploadJobs } from './upload-jobs.ts';

/** What the service knows an upload by, for going on with it. */
const uploadIds = new WeakMap<UploadJob, string>();
const aborts = new WeakMap<UploadJob, AbortController>();
const landings = new WeakMap<UploadJob, string>();

/** A request that takes longer has been lost on the way. */
const STEP_TIMEOUT_MS = 180_000;
/** How often an upload begins anew because the service has forgotten it. */
const MOST_RESTARTS = 3;

/** Where the file of a finished job lies. Its name is another when the wanted one was taken. */
export function landedPath(job: UploadJob): string {
  return landings.get(job) ?? `${job.destPath}/${job.file.name}`;
}

/** A folder has another path: what is on its way there, or will set out for it, arrives there all the same. */
export function moveUploads(oldPath: string, newPath: string): void {
  noteMovedFolder(oldPath, newPath);
  const moved = (path: string): string =>
    isInside(path, oldPath) ? newPath + path.slice(oldPath.length) : path;
  for (const job of uploadJobs()) {
    const landed = landings.get(job);
    job.destPath = moved(job.destPath);
    if (job.intendedFolderPath !== undefined) job.intendedFolderPath = moved(job.intendedFolderPath);
    if (landed !== undefined) landings.set(job, moved(landed));
  }
}

/** Ends the request that is on its way, or the wait for the connection. */
export function abortUpload(job: UploadJob): void {
  aborts.get(job)?.abort();
}

/** Has the service forget the pieces of an upload that nobody goes on with. */
export function dropUpload(job: UploadJob): void {
  const id = uploadIds.get(job);
  uploadIds.delete(job);
  if (id) apiFetch(`/uploads/${encodeURIComponent(id)}`, { method: 'DELETE' }).catch(() => {});
}

/** Settles once the file is stored in the job's folder. */
export async function uploadFile(job: UploadJob): Promise<void> {
  const abort = new AbortController();
  aborts.set(job, abort);
  for (let restarts = 0; ; restarts++) {
    try {
      return await sendWhole(job, abort.signal);
    } catch (error) {
      if (!uploadIds.has(job) || !isUnknown(error) || restarts >= MOST_RESTARTS) throw error;
      uploadIds.delete(job);
    }
  }
}

type BodyOf<Route extends keyof PieceRoutes> = PieceRoutes[Route] extends { body: infer Body }
  ? Body
  : undefined;

async function sendWhole(job: UploadJob, signal: AbortSignal): Promise<void> {
  const step = <Route extends keyof PieceRoutes>(label: string, route: Route, body?: BodyOf<Route>) => {
    const { method, path } = addressOfRoute(route, { upload: uploadIds.get(job) ?? '' });
    const send = () => apiFetch<PieceRoutes[Route]['answer']>(path, options(signal, method, body));
    return sendResilient(job, signal, label, send);
  };

  const { file, totalChunks } = job;
  const isKnown = uploadIds.has(job);
  const held = new Set(isKnown ? (await step('status', 'GET /uploads/:upload/status')).uploadedIndices : []);
  if (!isKnown) {
    const wish = {
      /** Read again for each try: without a connection, the folder may get another name in between. */
      get destPath() {
        return job.destPath;
      },
      fileName: file.name,
      totalSize: file.size,
      contentType: file.type,
      together: job.together,
    };
    const { uploadId } = await step('init', 'POST /uploads/init', wish);
    uploadIds.set(job, uploadId);
  }
  note(job, held.size);

  for (let chunkIndex = 0; chunkIndex < totalChunks; chunkIndex++) {
    if (held.has(chunkIndex)) continue;
    const data = await readChunk(file, chunkIndex);
    await step(`chunk ${chunkIndex}`, 'POST /uploads/:upload/chunk', { chunkIndex, data });
    note(job, job.uploadedChunks + 1);
  }

  try {
    const answer = await step('complete', 'POST /uploads/:upload/complete');
    landings.set(job, answer?.filePath || landedPath(job));
  } catch (error) {
    // Perhaps the file has landed, and only the answer was lost: then the service has nothing left to complete.
    const found = isUnknown(error) ? await findLanded(job, signal) : null;
    if (!found) throw error;
    landings.set(job, found);
  }
  uploadIds.delete(job);
}

/** The file in the job's folder that has its name, or its name with a number, and holds the same: an older one may have its size. */
async function findLanded(job: UploadJob, signal: AbortSignal): Promise<string | null> {
  const { file } = job;
  const listing = await sendResilient(job, signal, 'look', () =>
    apiFetch(`/dirs/${encodeMediaPath(job.destPath)}`, options(signal, 'GET')),
  );
  const [, stem = '', extension = ''] = /^(.+?)(\.[^.]*)?$/.exec(file.name) ?? [];
  const alike = (filesInListing(listing) ?? []).filter(({ key, size }) => {
    const between = key.slice(stem.length, key.length - extension.length);
    const isNamed = key.startsWith(stem) && key.endsWith(extension) && /^(?: \(\d+\))?$/.test(between);
    return isNamed && size === file.size;
  });
  for (const { key } of alike.reverse()) {
    const path = `${job.destPath}/${key}`;
    if (await sendResilient(job, signal, 'compare', () => holdsFile(path, file, signal))) return path;
  }
  return null;
}

async function holdsFile(path: string, file: File, signal: AbortSignal): Promise<boolean> {
  const headers = credentialHeaders();
  const stored = await fetch(`${API_BASE()}/media/raw/${encodeMediaPath(path)}`, { signal, headers });
  const refusal = stored.ok ? null : new UploadHttpError(stored.status, `HTTP ${stored.status}`);
  if (refusal && isTransientUploadError(refusal)) throw refusal;
  if (refusal) return false;
  const reader = stored.body?.getReader();
  let at = 0;
  for (let part = await reader?.read(); part?.value; part = await reader!.read()) {
    const { value } = part;
    const own = new Uint8Array(await file.slice(at, at + value.length).arrayBuffer());
    if (own.length !== value.length || own.some((byte, place) => byte !== value[place])) {
      await reader!.cancel();
      return false;
    }
    at += value.length;
  }
  return at === file.size;
}

/** The queue's own call of the service. Fails with an `UploadHttpError`, or as `fetch` does when it is aborted. */
export async function apiFetch<T>(path: string, options: RequestInit = {}): Promise<T> {
  const token = getToken();
  const headers = {
    'Content-Type': 'application/json',
    ...(token ? { Authorization: `Bearer ${token}` } : {}),
    ...(options.headers as Record<string, string>),
  };
  let response: Response;
  let text: string;
  try {
    response = await fetch(API_BASE() + path, { ...options, headers });
    text = await response.text();
  } catch (error) {
    if (['AbortError', 'TimeoutError'].includes((error as Error).name)) throw error;
    throw new UploadHttpError(NO_ANSWER, 'The service could not be reached');
  }
  if (!response.ok) throw new UploadHttpError(response.status, text || `HTTP ${response.status}`);
  try {
    return JSON.parse(text || 'null');
  } catch {
    // Somebody else has answered, such as the sign-in page of a hotel's network.
    throw new UploadHttpError(NO_ANSWER, 'The answer could not be read');
  }
}

/** Another place for each host. */
const API_BASE = apiBase;

function options(signal: AbortSignal, method: string, body?: unknown): RequestInit {
  return {
    method,
    signal: AbortSignal.any([signal, AbortSignal.timeout(STEP_TIMEOUT_MS)]),
    ...(body === undefined ? {} : { body: JSON.stringify(body) }),
  };
}

function isUnknown(error: unknown): boolean {
  return error instanceof UploadHttpError && error.status === 404;
}

function note(job: UploadJob, uploadedChunks: number): void {
  job.uploadedChunks = uploadedChunks;
  // The last step is left for the service: it puts the pieces together.
  job.progress = Math.floor((uploadedChunks / (job.totalChunks + 1)) * 100);
  tellOfUploads();
}

async function readChunk(file: File, index: number): Promise<string> {
  try {
    const piece = await file.slice(index * CHUNK_SIZE, (index + 1) * CHUNK_SIZE).arrayBuffer();
    return new Uint8Array(piece).toBase64();
  } catch {
    throw new Error(translateStandalone('upload.unreadable'));
  }
}
