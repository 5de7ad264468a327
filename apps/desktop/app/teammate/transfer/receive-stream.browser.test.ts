/*
 * Runs whole deliveries through receiveStream in a browser: files are sealed into parts, served
 * from memory, opened by a real worker and compared with what was sent. The failing cases then
 * check that the right code comes out and that no temporary file stays behind. The last test puts
 * a scripted worker and store in place of the real ones, to reach a mismatch that is hard to bring
 * about otherwise. Temporary files are shared by the tests, so they are cleared after each.
 */
import { afterEach, expect, test } from 'vitest';
import { sha256Hex } from '#shared/crypto/digests.ts';
import { newFileKey } from '#shared/crypto/stream/stream-keys.ts';
import { sealedStream } from '#shared/teammate/transfer/sealed-stream.ts';
import { streamHeader } from '#shared/teammate/transfer/stream-header.ts';
import type { DecryptWorkerMessage } from '../../private-share/decrypt/messages.ts';
import { opfsTempStore, tempNames } from '../../private-share/decrypt/temp-store.ts';
import { arrivalHeader } from './arrival.ts';
import { ReceiveStreamError } from './receive-error.ts';
import { type ReceiveOptions, receiveStream } from './receive-stream.ts';
import { removeLeftTemporaries } from './temporaries.ts';
import { type DecryptWorker, prewarmDecryptWorker } from './warm-worker.ts';

const MIB = 1_048_576;
const binding = { askId: 'a1', targetId: 't1' };

afterEach(async () => {
  for (const name of await tempNames()) await opfsTempStore.remove(name);
});

async function sent(files: { name: string; type: string; bytes: Uint8Array<ArrayBuffer> }[]) {
  const key = newFileKey();
  const entries = files.map(({ bytes }) => ({
    sizeBytes: bytes.length,
    async *pieces() {
      yield bytes;
    },
  }));
  const stream = sealedStream(key, streamHeader(files, binding), entries);
  const parts = await Array.fromAsync(stream.read());
  expect(parts).toHaveLength(stream.parts);
  // Each fetch hands out a copy, because receiveStream transfers the buffer to the worker and
  // leaves it empty here. Without the copy, a delivery could be received just once.
  const fetchPart: ReceiveOptions['fetchPart'] = async (part) => parts[part]!.slice().buffer;
  return { key, parts: parts.length, fetchPart };
}

function file(name: string, type: string, size: number) {
  // The pattern repeats after 251 bytes, which doesn't divide a block of a power of two, so
  // swapped or missing blocks would change the hash.
  return { name, type, bytes: new Uint8Array(size).map((_, at) => (at * 31) % 251) };
}

test('what was sent comes out as files, the large ones beside the memory until they are let go', async () => {
  prewarmDecryptWorker();
  // These cover a small file, an empty one with a path in its name, and one of 33 MiB that has to
  // go to the private file system.
  const files = [
    file('Lease.pdf', 'application/pdf', 5000),
    file('../page.html', 'text/html', 0),
    file('film.mp4', 'video/mp4', 33 * MIB),
  ];
  const delivery = await sent(files);
  const heard: unknown[] = [];
  const { entries, release, timings } = await receiveStream({
    ...delivery,
    // The cast discards the number that push returns; onHeader may answer with "abort" or
    // undefined.
    onHeader: (header) => void heard.push(arrivalHeader(header)) as undefined,
  });
  expect(heard).toMatchObject([
    { kind: 'bundle', entries: [{ name: 'Lease.pdf' }, {}, { type: 'video/mp4' }] },
  ]);
  expect(entries.map(({ name, type, where }) => [name, type, where])).toEqual([
    ['Lease.pdf', 'application/pdf', 'memory'],
    // An address of it would run as a page of the app.
    ['page.html', 'text/plain', 'memory'],
    ['film.mp4', 'video/mp4', 'opfs'],
  ]);
  for (const [index, { blob, sha256 }] of entries.entries()) {
    expect(sha256Hex(new Uint8Array(await blob.arrayBuffer()))).toBe(sha256Hex(files[index]!.bytes));
    expect(sha256).toBe(sha256Hex(files[index]!.bytes));
  }
  expect(timings.workerDecryptMs).toBeGreaterThan(0);
  // The array passed in is itself wiped, not a copy of it.
  expect(delivery.key.every((byte) => byte === 0)).toBe(true);

  // Another page may clean up meanwhile.
  await removeLeftTemporaries();
  // The film is still held by this page, so the clean-up has to pass over it until release.
  expect(await tempNames()).toHaveLength(1);
  await release();
  expect(await tempNames()).toEqual([]);
});

test('nothing remains of a delivery that is refused, changed, cut off or cancelled', async () => {
  const delivery = await sent([file('film.mp4', 'video/mp4', 40 * MIB)]);
  const cases: [string, (delivery: ReceiveOptions) => Partial<ReceiveOptions>][] = [
    ['wrong-ask', () => ({ onHeader: () => 'abort' })],
    [
      'frame-did-not-open',
      ({ fetchPart }) => ({
        async fetchPart(part, signal) {
          const bytes = await fetchPart(part, signal);
          // One flipped bit is enough to fail the frame. Part 38 is asked for once at least 35
          // parts are consumed, so the worker is well into the film by then.
          if (part === 38) new Uint8Array(bytes)[77]! ^= 1;
          return bytes;
        },
      }),
    ],
    [
      'gone',
      ({ fetchPart }) => ({
        fetchPart: (part, signal) =>
          part < 38 ? fetchPart(part, signal) : Promise.reject(new ReceiveStreamError('gone')),
      }),
    ],
    [
      'aborted',
      ({ fetchPart }) => {
        const cancel = new AbortController();
        return {
          signal: cancel.signal,
          fetchPart(part, signal) {
            // Cancels from inside a fetch, while earlier parts are still under way.
            if (part === 38) cancel.abort();
            return fetchPart(part, signal);
          },
        };
      },
    ],
  ];
  for (const [code, change] of cases) {
    // A run that fails wipes its key, so each case gets a copy. With the shared array, the second
    // case would start with zeros.
    const receiving = receiveStream({ ...delivery, key: delivery.key.slice(), ...change(delivery) });
    await expect(receiving).rejects.toMatchObject({ code });
    // Checked straight after the rejection: the removal must be over before the caller hears of
    // the failure.
    expect(await tempNames(), code).toEqual([]);
  }
});

test('a file that can’t be read back whole is no file', async () => {
  const delivery = await sent([file('a.txt', 'text/plain', 10)]);
  const removed: string[] = [];
  // The worker claims 10 bytes, while the store below gives back the 9 of "nine byte".
  const entry = { size: 10, sha256: '' };
  const done = {
    t: 'done',
    result: {
      entries: [entry],
      manifest: { kind: 'file', entries: [{ name: 'a.txt', type: '', role: 'file' }] },
    },
    storage: [{ entry: 0, kind: 'opfs', name: 'spilled' }],
    buffers: [],
    ms: { decrypt: 0, hash: 0 },
  } as unknown as DecryptWorkerMessage;
  const worker: DecryptWorker = {
    onmessage: null,
    onerror: null,
    terminate() {},
    // Answers at once, within postMessage, and stays silent on the key and the parts. As it never
    // reports "consumed", this works for a stream of at most four parts, which are all asked for
    // ahead.
    postMessage({ t }) {
      const said = t === 'warm' ? { t: 'warm-ready' } : t === 'end' ? done : null;
      if (said) this.onmessage?.({ data: said } as MessageEvent<DecryptWorkerMessage>);
    },
  };
  const temps = {
    blob: async () => new Blob(['nine byte']),
    remove: async (name: string) => void removed.push(name),
  };
  const receiving = receiveStream({ ...delivery, temps, takeWorker: async () => worker });
  await expect(receiving).rejects.toMatchObject({ code: 'temp-read' });
  expect(removed).toEqual(['spilled']);
});
