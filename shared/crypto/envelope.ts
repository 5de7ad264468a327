// A small value sealed from one device to another: only the other opens it, and it knows who sealed it. NaCl's box,
// with the sealer's secret either in bytes or in a key store that never gives it out. Opening never fails: whatever
// isn't for this key, or has changed, opens to null.
import { b64ToBytes, bytesToB64 } from './base64.ts';
import type { DeviceKey } from './device-key.ts';
import { naclSecretbox } from './secretbox.ts';
import { sodium } from './sodium.ts';

export interface SealedEnvelope {
  v: 1;
  /** The sealer's public box key. */
  epk: string;
  nonce: string;
  ct: string;
}

/** Device id to the value sealed for that device. */
export type DeviceSeals = Record<string, SealedEnvelope>;

export interface SealTarget {
  id: string;
  publicKey: string;
}

const KEY_BYTES = 32;
const NONCE_BYTES = 24;

export function sealFrom(secretKey: string, recipientKey: string, plain: Uint8Array): SealedEnvelope {
  const recipient = b64ToBytes(recipientKey);
  if (recipient?.length !== KEY_BYTES || isLowOrderPoint(recipient)) {
    throw new Error('teammate-crypto: bad recipient key');
  }
  const secret = b64ToBytes(secretKey);
  if (secret?.length !== KEY_BYTES) throw new Error('teammate-crypto: bad sender key');
  try {
    const nonce = crypto.getRandomValues(new Uint8Array(NONCE_BYTES));
    const ct = sodium.crypto_box_easy(plain, nonce, recipient, secret);
    const epk = sodium.crypto_scalarmult_base(secret);
    return { v: 1, epk: bytesToB64(epk), nonce: bytesToB64(nonce), ct: bytesToB64(ct) };
  } finally {
    secret.fill(0);
  }
}

/** Devices whose key is none are left out; a key that can't be sealed to fails the whole call. */
export function sealForDevicesFrom(
  secretKey: string,
  devices: readonly SealTarget[],
  value: unknown,
): DeviceSeals {
  const plain = encoded(value);
  return Object.fromEntries(
    devices
      .filter(({ publicKey }) => isPublicKey(publicKey))
      .map(({ id, publicKey }) => [id, sealFrom(secretKey, publicKey, plain)]),
  );
}

/** A stream's key for every device that it can be sealed to. */
export function sealFileKey(
  secretKey: string,
  devices: readonly SealTarget[],
  fileKey: Uint8Array,
): DeviceSeals {
  const usable = devices.filter(({ publicKey }) => {
    const bytes = b64ToBytes(publicKey);
    return bytes?.length === KEY_BYTES && !isLowOrderPoint(bytes);
  });
  return sealForDevicesFrom(secretKey, usable, fileKey);
}

export function open(envelope: unknown, secretKey: string): Uint8Array | null {
  const parts = readEnvelope(envelope);
  const secret = b64ToBytes(secretKey);
  if (!parts || !secret) return null;
  try {
    return sodium.crypto_box_open_easy(parts.ct, parts.nonce, parts.epk, secret);
  } catch {
    return null;
  } finally {
    secret.fill(0);
  }
}

export function openJson(envelope: unknown, secretKey: string): unknown {
  return asJson(open(envelope, secretKey));
}

export async function sealFromKey(
  key: DeviceKey,
  recipientKey: string,
  plain: Uint8Array,
  nonce: Uint8Array = crypto.getRandomValues(new Uint8Array(NONCE_BYTES)),
): Promise<SealedEnvelope> {
  if (!isPublicKey(recipientKey)) throw new Error('teammate-crypto: bad recipient key');
  const shared = await key.deriveShared(recipientKey);
  try {
    if (nonce.length !== NONCE_BYTES) throw new Error('teammate-crypto: bad nonce');
    const ct = naclSecretbox.seal(plain, nonce, shared);
    return { v: 1, epk: key.publicKey, nonce: bytesToB64(nonce), ct: bytesToB64(ct) };
  } finally {
    shared.fill(0);
  }
}

/** With `from`, only what that key has sealed opens. */
export async function openWithKey(
  envelope: unknown,
  key: DeviceKey,
  from?: string,
): Promise<Uint8Array | null> {
  const parts = readEnvelope(envelope);
  if (!parts || (from !== undefined && !sealedBy(envelope, from))) return null;
  let shared: Uint8Array | undefined;
  try {
    shared = await key.deriveShared(bytesToB64(parts.epk));
    return naclSecretbox.open(parts.ct, parts.nonce, shared);
  } catch {
    return null;
  } finally {
    shared?.fill(0);
  }
}

export async function openJsonWithKey(envelope: unknown, key: DeviceKey, from?: string): Promise<unknown> {
  return asJson(await openWithKey(envelope, key, from));
}

/** All at once; a device that can't be sealed to is left out. */
export async function sealForDevicesFromKey(
  key: DeviceKey,
  devices: readonly SealTarget[],
  value: unknown,
): Promise<DeviceSeals> {
  const plain = encoded(value);
  const sealed = await Promise.allSettled(
    devices.map(async ({ id, publicKey }) => [id, await sealFromKey(key, publicKey, plain)] as const),
  );
  return Object.fromEntries(sealed.flatMap((seal) => (seal.status === 'fulfilled' ? [seal.value] : [])));
}

export function sealedBy(envelope: unknown, publicKey: string): boolean {
  const { epk } = Object(envelope) as { epk?: unknown };
  return isPublicKey(epk) && epk === publicKey;
}

/** Whether a value has the form of a key; one of small order has it, too, and is refused when it is used. */
export function isPublicKey(value: unknown): value is string {
  return b64ToBytes(value)?.length === KEY_BYTES;
}

/** Any secret multiplied with such a point gives nothing, so that everybody would know the shared key. */
export function isLowOrderPoint(bytes: Uint8Array): boolean {
  try {
    sodium.crypto_scalarmult(new Uint8Array(KEY_BYTES).fill(1), bytes);
    return false;
  } catch {
    return true;
  }
}

function readEnvelope(envelope: unknown): { epk: Uint8Array; nonce: Uint8Array; ct: Uint8Array } | null {
  const { v, epk, nonce, ct } = Object(envelope) as Record<string, unknown>;
  const parts = { epk: b64ToBytes(epk), nonce: b64ToBytes(nonce), ct: b64ToBytes(ct) };
  if (v !== 1 || parts.epk?.length !== KEY_BYTES || parts.nonce?.length !== NONCE_BYTES || !parts.ct)
    return null;
  return parts as { epk: Uint8Array; nonce: Uint8Array; ct: Uint8Array };
}

function encoded(value: unknown): Uint8Array {
  return value instanceof Uint8Array ? value : new TextEncoder().encode(JSON.stringify(value));
}

function asJson(plain: Uint8Array | null): unknown {
  if (!plain) return null;
  try {
    return JSON.parse(new TextDecoder().decode(plain));
  } catch {
    return null;
  }
}
