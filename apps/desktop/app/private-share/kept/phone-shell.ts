// A phone's program for tests: its files and keys, and what it refuses.
import { newAtRestKey, openAtRest, sealAtRest } from '#shared/crypto/at-rest.ts';
import { b64ToBytes, bytesToB64 } from '#shared/crypto/base64.ts';
import type { ShellBridge } from './shell-stores.ts';

export interface ScriptedPhone extends ShellBridge {
  files: Map<string, Uint8Array>;
  /**
   * Secrets by key name. Clearing the map plays a phone whose keys are away while its files
   * remain.
   */
  keys: Map<string, string>;
  /** Calls that are refused: a capability, "/" and the name that it is asked for (or the beginning of it). */
  refused: Set<string>;
  older: unknown;
}

export function scriptedPhone(): ScriptedPhone {
  const files = new Map<string, Uint8Array>();
  const keys = new Map<string, string>();
  const phone: ScriptedPhone = {
    files,
    keys,
    refused: new Set(),
    older: null,
    has: () => true,
    async call(capability, args) {
      const { name, data, key, op } = args as Record<string, string>;
      // Matches by beginning, with the operation set right before the name. "learn.kept.key"
      // refuses all key calls, "learn.kept.key/delete" only deletions, and an entry that ends in a
      // file's name that file. The answer has no state, so a refused read isn't taken for a
      // missing file.
      if ([...phone.refused].some((call) => `${capability}/${op ?? ''}${name}`.startsWith(call)))
        return { ok: false };
      const secret = key === undefined ? undefined : keys.get(key);
      const at = name ?? '';
      switch (capability) {
        case 'learn.kept.list':
          return { names: [...files.keys()] };
        case 'learn.kept.remove':
          // Removing a file that doesn't exist succeeds too.
          return { ok: files.delete(at) || true };
        case 'learn.kept.key':
          if (op === 'create') keys.set(at, newAtRestKey());
          if (op === 'delete') keys.delete(at);
          // Tells how things stand after the operation: true after create, false after delete, and
          // for a get whether the key is there.
          return { ok: true, exists: keys.has(at) };
        case 'learn.kept.write': {
          const bytes = b64ToBytes(data) as Uint8Array;
          // What is sealed is the base64 text, not the bytes, so opening it gives the very string
          // that a read returns as data.
          files.set(at, secret ? sealAtRest(secret, bytesToB64(bytes)) : bytes);
          return { ok: true };
        }
        case 'learn.kept.read': {
          const bytes = files.get(at);
          if (!bytes) return { state: 'none' };
          // Without a key the bytes go out as they lie, still sealed if they were.
          if (!secret) return { state: 'value', data: bytesToB64(bytes) };
          const opened = openAtRest(secret, bytes);
          return opened === null ? { state: 'damaged' } : { state: 'value', data: opened };
        }
        case 'learn.load':
          return phone.older ? { data: bytesToB64(new TextEncoder().encode(JSON.stringify(phone.older))) } : {};
        case 'learn.clear':
          phone.older = null;
          return {};
        default:
          throw new Error(`no capability ${capability}`);
      }
    },
  };
  return phone;
}
