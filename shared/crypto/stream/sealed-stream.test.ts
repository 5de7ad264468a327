/*
 * Seals contents into streams of frames and opens them again, to show that a whole stream comes
 * back byte for byte and that a damaged or misused one ends in a known error. Contents pass
 * through a writer into one byte array, which a reader then takes in pieces or `openFrames` takes
 * at once. A writer needs its calls in order: the pushes of an entry, `nextEntry` before the
 * following one, then `final`. A reader gives its result only after the last push. The last two
 * tests seal with the file encryptor instead, and the same opening code has to recognise that form
 * by itself.
 */
import { createHash, randomBytes } from 'node:crypto';
import { expect, test } from 'vitest';
import { createFileEncryptor, encryptFile } from './file-encryptor.ts';
import { FILE_FRAME_BYTES, type FrameHeader, headerFrameBytes, PREAMBLE_BYTES } from './format.ts';
import { createFrameReader, openFrames, type PlainChunk } from './frame-reader.ts';
import { createFrameWriter, joined, sealFrames } from './frame-writer.ts';
import { giveBack } from './give-back.ts';
import { frameStreamSize } from './layout.ts';
import { newFileKey } from './stream-keys.ts';

/**
 * The name has 16 characters but 19 bytes in UTF-8, since the dash takes three and the "ä" two, so
 * a mix-up of characters and bytes would show.
 */
const file: FrameHeader = { f: 2, kind: 'file', name: 'Plan – März.html', type: 'text/html' };
const sha256 = (bytes: Uint8Array) => createHash('sha256').update(bytes).digest('hex');

function bundle(names: string[], pk?: 1): FrameHeader {
  const entries = names.map((name) => ({ role: 'file', name, type: 'text/plain' }));
  return { f: 2, kind: 'bundle', name: 'All', type: 'x', manifest: { entries }, ...(pk ? { pk } : {}) };
}

/**
 * Gives the writer the true sizes beforehand, so it would throw if the pushes added up to anything
 * else. With the default piece, 200,000 bytes go in as 70,001, 70,001 and 59,998.
 */
function sealed(key: Uint8Array, header: FrameHeader, contents: Uint8Array[], piece = 70_001): Uint8Array {
  const writer = createFrameWriter(key, header, { expectedSizes: contents.map(({ length }) => length) });
  const out: Uint8Array[] = [];
  for (const [index, content] of contents.entries()) {
    // A writer starts out on entry 0, so only later entries need the step. An empty content pushes
    // nothing at all and exists through this step alone.
    if (index) out.push(...writer.nextEntry());
    for (let at = 0; at < content.length; at += piece)
      out.push(...writer.push(content.subarray(at, at + piece)));
  }
  return joined([...out, ...writer.final()]);
}

/**
 * Sorts the chunks by entry and insists that each begins where the one before it in the same entry
 * ended, so a gap, an overlap or a repeat fails here. An entry number past `count` fails too,
 * because its expected offset is undefined.
 */
function perEntry(chunks: PlainChunk[], count: number): Buffer[] {
  const found = Array.from({ length: count }, () => [] as Uint8Array[]);
  const offsets = new Array<number>(count).fill(0);
  for (const { entry, offset, data } of chunks) {
    expect(offset).toBe(offsets[entry]);
    offsets[entry] = offset + data.length;
    found[entry]?.push(data);
  }
  return found.map((parts) => Buffer.concat(parts));
}

test('what is sealed arrives whole, in pieces of any size', () => {
  const cases: [FrameHeader, number[]][] = [
    [file, [0]],
    [file, [16_377]],
    [file, [16_378]],
    [{ ...file, kind: 'answer', askId: 'a1' }, [3_000_000]],
    [bundle(['a', 'b', 'c']), [0, 16_377, 50_000]],
    [bundle(['a', 'b', 'c', 'd'], 1), [5, 0, 200_000, 0]],
  ];
  for (const [header, sizes] of cases) {
    const key = newFileKey();
    const contents = sizes.map((size) => randomBytes(size));
    const stream = sealed(key, header, contents);
    // The size worked out from header and lengths alone has to match what was really written, to
    // the byte.
    expect(stream.length).toBe(frameStreamSize(header, sizes));
    // The first round cuts longer streams without regard to where frames begin, so the reader must
    // hold on to half a frame between pushes; the second gives it everything in one push.
    for (const piece of [9973, stream.length]) {
      const reader = createFrameReader(key, { onRead: giveBack });
      const chunks: PlainChunk[] = [];
      for (let at = 0; at < stream.length; at += piece)
        chunks.push(...reader.push(stream.slice(at, at + piece)));
      expect(perEntry(chunks, sizes.length).map(sha256)).toEqual(contents.map(sha256));
      const result = reader.done();
      expect(result.header).toEqual(header);
      expect(result.entries).toEqual(contents.map((bytes) => ({ size: bytes.length, sha256: sha256(bytes) })));
      // A bundle describes its files in the manifest, so it has no single file header to give.
      expect(result.fileHeader?.kind).toBe(header.kind === 'bundle' ? undefined : header.kind);
    }
  }
});

test('a stream with any bit changed, cut, repeated or put in another order is refused', () => {
  const key = newFileKey();
  const stream = sealed(key, bundle(['a', 'b'], 1), [randomBytes(40_000), Buffer.from('the end')]);
  // A reader may notice damage while it is fed or only at the end, as with a cut stream, so a
  // throw from either call counts. Each try needs a new reader, because one that has refused stays
  // that way.
  const refused = (changed: Uint8Array) => {
    const reader = createFrameReader(key);
    try {
      reader.push(changed);
      reader.done();
    } catch {
      return true;
    }
    return false;
  };
  // Without this check the test would also pass if the reader refused everything.
  expect(refused(stream)).toBe(false);
  // Tries each of the bytes 0 to 120, then every 997th. The bit moves along with the position:
  // byte 10 has bit 2 flipped, byte 1117 bit 5.
  for (let at = 0; at < stream.length; at += at < 120 ? 1 : 997) {
    const changed = stream.slice();
    changed[at] = (changed[at] ?? 0) ^ (1 << (at % 8));
    expect(refused(changed), `bit of byte ${at}`).toBe(true);
    expect(refused(stream.subarray(0, at)), `cut at ${at}`).toBe(true);
  }
  const frames: Uint8Array[] = [];
  for (let at = PREAMBLE_BYTES; at < stream.length; ) {
    // A frame opens with its length in four big-endian bytes that don't count themselves, hence
    // the 4: a stated 100 means 104 bytes in all. The view counts from the start of the buffer, so
    // `stream` has to begin at the buffer's first byte.
    const length = 4 + new DataView(stream.buffer, at).getUint32(0);
    frames.push(stream.subarray(at, at + length));
    at += length;
  }
  const preamble = stream.subarray(0, PREAMBLE_BYTES);
  // Stops one short of the end because a swap needs a following frame. The last frame therefore
  // takes part in a swap, but is neither doubled nor left out here.
  for (let index = 0; index < frames.length - 1; index++) {
    const swapped = frames.toSpliced(index, 2, frames[index + 1] as Uint8Array, frames[index] as Uint8Array);
    const doubled = frames.toSpliced(index, 0, frames[index] as Uint8Array);
    expect(refused(joined([preamble, ...swapped]))).toBe(true);
    expect(refused(joined([preamble, ...doubled]))).toBe(true);
    expect(refused(joined([preamble, ...frames.toSpliced(index, 1)]))).toBe(true);
  }
  expect(refused(joined([stream, new Uint8Array(1)]))).toBe(true);
});

test('a wrong key and a foreign file are known at once, and the reader stays refused', () => {
  const stream = sealFrames(newFileKey(), file, Buffer.from('words'));
  const reader = createFrameReader(newFileKey());
  // The first 60 bytes are enough to tell a wrong key. After that even an empty push repeats the
  // first error, so a caller can't carry on by ignoring it.
  expect(() => reader.push(stream.subarray(0, 60))).toThrow('bad-commitment');
  expect(() => reader.push(new Uint8Array(0))).toThrow('bad-commitment');
  expect(() => reader.done()).toThrow('bad-commitment');
  // Fifteen bytes of something else are refused straight away; the reader doesn't wait for more.
  expect(() => createFrameReader(newFileKey()).push(Buffer.from('<!doctype html>'))).toThrow(
    'not-a-teammate-stream',
  );
  expect(() => createFrameReader(new Uint8Array(31))).toThrow('bad key');
});

test('a key seals one stream', () => {
  const key = newFileKey();
  sealFrames(key, file, new Uint8Array(1));
  // Header and content are the same as before, yet it fails: the key alone decides.
  expect(() => sealFrames(key, file, new Uint8Array(1))).toThrow('key-reuse');
});

test('the header can be written last', () => {
  const key = newFileKey();
  const writer = createFrameWriter(key, { ...file, name: '' }, { deferHeader: true });
  const stream = joined([...writer.push(Buffer.from('found later')), ...writer.final()]);
  // The header's place is held by zeros until it is known. Its size follows from the kind, not
  // from the name, so a longer name still fits, but the kind has to stay as planned.
  expect(
    stream.subarray(PREAMBLE_BYTES, PREAMBLE_BYTES + headerFrameBytes('file')).every((byte) => !byte),
  ).toBe(true);
  expect(() => writer.sealHeader({ ...file, kind: 'answer' })).toThrow('kind differs from the plan');
  // The refused attempt above used nothing up, so the header can still be sealed once.
  stream.set(writer.sealHeader(file), PREAMBLE_BYTES);
  expect(openFrames(key, stream).result.fileHeader?.name).toBe(file.name);
  expect(() => writer.sealHeader(file)).toThrow('header sealed twice');
});

test('calls out of turn and sizes that change are refused', () => {
  const writer = createFrameWriter(newFileKey(), bundle(['a', 'b']));
  expect(() => writer.final()).toThrow('entries missing before final');
  writer.nextEntry();
  // Two names allow one step, from the first entry to the second.
  expect(() => writer.nextEntry()).toThrow('no next entry in the manifest');
  writer.final();
  expect(() => writer.final()).toThrow('final twice');
  expect(() => writer.push(new Uint8Array(1))).toThrow('push after final');
  expect(() => writer.sealHeader(file)).toThrow('header already sealed');
  const held = createFrameWriter(newFileKey(), file, { expectedSizes: [3] });
  held.push(new Uint8Array(2));
  expect(() => held.final()).toThrow('size-changed');
  // This byte would bring the total to the promised 3, but a writer that has failed doesn't
  // recover.
  expect(() => held.push(new Uint8Array(1))).toThrow('size-changed');
});

test.each<[string, Partial<FrameHeader>]>([
  ['a bundle needs a manifest', { kind: 'bundle' }],
  ['only a bundle has several entries', { manifest: { entries: [] } }],
  ['bad set size', { of: 0 }],
  ['only a bundle packs', { pk: 1 }],
  ['header too long', { name: 'n'.repeat(2000) }],
])('"%s"', (detail, change) => {
  // Titles double as the expected messages. A manifest on a plain file gives the same message as a
  // bundle without one, so that row has its own title and is mapped back here.
  const expected = detail.startsWith('only a bundle has') ? 'a bundle needs a manifest' : detail;
  expect(() => createFrameWriter(newFileKey(), { ...file, ...change })).toThrow(expected);
});

test('digests can be proven by whoever keeps the bytes', () => {
  const key = newFileKey();
  const words = Buffer.from('kept elsewhere');
  const stream = sealFrames(key, file, words);
  const reader = createFrameReader(key, { deferHash: true });
  reader.push(stream);
  // With `deferHash` the caller brings the digests, so the plain ending is closed. Asking for it
  // does no harm: `doneDeferred` still works afterwards.
  expect(() => reader.done()).toThrow('deferHash reader');
  const { claims, verify } = reader.doneDeferred();
  expect(claims).toEqual([{ size: words.length, sha256: sha256(words) }]);
  expect(verify([sha256(words)]).fileHeader?.name).toBe(file.name);
  expect(() => verify([sha256(words)])).toThrow('verify twice');
  // The same key may open a stream again; the rule of one use is for sealing.
  const other = createFrameReader(key, { deferHash: true });
  other.push(stream);
  expect(() => other.doneDeferred().verify([])).toThrow('digest count');
  // A wrong number of digests spoils the reader for good, so asking again repeats the error.
  expect(() => other.doneDeferred()).toThrow('digest count');
});

test('a stream of the first form is opened too, and refused when it is not whole', () => {
  for (const size of [0, 5000, FILE_FRAME_BYTES, FILE_FRAME_BYTES + 1]) {
    const key = newFileKey();
    const bytes = randomBytes(size);
    const stream = encryptFile(key, { v: 2, kind: 'answer', name: 'Reply.txt', type: 'text/plain' }, bytes);
    const { data, result } = openFrames(key, stream);
    expect(sha256(Buffer.concat(data))).toBe(sha256(bytes));
    // Nothing tells `openFrames` which form it gets; it reports version 1 from the bytes
    // themselves.
    expect(result).toMatchObject({ version: 1, total: stream.length, manifest: { kind: 'answer' } });
    const broken: [Uint8Array, string][] = [
      [stream.subarray(0, -1), 'missing-final'],
      [joined([stream, new Uint8Array(2)]), 'trailing-bytes'],
      [stream.with(30, (stream[30] ?? 0) ^ 1), 'frame-did-not-open'],
    ];
    for (const [changed, code] of broken) expect(() => openFrames(key, changed)).toThrow(code);
  }
});

test('a file shorter than its header says, or another one, is refused', () => {
  const header = { v: 1 as const, name: 'a', type: '', size: 4, sha256: sha256(Buffer.from('abcd')) };
  const stream = (key: Uint8Array, content: string) => {
    const encryptor = createFileEncryptor(key);
    return joined([
      ...encryptor.header(header),
      ...encryptor.push(Buffer.from(content)),
      ...encryptor.finish(),
    ]);
  };
  // The header promises four bytes with the digest of "abcd". "abc" is too short, "abce" has the
  // right size but another digest, and the fifth byte of "abcde" lies past the stated size, where
  // only zeros may stand.
  for (const [content, code] of [
    ['abc', 'size-mismatch'],
    ['abce', 'hash-mismatch'],
    ['abcde', 'bad-padding'],
  ] as const) {
    const key = newFileKey();
    expect(() => openFrames(key, stream(key, content))).toThrow(code);
  }
});
