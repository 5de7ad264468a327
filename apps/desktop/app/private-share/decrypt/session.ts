// Opens one sealed delivery while its parts arrive. Small files stay in memory, others go to temporary files, and
// nothing of a delivery that fails or is given up remains. It runs in a worker, or wherever its services are handed in.
import { type Hasher, sha256Js } from '#shared/crypto/digests.ts';
import type { Secretbox } from '#shared/crypto/scratch-secretbox.ts';
import { FrameError } from '#shared/crypto/stream/frame-error.ts';
import { hex } from '#shared/crypto/stream/frame-parser.ts';
import { createFrameReader, type FrameReader, type PlainChunk } from '#shared/crypto/stream/frame-reader.ts';
import { joined } from '#shared/crypto/stream/frame-writer.ts';
import { defaultSecretbox } from './load-secretbox.ts';
import type { DecryptRequest, DecryptWorkerMessage } from './messages.ts';
import { IN_MEMORY_MAX, newTempName, opfsTempStore, type TempStore, type TempWriter } from './temp-store.ts';

/**
 * What a session needs from its surroundings. Only `post` is required; buffers listed in
 * `transfer` may be detached from the session once posted.
 */
export interface DecryptServices {
  post: (message: DecryptWorkerMessage, transfer?: Transferable[]) => void;
  temps?: TempStore;
  loadSecretbox?: (implementation?: string) => Promise<Secretbox>;
  now?: () => number;
}

export interface DecryptSession {
  /** Ends once this message, and every one before it, has been handled. */
  handle(message: DecryptRequest): Promise<void>;
}

/**
 * Holds the state of one delivery. Parts are decrypted as they come, or with `spill` written to a
 * file and decrypted at the end; either way the plaintext goes through `take`. Part counts and
 * hashers aren't reset, so another delivery needs a session of its own.
 */
export function createDecryptSession({
  post,
  temps = opfsTempStore,
  loadSecretbox = defaultSecretbox,
  now = () => performance.now(),
}: DecryptServices): DecryptSession {
  let reader: FrameReader | undefined;
  let key: Uint8Array | undefined;
  let spill = false;
  let progressiveLeft = 0;
  let secretbox: Secretbox | undefined;
  // The load under way, shared by `warm` and `key`, so that a key arriving after a warm-up doesn't
  // load again.
  let box: Promise<Secretbox> | undefined;
  let cipher: TempWriter | undefined;
  let headerSent = false;
  let dead = false;
  let nextPart = 0;
  let bytesIn = 0;
  let keptBytes = 0;
  const ms = { decrypt: 0, hash: 0 };
  const kept = new Map<number, Uint8Array[]>();
  const writers = new Map<number, TempWriter>();
  // Temporary files this session must still remove, by entry, with the kept ciphertext under
  // `CIPHER_SLOT`.
  const names = new Map<number, string>();
  const hashers = new Map<number, Hasher>();
  let chain = Promise.resolve();

  function loadBox(implementation?: string): Promise<Secretbox> {
    box ??= loadSecretbox(implementation).then(async (loaded) => {
      await loaded.ready;
      secretbox = loaded;
      return loaded;
    });
    return box;
  }

  // The name is noted and announced before the file is created, so that `wipe` and the screen both
  // know of it even if creating it fails halfway.
  async function openTemp(slot: number): Promise<TempWriter> {
    const name = newTempName();
    names.set(slot, name);
    post({ t: 'temp', name });
    return temps.create(name);
  }

  async function writerFor(entry: number): Promise<TempWriter> {
    const writer = writers.get(entry) ?? (await openTemp(entry));
    writers.set(entry, writer);
    return writer;
  }

  // The reader knows the header only after enough bytes, so this is tried after each read and
  // posts once.
  function sendHeader(): void {
    const { header, version } = reader ?? {};
    if (headerSent || !header || !version) return;
    headerSent = true;
    post({ t: 'header', header, version });
  }

  function read(bytes: Uint8Array): PlainChunk[] {
    const started = now();
    const chunks = reader?.push(bytes) ?? [];
    ms.decrypt += now() - started;
    sendHeader();
    return chunks;
  }

  // Each entry has a running hasher, fed in stream order, because the digests are only compared in
  // `finish`.
  function hash({ entry, data }: PlainChunk): void {
    const started = now();
    const hasher = hashers.get(entry) ?? sha256Js();
    hashers.set(entry, hasher);
    hasher.update(data);
    ms.hash += now() - started;
  }

  // Posts plaintext before it is proven, up to the allowance. With 1000 bytes left, a chunk of 400
  // goes out whole and the next of 5000 gives only 600. The slice is a copy: its buffer is
  // transferred, while `keep` still needs `data`.
  function preview({ entry, offset, data }: PlainChunk): void {
    if (progressiveLeft <= 0) return;
    const { buffer } = data.slice(0, progressiveLeft);
    progressiveLeft -= buffer.byteLength;
    post({ t: 'frame', entry, offset, buf: buffer, off: 0, len: buffer.byteLength }, [buffer]);
  }

  /** An entry begins in memory and moves to a file when the delivery outgrows it. */
  async function keep({ entry, data }: PlainChunk): Promise<void> {
    // The limit is for all entries together: with 2 MiB kept, the next entry moves to a file once
    // it would pass 30 MiB. An entry that has a writer stays with it, even when there is room
    // again, or its bytes would be split between two places.
    if (!spill && !writers.has(entry) && keptBytes + data.length <= IN_MEMORY_MAX) {
      kept.set(entry, [...(kept.get(entry) ?? []), data]);
      keptBytes += data.length;
      return;
    }
    const writer = await writerFor(entry);
    // The earlier chunks go first, so that the file has the entry's order. Their room is given
    // back to entries that follow.
    for (const earlier of kept.get(entry) ?? []) {
      await writer.write(earlier);
      keptBytes -= earlier.length;
    }
    kept.delete(entry);
    await writer.write(data);
  }

  async function take(chunks: PlainChunk[]): Promise<void> {
    for (const chunk of chunks) {
      hash(chunk);
      preview(chunk);
      await keep(chunk);
    }
  }

  // Takes its own copy of the key and zeroes the one in the message; `end` zeroes the copy. With
  // `spill` no reader is made yet.
  async function start(message: Extract<DecryptRequest, { t: 'key' }>): Promise<void> {
    if (key) throw new FrameError('out-of-order', 'key twice');
    key = message.key.slice();
    message.key.fill(0);
    spill = message.spill === true;
    progressiveLeft = message.progressiveBytes ?? 0;
    const loaded = await loadBox();
    if (!spill) reader = createFrameReader(key, { secretbox: loaded, deferHash: true });
  }

  // Parts must come after the key, numbered without a gap or repeat. `consumed` is posted only
  // once the bytes are written or kept, so the sender can pace itself by it.
  async function part({ seq, buf }: Extract<DecryptRequest, { t: 'part' }>): Promise<void> {
    if (!key || seq !== nextPart) throw new FrameError('out-of-order', 'part');
    nextPart++;
    const bytes = new Uint8Array(buf);
    bytesIn += bytes.length;
    if (spill) {
      cipher ??= await openTemp(CIPHER_SLOT);
      await cipher.write(bytes);
    } else {
      await take(read(bytes));
    }
    post({ t: 'consumed', seq, bytesIn });
  }

  // Reads the ciphertext back in slices, so that it is never in memory whole: 10 MiB come as 4, 4
  // and 2.
  async function decryptSpilled(): Promise<void> {
    if (!cipher?.readAt || !key || !secretbox) throw new FrameError('out-of-order', 'no spilled ciphertext');
    reader = createFrameReader(key, { secretbox, deferHash: true });
    for (let at = 0; at < bytesIn; at += SLICE) {
      await take(read(await cipher.readAt(at, Math.min(SLICE, bytesIn - at))));
    }
    // Closed before it is removed, since the browser doesn't remove a file whose access handle is
    // open.
    await cipher.close();
    cipher = undefined;
    const name = names.get(CIPHER_SLOT);
    names.delete(CIPHER_SLOT);
    if (name) await temps.remove(name);
  }

  // Verifies before it hands anything over. If a step up to there throws, the files are still in
  // `names` and `fail` removes them.
  async function finish(): Promise<void> {
    if (spill) await decryptSpilled();
    if (!reader) throw new FrameError('out-of-order', 'end');
    const { claims, verify } = reader.doneDeferred();
    // An entry without plaintext never got a hasher, so a new one gives the digest of no bytes.
    const result = verify(claims.map((_, entry) => hex((hashers.get(entry) ?? sha256Js()).digest())));
    for (const writer of writers.values()) await writer.close();
    const storage = [...writers.keys()].map((entry) => {
      return { entry, kind: 'opfs' as const, name: names.get(entry) ?? '' };
    });
    const buffers = claims.flatMap((_, entry) => {
      return writers.has(entry) ? [] : [{ entry, buf: joined(kept.get(entry) ?? []).buffer }];
    });
    // From here on the files are the screen's.
    writers.clear();
    // `wipe` goes by these maps, so an abort that comes after this removes nothing the screen now
    // owns.
    names.clear();
    end();
    post(
      { t: 'done', result, storage, buffers, ms: { ...ms } },
      buffers.map(({ buf }) => buf),
    );
  }

  function end(): void {
    key?.fill(0);
    key = undefined;
    reader = undefined;
    kept.clear();
  }

  // Closes everything before removing it. Each step swallows its own error, so one file that can't
  // be closed or removed doesn't leave the others behind.
  async function wipe(): Promise<void> {
    for (const writer of [...writers.values(), cipher]) await quietly(() => writer?.close());
    writers.clear();
    cipher = undefined;
    for (const name of names.values()) await quietly(() => temps.remove(name));
    names.clear();
  }

  // The first failure cleans up and posts its code. After that only an abort is answered, so
  // whoever gives up can always wait for `aborted`.
  async function fail(code: Extract<DecryptWorkerMessage, { t: 'error' }>['code']): Promise<void> {
    if (dead) {
      if (code === 'aborted') post({ t: 'error', code });
      return;
    }
    dead = true;
    end();
    await wipe();
    post({ t: 'error', code });
  }

  // The abort is looked at before `dead`, because a failed session must answer it too; other
  // messages are then dropped.
  async function handleOne(message: DecryptRequest): Promise<void> {
    if (message.t === 'abort') return fail('aborted');
    if (dead) return;
    try {
      if (message.t === 'warm') {
        await loadBox(message.impl);
        post({ t: 'warm-ready' });
      } else if (message.t === 'key') await start(message);
      else if (message.t === 'part') await part(message);
      else if (message.t === 'end') await finish();
    } catch (error) {
      await fail(error instanceof FrameError ? error.code : 'internal');
    }
  }

  return {
    handle(message) {
      // Each message waits for the one before it, as parts must not overtake each other during a
      // write. The catch keeps a rejection from blocking the messages that follow.
      chain = chain.then(() => handleOne(message)).catch(() => fail('internal'));
      return chain;
    },
  };
}

const SLICE = 4_194_304;
/**
 * Entries count from 0, so -1 can't meet one of them in `names`.
 */
const CIPHER_SLOT = -1;

/**
 * Takes a function rather than a promise, so that a `close` that throws at once is caught as well.
 */
async function quietly(work: () => unknown): Promise<void> {
  try {
    await work();
  } catch {}
}
