// The bytes of a file of the drive, as they are stored.
import { mediaRawUrl } from '#shared/files/media-address.ts';
import { apiUrl } from './api-address.ts';
import { ApiError, credentialHeaders } from './api-client.ts';

/** Rejects when they can't be read. Never answers from a cache: the file may just have been written. */
export async function fetchFileBytes(path: string, signal?: AbortSignal): Promise<Uint8Array<ArrayBuffer>> {
  const response = await fetch(apiUrl(mediaRawUrl(path)), {
    signal,
    headers: credentialHeaders(),
    credentials: 'include',
    cache: 'no-cache',
  });
  if (!response.ok) throw new ApiError(response.status, `The file could not be read (${response.status}).`);
  return new Uint8Array(await response.arrayBuffer());
}
