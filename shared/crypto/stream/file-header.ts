// What a stream of the first form says of its one file.
import { TEAMMATE_LIMITS } from '../teammate-limits.ts';
import { DELIVERY_BUCKETS, FILE_HEADER_PLAIN_BYTES, type FileHeader, SHA256_HEX_RE } from './format.ts';
import { sanitizeFileName } from './safe-file-name.ts';

/** A clean header, or null for anything that is none. */
export function parseFileHeader(value: unknown, { accept = 2 }: { accept?: 1 | 2 } = {}): FileHeader | null {
  if (!value || typeof value !== 'object' || Array.isArray(value)) return null;
  const { v, kind, name, type, size, sha256, pad, askId, targetId } = value as Record<string, unknown>;
  if (v !== 1 && !(v === 2 && accept >= 2)) return null;
  if (typeof name !== 'string' || !name || name.length > NAME_MAX) return null;
  if (typeof type !== 'string' || type.length > TYPE_MAX) return null;
  const sizeMax = v === 2 ? TEAMMATE_LIMITS.maxStreamFileBytes : TEAMMATE_LIMITS.maxFileBytes;
  if (!Number.isSafeInteger(size) || Number(size) < 0 || Number(size) > sizeMax) return null;
  if (typeof sha256 !== 'string' || !SHA256_HEX_RE.test(sha256)) return null;
  if ([askId, targetId].some((id) => id !== undefined && !isId(id))) return null;
  const ids = {
    ...(isId(askId) ? { askId } : {}),
    ...(isId(targetId) ? { targetId } : {}),
  };
  if (v === 1) return { v, name, type, size: Number(size), sha256, ...ids };
  if (kind !== 'file' && kind !== 'answer') return null;
  if (pad !== undefined && (typeof pad !== 'string' || /[^ ]/.test(pad))) return null;
  return { v, kind, name, type, size: Number(size), sha256, ...ids };
}

/** How long a file is made before it is cut into frames, so that its length tells little. */
export function paddedSizeFor(size: number): number {
  if (!Number.isFinite(size) || size < 0) return 0;
  return DELIVERY_BUCKETS.find((bucket) => bucket >= size) ?? Math.ceil(size / MIB) * MIB;
}

/** The header as the stream holds it. A padded one always has the same length; a name too long for it is shortened. */
export function headerBytes(header: FileHeader): Uint8Array<ArrayBuffer> {
  const encoder = new TextEncoder();
  if (header.v === 1) return encoder.encode(JSON.stringify(header));
  let name = header.name;
  while (true) {
    const room = FILE_HEADER_PLAIN_BYTES - encoder.encode(JSON.stringify({ ...header, name, pad: '' })).length;
    if (room >= 0) return encoder.encode(JSON.stringify({ ...header, name, pad: ' '.repeat(room) }));
    if (name.length <= SHORTEST_NAME) throw new Error('teammate-crypto: header too long to pad');
    name = sanitizeFileName(name, Math.max(SHORTEST_NAME, Math.floor(name.length * 0.8)));
  }
}

const MIB = 1_048_576;
const NAME_MAX = 1000;
const TYPE_MAX = 255;
const SHORTEST_NAME = 8;

function isId(value: unknown): value is string {
  return typeof value === 'string' && value.length >= 1 && value.length <= 64;
}
