// Of several alternatives the asker keeps one, and the computer that sent them learns which.
import { isId } from '../patterns.ts';
import type { PickFeedbackPlaintext } from '../records/offers.ts';
import { CHOICE_V2_MAX_REFS } from './choice-v2.ts';
import { recordIn } from './exact-record.ts';
import { PICK_FEEDBACK_PLAIN_BYTES, padTo } from './padding.ts';

export function pickFeedbackPlaintext({
  askId,
  chosenIdx,
  targetId,
  from,
  of,
}: Omit<PickFeedbackPlaintext, 'v'>): Uint8Array<ArrayBuffer> {
  if (!isId(askId) || !isPick(chosenIdx)) throw new Error('teammate-feedback: bad shape');
  const record = {
    v: 1,
    askId,
    chosenIdx,
    ...(targetId !== undefined && { targetId }),
    ...(from !== undefined && { from }),
    ...(of !== undefined && { of }),
  };
  return padTo(record, PICK_FEEDBACK_PLAIN_BYTES, 'teammate-feedback');
}

export function parsePickFeedback(bytes: Uint8Array | null | undefined): PickFeedbackPlaintext | null {
  const { v, askId, chosenIdx, targetId, from, of } = recordIn(bytes, PICK_FEEDBACK_PLAIN_BYTES) ?? {};
  if (v !== 1 || !isId(askId) || !isPick(chosenIdx)) return null;
  return {
    v,
    askId,
    chosenIdx,
    ...(isId(targetId) && { targetId }),
    ...(isId(from) && { from }),
    ...(Number.isSafeInteger(of) && { of: Number(of) }),
  };
}

function isPick(value: unknown): value is number {
  return Number.isSafeInteger(value) && Number(value) >= 0 && Number(value) < CHOICE_V2_MAX_REFS;
}
