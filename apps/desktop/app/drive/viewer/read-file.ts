// The bytes and the text of a file that is only looked at.
import { fileSrcUrl, mediaRawUrl } from '#shared/files/media-address.ts';
import { likelyEncoding } from '#shared/text/likely-encoding.ts';
import { apiResourceUrl } from '../../core/service/api-address.ts';
import { credentialHeaders } from '../../core/service/api-client.ts';
import { Unshowable } from './file-problem.ts';

export interface ReadOptions {
  signal?: AbortSignal;
  /** Reads no more than about this many bytes. */
  most?: number;
  /** "no-cache": not what the browser has kept, if the file has changed since. */
  cache?: RequestCache;
}

export interface FileBytes {
  bytes: Uint8Array<ArrayBuffer>;
  /** The file goes on after these bytes. */
  isCut: boolean;
}

/** Where the file's bytes are served. With another `revision` the browser doesn't show what it has kept. */
export function fileAddress(path: string, revision = 0): string {
  const address = ATTACHED.test(path) ? mediaRawUrl(path) : fileSrcUrl(path);
  return apiResourceUrl(address) + (revision ? `?rev=${revision}` : '');
}

/** What was attached to a message lies in the app's own folder, and is served as nothing that could run. */
const ATTACHED = /^[^/]+\/\.lumivex\//;

/** Fails with `Unshowable` when the file can't be had. */
export function readBytes(path: string, options: ReadOptions = {}): Promise<FileBytes> {
  return receive(path, options).catch((cause) => {
    throw new Unshowable('not-loaded', cause);
  });
}

/** UTF-8, or what the file's first bytes say; a file in neither is read as older programs write in its language. */
export function textOf({ bytes, isCut }: FileBytes): string {
  const [first, second] = bytes;
  if (first === 0xff && second === 0xfe) return new TextDecoder('utf-16le').decode(bytes);
  if (first === 0xfe && second === 0xff) return new TextDecoder('utf-16be').decode(bytes);
  try {
    // A cut may lie inside a letter: "stream" leaves that letter out.
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes, { stream: isCut });
  } catch {
    return new TextDecoder(likelyEncoding(bytes)).decode(bytes);
  }
}

async function receive(
  path: string,
  { signal, cache, most = Number.POSITIVE_INFINITY }: ReadOptions,
): Promise<FileBytes> {
  const response = await fetch(fileAddress(path), {
    signal,
    cache,
    headers: credentialHeaders(),
    credentials: 'include',
  });
  if (!response.ok) throw new Error(`HTTP ${response.status}`);
  const reader = response.body?.getReader();
  const parts: Uint8Array<ArrayBuffer>[] = [];
  let size = 0;
  while (reader) {
    const { done, value } = await reader.read();
    if (done) break;
    parts.push(value);
    size += value.length;
    if (size > most) {
      await reader.cancel();
      return { bytes: joined(parts, size).subarray(0, most), isCut: true };
    }
  }
  return { bytes: joined(parts, size), isCut: false };
}

function joined(parts: Uint8Array<ArrayBuffer>[], size: number): Uint8Array<ArrayBuffer> {
  if (parts.length === 1) return parts[0]!;
  const all = new Uint8Array(size);
  let at = 0;
  for (const part of parts) {
    all.set(part, at);
    at += part.length;
  }
  return all;
}
