import { type FileHandle, mkdtemp, open, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { sealFrames } from '#shared/crypto/stream/frame-writer.ts';
import { newFileKey } from '#shared/crypto/stream/stream-keys.ts';
import { openHere } from './open-here.ts';

const plain = crypto.getRandomValues(new Uint8Array(50_000));
let place: string;

beforeEach(async () => {
  place = await mkdtemp(join(tmpdir(), 'lx-open-here-'));
});
afterEach(async () => {
  vi.restoreAllMocks();
  await rm(place, { recursive: true });
});

/** As a disk does that is nearly full: it takes what there is room for, and refuses only the next write. */
async function leaveRoom(bytes: number): Promise<void> {
  const some = await open(join(place, 'some'), 'w');
  await some.close();
  const files = Object.getPrototypeOf(some) as FileHandle;
  const write = files.write as (...given: unknown[]) => Promise<never>;
  let room = bytes;
  vi.spyOn(files, 'write').mockImplementation(function (this: FileHandle, ...given: unknown[]) {
    const [data, at, length, offset] = given as [Uint8Array, number, number, number];
    if (!room) return Promise.reject(Object.assign(new Error('no space'), { code: 'ENOSPC' }));
    const part = Math.min(length, room, 20_000);
    room -= part;
    return write.call(this, data, at, part, offset);
  });
}

async function opened(): Promise<Buffer> {
  const key = newFileKey();
  const opening = openHere({ key, place });
  try {
    await opening.take([sealFrames(key, { kind: 'file', name: 'film', type: '' }, plain)]);
    await opening.prove();
  } finally {
    await opening.end();
  }
  return readFile(join(place, '0'));
}

test('a disk that takes a part at a time gets the whole file', async () => {
  await leaveRoom(50_000);
  expect((await opened()).equals(plain)).toBe(true);
});

test('a file for whose last bytes the disk has no room isn’t taken for whole', async () => {
  await leaveRoom(49_999);
  await expect(opened()).rejects.toThrow('no space');
});
