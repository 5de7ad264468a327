// The way to the service for photo links: questions in JSON, and sealed files as bytes.
import { apiBase } from '../../../core/service/api-address.ts';
import { apiFetch, credentialHeaders } from '../../../core/service/api-client.ts';

export interface PickTransport {
  json(method: string, path: string, body?: unknown): Promise<unknown>;
  /** Fails with the `status` of the answer. */
  put(path: string, bytes: Blob, headers: Record<string, string>): Promise<void>;
}

export function webTransport(base = apiBase()): PickTransport {
  return {
    json: (method, path, body) =>
      apiFetch(method, path, body, { credentials: 'include', noRetry: method !== 'GET' }),
    async put(path, bytes, headers) {
      const { ok, status } = await fetch(base + path, {
        method: 'PUT',
        credentials: 'include',
        headers: { ...credentialHeaders(), 'Content-Type': 'application/octet-stream', ...headers },
        body: bytes,
      });
      if (!ok) throw Object.assign(new Error(`upload ${status}`), { status });
    },
  };
}

export const statusOf = (error: unknown): number | undefined => (error as { status?: number } | null)?.status;
