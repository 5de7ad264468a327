// A browser or phone proves to the person's computers that they have unlocked it for exactly one choice.
import { b64ToBytes } from '../../crypto/base64.ts';
import { sha256Bytes, sha256Hex } from '../../crypto/digests.ts';
import { isSignedByPasskey } from '../../crypto/web-authn.ts';
import type { UvProof } from '../records/offers.ts';
import type { UnlockKey } from '../records/trust.ts';
import { canonicalJson } from './canonical-json.ts';

/** A proof is good for a few minutes: the service could keep it. */
const PROOF_MS = 10 * 60_000;

/** What the passkey is made for. It tells nobody whose it is. */
export function uvUserHandle(userId: string): string {
  return sha256Hex(new TextEncoder().encode(`lx-unlock-user\n${userId}`));
}

/** The SHA-256 of these bytes is the challenge. */
export function uvMessage({ askId, targetId, ref, nonce, at }: UvProof['claim']): Uint8Array<ArrayBuffer> {
  return new TextEncoder().encode(`lx-unlock-v1\n${canonicalJson({ askId, targetId, ref, nonce, at })}`);
}

/** How a claim names what was chosen, in whatever order that was. */
export function uvRef(refs: readonly string[]): string {
  return [...refs].sort().join(',');
}

/** Whether this device was unlocked for this choice. Whoever accepts a proof remembers its nonce. */
export async function isUnlockedFor(
  { pk, rpId }: UnlockKey,
  { claim, sig, authenticatorData, clientDataJSON }: UvProof,
  chosen: { askId: string; targetId: string; refs: readonly string[] },
  now = Date.now(),
): Promise<boolean> {
  const isSame =
    claim.askId === chosen.askId && claim.targetId === chosen.targetId && claim.ref === uvRef(chosen.refs);
  const spki = b64ToBytes(pk);
  const signature = b64ToBytes(sig);
  const [data, said] = [b64ToBytes(authenticatorData), b64ToBytes(clientDataJSON)];
  if (!isSame || !(Math.abs(now - Date.parse(claim.at)) < PROOF_MS) || !spki || !signature || !data || !said)
    return false;
  const challenge = sha256Bytes(uvMessage(claim));
  return isSignedByPasskey(
    spki,
    { signature, authenticatorData: data, clientDataJSON: said },
    { challenge, rpId },
  );
}
