// One private copy as bytes: the signed manifest, then the item's files, its comments, its forms and their answers.
import { canonicalJson } from '../canonical-json.ts';
import { SHA256_HEX_RE } from '../stream/format.ts';
import { joined } from '../stream/frame-writer.ts';
import { PACKAGE_MAGIC, PACKAGE_MAX_BYTES, PackageError, type PackageManifest } from './manifest.ts';
import { safePackagePath } from './package-path.ts';
import { SHARE_ID_RE } from './service-routes.ts';

/** Each from package path to bytes. */
export interface PackageEntries {
  files: Map<string, Uint8Array>;
  comments: Map<string, Uint8Array>;
  forms: Map<string, Uint8Array>;
  answers: Map<string, Uint8Array>;
}

/**
 * The signature and the entries are views into the archive's bytes, not copies: overwriting the
 * archive changes them too.
 */
export interface ReadPackage {
  manifest: PackageManifest;
  signature: Uint8Array;
  entries: PackageEntries;
}

/**
 * Writes the magic, the manifest and the signature, each of these two behind a four-byte length,
 * then the entries one after another. There is no count of entries; the end of the bytes ends the
 * list.
 */
export async function buildArchive(
  manifest: PackageManifest,
  entries: PackageEntries,
  sign: (manifest: Uint8Array) => Uint8Array | Promise<Uint8Array>,
): Promise<Uint8Array<ArrayBuffer>> {
  const paths = [
    ...manifest.files.map(({ path }) => path),
    ...GROUPS.flatMap(([, group]) => [...entries[group].keys()]),
  ];
  const unsafe = paths.find((path) => !safePackagePath(path));
  // Compared with undefined because an empty path is falsy and would slip past a plain truth test.
  if (unsafe !== undefined) throw new PackageError('bad-path', unsafe);
  // Encoded once, so that the bytes signed are the very bytes stored.
  const signed = manifestBytes(manifest);
  const signature = await sign(signed);
  const encoder = new TextEncoder();
  const parts = [encoder.encode(PACKAGE_MAGIC), u32(signed.length), signed, u32(signature.length), signature];
  for (const [letter, group] of GROUPS) {
    for (const [path, data] of entries[group]) {
      // A file "a.txt" is stored as "f/a.txt": 2 bytes of length, 7 of name, 4 of length, then the
      // data.
      const name = encoder.encode(`${letter}/${path}`);
      parts.push(u16(name.length), name, u32(data.length), data);
    }
  }
  // Summed before joining, so that an oversized package never gets a second copy in memory.
  if (parts.reduce((sum, part) => sum + part.length, 0) > PACKAGE_MAX_BYTES)
    throw new PackageError('too-large');
  return joined(parts);
}

/** The bytes that are signed and stored. */
export function manifestBytes(manifest: PackageManifest): Uint8Array<ArrayBuffer> {
  // Canonical JSON gives equal manifests equal bytes. The opening side depends on it, as it makes
  // these bytes anew from the parsed manifest to check the signature.
  return new TextEncoder().encode(canonicalJson(manifest));
}

/** Reads the layout alone: who sent it, and whether it is whole, is for `openWithFileKey` to say. */
export function parseArchive(bytes: Uint8Array): ReadPackage {
  // The input may itself be a view into a larger buffer, hence the offset.
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.length);
  let at = 0;
  // The one place that moves `at`. The bound is checked first, so a false length ends in an error
  // and not in a short piece.
  const take = (length: number): Uint8Array => {
    if (at + length > bytes.length) throw new PackageError('bad-archive', 'length');
    at += length;
    return bytes.subarray(at - length, at);
  };
  const number = (size: 2 | 4): number => {
    const { byteOffset } = take(size);
    // `byteOffset` counts from the start of the buffer but `view` starts at `bytes`, so the
    // difference is the position to read. Both reads are big-endian, as `u16` and `u32` write.
    return size === 2
      ? view.getUint16(byteOffset - bytes.byteOffset)
      : view.getUint32(byteOffset - bytes.byteOffset);
  };
  if (text(take(PACKAGE_MAGIC.length)) !== PACKAGE_MAGIC) throw new PackageError('bad-archive', 'magic');
  const manifest = readManifest(take(number(4)));
  const signature = take(number(4));
  const entries: PackageEntries = {
    files: new Map(),
    comments: new Map(),
    forms: new Map(),
    answers: new Map(),
  };
  // Stops only exactly at the end; a few stray bytes behind the last entry fail in `take`.
  while (at < bytes.length) {
    const name = text(take(number(2)));
    const data = take(number(4));
    const group = GROUPS.find(([letter]) => name.startsWith(`${letter}/`))?.[1];
    const path = name.slice(2);
    // A repeated path is refused, or the later entry would silently replace the earlier. The same
    // path in two groups is fine.
    if (!group || entries[group].has(path)) throw new PackageError('bad-archive', 'entry');
    entries[group].set(path, data);
  }
  return { manifest, signature, entries };
}

/**
 * The letters are part of the stored format, so a changed one makes existing archives unreadable.
 * The order decides only how entries are written; reading takes them in any order.
 */
const GROUPS = [
  ['f', 'files'],
  ['c', 'comments'],
  ['r', 'forms'],
  ['a', 'answers'],
] as const satisfies [string, keyof PackageEntries][];

function readManifest(bytes: Uint8Array): PackageManifest {
  let value: unknown;
  try {
    // A failure leaves `value` undefined, which `isManifest` refuses, so bad UTF-8 and bad JSON
    // both end as the error "manifest".
    value = JSON.parse(text(bytes));
  } catch {}
  if (!isManifest(value)) throw new PackageError('bad-archive', 'manifest');
  return value;
}

/** The manifest stays exactly as read, since its signature is checked over the bytes made from it. */
function isManifest(value: unknown): value is PackageManifest {
  const manifest = record(value);
  // The defaults serve the checks alone and are not written back: a field added here would change
  // the signed bytes. They replace only undefined, so a null list is refused.
  const { sender, files, recipients, invited = [], removed = [], dependencies, base, note = '' } = manifest;
  return (
    manifest.v === 1 &&
    matches(manifest.shareId, SHARE_ID_RE) &&
    matches(manifest.kind, /^(?:send|reply|update)$/) &&
    areTexts([manifest.title, manifest.root, manifest.createdAt, note]) &&
    areTexts(['name', 'signKey', 'boxKey'].map((key) => record(sender)[key])) &&
    matches(record(sender).userId, SHARE_ID_RE) &&
    isListOf(files, ({ path, size, sha256 }) => {
      return safePackagePath(path) && Number.isSafeInteger(size) && matches(sha256, SHA256_HEX_RE);
    }) &&
    isListOf(recipients, ({ userId, name, role }) => areTexts([userId, name]) && matches(role, ROLE)) &&
    isListOf(invited, ({ email, role }) => areTexts([email]) && matches(role, ROLE)) &&
    isListOf(dependencies, ({ kind }) => areTexts([kind])) &&
    Array.isArray(removed) &&
    areTexts(removed) &&
    areTexts(Object.values(record(base)))
  );
}

const ROLE = /^(?:view|comment|edit)$/;

function isListOf(value: unknown, isItem: (item: Record<string, unknown>) => boolean): boolean {
  // An item that is no object becomes an empty record and fails on its missing fields. An empty
  // list passes.
  return Array.isArray(value) && value.every((item) => isItem(record(item)));
}

function matches(value: unknown, pattern: RegExp): boolean {
  // The type is checked first because `test` turns its argument into text, and `['view']` would
  // pass as "view".
  return typeof value === 'string' && pattern.test(value);
}

function areTexts(values: unknown[]): boolean {
  return values.every((value) => typeof value === 'string');
}

function record(value: unknown): Record<string, unknown> {
  // The truth test is for null, whose typeof is "object" too.
  return value && typeof value === 'object' ? (value as Record<string, unknown>) : {};
}

function text(bytes: Uint8Array): string {
  try {
    // `fatal` refuses malformed bytes instead of replacing them, and `ignoreBOM` keeps a leading
    // mark in the text. So two different names in bytes can't become one path.
    return new TextDecoder('utf-8', { fatal: true, ignoreBOM: true }).decode(bytes);
  } catch {
    throw new PackageError('bad-archive', 'text');
  }
}

function u16(value: number): Uint8Array {
  // High byte first: 300 becomes 1, 44. Holds values up to 65535.
  return Uint8Array.of(value >> 8, value & 255);
}

function u32(value: number): Uint8Array {
  const bytes = new Uint8Array(4);
  // DataView writes big-endian unless told otherwise: 300 becomes 0, 0, 1, 44.
  new DataView(bytes.buffer).setUint32(0, value);
  return bytes;
}
