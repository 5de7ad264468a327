// What the opened frames of a sealed stream mean. Refuses every order, size and filler that the writer doesn't make.
import type { Hasher } from '../digests.ts';
import {
  DATA_HEAD,
  ENTRY_REC,
  type EntryRecord,
  entryCount,
  F_DATA,
  F_FINAL,
  F_PACK,
  F_PAD,
  FINAL_PLAIN_BYTES,
  type FinalRecord,
  type FrameHeader,
  frameSlot,
  isPacked,
  PACK_HEAD,
  PACK_LEN,
  PREAMBLE_BYTES,
} from './format.ts';
import { FrameError } from './frame-error.ts';
import { readHeader } from './frame-header.ts';
import { frameLayoutFor, layoutFits, streamTotal } from './layout.ts';
import { isZero } from './zeros.ts';

export interface PlainChunk {
  /** Counted from 0. */
  entry: number;
  /** Within the entry. */
  offset: number;
  /**
   * A view into the plaintext given to `frame`, not a copy: overwriting that plaintext changes
   * this too.
   */
  data: Uint8Array;
}

/**
 * Frames must come in stream order, the header first. `final` stays undefined until the last frame
 * has passed all its checks, so chunks handed out before then are not yet confirmed as complete.
 */
export interface FrameParser {
  readonly header: FrameHeader | undefined;
  readonly final: FinalRecord | undefined;
  /** Takes one frame's plaintext and its length on the wire. */
  frame(plain: Uint8Array, wireLength: number): PlainChunk[];
}

/** Without a hasher the digests are left to the caller; sizes are always held to the final frame. */
export function createFrameParser(newHasher: (() => Hasher) | null): FrameParser {
  // Wire lengths of all frames so far, header included. They give the current frame's slot and are
  // compared with the writer's layout at the end.
  const lengths: number[] = [];
  const seen: { size: number; sha256: string | null }[] = [];
  let header: FrameHeader | undefined;
  let final: FinalRecord | undefined;
  let entries = 0;
  // No entry is open yet; opening the first one makes this 0.
  let entry = -1;
  let bytes = 0;
  let hasher: Hasher | undefined;
  let lastPartial = false;
  let shortFrame = false;
  let padding = false;
  // A packed stream's entries follow their lengths, and both may begin in one frame and end in another.
  const lengthBytes = new Uint8Array(PACK_LEN);
  let lengthGot = 0;
  let bodyLeft = 0;
  let inBody = false;
  let allIn = false;

  // Runs when the next entry opens and, for the last entry, from `finalFrame`. Before the first
  // entry there is nothing to record.
  function closeEntry(): void {
    if (entry < 0) return;
    seen.push({ size: bytes, sha256: hasher ? hex(hasher.digest()) : null });
  }

  function openEntry(): void {
    closeEntry();
    entry++;
    bytes = 0;
    hasher = newHasher?.();
  }

  function chunk(data: Uint8Array): PlainChunk[] {
    if (!data.length) return [];
    hasher?.update(data);
    const offset = bytes;
    bytes += data.length;
    return [{ entry, offset, data }];
  }

  /** Only the last frame with data may be shorter than its slot, and nothing but filler follows it. */
  function checkSlot(plain: Uint8Array): void {
    // The current frame's length is already in the list. The first frame after the header makes
    // two, so its index is 1 and its slot 16,384 bytes.
    const slot = frameSlot(lengths.length - 1);
    if (padding || shortFrame || plain.length > slot) throw new FrameError('bad-frame', 'order');
    shortFrame = plain.length < slot;
  }

  // Behind the mark stand the entry's number in two bytes and the count of used bytes in four; the
  // rest of the frame must be zeros.
  function dataFrame(plain: Uint8Array): PlainChunk[] {
    if (plain.length < DATA_HEAD) throw new FrameError('bad-frame', 'size');
    const view = new DataView(plain.buffer, plain.byteOffset, plain.length);
    const of = view.getUint16(1);
    const fill = view.getUint32(3);
    const room = plain.length - DATA_HEAD;
    if (fill > room) throw new FrameError('bad-frame', 'fill');
    // A frame opens the next entry or continues the current one. Continuing needs a full frame
    // before it and at least one byte; an empty file is still possible, as an opening frame with a
    // fill of 0.
    if (of === entry + 1 && of < entries) openEntry();
    else if (of !== entry || lastPartial || !fill) throw new FrameError('bad-frame', 'order');
    lastPartial = fill < room;
    if (!isZero(plain, DATA_HEAD + fill)) throw new FrameError('bad-padding');
    return chunk(plain.subarray(DATA_HEAD, DATA_HEAD + fill));
  }

  // Alternates between reading a four-byte length and the body it announces. Its state lives
  // outside the function, so a length or body cut off by the frame's end goes on in the next one.
  function packFrame(plain: Uint8Array): PlainChunk[] {
    if (allIn) throw new FrameError('bad-frame', 'order');
    const chunks: PlainChunk[] = [];
    let at = PACK_HEAD;
    while (at < plain.length && !allIn) {
      if (inBody) {
        const data = plain.subarray(at, at + bodyLeft);
        chunks.push(...chunk(data));
        at += data.length;
        bodyLeft -= data.length;
      } else {
        lengthBytes[lengthGot++] = plain[at++] ?? 0;
        if (lengthGot < PACK_LEN) continue;
        lengthGot = 0;
        openEntry();
        bodyLeft = new DataView(lengthBytes.buffer).getUint32(0);
        inBody = true;
      }
      // A length of 0 falls through at once, so an empty entry is finished without any body bytes.
      if (bodyLeft) continue;
      inBody = false;
      // After the last entry the loop stops, and what is left of the frame must be zeros.
      allIn = entry === entries - 1;
    }
    if (!isZero(plain, at)) throw new FrameError('bad-padding');
    return chunks;
  }

  function padFrame(plain: Uint8Array): void {
    if (!isWhole()) throw new FrameError('bad-frame', 'order');
    padding = true;
    if (!isZero(plain, 1)) throw new FrameError('bad-padding');
  }

  // Unpacked, this is true as soon as the last entry has opened; whether its bytes are complete
  // shows only in the final frame's sizes.
  function isWhole(): boolean {
    return header && isPacked(header) ? allIn : entry === entries - 1;
  }

  // The total stands at byte 1, the count at 9 and the records from 11, each with 8 bytes of size
  // and 32 of digest, so the second begins at 51. Even 100 records end at 4011, within the 4096
  // bytes.
  function finalFrame(plain: Uint8Array, known: FrameHeader): void {
    if (!isWhole() || plain.length !== FINAL_PLAIN_BYTES) throw new FrameError('bad-frame', 'order');
    closeEntry();
    const view = new DataView(plain.buffer, plain.byteOffset, plain.length);
    const total = Number(view.getBigUint64(1));
    if (view.getUint16(9) !== entries) throw new FrameError('bad-frame', 'entries');
    const records: EntryRecord[] = seen.map((_, index) => {
      const at = 11 + index * ENTRY_REC;
      return { size: Number(view.getBigUint64(at)), sha256: hex(plain.subarray(at + 8, at + ENTRY_REC)) };
    });
    if (!isZero(plain, 11 + entries * ENTRY_REC)) throw new FrameError('bad-padding');
    const sizes = records.map(({ size }) => size);
    if (seen.some(({ size }, index) => size !== sizes[index])) throw new FrameError('size-mismatch');
    if (!isWriters(total, sizes, known)) throw new FrameError('bad-padding');
    // Without a hasher the recorded digest is null and the comparison is skipped.
    if (seen.some(({ sha256 }, index) => sha256 !== null && sha256 !== records[index]?.sha256)) {
      throw new FrameError('hash-mismatch');
    }
    final = { total, entries: records };
  }

  // The stated total must equal both the bytes seen, preamble included, and the total worked out
  // from the sizes. Then each frame's length must match the layout for that total, so the same
  // files cut up differently are refused.
  function isWriters(total: number, sizes: number[], known: FrameHeader): boolean {
    if (total !== lengths.reduce((sum, length) => sum + length, PREAMBLE_BYTES)) return false;
    if (total !== streamTotal(known, sizes)) return false;
    const layout = frameLayoutFor(total, known.kind);
    return (
      layout.length === lengths.length &&
      layout.every((length, index) => length === lengths[index]) &&
      layoutFits(layout, sizes, known)
    );
  }

  return {
    get header() {
      return header;
    },
    get final() {
      return final;
    },
    frame(plain, wireLength) {
      // Recorded before anything is parsed, because `checkSlot` and `isWriters` count the current
      // frame.
      lengths.push(wireLength);
      if (!header) {
        header = readHeader(plain);
        entries = entryCount(header);
        return [];
      }
      switch (plain[0]) {
        // The header decides which mark counts as data, so a packed mark in an unpacked stream
        // ends in the default case, and the reverse.
        case isPacked(header) ? F_PACK : F_DATA:
          checkSlot(plain);
          return isPacked(header) ? packFrame(plain) : dataFrame(plain);
        case F_PAD:
          padFrame(plain);
          return [];
        case F_FINAL:
          finalFrame(plain, header);
          return [];
        default:
          throw new FrameError('bad-frame', 'kind');
      }
    },
  };
}

/**
 * Two lower-case digits for each byte, so 10 becomes 0a; without the padding, digests would vary
 * in length.
 */
export function hex(bytes: Uint8Array): string {
  return Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('');
}
