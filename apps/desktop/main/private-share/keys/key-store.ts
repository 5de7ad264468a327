// An account's own keys on this computer, sealed by the system's key store and never in the clear. A file that doesn't
// open is left as it is: what was sealed for its keys may still be opened one day.
import { mkdir, readFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { SHARE_ID_RE } from '#shared/crypto/share/service-routes.ts';
import { newBoxKeys, newSigningKeys } from '#shared/crypto/signatures.ts';
import type { Secrets } from '../../../platform/host.ts';
import { atomicWrite, codeOf } from '../../files/atomic-write.ts';

/** All base64. */
export interface AccountKeys {
  boxPublicKey: string;
  boxSecretKey: string;
  signPublicKey: string;
  signSecretKey: string;
}

export class AccountKeyStore {
  readonly #folder: string;
  readonly #secrets: Secrets;
  readonly #known = new Map<string, AccountKeys>();
  #queue: Promise<unknown> = Promise.resolve();

  constructor(folder: string, secrets: Secrets) {
    this.#folder = folder;
    this.#secrets = secrets;
  }

  /** The keys that are at hand. */
  peek(userId: string): AccountKeys | null {
    return this.#known.get(userId) ?? null;
  }

  /** Reads the account's keys, or makes them. Null where the system can't keep any. */
  warm(userId: string): Promise<AccountKeys | null> {
    const result = this.#queue.then(async () => {
      const known = this.#known.get(userId);
      if (known || !SHARE_ID_RE.test(userId) || !(await this.#secrets.available())) return known ?? null;
      const keys = await this.#readOrMake(join(this.#folder, `${userId}.keys`));
      if (keys) this.#known.set(userId, keys);
      return keys;
    });
    this.#queue = result.catch(() => {});
    return result;
  }

  async #readOrMake(path: string): Promise<AccountKeys | null> {
    let sealed: Uint8Array;
    try {
      sealed = await readFile(path);
    } catch (error) {
      if (codeOf(error) !== 'ENOENT') return this.#unreadable(error);
      return this.#make(path);
    }
    try {
      return JSON.parse(await this.#secrets.open(sealed)) as AccountKeys;
    } catch (error) {
      return this.#unreadable(error);
    }
  }

  async #make(path: string): Promise<AccountKeys> {
    const [box, sign] = [newBoxKeys(), newSigningKeys()];
    const keys: AccountKeys = {
      boxPublicKey: box.publicKey,
      boxSecretKey: box.secretKey,
      signPublicKey: sign.publicKey,
      signSecretKey: sign.secretKey,
    };
    await mkdir(dirname(path), { recursive: true, mode: 0o700 });
    await atomicWrite(path, await this.#secrets.seal(JSON.stringify(keys)), { mode: 0o600 });
    return keys;
  }

  #unreadable(error: unknown): null {
    console.warn("[private-share] this account's keys don't open here:", codeOf(error) ?? 'sealed elsewhere');
    return null;
  }
}
