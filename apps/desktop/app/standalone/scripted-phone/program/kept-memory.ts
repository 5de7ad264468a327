// What the phone's program keeps for the app, sealed, with keys that it doesn't hand out; and what it refuses.
import { b64ToBytes, bytesToB64 } from '#shared/crypto/base64.ts';
import type { ShellBridge } from '../../../private-share/kept/shell-stores.ts';

/**
 * Answers the learn calls from two maps in memory, one of files by name and one of AES keys by
 * name. A call that names a kept key has its file sealed on writing and opened on reading, and the
 * key itself is never in an answer. The page's variant wraps the same memory: it fills the maps
 * from localStorage at the start and writes both back after each call.
 */
type Bytes = Uint8Array<ArrayBuffer>;

export interface ScriptedMemory extends ShellBridge {
  files: Map<string, Uint8Array>;
  keys: Map<string, string>;
  /** Calls that are refused: a capability, "/" and the name that it is asked for (or the beginning of it). */
  refused: Set<string>;
  older: unknown;
}

export function scriptedMemory(): ScriptedMemory {
  const files = new Map<string, Uint8Array>();
  const keys = new Map<string, string>();
  const memory: ScriptedMemory = {
    files,
    keys,
    refused: new Set(),
    older: null,
    has: () => true,
    async call(capability, args) {
      const { name, data, key, op } = args as Record<string, string>;
      // The tested text is capability, slash, op if there is one, then name, with nothing between
      // the last two. Creating key a gives learn.kept.key/createa, so an entry
      // learn.kept.key/create refuses the creation of any key.
      if ([...memory.refused].some((call) => `${capability}/${op ?? ''}${name}`.startsWith(call)))
        return { ok: false };
      const secret = key === undefined ? undefined : keys.get(key);
      const at = name ?? '';
      switch (capability) {
        case 'learn.kept.list':
          return { names: [...files.keys()] };
        case 'learn.kept.remove':
          // Removing a file that isn't there is a success, too.
          return { ok: files.delete(at) || true };
        case 'learn.kept.key':
          // Creating under a name in use replaces the key, and files sealed with the former one
          // then read as damaged.
          if (op === 'create') keys.set(at, bytesToB64(crypto.getRandomValues(new Uint8Array(32))));
          if (op === 'delete') keys.delete(at);
          // Tells the state after the operation; without an op, the call merely asks whether the
          // key exists.
          return { ok: true, exists: keys.has(at) };
        case 'learn.kept.write': {
          const bytes = b64ToBytes(data) as Bytes;
          files.set(at, secret ? await sealed(secret, bytes) : bytes);
          return { ok: true };
        }
        case 'learn.kept.read': {
          const bytes = files.get(at);
          if (!bytes) return { state: 'none' };
          if (!secret) return { state: 'value', data: bytesToB64(bytes) };
          // AES-GCM checks its tag while decrypting, so a wrong key or a changed byte rejects.
          // That becomes the state damaged, which the caller can tell from none.
          const opened = await unsealed(secret, bytes).catch(() => null);
          return opened ? { state: 'value', data: bytesToB64(opened) } : { state: 'damaged' };
        }
        case 'learn.load':
          return memory.older
            ? { data: bytesToB64(new TextEncoder().encode(JSON.stringify(memory.older))) }
            : {};
        case 'learn.clear':
          memory.older = null;
          return {};
        default:
          throw new Error(`no capability ${capability}`);
      }
    },
  };
  return memory;
}

const IV_BYTES = 12;

/**
 * The result is the IV, then the ciphertext with its 16-byte tag: 5 bytes become 12 + 5 + 16 = 33.
 * The IV is new for each write, because AES-GCM must not use one twice with the same key.
 */
async function sealed(secret: string, bytes: Uint8Array): Promise<Uint8Array> {
  const iv = crypto.getRandomValues(new Uint8Array(IV_BYTES));
  const body = await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, await keyOf(secret), bytes as Bytes);
  return new Uint8Array([...iv, ...new Uint8Array(body)]);
}

async function unsealed(secret: string, file: Uint8Array): Promise<Uint8Array> {
  const [iv, body] = [file.slice(0, IV_BYTES), file.slice(IV_BYTES)];
  return new Uint8Array(
    await crypto.subtle.decrypt({ name: 'AES-GCM', iv }, await keyOf(secret), body as Bytes),
  );
}

function keyOf(secret: string): Promise<CryptoKey> {
  return crypto.subtle.importKey('raw', b64ToBytes(secret) as Bytes, 'AES-GCM', false, ['encrypt', 'decrypt']);
}

/**
 * The calls learn.load and learn.clear are left out, so the page's program doesn't offer them.
 */
const NAMES = ['list', 'remove', 'key', 'write', 'read'].map((verb) => `learn.kept.${verb}`);
const KEY = 'scripted-phone:kept';

/** The same, which outlives the page. */
export function keptAnswers(): Record<string, (args: Record<string, unknown>) => Promise<unknown>> {
  const memory = scriptedMemory();
  const { files = [], keys = [] } = JSON.parse(localStorage.getItem(KEY) ?? '{}') as Partial<
    Record<'files' | 'keys', [string, string][]>
  >;
  for (const [name, bytes] of files) memory.files.set(name, b64ToBytes(bytes) as Uint8Array);
  for (const [name, key] of keys) memory.keys.set(name, key);
  const answer = (name: string) => async (args: Record<string, unknown>) => {
    const told = await memory.call(name, args);
    // Everything is written again after each call, even after a read. If the call throws, storage
    // stays as it was.
    const written = Array.from(memory.files, ([file, bytes]) => [file, bytesToB64(bytes)]);
    localStorage.setItem(KEY, JSON.stringify({ files: written, keys: [...memory.keys] }));
    return told;
  };
  return Object.fromEntries(NAMES.map((name) => [name, answer(name)]));
}
