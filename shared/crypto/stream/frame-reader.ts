// Opens a sealed stream of either form while it arrives, in pieces of any size. What it hands out early is proven only
// at the end; the first failure ends the reader for good.
import { type Hasher, sha256Js } from '../digests.ts';
import { naclSecretbox, type Secretbox } from '../secretbox.ts';
import { ByteQueue } from './byte-queue.ts';
import { createFileDecryptor, type FileDecryptor } from './file-decryptor.ts';
import {
  BUNDLE_HEADER_PLAIN_BYTES,
  type EntryRecord,
  FINAL_FRAME,
  type FileHeader,
  FRAME_OVERHEAD,
  FRAMES_V2_MAGIC,
  type FrameHeader,
  frameSlot,
  HEADER_PLAIN_BYTES,
  MAGIC_LEN,
  MAGIC_V1,
  MIN_PAD_FRAME,
  PREAMBLE_BYTES,
  PREFIX_LEN,
  SHA256_HEX_RE,
} from './format.ts';
import { FrameError, type FrameErrorCode } from './frame-error.ts';
import { createFrameParser, hex, type PlainChunk } from './frame-parser.ts';
import { bytesFrom } from './give-back.ts';
import { frameNonce, keyCommitment, STREAM_KEY_BYTES } from './stream-keys.ts';

export type { PlainChunk } from './frame-parser.ts';

export interface FrameReaderOptions {
  secretbox?: Secretbox;
  /** The digests are left to the caller, who proves them with `doneDeferred`. */
  deferHash?: boolean;
  hasher?: () => Hasher;
  /** Hears of arrays that were pushed and are not needed any more; not of all. */
  onRead?: (bytes: Uint8Array) => void;
  /** Memory of frames that were read: it serves for later ones. */
  spare?: ArrayBuffer[];
}

/**
 * Both forms carry `f`, so a caller can tell them apart by that one field; the first form's own
 * header lies under `file`.
 */
export type StreamHeader = FrameHeader | { f: 1; file: FileHeader };

export interface FrameReadResult {
  version: 1 | 2;
  header: StreamHeader;
  entries: EntryRecord[];
  total: number;
  /** Of a stream with one file. */
  fileHeader?: FileHeader;
  manifest: { kind: string; entries: ({ role: string; name: string; type: string } & EntryRecord)[] };
}

export interface FrameReader {
  readonly header: StreamHeader | undefined;
  readonly version: 1 | 2 | undefined;
  push(bytes: Uint8Array): PlainChunk[];
  done(): FrameReadResult;
  doneDeferred(): { claims: EntryRecord[]; verify: (digests: unknown) => FrameReadResult };
}

/** For readers that leave hashing to their caller. */
export const NO_HASH: Hasher = { update() {}, digest: () => new Uint8Array(32) };

export function createFrameReader(
  key: Uint8Array,
  {
    secretbox = naclSecretbox,
    deferHash = false,
    hasher = sha256Js,
    onRead,
    spare = [],
  }: FrameReaderOptions = {},
): FrameReader {
  if (!(key instanceof Uint8Array) || key.length !== STREAM_KEY_BYTES)
    throw new FrameError('bad-header', 'bad key');
  const queue = new ByteQueue(onRead);
  const parser = createFrameParser(deferHash ? null : hasher);
  let version: 1 | 2 | undefined;
  let prefix: Uint8Array | undefined;
  let frame = 0;
  let failure: FrameError | undefined;
  let result: FrameReadResult | undefined;
  // Set only for a version 1 stream, and from then on `push`, `header` and finishing go by it
  // first.
  let old: { file: FileDecryptor; hasher: Hasher; total: number; handedOut: number } | undefined;

  // Remembers the error that ends the reader and hands it back, so that it can be thrown in the
  // same statement. Later pushes and `finishUp` throw this same object.
  function keep(error: FrameError): FrameError {
    failure = error;
    return error;
  }

  function readVersion(): void {
    // Only peeked at: the old decryptor is given the stream from its first byte, and
    // `readPreamble` counts the magic among the bytes it takes. Latin1 makes one character of each
    // byte, so no input fails to decode.
    const magic = new TextDecoder('latin1').decode(queue.peek(MAGIC_LEN));
    if (magic !== MAGIC_V1 && magic !== FRAMES_V2_MAGIC) throw new FrameError('not-a-teammate-stream');
    version = magic === MAGIC_V1 ? 1 : 2;
    if (version === 2) return;
    const file = createFileDecryptor(key, secretbox);
    old = { file, hasher: deferHash ? NO_HASH : hasher(), total: 0, handedOut: 0 };
  }

  // Version 1 holds one file, so the entry is 0 throughout. Chunks of 10 and 6 bytes get the
  // offsets 0 and 10 and leave `handedOut` at 16, which `oldResult` compares with the header's
  // size.
  function pushOld(bytes: Uint8Array, into: NonNullable<typeof old>): PlainChunk[] {
    into.total += bytes.length;
    return into.file.push(bytes).map((data) => {
      into.hasher.update(data);
      const offset = into.handedOut;
      into.handedOut += data.length;
      return { entry: 0, offset, data };
    });
  }

  function readPreamble(): boolean {
    if (prefix) return true;
    // Nothing is taken before the whole preamble is there, so the next push can simply try again.
    if (queue.length < PREAMBLE_BYTES) return false;
    const preamble = queue.take(PREAMBLE_BYTES);
    const read = preamble.slice(MAGIC_LEN, MAGIC_LEN + PREFIX_LEN);
    // The commitment is worked out from key and prefix, so a wrong key shows here, before any
    // frame is opened.
    if (hex(preamble.subarray(MAGIC_LEN + PREFIX_LEN)) !== hex(keyCommitment(key, read))) {
      throw new FrameError('bad-commitment');
    }
    prefix = read;
    return true;
  }

  function readFrames(): PlainChunk[] {
    const chunks: PlainChunk[] = [];
    while (!parser.final && queue.length >= 4) {
      const length = queue.u32();
      if (!isPossible(length + 4, frame)) throw new FrameError('bad-frame', 'length');
      // The length leaves out its own four bytes, and these are still in the queue here: an
      // incomplete frame is read again from its start on the next push.
      if (queue.length < length + 4) break;
      queue.skip(4);
      // The nonce comes from the count of frames opened so far, so a frame that was dropped,
      // repeated or moved makes the opening fail.
      const nonce = frameNonce(prefix as Uint8Array, frame);
      const plain = secretbox.open(queue.lend(length), nonce, key, (bytes) => bytesFrom(spare, bytes));
      if (!plain) throw new FrameError('frame-did-not-open');
      frame++;
      // If a later frame of the same push fails, the chunks gathered here are not returned.
      for (const chunk of parser.frame(plain, length + 4)) chunks.push(chunk);
    }
    // The loop stops at the final frame, so whatever is left lies behind the stream's end. Bytes
    // from a later push are caught here as well.
    if (parser.final && queue.length) throw new FrameError('trailing-bytes');
    return chunks;
  }

  function finishUp(): FrameReadResult {
    // Looked at before the kept result, so a reader whose digests `verify` refused does not answer
    // from its cache. The cache in turn sees to it that a finished stream is not finished a second
    // time.
    if (failure) throw failure;
    result ??= old ? oldResult(old) : newResult();
    return result;
  }

  function oldResult({ file, hasher, total, handedOut }: NonNullable<typeof old>): FrameReadResult {
    let header: FileHeader;
    try {
      header = file.finish();
    } catch (error) {
      throw keep(asOldFailure(error, 'trailing-bytes', ['missing-final', 'bad-padding']));
    }
    // With `deferHash` the header's own claim is taken, so the comparison below passes and the
    // real one is left to `verify`.
    const sha256 = deferHash ? header.sha256 : hex(hasher.digest());
    if (handedOut !== header.size) throw keep(new FrameError('size-mismatch'));
    if (sha256 !== header.sha256) throw keep(new FrameError('hash-mismatch'));
    const kind = header.v === 2 ? (header.kind ?? 'file') : 'file';
    const entry = { size: header.size, sha256 };
    return {
      version: 1,
      header: { f: 1, file: header },
      entries: [entry],
      total,
      fileHeader: header,
      manifest: { kind, entries: [{ role: kind, name: header.name, type: header.type, ...entry }] },
    };
  }

  function newResult(): FrameReadResult {
    const { header, final } = parser;
    if (!header || !final) throw keep(new FrameError('missing-final'));
    const { kind, name, type, askId, targetId, manifest } = header;
    const [only] = final.entries;
    // Holds the one entry or something falsy; `...only` then brings its size and digest into the
    // file header. A bundle gets none, even with a single entry.
    const isFile = kind !== 'bundle' && final.entries.length === 1 && only;
    // The order of the spreads in the manifest counts: the header's manifest entry replaces the
    // general role, name and type, and size and digest from the final frame replace whatever came
    // before.
    return {
      version: 2,
      header,
      entries: final.entries,
      total: final.total,
      ...(isFile
        ? {
            fileHeader: {
              v: 2,
              kind,
              name,
              type,
              ...only,
              ...(askId ? { askId } : {}),
              ...(targetId ? { targetId } : {}),
            },
          }
        : {}),
      manifest: {
        kind,
        entries: final.entries.map((entry, index) => ({
          role: kind,
          name,
          type,
          ...manifest?.entries[index],
          ...entry,
        })),
      },
    };
  }

  return {
    get header(): StreamHeader | undefined {
      if (!old) return parser.header;
      return old.file.header ? { f: 1, file: old.file.header } : undefined;
    },
    get version() {
      return version;
    },
    push(bytes) {
      if (failure) throw failure;
      try {
        if (old) return pushOld(bytes, old);
        queue.push(bytes);
        if (!version) {
          if (queue.length < MAGIC_LEN) return [];
          readVersion();
        }
        // Empties the queue into the old decryptor, magic included; from the next push on, bytes
        // go there directly.
        if (old) return pushOld(queue.take(queue.length), old);
        return readPreamble() ? readFrames() : [];
      } catch (error) {
        // The old decryptor's plain errors get their code here, while a FrameError goes through as
        // it is. Either way it is kept, so nothing can be pushed after a failure.
        throw keep(
          error instanceof FrameError
            ? error
            : asOldFailure(error, 'bad-frame', ['bad-header', 'missing-final', 'frame-did-not-open']),
        );
      }
    },
    done() {
      // Not kept as a failure: asking in the wrong way leaves the reader as it was.
      if (deferHash) throw new FrameError('out-of-order', 'deferHash reader: use doneDeferred().verify');
      return finishUp();
    },
    doneDeferred() {
      if (!deferHash) throw new FrameError('out-of-order', 'not a deferHash reader');
      const claimed = finishUp();
      let isVerified = false;
      // The claims are copies, so a caller that changes them does not change what `verify`
      // compares with.
      return {
        claims: claimed.entries.map((entry) => ({ ...entry })),
        verify(digests) {
          if (isVerified) throw new FrameError('out-of-order', 'verify twice');
          // Set before anything is compared, so a refused attempt uses up the only try.
          isVerified = true;
          if (!Array.isArray(digests) || digests.length !== claimed.entries.length) {
            throw keep(new FrameError('hash-mismatch', 'digest count'));
          }
          for (const [index, { sha256 }] of claimed.entries.entries()) {
            const digest: unknown = digests[index];
            if (typeof digest !== 'string' || !SHA256_HEX_RE.test(digest) || digest !== sha256) {
              throw keep(new FrameError('hash-mismatch'));
            }
          }
          return claimed;
        },
      };
    },
  };
}

/** A whole stream that lies in memory. */
export function openFrames(
  key: Uint8Array,
  stream: Uint8Array,
  options: Pick<FrameReaderOptions, 'secretbox' | 'hasher'> = {},
): { data: Uint8Array[]; result: FrameReadResult } {
  const reader = createFrameReader(key, options);
  // A stream that was cut short can pass `push` without an error; `done` refuses it, and then no
  // data is returned either.
  const data = reader.push(stream).map((chunk) => chunk.data);
  return { data, result: reader.done() };
}

/** Whether the writer makes frames of this length at this place; nobody waits for the rest of an impossible one. */
function isPossible(wireLength: number, frame: number): boolean {
  if (frame === 0) {
    return [HEADER_PLAIN_BYTES, BUNDLE_HEADER_PLAIN_BYTES].includes(wireLength - FRAME_OVERHEAD);
  }
  // The final frame has a length of its own that may exceed the slot at this place, so the larger
  // of the two is the limit.
  return wireLength >= MIN_PAD_FRAME && wireLength <= Math.max(FINAL_FRAME, FRAME_OVERHEAD + frameSlot(frame));
}

/** The first form's failures are told apart by their words. */
function asOldFailure(error: unknown, otherwise: FrameErrorCode, codes: FrameErrorCode[]): FrameError {
  const message = error instanceof Error ? error.message : String(error);
  // The first code whose words occur wins, so the order of `codes` counts: in a failed push, a
  // message with both "header" and "open" becomes bad-header. A code without words looks for a NUL
  // character, which ordinary messages lack.
  const code = codes.find((candidate) => message.includes(OLD_WORDS[candidate] ?? '\0'));
  return new FrameError(code ?? otherwise, 'v1');
}

/**
 * Tied to the wording of the old decryptor's messages: if a text changes there, its failure falls
 * back to the general code.
 */
const OLD_WORDS: Partial<Record<FrameErrorCode, string>> = {
  'bad-header': 'header',
  'missing-final': 'cut short',
  'frame-did-not-open': 'open',
  'bad-padding': 'padding',
};
