// The key with which a browser signs for itself in its person's log of devices. Its secret is kept encrypted under a key
// that this browser can use and nobody can read.
import { b64ToBytes, bytesToB64 } from '#shared/crypto/base64.ts';
import { type KeyPair, newSigningKeys } from '#shared/crypto/signatures.ts';
import { isSignPublicKey } from '#shared/teammate/chain/entry.ts';
import type { UnlockKey } from '#shared/teammate/records/trust.ts';
import { withLock } from './device-lock.ts';

/** Records by their names. They may hold key objects. */
export interface HostStore {
  get(key: string): Promise<unknown>;
  set(key: string, record: unknown): Promise<void>;
}

export type KeptUnlock = Omit<UnlockKey, 'alg'>;

interface SigningRecord {
  publicKey: string;
  secret: { wrapKey: CryptoKey; iv: string; wrapped: string };
  uv?: KeptUnlock;
}

export type SigningKey = KeyPair & { uv?: KeptUnlock };

const AES = 'AES-GCM';

export function signingKeyStore(store: HostStore, userId: string, onMade: () => void) {
  const name = `chain-key:${userId}`;
  /** Two tabs that start at once are one browser, with one key. Nothing in here waits for `load`. */
  const alone = <T>(task: () => Promise<T>) => withLock(`lx-tm-${name}`, task);
  let loading: Promise<SigningKey> | null = null;

  async function make(uv?: KeptUnlock): Promise<SigningKey> {
    const keys = { ...newSigningKeys(), ...(uv && { uv }) };
    await store.set(name, await wrapped(keys));
    onMade();
    return keys;
  }

  async function read(): Promise<SigningKey> {
    const record = Object(await store.get(name)) as Partial<SigningRecord>;
    if (!isSignPublicKey(record.publicKey) || !record.secret) return make();
    return opened(record as SigningRecord);
  }

  function keep(next: Promise<SigningKey>): Promise<SigningKey> {
    loading = next;
    next.catch(() => {
      if (loading === next) loading = null;
    });
    return next;
  }

  return {
    load: () => loading ?? keep(alone(read)),
    /** Another key, for a browser that was removed before. */
    async renew(): Promise<SigningKey> {
      const { uv } = await (loading ?? keep(alone(read)));
      return keep(alone(() => make(uv)));
    },
    async addUnlock(uv: KeptUnlock): Promise<void> {
      const keys = { ...(await (loading ?? keep(alone(read)))), uv };
      await alone(async () => store.set(name, await wrapped(keys)));
      loading = Promise.resolve(keys);
    },
  };
}

async function wrapped({ publicKey, secretKey, uv }: SigningKey): Promise<SigningRecord> {
  const wrapKey = await crypto.subtle.generateKey({ name: AES, length: 256 }, false, ['encrypt', 'decrypt']);
  const iv = crypto.getRandomValues(new Uint8Array(12));
  const secret = b64ToBytes(secretKey)!;
  try {
    const sealed = await crypto.subtle.encrypt(
      { name: AES, iv, additionalData: bound(publicKey) },
      wrapKey,
      secret,
    );
    const kept = { wrapKey, iv: bytesToB64(iv), wrapped: bytesToB64(new Uint8Array(sealed)) };
    return { publicKey, secret: kept, ...(uv && { uv }) };
  } finally {
    secret.fill(0);
  }
}

async function opened({ publicKey, secret: { wrapKey, iv, wrapped }, uv }: SigningRecord): Promise<SigningKey> {
  const how = { name: AES, iv: b64ToBytes(iv)!, additionalData: bound(publicKey) };
  const secret = new Uint8Array(await crypto.subtle.decrypt(how, wrapKey, b64ToBytes(wrapped)!));
  const secretKey = bytesToB64(secret);
  secret.fill(0);
  return { publicKey, secretKey, ...(uv && { uv }) };
}

const bound = (publicKey: string) => new TextEncoder().encode(`lx-chain-key\n${publicKey}`);
