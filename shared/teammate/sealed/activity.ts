// What a person's devices tell each other of what they did with the person's files.
import type { DeviceKey } from '../../crypto/device-key.ts';
import { openWithKey, type SealedEnvelope, sealFromKey } from '../../crypto/envelope.ts';
import { cutWhole } from '../../text/cut-whole.ts';
import { objectIn } from '../../values/given.ts';
import { isTrustHead } from '../chain/entry.ts';
import type { ActivityPlaintext } from '../records/offers.ts';
import { ACTIVITY_PLAIN_BYTES, jsonBytes } from './padding.ts';

const NAME_MAX = 120;
const SHORT_NAME_MAX = 40;

/** Of a fixed size, unless it is too long even with a short name. */
export function padded({ name, head, ...activity }: ActivityPlaintext): Uint8Array<ArrayBuffer> {
  // Builds the record anew for each name length. A head that doesn't pass the check is left out,
  // and of a good one only `seq` and `hash` are taken.
  const record = (nameMax: number) => ({
    ...activity,
    ...(name !== undefined && { name: cutWhole(name, nameMax) }),
    ...(isTrustHead(head) && { head: { seq: head.seq, hash: head.hash } }),
  });
  const whole = record(NAME_MAX);
  // The size is measured in bytes, as a name within the limit can take several bytes for each
  // character.
  const fitting = jsonBytes(whole).length > ACTIVITY_PLAIN_BYTES ? record(SHORT_NAME_MAX) : whole;
  // A record that is too long even now gets no padding; without the `Math.max`, `repeat` would
  // throw on the negative count.
  return jsonBytes(fitting, ' '.repeat(Math.max(0, ACTIVITY_PLAIN_BYTES - jsonBytes(fitting).length)));
}

/**
 * Null for missing bytes, broken JSON, or a wrong version, kind, `by` or `at`. The other fields
 * are optional: a wrong type drops them, or makes `from` null, and the rest still counts.
 */
export function parse(bytes: Uint8Array | null | undefined): ActivityPlaintext | null {
  if (!bytes) return null;
  let record: Record<string, unknown>;
  try {
    record = objectIn(JSON.parse(new TextDecoder().decode(bytes)));
  } catch {
    return null;
  }
  const { v, kind, by, from, name, sensitive, answered, at, head } = record;
  if (
    v !== 1 ||
    !(kind === 'opened' || kind === 'searched') ||
    typeof by !== 'string' ||
    typeof at !== 'string'
  )
    return null;
  return {
    v,
    kind,
    by,
    from: typeof from === 'string' ? from : null,
    ...(typeof name === 'string' && { name: cutWhole(name, NAME_MAX) }),
    ...(sensitive === true && { sensitive }),
    ...(Number.isInteger(answered) && { answered: Number(answered) }),
    at,
    ...(isTrustHead(head) && { head: { seq: head.seq, hash: head.hash } }),
  };
}

export async function sealActivityWithKey(
  key: DeviceKey,
  recipientKey: string,
  activity: ActivityPlaintext,
): Promise<SealedEnvelope> {
  return sealFromKey(key, recipientKey, padded(activity));
}

/** Null unless `from` has sealed it. */
export async function openActivityWithKey(
  sealed: unknown,
  key: DeviceKey,
  from: string,
): Promise<ActivityPlaintext | null> {
  // A null from opening passes through `parse` as null, so callers have one case to handle.
  return parse(await openWithKey(sealed as SealedEnvelope, key, from));
}
