// Opens a sealed delivery while it arrives. Its parts go to a worker, a few at a time; what the worker has proven becomes
// files for the screens, in memory or in the browser's private file system. Nothing of a delivery that fails remains.
import type { FrameReadResult, StreamHeader } from '#shared/crypto/stream/frame-reader.ts';
import { sanitizeFileName as safeFileName } from '#shared/crypto/stream/safe-file-name.ts';
import { pause } from '../../core/pause.ts';
import type { DecryptWorkerMessage } from '../../private-share/decrypt/messages.ts';
import { opfsTempStore, type TempStore } from '../../private-share/decrypt/temp-store.ts';
import { blobTypeFor } from './blob-types.ts';
import type { PartFetcher } from './part-fetcher.ts';
import { type ReceiveCode, ReceiveStreamError } from './receive-error.ts';
import { holdTemporary } from './temporaries.ts';
import { type DecryptWorker, settleWorker, takeDecryptWorker } from './warm-worker.ts';

export interface ReceiveOptions {
  fetchPart: PartFetcher;
  parts: number;
  /** Of the stream. It is wiped. */
  key: Uint8Array;
  signal?: AbortSignal;
  /** Comes before any bytes; "abort" refuses the stream. */
  onHeader?: (header: StreamHeader, version: 1 | 2) => 'abort' | undefined;
  /** Bytes that are still to be proven. */
  onFrame?: (frame: { entry: number; offset: number; data: Uint8Array }) => void;
  temps?: Pick<TempStore, 'blob' | 'remove'>;
  takeWorker?: () => Promise<DecryptWorker>;
}

export interface ReceivedEntry {
  name: string;
  type: string;
  size: number;
  sha256: string;
  role: string;
  blob: Blob;
  where: 'opfs' | 'memory';
  /** The bytes are gone then, unless they lie in memory. */
  release(): Promise<void>;
}

export interface ReceiveResult {
  result: FrameReadResult;
  entries: ReceivedEntry[];
  release(): Promise<void>;
  timings: { firstFrameMs: number | null; totalMs: number; workerDecryptMs: number; workerHashMs: number };
}

/**
 * Parts asked for beyond those the worker has consumed. This bounds how much sealed data waits in
 * memory when the network is faster than the worker.
 */
const MOST_UNDER_WAY = 4;
const ABORT_WAIT_MS = 300;

/** Fails with a `ReceiveStreamError`. */
export function receiveStream(options: ReceiveOptions): Promise<ReceiveResult> {
  const { fetchPart, parts, key, signal, onHeader, onFrame, temps = opfsTempStore } = options;
  const { promise, resolve, reject } = Promise.withResolvers<ReceiveResult>();
  const fetches = new AbortController();
  // Resolved by an "error" message from the worker, which is what fail waits for after it has sent
  // "abort".
  const aborted = Promise.withResolvers<void>();
  /** With what gives each of them free. */
  const temporary = new Map<string, () => void>();
  const startedAt = performance.now();
  let worker: DecryptWorker | undefined;
  let firstFrameAt: number | null = null;
  let isSettled = false;
  let onReady = () => {};
  let consumed = 0;
  let wake = () => {};

  // A name can be told twice, by "temp" and again by "done". A second hold would overwrite the
  // function that ends the first.
  function keepInMind(name: string): void {
    if (!temporary.has(name)) temporary.set(name, holdTemporary(name));
  }

  // The name leaves the map before the wait, so a second call for it returns at once. The hold
  // ends only after the removal, so that a clean-up elsewhere doesn't take the file for a left one
  // meanwhile.
  async function remove(name: string): Promise<void> {
    const letGo = temporary.get(name);
    if (!letGo) return;
    temporary.delete(name);
    await removeSoon(temps, name);
    letGo();
  }
  const release = async () => void (await Promise.all([...temporary.keys()].map(remove)));

  // The first outcome wins, and true tells the caller that it was theirs. Wiping the key, stopping
  // the fetches and waking feed happen here, so success and failure both do them.
  function settle(): boolean {
    if (isSettled) return false;
    isSettled = true;
    key.fill(0);
    signal?.removeEventListener('abort', cancel);
    fetches.abort();
    wake();
    return true;
  }

  // The order matters: the worker is told to stop and then ended, its files are removed, and the
  // promise is rejected last. Whoever catches the error finds the removal done.
  async function fail(code: ReceiveCode): Promise<void> {
    if (!settle()) return;
    if (worker) {
      worker.postMessage({ t: 'abort' });
      // The worker gets up to 300 ms to stop by itself; one that hangs doesn't hold up the failure
      // any longer.
      await Promise.race([aborted.promise, pause(ABORT_WAIT_MS)]);
      worker.terminate();
    }
    await release();
    reject(new ReceiveStreamError(code));
  }
  const cancel = () => void fail('aborted');

  async function finish({ result, storage, buffers, ms }: Done): Promise<void> {
    for (const { name } of storage) keepInMind(name);
    // Storage and buffers name their entry by its index in the result, so a bundle can lie partly
    // in files and partly in memory.
    const files = new Map(storage.map(({ entry, name }) => [entry, name]));
    const kept = new Map(buffers.map(({ entry, buf }) => [entry, buf]));
    const entries: ReceivedEntry[] = [];
    try {
      for (const [index, { size, sha256 }] of result.entries.entries()) {
        const { name, type, role } = result.manifest.entries[index]!;
        const file = files.get(index);
        const blobType = blobTypeFor(type);
        // An entry with neither a file nor a buffer becomes an empty blob, which passes the check
        // below if its size is 0.
        const blob = file
          ? await temps.blob(file, blobType)
          : new Blob([kept.get(index) ?? new ArrayBuffer(0)], { type: blobType });
        // A blob of another length than the worker counted is refused, and with it the whole
        // delivery: fail releases the other entries too.
        if (blob.size !== size) throw new ReceiveStreamError('temp-read');
        entries.push({
          name: safeFileName(name),
          type: blobType,
          size,
          sha256,
          role,
          blob,
          where: file ? 'opfs' : 'memory',
          release: async () => void (file && (await remove(file))),
        });
      }
    } catch {
      return fail('temp-read');
    }
    // An abort may have come while the blobs were being read. Then fail has taken over the
    // clean-up, and nothing may be resolved.
    if (!settle()) return;
    worker?.terminate();
    resolve({
      result,
      entries,
      release,
      timings: {
        firstFrameMs: firstFrameAt === null ? null : firstFrameAt - startedAt,
        totalMs: performance.now() - startedAt,
        workerDecryptMs: ms.decrypt,
        workerHashMs: ms.hash,
      },
    });
  }

  function hear(message: DecryptWorkerMessage): void {
    if (message.t === 'temp') keepInMind(message.name);
    // Stands before the check for isSettled, because the reply to "abort" comes when the delivery
    // is already settled.
    if (message.t === 'error') aborted.resolve();
    // Messages can still arrive after a failure. Files they name came too late for release, so
    // they are removed one by one here.
    if (isSettled) {
      if (message.t === 'temp') void remove(message.name);
      if (message.t === 'done') {
        for (const { name } of message.storage) {
          keepInMind(name);
          void remove(name);
        }
      }
      return;
    }
    if (message.t === 'warm-ready') onReady();
    else if (message.t === 'header') {
      if (onHeader?.(message.header, message.version) === 'abort') void fail('wrong-ask');
    } else if (message.t === 'frame') {
      firstFrameAt ??= performance.now();
      const { entry, offset, buf, off, len } = message;
      try {
        onFrame?.({ entry, offset, data: new Uint8Array(buf, off, len) });
      } catch {
        // A preview that fails doesn't hold up the file.
      }
    } else if (message.t === 'consumed') {
      // Sequence numbers start at 0: after part 5, six parts are consumed. Waking feed lets it ask
      // for the next.
      consumed = message.seq + 1;
      wake();
    } else if (message.t === 'error') void fail(message.code);
    else if (message.t === 'done') void finish(message);
  }

  async function feed(): Promise<void> {
    // A signal that was aborted earlier sends no further event, so it has to be looked at before
    // listening.
    if (signal?.aborted) throw new ReceiveStreamError('aborted');
    signal?.addEventListener('abort', cancel);
    // The first parts come while the worker gets ready.
    const coming: Promise<ArrayBuffer>[] = [];
    let asked = 0;
    const askAhead = () => {
      // At the start this asks for parts 0 to 3. Once part 0 is consumed, 4 - 1 is below the limit
      // and part 4 follows.
      while (asked < parts && asked - consumed < MOST_UNDER_WAY) {
        const part = fetchPart(asked++, fetches.signal);
        // Heard in its turn.
        part.catch(() => {});
        coming.push(part);
      }
    };
    askAhead();

    const taken = await (options.takeWorker ?? takeDecryptWorker)();
    // If the delivery failed during this wait, fail knew of no worker to end, so it is ended here.
    if (isSettled) return taken.terminate();
    worker = taken;
    taken.onmessage = ({ data }) => hear(data);
    taken.onerror = () => void fail('worker-load-failed');
    const state = await settleWorker(
      (message) => taken.postMessage(message),
      (ready) => {
        onReady = ready;
      },
    );
    if (isSettled) return;
    if (state === 'timeout') throw new ReceiveStreamError('worker-slow');
    taken.postMessage({
      t: 'key',
      key: key.slice(),
      ...(onFrame && { progressiveBytes: Number.MAX_SAFE_INTEGER }),
    });
    for (let seq = 0; seq < parts; seq++) {
      // Asks ahead before each look at the queue. When nothing is coming, it sleeps until a part
      // is consumed or the delivery settles, then tries again.
      for (askAhead(); !coming.length && !isSettled; askAhead()) {
        await new Promise<void>((go) => {
          wake = go;
        });
      }
      // Parts are awaited in the order they were asked for, so the worker gets them in sequence
      // even if a later one arrives first. A failed fetch throws here and ends the delivery with
      // its code.
      const buf = await coming.shift();
      if (isSettled || !buf) return;
      // The buffer is transferred, not copied, and can't be used on this side afterwards.
      taken.postMessage({ t: 'part', seq, buf }, [buf]);
    }
    taken.postMessage({ t: 'end' });
  }

  // Errors that feed meets after the delivery has settled, such as its own aborted fetches, change
  // nothing, as fail returns at once then.
  feed().catch((error: unknown) => fail(error instanceof ReceiveStreamError ? error.code : 'internal'));
  return promise;
}

/** The browser frees the files of a worker that was ended a moment later. */
async function removeSoon(temps: Pick<TempStore, 'remove'>, name: string): Promise<void> {
  // Up to ten tries with 100 ms after each failed one. A file that is already gone counts as
  // removed, and after the last try it returns without throwing, so a file that stays locked
  // doesn't keep fail from rejecting.
  for (let tries = 0; tries < 10; tries++) {
    try {
      return await temps.remove(name);
    } catch (error) {
      if ((error as DOMException).name === 'NotFoundError') return;
      await pause(100);
    }
  }
}

type Done = Extract<DecryptWorkerMessage, { t: 'done' }>;
