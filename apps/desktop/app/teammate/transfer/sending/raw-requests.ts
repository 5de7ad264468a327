// Requests to the service whose answers are wanted as they come: parts of files, and reasons for refusing one.
import type { FetchRaw } from '#shared/teammate/transfer/upload-parts.ts';
import { apiBase } from '../../../core/service/api-address.ts';
import { credentialHeaders } from '../../../core/service/api-client.ts';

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
