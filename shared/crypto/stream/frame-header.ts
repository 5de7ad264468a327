// The first frame of a sealed stream: what the files are called, always in a frame of the same size.
import { objectIn } from '../../values/given.ts';
import {
  BUNDLE_HEADER_PLAIN_BYTES,
  entryCount,
  F_HEADER,
  type FrameHeader,
  HEADER_PLAIN_BYTES,
  LINK_SET_MAX,
  MAX_BUNDLE_ENTRIES,
  type ManifestEntry,
  type StreamKind,
} from './format.ts';
import { FrameError } from './frame-error.ts';

/** The plaintext of the header frame. Fails when no stream can have this header. */
export function headerPlain(header: FrameHeader): Uint8Array<ArrayBuffer> {
  // The writer passes the same check as the reader, so a shape that `readHeader` would refuse is
  // never written.
  checkShape(header);
  const cap = header.kind === 'bundle' ? BUNDLE_HEADER_PLAIN_BYTES : HEADER_PLAIN_BYTES;
  const { kind, name, type, askId, targetId, manifest, of, pk } = header;
  // Built field by field, so unknown properties of the given object stay out of the stream. An
  // empty id is left out too, because `cleanHeader` refuses one.
  const written = {
    f: 2,
    kind,
    name,
    type,
    ...(askId ? { askId } : {}),
    ...(targetId ? { targetId } : {}),
    ...(manifest ? { manifest: { entries: manifest.entries.map(asEntry) } } : {}),
    ...(of === undefined ? {} : { of }),
    ...(pk === 1 ? { pk } : {}),
  };
  const encoder = new TextEncoder();
  // One byte of the cap goes to the mark. The JSON is measured with an empty pad, and each space
  // then adds exactly one byte: 100 bytes of JSON in a file header leave 2048 - 1 - 100 = 1947
  // spaces.
  const room = cap - 1 - encoder.encode(JSON.stringify({ ...written, pad: '' })).length;
  if (room < 0) throw new FrameError('bad-header', 'header too long');
  const plain = new Uint8Array(cap);
  plain[0] = F_HEADER;
  plain.set(encoder.encode(JSON.stringify({ ...written, pad: ' '.repeat(room) })), 1);
  return plain;
}

export function readHeader(plain: Uint8Array): FrameHeader {
  let value: unknown;
  try {
    // The fatal decoder throws on malformed UTF-8, which thus ends in the same error as broken
    // JSON.
    value = JSON.parse(new TextDecoder('utf-8', { fatal: true }).decode(plain.subarray(1)));
  } catch {
    throw new FrameError('bad-header', 'not JSON');
  }
  const header = cleanHeader(value);
  if (plain[0] !== F_HEADER || !header) throw new FrameError('bad-header');
  // `cleanHeader` passes `of` and `pk` on with a cast alone; their values are tested here.
  checkShape(header);
  const expected = header.kind === 'bundle' ? BUNDLE_HEADER_PLAIN_BYTES : HEADER_PLAIN_BYTES;
  // The right length depends on the kind, so it can be tested only once the header is read.
  if (plain.length !== expected) throw new FrameError('bad-header', 'size');
  return header;
}

function checkShape(header: FrameHeader): void {
  const entries = entryCount(header);
  const refuse = (detail: string): never => {
    throw new FrameError('bad-header', detail);
  };
  // `entryCount` gives 0 for a bundle without a manifest as well as for one whose manifest is
  // empty.
  if (entries < 1) refuse('a bundle needs a manifest');
  if (entries > MAX_BUNDLE_ENTRIES) refuse('too many entries');
  // A single file may carry a manifest, provided that it lists exactly one entry.
  if (header.kind !== 'bundle' && entries !== 1) refuse('only a bundle has several entries');
  const { of, pk } = header;
  if (of !== undefined && !(Number.isInteger(of) && of >= 1 && of <= LINK_SET_MAX)) refuse('bad set size');
  if (pk !== undefined && (pk !== 1 || header.kind !== 'bundle')) refuse('only a bundle packs');
}

function cleanHeader(value: unknown): FrameHeader | null {
  const { f, kind, name, type, askId, targetId, manifest, of, pk, pad } = objectIn(value);
  if (f !== 2 || !isKind(kind) || typeof name !== 'string' || typeof type !== 'string') return null;
  // The pad must be present, if only as an empty string, and hold nothing but spaces, so no other
  // data can hide in it.
  if (typeof pad !== 'string' || /[^ ]/.test(pad)) return null;
  if ([askId, targetId].some((id) => id !== undefined && (typeof id !== 'string' || !id))) return null;
  // Undefined means that there is no manifest, null that there is a malformed one; only the second
  // makes the header invalid.
  const entries = manifest === undefined ? undefined : readEntries(objectIn(manifest).entries);
  if (entries === null) return null;
  return {
    f,
    kind,
    name,
    type,
    ...(typeof askId === 'string' ? { askId } : {}),
    ...(typeof targetId === 'string' ? { targetId } : {}),
    ...(entries ? { manifest: { entries } } : {}),
    ...(of === undefined ? {} : { of: of as number }),
    ...(pk === undefined ? {} : { pk: pk as 1 }),
  };
}

function readEntries(value: unknown): ManifestEntry[] | null {
  if (!Array.isArray(value)) return null;
  const entries = value.map(objectIn).map(({ role, name, type }) => ({ role, name, type }));
  // A missing field is undefined here and fails this test, so one incomplete entry refuses the
  // whole list.
  const isWhole = entries.every((entry) => Object.values(entry).every((text) => typeof text === 'string'));
  return isWhole ? (entries as ManifestEntry[]) : null;
}

function asEntry({ role, name, type }: ManifestEntry): ManifestEntry {
  return { role, name, type };
}

function isKind(value: unknown): value is StreamKind {
  return value === 'file' || value === 'answer' || value === 'bundle';
}
