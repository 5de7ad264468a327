// The key of a browser or phone that takes part: its page can use it and never read it. It is kept as the browser's own key
// object, or, where the database can't hold one, wrapped under another key that nobody can read.
import { b64ToBytes, bytesToB64 } from '#shared/crypto/base64.ts';
import type { KeyValueStore } from '../../core/asks/key-value-store.ts';

export interface WrappedKey {
  wrapKey: CryptoKey;
  iv: string;
  /** The private key's PKCS#8 form, encrypted together with its public key's name. */
  wrapped: string;
}

const PROBE_KEY = 'probe';
const X25519 = { name: 'X25519' };
const AES = 'AES-GCM';
const probes = new WeakMap<object, Promise<boolean>>();

/** Whether the store gives key objects back. Any failure but a lost key says yes: saving the real key shows it then. */
export function canKeepX25519(store: KeyValueStore, crypto: Crypto = globalThis.crypto): Promise<boolean> {
  let probe = probes.get(store);
  if (!probe) {
    probe = keepsKeys(store, crypto).catch(() => true);
    probes.set(store, probe);
  }
  return probe;
}

async function keepsKeys(store: KeyValueStore, { subtle }: Crypto): Promise<boolean> {
  const { privateKey } = (await subtle.generateKey(X25519, false, ['deriveBits'])) as CryptoKeyPair;
  await store.set(PROBE_KEY, { k: privateKey });
  const kept = (await store.get(PROBE_KEY)) as { k?: unknown } | null | undefined;
  await store.delete(PROBE_KEY).catch(() => {});
  return Boolean(kept?.k);
}

export async function generateWrappedDeviceKey(
  crypto: Crypto = globalThis.crypto,
): Promise<WrappedKey & { privateKey: CryptoKey; publicKey: string }> {
  const { subtle } = crypto;
  const pair = (await subtle.generateKey(X25519, true, ['deriveBits'])) as CryptoKeyPair;
  const publicKey = bytesToB64(new Uint8Array(await subtle.exportKey('raw', pair.publicKey)));
  const der = new Uint8Array(await subtle.exportKey('pkcs8', pair.privateKey));
  try {
    const wrapped = await seal(der, publicKey, crypto);
    return { privateKey: await privateKeyOf(der, crypto), publicKey, ...wrapped };
  } finally {
    der.fill(0);
  }
}

/** Fails when anything of it has changed, or belongs to another key. */
export async function unwrapDeviceKey(
  { wrapKey, iv, wrapped }: WrappedKey,
  publicKey: string,
  crypto: Crypto = globalThis.crypto,
): Promise<CryptoKey> {
  const how = { name: AES, iv: b64ToBytes(iv)!, additionalData: aad(publicKey) };
  const der = new Uint8Array(await crypto.subtle.decrypt(how, wrapKey, b64ToBytes(wrapped)!));
  try {
    return await privateKeyOf(der, crypto);
  } finally {
    der.fill(0);
  }
}

async function seal(der: Uint8Array<ArrayBuffer>, publicKey: string, crypto: Crypto): Promise<WrappedKey> {
  const wrapKey = await crypto.subtle.generateKey({ name: AES, length: 256 }, false, ['encrypt', 'decrypt']);
  const iv = crypto.getRandomValues(new Uint8Array(12));
  const sealed = await crypto.subtle.encrypt({ name: AES, iv, additionalData: aad(publicKey) }, wrapKey, der);
  return { wrapKey, iv: bytesToB64(iv), wrapped: bytesToB64(new Uint8Array(sealed)) };
}

function privateKeyOf(der: Uint8Array<ArrayBuffer>, { subtle }: Crypto): Promise<CryptoKey> {
  return subtle.importKey('pkcs8', der, X25519, false, ['deriveBits']);
}

const aad = (publicKey: string) => new TextEncoder().encode(`lx-device-key\n${publicKey}`);
