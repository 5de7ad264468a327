// Seals small secrets with a key that the system's keychain keeps for this person. A computer without a keychain can be
// given the key by the setting LX_KEYS_SECRET; with neither there are no secrets.
import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import type { Secrets } from './host.ts';

export interface Keychain {
  read(): Promise<string | null>;
  write(key: string): Promise<void>;
}

const CIPHER = 'aes-256-gcm';
const VERSION = 1;
const NONCE_BYTES = 12;
const TAG_BYTES = 16;
const KEY_BYTES = 32;

export function keychainSecrets(
  openKeychain: () => Promise<Keychain> = systemKeychain,
  givenKey: Buffer | null = null,
): Secrets {
  let known: Promise<Buffer> | undefined;
  const key = () => {
    known ??= readKey(openKeychain, givenKey).catch((error) => {
      known = undefined;
      throw error;
    });
    return known;
  };
  return {
    available: () =>
      key().then(
        () => true,
        () => false,
      ),
    isKeyGiven: () =>
      key().then(
        (held) => held === givenKey,
        () => false,
      ),
    async seal(text) {
      const nonce = randomBytes(NONCE_BYTES);
      const cipher = createCipheriv(CIPHER, await key(), nonce);
      const sealed = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()]);
      return Buffer.concat([Buffer.of(VERSION), nonce, cipher.getAuthTag(), sealed]);
    },
    async open(sealed) {
      const from = 1 + NONCE_BYTES + TAG_BYTES;
      if (sealed[0] !== VERSION || sealed.length < from) throw new Error('Not a sealed secret');
      const decipher = createDecipheriv(CIPHER, await key(), sealed.subarray(1, 1 + NONCE_BYTES), {
        authTagLength: TAG_BYTES,
      });
      decipher.setAuthTag(sealed.subarray(1 + NONCE_BYTES, from));
      return Buffer.concat([decipher.update(sealed.subarray(from)), decipher.final()]).toString('utf8');
    },
  };
}

/** 32 bytes in base64. Read once and taken out of the environment, which other programs inherit. */
export function takeGivenKey(environment: NodeJS.ProcessEnv): Buffer | null {
  const given = environment.LX_KEYS_SECRET;
  delete environment.LX_KEYS_SECRET;
  if (!given) return null;
  const key = Buffer.from(given, 'base64');
  if (key.length === KEY_BYTES) return key;
  console.warn('[host] LX_KEYS_SECRET is left aside: it has to be 32 bytes in base64');
  return null;
}

async function readKey(openKeychain: () => Promise<Keychain>, givenKey: Buffer | null): Promise<Buffer> {
  let keychain: Keychain;
  let kept: string | null;
  try {
    keychain = await openKeychain();
    kept = await keychain.read();
  } catch (error) {
    if (givenKey) return givenKey;
    throw error;
  }
  if (kept) return Buffer.from(kept, 'base64');
  const key = randomBytes(KEY_BYTES);
  await keychain.write(key.toString('base64'));
  return key;
}

async function systemKeychain(): Promise<Keychain> {
  const { AsyncEntry } = await import('@napi-rs/keyring');
  // Linux has a second store, which forgets everything when the computer is shut down.
  const entry = new AsyncEntry('Lumivex', 'secrets-key', { linux: { store: 'secret-service' } });
  return { read: () => entry.getPassword(), write: (key) => entry.setPassword(key) };
}
