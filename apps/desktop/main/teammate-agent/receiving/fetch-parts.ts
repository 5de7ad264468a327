// The parts of a delivery in their order, also while they are still sent. A few are on their way at once, and each stays in
// the pieces in which it came, which have their memory to themselves.
import { setTimeout } from 'node:timers/promises';
import { alone } from '#shared/crypto/stream/give-back.ts';
import { networkWindow } from '#shared/teammate/transfer/patience.ts';
import { AgentError } from '../agent-error.ts';
import type { FetchBytes } from '../service-access.ts';

const AT_ONCE = 4;

export interface WantedParts {
  deliveryId: string;
  /** This device. */
  deviceId: string;
  parts: number;
}

/** Fails with "STOPPED" when the other side has ended it, and with "GONE" when it isn't kept any more. */
export async function* fetchParts(
  fetchBytes: FetchBytes,
  { deliveryId, deviceId, parts }: WantedParts,
  signal?: AbortSignal,
): AsyncGenerator<Uint8Array[]> {
  async function get(part: number): Promise<Uint8Array[]> {
    let isAwayTooLong: (() => boolean) | null = null;
    for (let tries = 0; ; tries++) {
      const path = `/teammate/deliveries/${deliveryId}/parts/${part}?deviceId=${deviceId}`;
      const bytes = await fetchBytes(path, { signal })
        .then(async ({ status, body }) => ({ status, body: await Array.fromAsync(body ?? [], alone) }))
        .catch(() => null);
      signal?.throwIfAborted();
      if (bytes?.status === 200) return bytes.body;
      if (bytes?.status === 410) throw new AgentError('STOPPED', 410);
      if (bytes && bytes.status < 500 && bytes.status !== 204 && bytes.status !== 429) {
        throw new AgentError('GONE', bytes.status);
      }
      // No content: the part is still to come, and the service has waited for it.
      if (bytes?.status === 204) isAwayTooLong = null;
      else {
        isAwayTooLong ??= networkWindow();
        if (isAwayTooLong()) throw new AgentError('OFFLINE', 503);
        await setTimeout(Math.min(500 * 2 ** Math.min(tries, 4), 8000), undefined, { signal });
      }
    }
  }

  const ahead: Promise<Uint8Array[]>[] = [];
  for (let next = 0, part = 0; part < parts; part++) {
    while (next < parts && ahead.length < AT_ONCE) {
      const coming = get(next++);
      // Heard when its turn comes.
      coming.catch(() => {});
      ahead.push(coming);
    }
    yield await ahead.shift()!;
  }
}
