// Seals files into one stream while they are read: every call hands back the bytes to send next.
import { type Hasher, sha256Js } from '../digests.ts';
import { naclSecretbox, type Secretbox } from '../secretbox.ts';
import {
  DATA_HEAD,
  ENTRY_REC,
  entryCount,
  F_DATA,
  F_FINAL,
  F_PACK,
  F_PAD,
  FINAL_PLAIN_BYTES,
  FRAME_OVERHEAD,
  FRAMES_V2_MAGIC,
  type FrameHeader,
  frameSlot,
  isPacked,
  PACK_HEAD,
  PACK_LEN,
  PREAMBLE_BYTES,
  TAG,
} from './format.ts';
import { FrameError } from './frame-error.ts';
import { headerPlain } from './frame-header.ts';
import { bytesFrom, giveBack } from './give-back.ts';
import { frameLayoutFor, frameStreamSize, streamTotal } from './layout.ts';
import { claimKey, frameNonce, keyCommitment, newPrefix, STREAM_KEY_BYTES } from './stream-keys.ts';

export interface FrameWriterOptions {
  /** The header is sealed last and written over the hole that the stream has in its place. */
  deferHeader?: boolean;
  /** The size of every entry. A packed stream needs them; any other is held to them. */
  expectedSizes?: readonly number[];
  secretbox?: Secretbox;
  hasher?: () => Hasher;
  /** Memory of frames that have gone: it serves for later ones. */
  spare?: ArrayBuffer[];
}

/**
 * Calls follow the stream: pushes for the first entry, `nextEntry` before each further one, then
 * `final` or `ending` once. What they return must be sent in that order, since every frame is
 * sealed for its place.
 */
export interface FrameWriter {
  push(bytes: Uint8Array): Uint8Array<ArrayBuffer>[];
  nextEntry(): Uint8Array<ArrayBuffer>[];
  final(): Uint8Array<ArrayBuffer>[];
  /** The same, one after the other: what fills a long stream up is long, too. */
  ending(): Generator<Uint8Array<ArrayBuffer>>;
  /** To be written at `PREAMBLE_BYTES`, over the hole. */
  sealHeader(header: FrameHeader): Uint8Array;
}

/** Claims the key. Each array that it gives has its memory to itself. After a failure the stream is lost, and every call fails alike. */
export function createFrameWriter(
  key: Uint8Array,
  planned: FrameHeader,
  {
    deferHeader = false,
    expectedSizes,
    secretbox = naclSecretbox,
    hasher = sha256Js,
    spare = [],
  }: FrameWriterOptions = {},
): FrameWriter {
  if (!(key instanceof Uint8Array) || key.length !== STREAM_KEY_BYTES)
    throw new FrameError('bad-header', 'bad key');
  const plainHeader = headerPlain(planned);
  const entries = entryCount(planned);
  const packed = isPacked(planned);
  // Given sizes must match the number of entries. Without sizes only a packed stream is refused,
  // because there each length goes ahead of its data.
  if (expectedSizes ? expectedSizes.length !== entries : packed) throw new FrameError('bad-header', 'bad size');
  const plannedTotal = expectedSizes && frameStreamSize(planned, expectedSizes);
  // Claimed only after the arguments have been checked, so a refused header or size does not use
  // up the key.
  claimKey(key);

  // A copy, so that wiping it at the end leaves the caller's array alone.
  const secret = key.slice();
  const prefix = newPrefix();
  const head = packed ? PACK_HEAD : DATA_HEAD;
  // The closed entries; its length is therefore the index of the open one.
  const done: { size: number; digest: Uint8Array }[] = [];
  let buffer = new Uint8Array(frameSlot(1));
  let fill = 0;
  let frame = 1;
  let emitted = 0;
  let started = false;
  let finished = false;
  let headerSealed = false;
  let failure: unknown;
  let entry = { bytes: 0, hasher: hasher(), hasLength: false };

  function sealAt(plain: Uint8Array, index: number): Uint8Array<ArrayBuffer> {
    // Spare memory may hold old bytes, so length and sealed data together must cover the whole
    // array. The length counts the tag but not its own four bytes: a plain of 100 bytes is
    // announced as 100 + TAG.
    const wire = bytesFrom(spare, FRAME_OVERHEAD + plain.length);
    new DataView(wire.buffer).setUint32(0, plain.length + TAG);
    const nonce = frameNonce(prefix, index);
    if (secretbox.sealInto) secretbox.sealInto(wire.subarray(4), plain, nonce, secret);
    else wire.set(secretbox.seal(plain, nonce, secret), 4);
    return wire;
  }

  function seal(plain: Uint8Array): Uint8Array<ArrayBuffer> {
    // The count moves on with every body frame, so no two of them share a nonce.
    const wire = sealAt(plain, frame++);
    emitted += wire.length;
    return wire;
  }

  function startOut(): Uint8Array<ArrayBuffer>[] {
    if (started) return [];
    started = true;
    const preamble = new Uint8Array(PREAMBLE_BYTES);
    preamble.set(new TextEncoder().encode(FRAMES_V2_MAGIC));
    preamble.set(prefix, FRAMES_V2_MAGIC.length);
    preamble.set(keyCommitment(secret, prefix), FRAMES_V2_MAGIC.length + prefix.length);
    // The hole is as long as the sealed header and counts in `emitted`, so the total is the same
    // either way. Frame 0 is sealed here or in `sealHeader`, not in both.
    const first = deferHeader ? new Uint8Array(FRAME_OVERHEAD + plainHeader.length) : sealAt(plainHeader, 0);
    emitted += preamble.length + first.length;
    return [preamble, first];
  }

  // Must run before `closeEntry`, because the entry index in the frame's head is read from
  // `done.length`.
  function flush(length = buffer.length): Uint8Array<ArrayBuffer> {
    buffer[0] = packed ? F_PACK : F_DATA;
    if (!packed) {
      const view = new DataView(buffer.buffer);
      view.setUint16(1, done.length);
      view.setUint32(3, fill);
    }
    // Past the fill the buffer may still hold bytes of the frame before, which would otherwise
    // travel as padding.
    buffer.fill(0, head + fill, length);
    const wire = seal(buffer.subarray(0, length));
    fill = 0;
    // `seal` has already moved `frame` on, so this asks for the next frame's slot. The outgrown
    // buffer held plaintext and is wiped before it is let go.
    if (frameSlot(frame) !== buffer.length) {
      buffer.fill(0);
      buffer = new Uint8Array(frameSlot(frame));
    }
    return wire;
  }

  /** A full buffer waits until more comes, so that the last one can take the length that is left for it. */
  function emit(bytes: Uint8Array, out: Uint8Array<ArrayBuffer>[]): void {
    // With room for 3 bytes and 5 given, 3 go in, the next pass flushes the full buffer, and the
    // other 2 begin the next frame.
    for (let at = 0; at < bytes.length; ) {
      if (head + fill === buffer.length) out.push(flush());
      const part = bytes.subarray(at, at + buffer.length - head - fill);
      buffer.set(part, head + fill);
      fill += part.length;
      at += part.length;
    }
  }

  // Puts the length ahead of a packed entry, once, even if the entry is empty. It is the planned
  // size, as the real one is not known yet; `holdToPlan` later refuses an entry that fell short.
  function ensureLength(out: Uint8Array<ArrayBuffer>[]): void {
    if (!packed || entry.hasLength) return;
    entry.hasLength = true;
    const length = new Uint8Array(PACK_LEN);
    new DataView(length.buffer).setUint32(0, expectedSizes?.[done.length] ?? 0);
    emit(length, out);
  }

  function holdToPlan(): void {
    if (expectedSizes && entry.bytes !== expectedSizes[done.length]) throw new FrameError('size-changed');
  }

  function closeEntry(): void {
    done.push({ size: entry.bytes, digest: entry.hasher.digest() });
  }

  function finalPlain(total: number): Uint8Array {
    const plain = new Uint8Array(FINAL_PLAIN_BYTES);
    const view = new DataView(plain.buffer);
    plain[0] = F_FINAL;
    view.setBigUint64(1, BigInt(total));
    view.setUint16(9, done.length);
    // Records begin at byte 11, after the frame type (1 byte), the total (8) and the entry count
    // (2). Each has 8 bytes of size before its digest, so the first digest lies at 19.
    for (const [index, { size, digest }] of done.entries()) {
      view.setBigUint64(11 + index * ENTRY_REC, BigInt(size));
      plain.set(digest, 19 + index * ENTRY_REC);
    }
    return plain;
  }

  /** Calls out of turn are refused and change nothing; any other failure ends the stream. */
  function guard(work: (out: Uint8Array<ArrayBuffer>[]) => void): Uint8Array<ArrayBuffer>[] {
    if (failure) throw failure;
    try {
      // The first call to get here also brings the preamble and the header, even if it is an empty
      // push.
      const out = startOut();
      work(out);
      return out;
    } catch (error) {
      failure = error;
      buffer.fill(0);
      secret.fill(0);
      throw error;
    }
  }

  function* ending(): Generator<Uint8Array<ArrayBuffer>> {
    // In a generator nothing runs until the first item is asked for, these checks included.
    if (finished) throw new FrameError('out-of-order', 'final twice');
    if (done.length < entries - 1) throw new FrameError('out-of-order', 'entries missing before final');
    let total = 0;
    let filling: number[] = [];
    yield* guard((out) => {
      holdToPlan();
      ensureLength(out);
      finished = true;
      const sizes = [...done.map(({ size }) => size), entry.bytes];
      total = streamTotal(planned, sizes);
      if (plannedTotal !== undefined && plannedTotal !== total) throw new FrameError('size-changed');
      const layout = frameLayoutFor(total, planned.kind);
      // The last data frame takes the length that the layout has for its place, which may be less
      // than a full slot.
      out.push(flush((layout[frame] ?? 0) - FRAME_OVERHEAD));
      closeEntry();
      buffer.fill(0);
      // `flush` has moved `frame` on. In a layout of 6 with the last data in frame 2, `frame` is
      // now 3 and the slice gives frames 3 and 4; frame 5 is the final one.
      filling = layout.slice(frame, -1);
    });
    for (const length of filling) {
      const pad = new Uint8Array(length - FRAME_OVERHEAD);
      pad[0] = F_PAD;
      // Each filler is sealed only when the one before has been taken, so `ending` need not hold
      // them all at once, as `final` does.
      yield* guard((out) => void out.push(seal(pad)));
      giveBack(pad);
    }
    yield* guard((out) => {
      out.push(seal(finalPlain(total)));
      // Checked before the final frame is handed out: if the count is off, the stream stays
      // without an end and no reader accepts it.
      if (emitted !== total) throw new FrameError('bad-padding', 'layout drift');
      plainHeader.fill(0);
      // A deferred header still needs the key, so whichever comes last, this or `sealHeader`,
      // wipes it.
      if (!deferHeader || headerSealed) secret.fill(0);
    });
  }

  return {
    push(bytes) {
      if (finished) throw new FrameError('out-of-order', 'push after final');
      return guard((out) => {
        if (!bytes.length) return;
        const limit = expectedSizes?.[done.length];
        // Refused before the excess is hashed or sealed: with 10 bytes planned and 8 taken, a push
        // of 3 ends the stream.
        if (limit !== undefined && entry.bytes + bytes.length > limit) throw new FrameError('size-changed');
        ensureLength(out);
        entry.hasher.update(bytes);
        entry.bytes += bytes.length;
        emit(bytes, out);
      });
    },
    nextEntry() {
      if (finished) throw new FrameError('out-of-order', 'nextEntry after final');
      if (done.length === entries - 1) throw new FrameError('out-of-order', 'no next entry in the manifest');
      return guard((out) => {
        holdToPlan();
        ensureLength(out);
        // Unpacked entries each begin in a new frame, so the open one is flushed even when it is
        // empty; packed entries run on in the same frame.
        if (!packed) out.push(flush());
        closeEntry();
        entry = { bytes: 0, hasher: hasher(), hasLength: false };
      });
    },
    final: () => [...ending()],
    ending,
    sealHeader(header) {
      if (!deferHeader) throw new FrameError('out-of-order', 'header already sealed');
      if (headerSealed) throw new FrameError('out-of-order', 'header sealed twice');
      if (failure) throw failure;
      if (header.kind !== planned.kind || entryCount(header) !== entries || isPacked(header) !== packed) {
        throw new FrameError('bad-header', 'kind differs from the plan');
      }
      const plain = headerPlain(header);
      if (plain.length !== plainHeader.length) throw new FrameError('bad-header', 'size');
      // Set before sealing, so that a failure in between cannot lead to a second header under the
      // same nonce.
      headerSealed = true;
      const wire = sealAt(plain, 0);
      plain.fill(0);
      if (finished) secret.fill(0);
      return wire;
    },
  };
}

/** A whole stream with one file that lies in memory. */
export function sealFrames(
  key: Uint8Array,
  header: Omit<FrameHeader, 'f'>,
  plain: Uint8Array,
  options: Pick<FrameWriterOptions, 'secretbox' | 'hasher'> = {},
): Uint8Array<ArrayBuffer> {
  const writer = createFrameWriter(key, { f: 2, ...header }, { ...options, expectedSizes: [plain.length] });
  return joined([...writer.push(plain), ...writer.final()]);
}

/**
 * Adds up the lengths first, so that one allocation is enough; no parts give an empty array.
 */
export function joined(parts: readonly Uint8Array[]): Uint8Array<ArrayBuffer> {
  const whole = new Uint8Array(parts.reduce((sum, part) => sum + part.length, 0));
  let at = 0;
  for (const part of parts) {
    whole.set(part, at);
    at += part.length;
  }
  return whole;
}
