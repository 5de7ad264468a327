// Whoever has a generated block put into the page learns from a window event whether it is there.
import { INSERT_BLOCK_RESULT_EVENT } from '../../core/window-events.ts';

const REFUSALS = ['read-only', 'empty', 'no-place'] as const;

export type InsertBlockAck = { ok: true } | { ok: false; reason: (typeof REFUSALS)[number] | 'error' };

/** The detail of the event. `requestId` is the one that the toolbar command carried. */
export interface InsertBlockResult {
  requestId: string;
  ack: InsertBlockAck;
}

/** Takes the frame's "insert-block:result". */
export function relayInsertBlockResult(payload: unknown, target: EventTarget = window): void {
  const { requestId, ok, reason } = (payload ?? {}) as Record<string, unknown>;
  if (typeof requestId !== 'string') return;
  const known = REFUSALS.find((refusal) => refusal === reason) ?? 'error';
  const ack: InsertBlockAck = ok === true ? { ok } : { ok: false, reason: known };
  const detail: InsertBlockResult = { requestId, ack };
  target.dispatchEvent(new CustomEvent(INSERT_BLOCK_RESULT_EVENT, { detail }));
}
