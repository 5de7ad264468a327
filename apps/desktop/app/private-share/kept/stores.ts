// What the kept memory is stored in: named files, and a key for each account that a secure store holds.
import { newAtRestKey, openAtRest, sealAtRest } from '#shared/crypto/at-rest.ts';

export interface KeptBlobStore {
  /** Null when there is no such file; fails when it can't be read now. */
  read(name: string): Promise<Uint8Array | null>;
  write(name: string, bytes: Uint8Array): Promise<void>;
  remove(name: string): Promise<void>;
  list(): Promise<string[]>;
}

export type KeptRead = { state: 'none' | 'damaged' } | { state: 'value'; value: unknown };

/** Seals any JSON value into a named file, and opens it again. */
export interface KeptKeyHandle {
  write(file: string, value: unknown): Promise<void>;
  /** Fails when the file can't be read now. */
  read(file: string): Promise<KeptRead>;
}

export interface KeptKeyStore {
  /** Null when there is no such key; fails when the store itself does. */
  get(name: string): Promise<KeptKeyHandle | null>;
  create(name: string): Promise<KeptKeyHandle>;
  delete(name: string): Promise<void>;
}

/** Data that an earlier program kept elsewhere. */
export interface KeptLegacySource {
  part: string;
  /** It replaces what is already kept. */
  beatsSealed: boolean;
  read(accountId: string): Promise<unknown>;
  remove(): Promise<void>;
  expire?(before: number): Promise<void>;
}

export interface SecretStore {
  get(name: string): Promise<string | null>;
  set(name: string, secret: string): Promise<void>;
  delete(name: string): Promise<void>;
}

/** For a store that hands its keys out: sealing happens here. */
export function keptKeysFromSecrets(secrets: SecretStore, blobs: KeptBlobStore): KeptKeyStore {
  const handle = (key: string): KeptKeyHandle => ({
    write: (file, value) => blobs.write(file, sealAtRest(key, value)),
    async read(file) {
      const bytes = await blobs.read(file);
      if (!bytes) return { state: 'none' };
      const value = openAtRest(key, bytes);
      return value === null ? { state: 'damaged' } : { state: 'value', value };
    },
  });
  return {
    async get(name) {
      const key = await secrets.get(name);
      return key ? handle(key) : null;
    },
    async create(name) {
      const key = newAtRestKey();
      await secrets.set(name, key);
      return handle(key);
    },
    delete: (name) => secrets.delete(name),
  };
}
