// Opens a stream of the first form. Failures are plain errors whose words say what is wrong; what can only be known at
// the end (padding, bytes too many) is said by `finish`.
import { naclSecretbox, type Secretbox } from '../secretbox.ts';
import { ByteQueue } from './byte-queue.ts';
import { paddedSizeFor, parseFileHeader } from './file-header.ts';
import {
  FILE_FRAME_BYTES,
  type FileHeader,
  FLAG_DATA,
  FLAG_FINAL,
  FLAG_HEADER,
  MAGIC,
  PREFIX_LEN,
  TAG,
} from './format.ts';
import { frameNonce } from './stream-keys.ts';
import { isZero } from './zeros.ts';

export interface FileDecryptor {
  readonly header: FileHeader | undefined;
  /** Takes the stream from its first byte; answers the file's bytes that these complete. */
  push(bytes: Uint8Array): Uint8Array[];
  finish(): FileHeader;
}

export function createFileDecryptor(key: Uint8Array, secretbox: Secretbox = naclSecretbox): FileDecryptor {
  const queue = new ByteQueue();
  let prefix: Uint8Array | undefined;
  let header: FileHeader | undefined;
  let frame = 0;
  let content = 0;
  let ended = false;
  let badPadding = false;
  let trailing = false;

  function open(sealed: Uint8Array): Uint8Array {
    const plain = secretbox.open(sealed, frameNonce(prefix as Uint8Array, frame), key);
    if (!plain) throw new Error('teammate-crypto: a frame did not open');
    return plain;
  }

  function readFileHeader(plain: Uint8Array): FileHeader {
    let value: unknown;
    try {
      value = JSON.parse(new TextDecoder('utf-8', { fatal: true }).decode(plain.subarray(1)));
    } catch {}
    const read = plain[0] === FLAG_HEADER ? parseFileHeader(value) : null;
    if (!read) throw new Error('teammate-crypto: bad header');
    return read;
  }

  /** The file's own bytes among these; what follows them must be the zeros that the header promises. */
  function fileBytes(body: Uint8Array, { size }: FileHeader): Uint8Array {
    const own = body.subarray(0, Math.max(0, size - content));
    if (!isZero(body, own.length)) badPadding = true;
    content += body.length;
    return own;
  }

  return {
    get header() {
      return header;
    },
    push(bytes) {
      queue.push(bytes);
      const out: Uint8Array[] = [];
      if (!prefix) {
        if (queue.length < MAGIC.length + PREFIX_LEN) return out;
        queue.skip(MAGIC.length);
        prefix = queue.take(PREFIX_LEN).slice();
      }
      while (!ended && queue.length >= 4) {
        const length = queue.u32();
        const longest = TAG + 1 + (header ? FILE_FRAME_BYTES : HEADER_MAX);
        if (length < TAG + 1 || length > longest) {
          throw new Error(header ? 'teammate-crypto: impossible frame' : 'teammate-crypto: bad header');
        }
        if (queue.length < 4 + length) break;
        queue.skip(4);
        const plain = open(queue.take(length));
        frame++;
        if (!header) {
          header = readFileHeader(plain);
          continue;
        }
        ended = plain[0] === FLAG_FINAL;
        if (!ended && (plain[0] !== FLAG_DATA || plain.length !== FILE_FRAME_BYTES + 1)) {
          throw new Error('teammate-crypto: impossible frame');
        }
        const own = fileBytes(plain.subarray(1), header);
        if (own.length) out.push(own);
      }
      if (ended && queue.length) trailing = true;
      return out;
    },
    finish() {
      if (!ended || !header) throw new Error('teammate-crypto: the stream is cut short');
      const expected = header.v === 2 ? paddedSizeFor(header.size) : header.size;
      if (badPadding || (content >= header.size && content !== expected)) {
        throw new Error('teammate-crypto: bad padding');
      }
      if (trailing) throw new Error('teammate-crypto: bytes after the end');
      return header;
    },
  };
}

/** Names and ids are short; a header longer than this is none. */
const HEADER_MAX = 16_384;
