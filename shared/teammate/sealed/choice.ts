// What a person has chosen of a list, told to the computer that offered it: one file or answer, or several files.
import { TEAMMATE_LIMITS } from '../../crypto/teammate-limits.ts';
import { isTrustHead } from '../chain/entry.ts';
import { isId, isRev, UNSAFE_EDIT } from '../patterns.ts';
import type { AskBinding, ChoiceAnswer, ChoicePlaintext, ChoiceV2Plaintext } from '../records/offers.ts';
import { cleanChoiceRefs, cleanUvProof, isChoiceRef } from './choice-v2.ts';
import { exactRecord, recordIn } from './exact-record.ts';
import { CHOICE_V2_OWN_PLAIN_BYTES, CHOICE_V2_PLAIN_BYTES, padTo } from './padding.ts';

const AREF_MAX = 64;
const EDIT_BYTES_MAX = 600;

/** Null without an answer, "bad" for what is none. */
export function cleanChoiceAnswer(raw: unknown): ChoiceAnswer | 'bad' | null {
  // Having no answer is valid, since a choice may name just a file. It needs a result apart from
  // "bad", so that parseChoice can refuse the one and accept the other.
  if (raw === undefined || raw === null) return null;
  const { aref, edited, hideName } = exactRecord(raw, ['aref', 'edited', 'hideName']) ?? {};
  if (typeof aref !== 'string' || !aref || aref.length > AREF_MAX) return 'bad';
  if (edited !== undefined && !isEdit(edited)) return 'bad';
  if (hideName !== undefined && typeof hideName !== 'boolean') return 'bad';
  // A hideName of false is dropped, as it says the same as none: { aref: 'a', hideName: false }
  // becomes { aref: 'a' }.
  return { aref, ...(edited !== undefined && { edited }), ...(hideName && { hideName }) };
}

/**
 * Measured twice, because length counts UTF-16 units and the padded record has a fixed number of
 * bytes: 201 euro signs have a length of 201 but take 603 bytes, more than EDIT_BYTES_MAX.
 */
function isEdit(value: unknown): value is string {
  return (
    typeof value === 'string' &&
    value.trim() !== '' &&
    value.length <= TEAMMATE_LIMITS.answerEditMax &&
    !UNSAFE_EDIT.test(value) &&
    new TextEncoder().encode(value).length <= EDIT_BYTES_MAX
  );
}

/** As long as a choice of several files. */
export function choicePlaintext({
  ref,
  askId,
  targetId,
  from,
  answer,
}: ChoicePlaintext): Uint8Array<ArrayBuffer> {
  // Nothing is validated here; parseChoice does that where the choice is opened.
  const record = { v: 1, ref, askId, targetId, from, ...(answer && { answer }) };
  return padTo(record, CHOICE_V2_PLAIN_BYTES, 'teammate-choice');
}

/** Null unless it is made for exactly this ask. */
export function parseChoice(
  bytes: Uint8Array | null | undefined,
  { askId, targetId }: AskBinding,
): ChoicePlaintext | ChoiceV2Plaintext | null {
  // recordIn wants the exact length, so trying both sizes finds out which kind of padding was
  // used. Bytes of any third length give null.
  const record = recordIn(bytes, CHOICE_V2_PLAIN_BYTES) ?? recordIn(bytes, CHOICE_V2_OWN_PLAIN_BYTES);
  if (!record || record.askId !== askId || record.targetId !== targetId || !isId(record.from)) return null;
  const about = { askId, targetId, from: record.from };
  // Has to come before the checks below, which accept only version 1. An answer in a version 2
  // record is not read.
  if (record.v === 2) return severalIn(record, about);
  const answer = cleanChoiceAnswer(record.answer);
  if (record.v !== 1 || !isChoiceRef(record.ref) || answer === 'bad') return null;
  // Rebuilt from the checked fields, so padding and unknown keys don't reach the caller.
  return { v: 1, ref: record.ref, ...about, ...(answer && { answer }) };
}

function severalIn(
  record: Record<string, unknown>,
  about: AskBinding & { from: string },
): ChoiceV2Plaintext | null {
  const { rev, mode, rulesGen = 0, whole, own, head } = record;
  const refs = cleanChoiceRefs(record.refs);
  // Undefined means that no proof was sent, which is fine; null means that one was sent and
  // refused, which refuses the whole choice below.
  const uv = record.uv === undefined ? undefined : cleanUvProof(record.uv);
  if (!refs || !isRev(rev) || !isRev(rulesGen) || !(mode === 'item' || mode === 'option')) return null;
  if (uv === null || (head !== undefined && !isTrustHead(head))) return null;
  if (whole !== undefined && !(whole === true && mode === 'item')) return null;
  // An own that is anything but true is left out and doesn't refuse the record, in contrast to
  // whole.
  return {
    v: 2,
    rev,
    refs,
    mode,
    rulesGen,
    ...(whole && { whole }),
    ...about,
    ...(uv && { uv }),
    ...(own === true && { own }),
    ...(head && { head }),
  };
}
