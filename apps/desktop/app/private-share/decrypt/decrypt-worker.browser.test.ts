/*
 * Checks the decryption worker in a real browser, and its session by itself with a store held in
 * memory. Deliveries are sealed here with the frame writer, cut into parts and sent as the
 * messages a screen would send. The worker's answers are gathered up to `done` or `error` and
 * compared with the plaintext. The failure cases go straight to a session, so that the temporary
 * files can be counted after each one.
 */
import { afterEach, expect, test } from 'vitest';
import { sha256Hex } from '#shared/crypto/digests.ts';
import type { FrameHeader } from '#shared/crypto/stream/format.ts';
import { createFrameWriter, joined } from '#shared/crypto/stream/frame-writer.ts';
import { newFileKey } from '#shared/crypto/stream/stream-keys.ts';
import type { DecryptRequest, DecryptWorkerMessage } from './messages.ts';
import { createDecryptSession } from './session.ts';
import { startDecryptWorker } from './start-worker.ts';
import { opfsTempStore, type TempStore } from './temp-store.ts';

type Message<T extends DecryptWorkerMessage['t']> = Extract<DecryptWorkerMessage, { t: T }>;
const MIB = 1_048_576;
/**
 * Workers still to be ended. `splice(0)` empties the list as it hands them over, so none is
 * terminated again after a later test.
 */
const started: Worker[] = [];
afterEach(() => {
  for (const worker of started.splice(0)) worker.terminate();
});

/**
 * Each entry is filled with its index plus one, so mixed-up entries would have other digests.
 * `nextEntry` comes before every entry but the first: sizes `[5, 0, 10]` give push, next, push,
 * next, push, final.
 */
function delivery(sizes: number[]) {
  const key = newFileKey();
  const entries = sizes.map((_, index) => ({
    role: 'file',
    name: `${index}.bin`,
    type: 'application/octet-stream',
  }));
  const header: FrameHeader = { f: 2, kind: 'bundle', name: 'All', type: '', manifest: { entries } };
  const contents = sizes.map((size, entry) => new Uint8Array(size).fill(entry + 1));
  const writer = createFrameWriter(key, header);
  const stream = joined([
    ...contents.flatMap((bytes, index) => [...(index ? writer.nextEntry() : []), ...writer.push(bytes)]),
    ...writer.final(),
  ]);
  return { key, stream, contents };
}

/**
 * Turns a sealed stream into the messages of a screen: the key, parts of at most 1 MiB numbered
 * from 0, then the end. The key is copied because the session overwrites the one it is given with
 * zeros, and the cases below use the same key again.
 */
function requests(stream: Uint8Array, key: Uint8Array, more: object = {}): DecryptRequest[] {
  const parts: DecryptRequest[] = [];
  for (let at = 0; at < stream.length; at += MIB) {
    parts.push({ t: 'part', seq: parts.length, buf: stream.slice(at, at + MIB).buffer });
  }
  return [{ t: 'key', key: key.slice(), ...more }, ...parts, { t: 'end' }];
}

/** Everything that the worker says until it is done or has failed. */
function heard(worker: Worker, messages: DecryptRequest[]): Promise<DecryptWorkerMessage[]> {
  const said: DecryptWorkerMessage[] = [];
  return new Promise((resolve, reject) => {
    // A worker that can't start says nothing, so without this the promise would stay open until
    // the test timed out.
    worker.onerror = (event) => reject(new Error(event.message));
    worker.onmessage = ({ data }: MessageEvent<DecryptWorkerMessage>) => {
      said.push(data);
      if (data.t === 'done' || data.t === 'error') resolve(said);
    };
    for (const message of messages) worker.postMessage(message);
  });
}

function newWorker(): Worker {
  const worker = startDecryptWorker();
  started.push(worker);
  return worker;
}

test('a delivery comes whole out of the worker: small files in memory, large ones as files', async () => {
  for (const [spill, sizes] of [
    [false, [2 * MIB, 0, 33 * MIB]],
    [true, [5 * MIB, 0, 10]],
  ] as const) {
    const { key, stream, contents } = delivery([...sizes]);
    const said = await heard(newWorker(), requests(stream, key, { spill, progressiveBytes: 1000 }));
    const done = said.at(-1) as Message<'done'>;
    expect(done.t, JSON.stringify(done)).toBe('done');
    // Without spilling, 2 MiB stay in memory and the 33 MiB entry outgrows the limit, so only
    // entry 2 is a file. With spilling, every entry that has bytes becomes one; the empty entry 1
    // still comes as a buffer.
    expect(done.storage.map(({ entry }) => entry)).toEqual(spill ? [0, 2] : [2]);
    const got = new Map(done.buffers.map(({ entry, buf }) => [entry, new Uint8Array(buf)]));
    for (const { entry, name } of done.storage) {
      got.set(entry, new Uint8Array(await (await opfsTempStore.blob(name, 'x')).arrayBuffer()));
      // After `done` the worker no longer removes these files, so the test has to.
      await opfsTempStore.remove(name);
    }
    expect(contents.map((_, entry) => sha256Hex(got.get(entry) as Uint8Array))).toEqual(
      contents.map(sha256Hex),
    );
    expect(said.filter(({ t }) => t === 'header')).toHaveLength(1);
    const frames = said.filter((message): message is Message<'frame'> => message.t === 'frame');
    expect(frames.reduce((sum, { len }) => sum + len, 0)).toBe(1000);
    const consumed = said.filter((message): message is Message<'consumed'> => message.t === 'consumed');
    expect(consumed.at(-1)?.bytesIn).toBe(stream.length);
  }
});

test('nothing of a delivery that is changed, incomplete or given up remains', async () => {
  const files = new Map<string, Uint8Array>();
  const temps: TempStore = {
    async create(name) {
      files.set(name, new Uint8Array(0));
      const bytes = () => files.get(name) ?? new Uint8Array(0);
      return {
        write: (more) => void files.set(name, joined([bytes(), more])),
        readAt: (offset, length) => bytes().subarray(offset, offset + length),
        close() {},
      };
    },
    async remove(name) {
      files.delete(name);
      // Fails after deleting whenever an odd number of files is left. With two files the first
      // removal throws, and the second must still take place.
      if (files.size % 2) throw new Error('busy');
    },
    blob: () => Promise.reject(new Error('none')),
  };
  const said: DecryptWorkerMessage[] = [];
  const session = () => createDecryptSession({ post: (message) => said.push(message), temps });
  const { key, stream } = delivery([2 * MIB, 5000]);
  const changed = stream.slice();
  changed[stream.length - 9000] = (changed[stream.length - 9000] ?? 0) ^ 1;
  const spill = { spill: true };
  // Index 0 is the key, so `toSpliced(2, 1)` takes out part 1, and part 2 arrives where 1 is due.
  // `with(-1, …)` puts an abort in place of the end. The last case ends a stream that had no
  // parts.
  const cases: [DecryptRequest[], string][] = [
    [requests(changed, key, spill), 'frame-did-not-open'],
    [requests(stream.subarray(0, -1), key, spill), 'missing-final'],
    [requests(stream, key, spill).toSpliced(2, 1), 'out-of-order'],
    [requests(stream, newFileKey(), spill), 'bad-commitment'],
    [requests(stream, key, spill).with(-1, { t: 'abort' }), 'aborted'],
    [[{ t: 'key', key: newFileKey(), spill: true }, { t: 'end' }], 'out-of-order'],
  ];
  for (const [messages, code] of cases) {
    said.length = 0;
    const { handle } = session();
    for (const message of messages) void handle(message);
    // The messages above aren't awaited. The session handles them in order, so once this abort is
    // answered they are all done, and a session that has already failed still answers `aborted`.
    await handle({ t: 'abort' });
    const errors = said.filter((message): message is Message<'error'> => message.t === 'error');
    expect(errors.map((error) => error.code)).toEqual([code, 'aborted']);
    expect(files.size).toBe(0);
    expect(said.some(({ t }) => t === 'done')).toBe(false);
  }
});

test('the cipher is loaded once, ahead of the stream', async () => {
  const said = await new Promise<DecryptWorkerMessage>((resolve) => {
    const worker = newWorker();
    worker.onmessage = ({ data }) => resolve(data);
    worker.postMessage({ t: 'warm', impl: 'libsodium' } satisfies DecryptRequest);
  });
  expect(said).toEqual({ t: 'warm-ready' });
});
