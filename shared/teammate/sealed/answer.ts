// A value that is delivered in place of a file, with where it was read and who has let it go.
import { fieldDef } from '../../asks/fields/field-table.ts';
import { isId, isIsoTime, UNSAFE } from '../patterns.ts';
import type { AnswerItem, AnswerPlaintext } from '../records/offers.ts';
import { exactRecord, recordIn } from './exact-record.ts';
import { ANSWER_PLAIN_BYTES, padTo } from './padding.ts';

const VALUE_MAX = 200;
const NAME_MAX = 255;
const COMPUTER_MAX = 60;

/** Null for what must not be delivered, or shown as an answer. */
export function cleanItem(raw: unknown): AnswerItem | null {
  // For anything that is no object, or has a key beyond these six, exactRecord gives null; the
  // empty object then leaves all six undefined, and the type checks below refuse them.
  const { fieldId, value, edited, validated, source, agreeing } =
    exactRecord(raw, ['fieldId', 'value', 'edited', 'validated', 'source', 'agreeing']) ?? {};
  const field = fieldDef(fieldId);
  if (!field?.answerable || typeof edited !== 'boolean' || typeof validated !== 'boolean') return null;
  // The field's own maxLen binds only a value that was not edited. With a maxLen of 10, a text of
  // 12 characters passes when edited is true and is refused when it is false; VALUE_MAX holds for
  // both.
  if (!isPlain(value, VALUE_MAX) || !value.trim() || (!edited && value.length > field.maxLen)) return null;
  const from = cleanSource(source);
  if (!from || !isWithin(agreeing, 0, 999)) return null;
  return { fieldId: field.id, value, edited, validated, source: from, agreeing };
}

function cleanSource(raw: unknown): AnswerItem['source'] | null {
  const { name, docDate, page } = exactRecord(raw, ['name', 'docDate', 'page']) ?? {};
  // A missing name is not the same as null: null is accepted, while undefined and an empty string
  // are refused.
  if (name !== null && !(isPlain(name, NAME_MAX) && name)) return null;
  if (docDate !== undefined && !(typeof docDate === 'string' && /^\d{4}-\d\d-\d\d$/.test(docDate))) return null;
  if (page !== undefined && !isWithin(page, 1, 10_000)) return null;
  // Optional parts are left out when absent, so that no key is there with undefined as its value.
  return { name, ...(docDate !== undefined && { docDate }), ...(page !== undefined && { page }) };
}

export function padAnswer(answer: AnswerPlaintext): Uint8Array<ArrayBuffer> {
  const { v, askId, targetId, items, computer, agentDeviceId, approvedBy, approvedAt } = answer;
  // Copied field by field, because parseAnswer refuses a record with any key it doesn't list: one
  // extra property on the caller's object would make the whole answer unreadable.
  const record = { v, askId, targetId, items, computer, agentDeviceId, approvedBy, approvedAt };
  return padTo(record, ANSWER_PLAIN_BYTES, 'teammate-answer');
}

export function parseAnswer(bytes: Uint8Array | null | undefined): AnswerPlaintext | null {
  const record = exactRecord(recordIn(bytes, ANSWER_PLAIN_BYTES), [
    'v',
    'askId',
    'targetId',
    'items',
    'computer',
    'agentDeviceId',
    'approvedBy',
    'approvedAt',
    'pad',
  ]);
  // A record without a pad counts as one with an empty pad. One that is there may hold nothing but
  // spaces.
  const { v, askId, targetId, items, computer, agentDeviceId, approvedAt, pad = '' } = record ?? {};
  if (v !== 1 || !isId(askId) || !isId(targetId) || !isId(agentDeviceId)) return null;
  if (typeof pad !== 'string' || /[^ ]/.test(pad)) return null;
  // Exactly one item is accepted: an empty list and a list of two both end in null.
  const item = Array.isArray(items) && items.length === 1 ? cleanItem(items[0]) : null;
  const { userId, deviceId } = exactRecord(record?.approvedBy, ['userId', 'deviceId']) ?? {};
  if (!item || !isPlain(computer, COMPUTER_MAX) || !isId(userId) || !isId(deviceId)) return null;
  if (!isIsoTime(approvedAt)) return null;
  const approvedBy = { userId, deviceId };
  return { v, askId, targetId, items: [item], computer, agentDeviceId, approvedBy, approvedAt };
}

/** Whether it names the delivery that it came by, and who sent that: a sender could name somebody else. */
export function isAnswerOf(
  { askId, targetId, agentDeviceId, approvedBy }: AnswerPlaintext,
  came: { askId: string; targetId: string; ownerId: string; fromDeviceId: string },
): boolean {
  const isSame = askId === came.askId && targetId === came.targetId;
  return isSame && agentDeviceId === came.fromDeviceId && approvedBy.userId === came.ownerId;
}

/**
 * Lets an empty string through, so computer may be empty; callers that need text test for it
 * themselves.
 */
function isPlain(value: unknown, most: number): value is string {
  return typeof value === 'string' && value.length <= most && !UNSAFE.test(value);
}

/**
 * Number.isInteger is false for strings, fractions, NaN and infinities, so "5" is refused and not
 * converted. Both bounds are included.
 */
function isWithin(value: unknown, least: number, most: number): value is number {
  return Number.isInteger(value) && Number(value) >= least && Number(value) <= most;
}
