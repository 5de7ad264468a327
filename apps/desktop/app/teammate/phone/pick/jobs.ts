// The photo links that this phone goes on serving when the app is opened again. What is kept of each is sealed under a key
// that the browser never shows.
import { fromBase64Url, toBase64Url } from '#shared/crypto/base64.ts';
import { isLinkId, LINK_KEY_BYTES } from '#shared/crypto/link/link-key.ts';
import { idbStore } from '../../../core/asks/idb-store.ts';
import { type KeyValueStore, updateIn } from '../../../core/asks/key-value-store.ts';
import type { PickSource } from './sources.ts';

export interface PickJob {
  id: string;
  key: Uint8Array<ArrayBuffer>;
  /** Of the link's sources, in their order. */
  ids: string[];
  kinds: PickSource['kind'][];
  expiresAt: string;
}

export interface PickJobs {
  put(job: PickJob): Promise<void>;
  /** Those that still run, newest first. */
  all(now?: number): Promise<PickJob[]>;
  drop(id: string): Promise<void>;
}

interface KeptJob {
  wrapKey: CryptoKey;
  iv: Uint8Array<ArrayBuffer>;
  sealed: ArrayBuffer;
  expiresAt: string;
}

const LIST = 'pick-jobs';
const MOST = 60;
const entryOf = (id: string) => `pick-job:${id}`;

/** Goes with its person: whoever signs out leaves no database of this name. */
export const phonePickJobs = pickJobs(idbStore('veskarune-photo-links'), globalThis.crypto?.subtle);

/** The store keeps objects as they are, keys among them. */
export function pickJobs(store: KeyValueStore, subtle: SubtleCrypto): PickJobs {
  async function drop(id: string): Promise<void> {
    await store.delete(entryOf(id)).catch(() => {});
    await updateIn(store, LIST, (kept) => idsIn(kept).filter((one) => one !== id)).catch(() => {});
  }

  async function open(id: string, now: number, kept: KeptJob | null | undefined): Promise<PickJob | null> {
    if (!kept || !(Date.parse(kept.expiresAt) > now)) return null;
    try {
      const how = { name: 'AES-GCM', iv: kept.iv, additionalData: new TextEncoder().encode(id) };
      const text = new TextDecoder().decode(await subtle.decrypt(how, kept.wrapKey, kept.sealed));
      const job = JSON.parse(text);
      const key = fromBase64Url(job.key);
      if (job.id !== id || key?.length !== LINK_KEY_BYTES) return null;
      return { id, key, ids: job.ids, kinds: job.kinds, expiresAt: kept.expiresAt };
    } catch {
      return null;
    }
  }

  return {
    async put({ id, key, ids, kinds, expiresAt }) {
      const wrapKey = await subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, ['encrypt', 'decrypt']);
      const iv = crypto.getRandomValues(new Uint8Array(12));
      const encode = (text: string) => new TextEncoder().encode(text);
      const plain = encode(JSON.stringify({ id, key: toBase64Url(key), ids, kinds }));
      const sealed = await subtle.encrypt({ name: 'AES-GCM', iv, additionalData: encode(id) }, wrapKey, plain);
      await store.set(entryOf(id), { wrapKey, iv, sealed, expiresAt } satisfies KeptJob);
      let dropped: string[] = [];
      await updateIn(store, LIST, (kept) => {
        const now = idsIn(kept);
        if (now.includes(id)) return now;
        dropped = now.slice(MOST - 1);
        return [id, ...now].slice(0, MOST);
      });
      for (const old of dropped) await store.delete(entryOf(old)).catch(() => {});
    },

    async all(now = Date.now()) {
      const jobs: PickJob[] = [];
      try {
        for (const id of idsIn(await store.get(LIST))) {
          const job = await open(id, now, (await store.get(entryOf(id))) as KeptJob | null | undefined);
          if (job) jobs.push(job);
          else await drop(id);
        }
      } catch {
        // A phone closes the database of an app that lay in the background. What can't be read now is still there.
      }
      return jobs;
    },

    drop,
  };
}

function idsIn(kept: unknown): string[] {
  return Array.isArray(kept) ? kept.filter(isLinkId) : [];
}
