// The files of the picture model, as the service publishes them, and the flags of its engine.
import type { PhoneMediaConfig } from '../search/media-config.ts';

export interface PhoneModelFiles {
  name: string;
  files: { path: string; sha256: string; bytes: number }[];
  /** Of all of them. */
  bytes: number;
}

const MODEL = 'lx-teammate-image-v2';
export const PHONE_MODEL_FILES = ['pictures.model', 'words.model', 'words.txt'];
const SHA_256 = /^[0-9a-f]{64}$/i;

/** Null unless each file is there, with what proves it. */
export function phoneModelFiles(config: PhoneMediaConfig | null): PhoneModelFiles | null {
  const entry = config?.models?.extra?.image2;
  if (entry?.name !== MODEL || !Array.isArray(entry.files)) return null;
  const given = entry.files;
  const files = PHONE_MODEL_FILES.flatMap((path) => {
    const file = given.find((one) => one?.path === path);
    if (!file || !SHA_256.test(file.sha256) || !(file.bytes > 0)) return [];
    return [{ path, sha256: file.sha256.toLowerCase(), bytes: file.bytes }];
  });
  if (files.length < PHONE_MODEL_FILES.length) return null;
  return { name: entry.name, files, bytes: files.reduce((sum, { bytes }) => sum + bytes, 0) };
}

/** Where the service's configuration has them. */
export const FLAGS_AT = 'phoneEngine';
const PHONE_ENGINE_FLAG_RE = /^LX_PHOTO_[A-Z0-9_]+$/;
const VALUE_RE = /^[\w.,:-]{0,64}$/;

export function engineFlagsAt(config: PhoneMediaConfig | null, key: string): Record<string, string> {
  const flags: unknown = config?.models?.extra?.[key]?.flags;
  if (typeof flags !== 'object' || flags === null || Array.isArray(flags)) return {};
  const fitting = Object.entries(flags).filter(
    (flag): flag is [string, string] =>
      PHONE_ENGINE_FLAG_RE.test(flag[0]) && typeof flag[1] === 'string' && VALUE_RE.test(flag[1]),
  );
  return Object.fromEntries(fitting);
}

/** Where the engine reads its flags. */
export interface EngineGlobal {
  lxPhotoEngine?: Record<string, string>;
}

let installed: Record<string, string> = {};

/** Replaces the flags that were set before, but none that somebody else has changed. Answers how many are set. */
export function applyPhoneEngine(flags: Record<string, string>, global: EngineGlobal): number {
  try {
    const count = Object.keys(flags).length;
    if (!global.lxPhotoEngine) {
      if (count === 0) return 0;
      const hidden = { enumerable: false, configurable: true, writable: true };
      Object.defineProperty(global, 'lxPhotoEngine', { value: {}, ...hidden });
    }
    const table = global.lxPhotoEngine!;
    for (const [name, value] of Object.entries(installed)) {
      if (!Object.hasOwn(flags, name) && table[name] === value) delete table[name];
    }
    Object.assign(table, flags);
    installed = { ...flags };
    return count;
  } catch {
    return 0;
  }
}
