// The two forms of a sealed stream: the sizes, marks and records that its writer and its reader share.

/** The authenticator of every frame. */
export const TAG = 16;
/** What a frame costs on the wire beside its plaintext: its length and its authenticator. */
export const FRAME_OVERHEAD = 4 + TAG;

// The framed stream, which carries one or several files and hides their sizes.
export const FRAMES_V2_MAGIC = 'LXTM2';
export const MAGIC_LEN = 5;
export const PREFIX_LEN = 16;
export const COMMITMENT_LEN = 32;
export const PREAMBLE_BYTES = MAGIC_LEN + PREFIX_LEN + COMMITMENT_LEN;
export const HEADER_PLAIN_BYTES = 2048;
export const BUNDLE_HEADER_PLAIN_BYTES = 65_536;
export const FINAL_PLAIN_BYTES = 4096;
export const FINAL_FRAME = FINAL_PLAIN_BYTES + FRAME_OVERHEAD;
/** What the final frame says of each entry: its size and its digest. */
export const ENTRY_REC = 40;
/** The length before an entry in a packed stream. */
export const PACK_LEN = 4;
export const PACKED_ENTRY_MAX = 0xffff_ffff;
export const MIN_PAD_FRAME = FRAME_OVERHEAD + 1;
export const MAX_BUNDLE_ENTRIES = 100;
export const LINK_SET_MAX = 200;

export const F_HEADER = 16;
export const F_DATA = 17;
export const F_PACK = 18;
export const F_PAD = 19;
export const F_FINAL = 20;

/** Kind, entry and fill of a data frame; kind alone of a packed one. */
export const DATA_HEAD = 7;
export const PACK_HEAD = 1;

export type StreamKind = 'file' | 'answer' | 'bundle';

export interface ManifestEntry {
  role: string;
  name: string;
  type: string;
}

export interface FrameHeader {
  f: 2;
  kind: StreamKind;
  name: string;
  type: string;
  askId?: string;
  targetId?: string;
  manifest?: { entries: ManifestEntry[] };
  /** How many streams the set has that this one belongs to. */
  of?: number;
  /** 1 when a bundle's entries follow one another without gaps. */
  pk?: 1;
}

export interface EntryRecord {
  size: number;
  /** 64 lower-case hexadecimal digits. */
  sha256: string;
}

export interface FinalRecord {
  total: number;
  entries: EntryRecord[];
}

// The file stream, which carries one file.
export const MAGIC = 'LXTM1';
export const MAGIC_V1 = MAGIC.slice(0, MAGIC_LEN);
export const FLAG_DATA = 0;
export const FLAG_FINAL = 1;
export const FLAG_HEADER = 2;
export const FILE_FRAME_BYTES = 1_048_576;
export const FILE_HEADER_PLAIN_BYTES = 1024;
export const DELIVERY_BUCKETS = [4096, 16_384, 65_536, 262_144, 1_048_576] as const;
export const SHA256_HEX_RE = /^[0-9a-f]{64}$/;

export interface FileHeader {
  v: 1 | 2;
  kind?: 'file' | 'answer';
  name: string;
  type: string;
  size: number;
  sha256: string;
  askId?: string;
  targetId?: string;
  pad?: string;
}

export function entryCount(header: FrameHeader): number {
  return header.manifest?.entries.length ?? (header.kind === 'bundle' ? 0 : 1);
}

export function isPacked(header: Pick<FrameHeader, 'pk'>): boolean {
  return header.pk === 1;
}

/** Plaintext bytes of data frame `index`, counted from 1: small ones first, so that a short file stays short. */
export function frameSlot(index: number): number {
  return FIRST_SLOT * 2 ** Math.min(index - 1, SLOT_DOUBLINGS);
}

export function headerFrameBytes(kind: StreamKind): number {
  return FRAME_OVERHEAD + (kind === 'bundle' ? BUNDLE_HEADER_PLAIN_BYTES : HEADER_PLAIN_BYTES);
}

const FIRST_SLOT = 16_384;
const SLOT_DOUBLINGS = 6;
