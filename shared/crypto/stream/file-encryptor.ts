// Seals one file into a stream of the first form, which every reader still opens.
import { sha256Hex } from '../digests.ts';
import { naclSecretbox, SECRETBOX_KEY_BYTES } from '../secretbox.ts';
import { headerBytes, paddedSizeFor } from './file-header.ts';
import {
  FILE_FRAME_BYTES,
  type FileHeader,
  FLAG_DATA,
  FLAG_FINAL,
  FLAG_HEADER,
  FRAME_OVERHEAD,
  MAGIC,
  TAG,
} from './format.ts';
import { joined } from './frame-writer.ts';
import { claimKey, frameNonce, newPrefix } from './stream-keys.ts';

/**
 * Calls go `header` once, `push` as often as needed, `finish` once; the arrays they return form
 * the stream when written in that order.
 */
export interface FileEncryptor {
  header(header: FileHeader): Uint8Array[];
  push(bytes: Uint8Array): Uint8Array[];
  finish(): Uint8Array[];
}

export function createFileEncryptor(key: Uint8Array): FileEncryptor {
  if (!(key instanceof Uint8Array) || key.length !== SECRETBOX_KEY_BYTES) {
    throw new Error('teammate-crypto: bad file key');
  }
  claimKey(key);
  const prefix = newPrefix();
  let state: 'new' | 'started' | 'finished' = 'new';
  let pending = new Uint8Array(0);
  let frame = 0;
  // Stays 0 for a version 1 header, so `finish` then adds no filler.
  let padded = 0;
  let pushed = 0;

  // On the wire a frame is a four-byte big-endian length, then the sealed flag and body. An empty
  // body gives the length 1 + 16 = 17 and 21 bytes in all. The counter goes up with each frame, so
  // no two frames of a stream are sealed with the same number.
  function seal(flag: number, body: Uint8Array): Uint8Array {
    const plain = new Uint8Array(1 + body.length);
    plain[0] = flag;
    plain.set(body, 1);
    const wire = new Uint8Array(FRAME_OVERHEAD + plain.length);
    new DataView(wire.buffer).setUint32(0, plain.length + TAG);
    wire.set(naclSecretbox.seal(plain, frameNonce(prefix, frame++), key), 4);
    plain.fill(0);
    return wire;
  }

  /** The last frame keeps up to a whole frame's bytes, so only what is beyond that is sealed. */
  function cut(bytes: Uint8Array): Uint8Array[] {
    const all = joined([pending, bytes]);
    const frames: Uint8Array[] = [];
    let at = 0;
    // Strictly more than a frame must be there: 1,048,576 bytes all stay pending, one more seals a
    // full frame and leaves 1 byte.
    for (; all.length - at > FILE_FRAME_BYTES; at += FILE_FRAME_BYTES) {
      frames.push(seal(FLAG_DATA, all.subarray(at, at + FILE_FRAME_BYTES)));
    }
    pending = all.slice(at);
    return frames;
  }

  return {
    header(header) {
      if (state !== 'new') throw new Error('teammate-crypto: header twice');
      // If the header can't be encoded, this throws before the state changes, and `header` may be
      // called again.
      const first = seal(FLAG_HEADER, headerBytes(header));
      state = 'started';
      if (header.v === 2) padded = paddedSizeFor(header.size);
      return [new TextEncoder().encode(MAGIC), prefix, first];
    },
    push(bytes) {
      if (state !== 'started') throw new Error('teammate-crypto: push out of order');
      pushed += bytes.length;
      return cut(bytes);
    },
    finish() {
      if (state !== 'started') throw new Error('teammate-crypto: finish out of order');
      state = 'finished';
      const frames: Uint8Array[] = [];
      // Zeros go through `cut` like file bytes. A version 2 file of 5000 bytes is padded to
      // 16,384, so 11,384 zeros are added and the final frame holds them all.
      for (let left = padded - pushed; left > 0; left -= FILE_FRAME_BYTES) {
        frames.push(...cut(new Uint8Array(Math.min(left, FILE_FRAME_BYTES))));
      }
      frames.push(seal(FLAG_FINAL, pending));
      pending.fill(0);
      return frames;
    },
  };
}

/** A whole stream of a file that lies in memory. */
export function encryptFile(
  key: Uint8Array,
  file: Omit<FileHeader, 'size' | 'sha256' | 'pad'>,
  bytes: Uint8Array,
): Uint8Array<ArrayBuffer> {
  const encryptor = createFileEncryptor(key);
  // Size and digest stand in the first frame, so they must be known before any byte is sealed.
  const header = { ...file, size: bytes.length, sha256: sha256Hex(bytes) };
  return joined([...encryptor.header(header), ...encryptor.push(bytes), ...encryptor.finish()]);
}
