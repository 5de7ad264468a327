// Brings a sealed stream's parts to the service, a few at a time. It rides out lost networks, a busy service and the
// owner's pauses; what it doesn't ride out is told by its code and status.
import type { TransferProgress } from '../records/host-event.ts';
import { isBusy, networkWindow, pause } from './patience.ts';
import { SendError } from './send-error.ts';
import { progressTeller } from './transfer-progress.ts';

export interface RawRequest {
  method?: string;
  headers?: Record<string, string>;
  body?: Uint8Array<ArrayBuffer>;
  signal?: AbortSignal;
  /** It goes even when the page closes. */
  keepalive?: boolean;
}

/** Asks the service below "/api/v1", and answers whatever it answers. */
export type FetchRaw = (path: string, request?: RawRequest) => Promise<Response>;

export interface Upload {
  targetId: string;
  deliveryId: string;
  /** This device. */
  deviceId: string;
  bytesTotal: number;
  /** Only those that have room on the way are made. */
  parts: AsyncIterable<Uint8Array<ArrayBuffer>>;
  /** Hears of each part that is there. */
  reuse?(part: Uint8Array<ArrayBuffer>): void;
}

export interface UploadLine {
  fetchRaw: FetchRaw;
  onProgress: (progress: TransferProgress) => void;
  log: { info(message: string, ...more: unknown[]): void };
  signal?: AbortSignal;
}

export const MAX_INFLIGHT = 4;

const BUSY_WAITS_MS = [100, 300, 800, 2000, 4000, 4000, 8000, 8000];
const ENDED = ['AskClosed', 'AlreadySent', 'AlreadyUploaded'];

/** Gives the most parts that were on their way at once. Fails with a `SendError`, or as the network did. */
export async function uploadParts(upload: Upload, line: UploadLine): Promise<number> {
  const { deliveryId, targetId, bytesTotal } = upload;
  const { fetchRaw, log, signal } = line;
  const parts = `/teammate/deliveries/${encodeURIComponent(deliveryId)}/parts`;
  const query = `?deviceId=${encodeURIComponent(upload.deviceId)}`;
  const progress = progressTeller({ targetId, deliveryId, bytesTotal }, line.onProgress);
  /** While the owner holds the delivery. */
  let held: Promise<void> | null = null;

  async function send(part: number, body: Uint8Array<ArrayBuffer>): Promise<void> {
    const sha256 = new Uint8Array(await crypto.subtle.digest('SHA-256', body)).toHex();
    const headers = { 'Content-Type': 'application/octet-stream', 'X-Part-Sha256': sha256 };
    let isAwayTooLong: (() => boolean) | null = null;
    for (let tries = 0; ; ) {
      await held;
      const answer = await fetchRaw(`${parts}/${part}${query}`, { method: 'PUT', headers, body, signal }).catch(
        (error: unknown) => ({ error }),
      );
      signal?.throwIfAborted();
      if (!(answer instanceof Response)) {
        isAwayTooLong ??= networkWindow();
        if (isAwayTooLong()) throw answer.error;
        progress.tell('waiting-network', true);
        await pause(Math.min(1000 * 2 ** Math.min(tries++, 3), 8000), signal);
        continue;
      }
      // An outage is no fault of the service: its refusals are counted from here.
      if (isAwayTooLong) tries = 0;
      isAwayTooLong = null;
      if (answer.ok) {
        await answer.body?.cancel();
        progress.add(body.length);
        progress.tell('sending', false);
        upload.reuse?.(body);
        return;
      }
      const { status } = answer;
      const wait = retryAfterMs(answer.clone());
      const { error } = Object(await answer.json().catch(() => null)) as { error?: unknown };
      if (status === 409 && error === 'Paused') {
        held ??= untilResumed().finally(() => {
          held = null;
        });
        await held;
        tries = 0;
      } else if (status === 410 || (status === 409 && ENDED.includes(String(error)))) {
        throw new SendError('[teammate-choose] stopped', { code: 'STOPPED', status });
      } else {
        const busyWait = isBusy(status) ? BUSY_WAITS_MS[tries++] : undefined;
        if (busyWait === undefined) throw new SendError(`[teammate-choose] part ${status}`, { status });
        await pause(Math.max(busyWait, await wait) + Math.floor(Math.random() * 400), signal);
      }
    }
  }

  async function untilResumed(): Promise<void> {
    progress.tell('paused', true);
    log.info('[teammate-choose] paused by the owner; waiting', deliveryId.slice(0, 8));
    let isAwayTooLong: (() => boolean) | null = null;
    for (let wait = 1500; ; wait = Math.min(wait + 500, 5000)) {
      await pause(wait, signal);
      const answer = await fetchRaw(parts + query, { signal }).catch((error: unknown) => ({ error }));
      signal?.throwIfAborted();
      const status = answer instanceof Response ? answer.status : 0;
      if ([404, 409, 410].includes(status))
        throw new SendError('[teammate-choose] stopped', { code: 'STOPPED', status });
      const state =
        answer instanceof Response && answer.ok
          ? ((await answer.json().catch(() => null)) as { sealed?: boolean; paused?: boolean } | null)
          : null;
      if (!state) {
        isAwayTooLong ??= networkWindow();
        if (!isAwayTooLong()) continue;
        throw answer instanceof Response
          ? new SendError(`[teammate-choose] state ${status}`, { status })
          : answer.error;
      }
      if (state.sealed) throw new SendError('[teammate-choose] already sent', { code: 'STOPPED', status: 409 });
      // However long the owner takes: only the time without an answer counts.
      isAwayTooLong = null;
      if (state.paused) continue;
      log.info('[teammate-choose] resumed');
      progress.tell('sending', true);
      return;
    }
  }

  const underWay = new Set<Promise<void>>();
  const failures: unknown[] = [];
  let next = 0;
  let peak = 0;
  try {
    for await (const bytes of upload.parts) {
      if (failures.length) break;
      const sending = send(next++, bytes)
        .catch((error: unknown) => void failures.push(error))
        .finally(() => underWay.delete(sending));
      underWay.add(sending);
      peak = Math.max(peak, underWay.size);
      if (underWay.size >= MAX_INFLIGHT) await Promise.race(underWay);
      if (failures.length) break;
    }
  } catch (error) {
    failures.push(error);
  }
  await Promise.all(underWay);
  if (failures.length) throw failures[0];
  return peak;
}

/** How long the service asks to wait, at most half a minute. */
export async function retryAfterMs(answer: Response): Promise<number> {
  const { retryAfterSeconds } = Object(await answer.json().catch(() => null)) as Record<string, unknown>;
  const seconds = [Number(answer.headers.get('Retry-After')), retryAfterSeconds].filter(
    (value): value is number => typeof value === 'number' && value > 0,
  );
  return Math.min(Math.max(0, ...seconds) * 1000, 30_000);
}
