// The person's own keys for cloud AI, in a file that only this computer's keychain can open.
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { AIKeySource, AIProvider } from '#shared/device-ai/providers.ts';
import type { Secrets } from '../../platform/host.ts';
import { atomicWrite, codeOf } from '../files/atomic-write.ts';

export interface KeyStore {
  storeApiKey(provider: AIProvider, key: string): Promise<void>;
  /** Nothing when there is none, or none that can be opened. */
  getApiKey(provider: AIProvider): Promise<string | undefined>;
  keySource(): Promise<AIKeySource>;
  setKeySource(source: AIKeySource): Promise<void>;
}

interface Kept {
  keySource?: AIKeySource;
  /** Sealed, in base64. */
  keys?: Partial<Record<AIProvider, string>>;
}

export function createKeyStore(userData: string, secrets: Secrets): KeyStore {
  const path = join(userData, 'ai-providers.json');
  let writes = Promise.resolve();

  const read = async (): Promise<Kept> => {
    try {
      return Object(JSON.parse(await readFile(path, 'utf8')));
    } catch (error) {
      // A file that can't be read as such holds no key that anybody could still open.
      if (codeOf(error) === 'ENOENT' || error instanceof SyntaxError) return {};
      throw error;
    }
  };
  const change = (how: (kept: Kept) => Kept): Promise<void> => {
    const done = writes.then(async () => {
      await atomicWrite(path, JSON.stringify(how(await read())), { mode: 0o600 });
    });
    writes = done.catch(() => {});
    return done;
  };
  const needSecrets = async () => {
    if (!(await secrets.available())) throw new Error('Encryption is not available on this system');
  };

  return {
    async storeApiKey(provider, key) {
      await needSecrets();
      const sealed = Buffer.from(await secrets.seal(key)).toString('base64');
      await change((kept) => ({ ...kept, keys: { ...kept.keys, [provider]: sealed } }));
    },
    async getApiKey(provider) {
      await needSecrets();
      const sealed = (await read()).keys?.[provider];
      if (!sealed) return undefined;
      return secrets.open(Buffer.from(sealed, 'base64')).catch(() => undefined);
    },
    keySource: async () => ((await read()).keySource === 'BYOK' ? 'BYOK' : 'Veskarune'),
    setKeySource: (keySource) => change((kept) => ({ ...kept, keySource })),
  };
}
