// Requests to the service whose answers are wanted as they come: parts of files, and reasons for refusing one.
import type { FetchRaw } from '#shared/teammate/transfer/upload-parts.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { apiBase } from '../../../core/service/api-address.ts';
import { ApiError, credentialHeaders, NO_ANSWER } from '../../../core/service/api-client.ts';

const MOST_RESUMES = 5;
const log = createLogger('teammate');

export const fetchRaw: FetchRaw = (path, { method = 'GET', headers, body, signal, keepalive } = {}) =>
  fetch(apiBase() + path, {
    method,
    credentials: 'include',
    cache: 'no-store',
    headers: { ...credentialHeaders(), ...headers },
    ...(body && { body }),
    ...(signal && { signal }),
    ...(keepalive && { keepalive }),
  });

/** A transfer that breaks off goes on where it was. Fails with an `ApiError`. */
export async function fetchBytes(path: string): Promise<Uint8Array<ArrayBuffer>> {
  const pieces: Uint8Array<ArrayBuffer>[] = [];
  let have = 0;
  let total: number | null = null;
  for (let attempt = 0; attempt <= MOST_RESUMES; attempt++) {
    if (attempt) {
      await new Promise((resolve) => setTimeout(resolve, 250 * 2 ** attempt));
      log.info('[teammate-receive] download resumed', { attempt, from: have, total });
    }
    const answer = await fetchRaw(path, have ? { headers: { Range: `bytes=${have}-` } } : {}).catch(() => null);
    if (!answer || answer.status >= 500) continue;
    if (!answer.ok) throw new ApiError(answer.status, `The bytes could not be read (${answer.status}).`);
    if (answer.status !== 206) {
      pieces.length = 0;
      have = 0;
    }
    const length = answer.headers.get('Content-Length');
    total = length === null ? null : have + Number(length);
    try {
      for await (const piece of answer.body ?? []) {
        pieces.push(piece);
        have += piece.length;
      }
      if (total === null || have >= total) return new Uint8Array(await new Blob(pieces).arrayBuffer());
    } catch {
      // What has come is kept.
    }
  }
  throw new ApiError(NO_ANSWER, 'The service could not be reached.');
}
