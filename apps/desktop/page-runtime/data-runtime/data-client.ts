/** Reads and writes the answers of a page by the keys that stand in it. */
import { fromStudent } from './class-ticket.ts';

export interface DataClient {
  /** Every answer behind a key. */
  read(key: string): Promise<unknown[]>;
  /** Settles when the answer is stored; fails with the `status` of a refusal. */
  write(key: string, data: object): Promise<void>;
}

export const dataClient: DataClient = {
  async read(key) {
    const { data } = (await ask(key)) as { data?: unknown[] };
    return data ?? [];
  },
  async write(key, data) {
    await ask(key, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify({ data }),
      // Somebody may leave the page right after sending.
      keepalive: JSON.stringify(data).length < 60_000,
    });
  },
};

async function ask(key: string, request?: RequestInit): Promise<unknown> {
  const response = await fetch(`/api/v1/ds/${encodeURIComponent(key)}`, { ...request, ...fromStudent() });
  const { ok, status } = response;
  if (!ok) throw Object.assign(new Error(`HTTP ${status}`), { status });
  return response.json();
}
