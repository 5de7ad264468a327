// Brings a stream's parts to the service, a few at a time. It rides out lost networks, a busy service and the owner's
// pauses; only an end that somebody has chosen is an end.
import { createHash } from 'node:crypto';
import { setTimeout } from 'node:timers/promises';
import type { AgentCore } from '../agent-core.ts';
import { AgentError } from '../agent-error.ts';
import { NETWORK_MS } from '../persistently.ts';

export interface UploadOptions {
  core: Pick<AgentCore, 'ended' | 'device'> & { service: NonNullable<AgentCore['service']> };
  deliveryId: string;
  parts: AsyncIterable<Uint8Array<ArrayBuffer>>;
  /** Hears the bytes that have arrived so far. */
  onProgress?: (bytes: number) => void;
}

const AT_ONCE = 4;
const BUSY_TRIES = 8;
const PAUSE_MS = 2000;

/** Fails with "STOPPED" when one of the two people, or the service, has ended it. */
export async function uploadParts({ core, deliveryId, parts, onProgress }: UploadOptions): Promise<void> {
  const { service, device, ended } = core;
  const query = `?deviceId=${device.id}`;
  const failed = new AbortController();
  const signal = AbortSignal.any([ended, failed.signal]);
  const under = new Set<Promise<void>>();
  let done = 0;

  async function put(part: number, bytes: Uint8Array<ArrayBuffer>): Promise<void> {
    const headers = {
      'Content-Type': 'application/octet-stream',
      'X-Part-Sha256': createHash('sha256').update(bytes).digest('hex'),
    };
    let lostAt: number | null = null;
    for (let tries = 0; ; ) {
      const path = `/teammate/deliveries/${deliveryId}/parts/${part}${query}`;
      const answer = await service
        .fetch(path, { method: 'PUT', headers, body: bytes, signal })
        .catch(() => null);
      signal.throwIfAborted();
      if (!answer) {
        lostAt ??= Date.now();
        if (Date.now() - lostAt > NETWORK_MS) throw new AgentError('unreachable', 503);
        await setTimeout(Math.min(1000 * 2 ** Math.min(tries++, 3), 8000), undefined, { signal });
        continue;
      }
      // After an outage, the service's refusals are counted anew.
      if (lostAt !== null) tries = 0;
      lostAt = null;
      // Left unread, it would fail on its own when the program ends.
      const { error } = Object(await answer.json().catch(() => null)) as { error?: unknown };
      if (answer.ok) {
        onProgress?.((done += bytes.length));
        return;
      }
      if (error === 'Paused') {
        await setTimeout(PAUSE_MS, undefined, { signal });
        continue;
      }
      const isBusy = answer.status === 429 || answer.status === 408 || answer.status >= 500;
      if (!isBusy || tries >= BUSY_TRIES) {
        const isEnded = [404, 409, 410].includes(answer.status);
        throw new AgentError(isEnded ? 'STOPPED' : 'unreachable', answer.status);
      }
      const asked = Number(answer.headers.get('retry-after')) * 1000;
      await setTimeout(Math.max(100 * 2 ** tries++, Math.min(asked || 0, 30_000)), undefined, { signal });
    }
  }

  try {
    let part = 0;
    for await (const bytes of parts) {
      const sent = put(part++, bytes).finally(() => under.delete(sent));
      under.add(sent);
      // Heard below, once all that is under way has ended.
      sent.catch(() => {});
      if (under.size >= AT_ONCE) await Promise.race(under);
    }
    await Promise.all(under);
  } catch (error) {
    failed.abort();
    await Promise.allSettled(under);
    throw error;
  }
}
