import { bytesToB64 } from '../../crypto/base64.ts';
import { signBytes } from '../../crypto/signatures.ts';
import type { ChainPin, DeviceKeys, GenesisBody, TrustBody, TrustEntry, TrustHead } from '../records/trust.ts';
import { canonicalJson } from './canonical-json.ts';
import { rootIdOf } from './entry.ts';

/** The entry that follows `head`; the first of a log follows null. */
export function signEntry(body: TrustBody, head: TrustHead | null, signSecretKey: string): TrustEntry {
  const entry = { seq: head ? head.seq + 1 : 0, prev: head?.hash ?? '', body };
  return { ...entry, sig: bytesToB64(signBytes(signSecretKey, signedBytes(entry))) };
}

export function signedBytes({ seq, prev, body }: Omit<TrustEntry, 'sig'>): Uint8Array<ArrayBuffer> {
  return new TextEncoder().encode(`lx-chain-v1\n${canonicalJson({ seq, prev, body })}`);
}

/** What every entry says that a member makes. */
export function issuedBy({ userId, epoch, rootId }: ChainPin, self: { deviceId: string; signPk: string }) {
  const at = new Date().toISOString();
  return { v: 1, userId, at, epoch, rootId, issuer: self.deviceId, issuerSignPk: self.signPk } as const;
}

/** Starts a person's log, or with a later epoch starts it over. */
export function firstBody(userId: string, keys: DeviceKeys, epoch = 1, fromDeviceName?: string): GenesisBody {
  const at = new Date().toISOString();
  const base = { v: 1, userId, at, epoch, rootId: rootIdOf(keys.signPk), ...keys } as const;
  return epoch === 1
    ? { ...base, type: 'root' }
    : { ...base, type: 'reset', ...(fromDeviceName && { fromDeviceName }) };
}
