import { open, sealedBy } from '../../../crypto/envelope.ts';

export type OpenedFileKey =
  { ok: true; key: Uint8Array } | { ok: false; problem: 'unopened' | 'bad-shape' | 'wrong-sealer' };

/** The key of a delivered file, when one of the sender's devices has sealed it. Whoever gets it wipes it after use. */
export function openFileKey(
  envelope: unknown,
  secretKey: string,
  { senderKeys, strict = true }: { senderKeys: readonly string[]; strict?: boolean },
): OpenedFileKey {
  const key = open(envelope, secretKey);
  if (!key) return { ok: false, problem: 'unopened' };
  if (key.length === 32 && (!strict || senderKeys.some((sender) => sealedBy(envelope, sender))))
    return { ok: true, key };
  key.fill(0);
  return { ok: false, problem: key.length === 32 ? 'wrong-sealer' : 'bad-shape' };
}
