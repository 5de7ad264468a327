// The phone's program as the store of the kept memory. It holds the keys itself, and seals and opens with them.
import { b64ToBytes, bytesToB64 } from '#shared/crypto/base64.ts';
import { objectIn } from '#shared/values/given.ts';
import { keptPageAccount } from './page-account.ts';
import type { KeptBlobStore, KeptKeyHandle, KeptKeyStore, KeptLegacySource } from './stores.ts';

/**
 * Answers are untyped, so the stores below check each field that they use before relying on it.
 */
export interface ShellBridge {
  call(capability: string, args: Record<string, unknown>): Promise<unknown>;
  has(capability: string): boolean;
}

export function shellKeptBlobs(bridge: ShellBridge): KeptBlobStore {
  return {
    async read(name) {
      const { state, data } = objectIn(await bridge.call('learn.kept.read', { name }));
      // Only "none" means that there is no file. Any other answer without readable data throws, so
      // that a caller never takes a passing failure for absence and writes over what is there.
      if (state === 'none') return null;
      const bytes = state === 'value' ? b64ToBytes(data) : null;
      if (!bytes) throw refusal('READ');
      return bytes;
    },
    async write(name, bytes) {
      const { ok } = objectIn(await bridge.call('learn.kept.write', { name, data: bytesToB64(bytes) }));
      if (ok !== true) throw refusal('WRITE');
    },
    async remove(name) {
      const { ok } = objectIn(await bridge.call('learn.kept.remove', { name }));
      // Only an explicit false is a failure here, whereas a write has to be confirmed with true.
      if (ok === false) throw refusal('REMOVE');
    },
    async list() {
      const { names } = objectIn(await bridge.call('learn.kept.list', {}));
      return Array.isArray(names) ? names.filter((name) => typeof name === 'string') : [];
    },
  };
}

export function shellKeptKeys(bridge: ShellBridge): KeptKeyStore {
  async function keyOperation(name: string, op: 'get' | 'create' | 'delete'): Promise<boolean> {
    const { ok, exists } = objectIn(await bridge.call('learn.kept.key', { name, op }));
    // A refusal throws, while a missing key gives false and so null from get. Mixing them up would
    // make a key that is out of reach for now look gone.
    if (ok !== true) throw refusal('KEY');
    return exists === true;
  }
  // The key here is only a name. It goes along with each call, and the secret itself isn't asked
  // for.
  const handle = (key: string): KeptKeyHandle => ({
    async write(name, value) {
      const data = bytesToB64(new TextEncoder().encode(JSON.stringify(value)));
      const { ok } = objectIn(await bridge.call('learn.kept.write', { name, key, data }));
      if (ok !== true) throw refusal('SEAL');
    },
    async read(name) {
      const { state, data } = objectIn(await bridge.call('learn.kept.read', { name, key }));
      if (state === 'none' || state === 'damaged') return { state };
      if (state !== 'value' || typeof data !== 'string') throw refusal('READ');
      const value = jsonIn(data);
      // Data that opened but hold no JSON are damaged as well. A stored null is still a value,
      // which is why jsonIn reports failure with undefined.
      return value === undefined ? { state: 'damaged' } : { state: 'value', value };
    },
  });
  return {
    get: async (name) => ((await keyOperation(name, 'get')) ? handle(name) : null),
    async create(name) {
      if (!(await keyOperation(name, 'create'))) throw refusal('KEY');
      return handle(name);
    },
    async delete(name) {
      await keyOperation(name, 'delete');
    },
  };
}

/** What earlier versions of the phone's program learned from searches. */
export function shellLegacy(bridge: ShellBridge): KeptLegacySource {
  // Since it beats what is sealed, older data of the right owner replace a search-learn part that
  // is already kept.
  return {
    part: 'search-learn',
    beatsSealed: true,
    async read(accountId) {
      if (!bridge.has('learn.load')) return null;
      const { data } = objectIn(await bridge.call('learn.load', {}));
      const value = objectIn(typeof data === 'string' ? jsonIn(data) : null);
      // The older data carry the person's own id, but accountId is the hash made from it, so the
      // owner is hashed before comparing. Data without an owner belong to nobody and give null.
      const isOwn = typeof value.owner === 'string' && keptPageAccount(value.owner) === accountId;
      // The owner is replaced by the hashed id, so the person's own id isn't carried over into the
      // kept part.
      return isOwn ? { ...value, owner: accountId } : null;
    },
    async remove() {
      if (bridge.has('learn.clear')) await bridge.call('learn.clear', {});
    },
  };
}

/** Undefined when the data hold no JSON. */
function jsonIn(data: string): unknown {
  try {
    // Text that isn't base64 decodes to nothing, which JSON.parse rejects, so it ends in the same
    // undefined as broken JSON.
    return JSON.parse(new TextDecoder().decode(b64ToBytes(data) ?? undefined));
  } catch {
    return undefined;
  }
}

/**
 * The code stands in the message and as a property, so callers can tell refusals apart without
 * parsing text.
 */
function refusal(code: string): Error {
  return Object.assign(new Error(`the phone refused: ${code}`), { code });
}
