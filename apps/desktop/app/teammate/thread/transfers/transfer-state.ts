// How a file on its way stands. What is shown never goes back, and doesn't jump about.
import type { Transfer } from '#shared/teammate/records/asks.ts';
import type { TransferProgress } from '#shared/teammate/records/host-event.ts';
import { type EtaMemo, steadyEta, type TimeLeft, timeLeft } from './steady-eta.ts';

/** What is remembered of a delivery while the page lives. */
export interface TransferMemo extends EtaMemo {
  /** The most bytes that were ever shown. */
  shown: number;
  /** The latest sample that went forward. */
  last: { at: number; bytes: number } | null;
  /** The smoothed rate, in bytes a second. */
  ema: number | null;
  /** When it began to move. */
  firstMoveAt: number | null;
}

export interface TransferView {
  kind: 'paused' | 'finishing' | 'stalled' | 'moving';
  done: number;
  total: number;
  fraction: number;
  rateBps: number;
  etaSeconds: number | null;
  /** The one to show. */
  eta: TimeLeft | null;
}

/** This device's own upload. */
export type LocalProgress = Pick<TransferProgress, 'deliveryId' | 'bytesDone' | 'bytesTotal' | 'phase'>;

/** The time over which the rate is smoothed. */
const RATE_TAU_MS = 4000;
/** After how much silence a transfer counts as stuck. */
const STALL_MS = 25_000;
/** How long a transfer must have moved before a time is given. */
const ETA_AFTER_MS = 2000;

const memos = new Map<string, TransferMemo>();

export function newMemo(): TransferMemo {
  return { shown: 0, last: null, ema: null, firstMoveAt: null, eta: null, pending: null, evalAt: 0 };
}

export function noteBytes(memo: TransferMemo, at: number, bytes: number): void {
  memo.shown = Math.max(memo.shown, bytes);
  const { last, ema } = memo;
  if (last) {
    const elapsed = at - last.at;
    if (bytes <= last.bytes || elapsed <= 0) return;
    const rate = ((bytes - last.bytes) * 1000) / elapsed;
    // A long gap says more than a short one.
    const weight = 1 - Math.exp(-elapsed / RATE_TAU_MS);
    memo.ema = ema === null ? rate : ema + (rate - ema) * weight;
    memo.firstMoveAt ??= last.at;
  }
  memo.last = { at, bytes };
}

export function transferState(
  transfer: Transfer,
  { local, now }: { local: LocalProgress | null; now: number },
): TransferView {
  const { deliveryId, paused, parts, partsDone } = transfer;
  const total = Math.max(1, transfer.bytesTotal);
  let bytes = Math.min(transfer.bytesDone, total);
  let lastPartAt = Date.parse(transfer.lastPartAt ?? '');
  const own = local?.deliveryId === deliveryId && local.bytesTotal === transfer.bytesTotal ? local : null;
  // The device that sends knows more than the service has told.
  if (own && own.bytesDone > transfer.bytesDone) {
    bytes = Math.min(own.bytesDone, total);
    lastPartAt = now;
  }

  let memo = memos.get(deliveryId);
  if (!memo) {
    memo = newMemo();
    memos.set(deliveryId, memo);
  }
  noteBytes(memo, now, bytes);
  const done = Math.min(Math.max(memo.shown, bytes), total);

  let kind: TransferView['kind'] = 'moving';
  if (paused) kind = 'paused';
  else if (done >= total || (parts > 0 && partsDone >= parts)) kind = 'finishing';
  else if (own?.phase === 'waiting-network' || now - lastPartAt > STALL_MS) kind = 'stalled';

  const rate = memo.ema ?? 0;
  const isMoving = kind === 'moving';
  const movedFor = memo.last!.at - (memo.firstMoveAt ?? Number.POSITIVE_INFINITY);
  const hasEta = isMoving && rate > 0 && movedFor >= ETA_AFTER_MS;
  const etaSeconds = hasEta ? Math.max(1, Math.ceil((total - done) / rate)) : null;
  return {
    kind,
    done,
    total,
    fraction: done / total,
    rateBps: isMoving ? rate : 0,
    etaSeconds,
    eta: steadyEta(memo, now, etaSeconds === null ? null : timeLeft(etaSeconds)),
  };
}
