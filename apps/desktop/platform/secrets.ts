// Seals small secrets with a key that the system's keychain keeps for this person. Without a keychain there are no secrets.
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

export function keychainSecrets(openKeychain: () => Promise<Keychain> = systemKeychain): Secrets {
  let known: Promise<Buffer> | undefined;
  const key = () => {
    known ??= readKey(openKeychain).catch((error) => {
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

async function readKey(openKeychain: () => Promise<Keychain>): Promise<Buffer> {
  const keychain = await openKeychain();
  const kept = await keychain.read();
  if (kept) return Buffer.from(kept, 'base64');
  const key = randomBytes(32);
  await keychain.write(key.toString('base64'));
  return key;
}

async function systemKeychain(): Promise<Keychain> {
  const { AsyncEntry } = await import('@napi-rs/keyring');
  // Linux has a second store, which forgets everything when the computer is shut down.
  const entry = new AsyncEntry('Lumivex', 'secrets-key', { linux: { store: 'secret-service' } });
  return { read: () => entry.getPassword(), write: (key) => entry.setPassword(key) };
}
