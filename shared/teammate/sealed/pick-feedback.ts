// Of several alternatives the asker keeps one, and the computer that sent them learns which.
import { isId } from '../patterns.ts';
import type { PickFeedbackPlaintext } from '../records/offers.ts';
import { CHOICE_V2_MAX_REFS } from './choice-v2.ts';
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

function isPick(value: unknown): value is number {
  return Number.isSafeInteger(value) && Number(value) >= 0 && Number(value) < CHOICE_V2_MAX_REFS;
}
