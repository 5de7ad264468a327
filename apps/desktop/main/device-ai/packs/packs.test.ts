import { execFileSync } from 'node:child_process';
import { createHash, createHmac, randomBytes } from 'node:crypto';
import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { DeviceModelEntry } from '#shared/device-ai/model-choice.ts';
import { downloadModel } from './download.ts';
import { fetchLinks } from './links.ts';
import { ModelInstaller } from './model-installer.ts';
import { legacyPath, readParts, receivedBytes } from './parts-record.ts';
import { installedFolder, removeHalfUnpacked, unpack } from './unpack.ts';

/**
 * The slow and stuck answers cut a piece into four parts of 1024 bytes, so this size and those
 * numbers belong together.
 */
const PIECE = 4096;
let folder: string;
let server: Server;
let archive: Buffer;
let model: DeviceModelEntry;
/** What the service does with a piece. */
let serve: (start: number) => 'good' | 'broken' | 'lost' | 'slow' | 'stuck';
/**
 * Piece numbers in the order they were requested, repeats included.
 */
let asked: number[];

beforeEach(async () => {
  folder = mkdtempSync(join(tmpdir(), 'lx-packs-'));
  mkdirSync(join(folder, 'tiny'));
  // Random content makes each piece differ. With tar's headers around it the archive is longer
  // than three pieces, so pieces 0, 1 and 2 are full ones.
  writeFileSync(join(folder, 'tiny', 'model.gguf'), randomBytes(3 * PIECE));
  execFileSync('tar', ['-cf', join(folder, 'made.tar'), '-C', folder, 'tiny']);
  archive = readFileSync(join(folder, 'made.tar'));
  // The source has the very name under which unpack installs the model, so it goes before a test
  // begins.
  rmSync(join(folder, 'tiny'), { recursive: true });
  const sha256 = createHash('sha256').update(archive).digest('hex');
  model = { id: 'tiny', variants: ['pc-standard'], bytes: archive.length, sha256 };
  const key = randomBytes(32);
  serve = () => 'good';
  asked = [];
  server = createServer(async (request, response) => {
    const { port } = server.address() as AddressInfo;
    if (request.method === 'POST') {
      const body = JSON.parse(Buffer.concat(await Array.fromAsync(request)).toString());
      const links = body.ranges.map((range: object) => ({ ...range, url: `http://127.0.0.1:${port}/piece` }));
      response.end(JSON.stringify({ key: key.toString('base64'), links }));
      return;
    }
    const [, start, end] = /bytes=(\d+)-(\d+)/.exec(request.headers.range!)!.map(Number) as [
      number,
      number,
      number,
    ];
    asked.push(start / PIECE);
    const how = serve(start / PIECE);
    if (how === 'lost') return void response.destroy();
    // The range includes its end, subarray doesn't: bytes=4096-8191 is piece 1 and needs 8192
    // here.
    const bytes = archive.subarray(start, end + 1);
    // Signed before the bytes are reversed, so a 'broken' piece has the right length but a
    // signature that doesn't match.
    response.setHeader('X-LX-Piece', createHmac('sha256', key).update(bytes).digest('hex'));
    if (how === 'slow' || how === 'stuck')
      for (let at = 0; at < 4; at++) {
        // The last part runs to the end of the piece, whatever its length. A stuck answer sends
        // the first 1024 bytes and is never ended.
        response.write(bytes.subarray(at * 1024, at < 3 ? (at + 1) * 1024 : undefined));
        if (how === 'stuck') return;
        await new Promise((done) => setTimeout(done, 100));
      }
    if (how === 'slow') return void response.end();
    response.end(how === 'good' ? bytes : bytes.toReversed());
  });
  await new Promise<void>((done) => server.listen(0, '127.0.0.1', done));
});
afterEach(() => {
  server.close();
  rmSync(folder, { recursive: true });
});

function service(credential: string | null = 'token') {
  // The port is chosen by the system in beforeEach, so it can be read only when a test calls this.
  const { port } = server.address() as AddressInfo;
  return { origin: () => `http://127.0.0.1:${port}`, credential: () => credential, client: 'test' };
}
const download = (options = {}) =>
  downloadModel(folder, model, {
    service: service(),
    signal: new AbortController().signal,
    onProgress() {},
    piece: PIECE,
    ...options,
  });

test('a download that was stopped goes on where it was, and its model is there whole', async () => {
  const stop = new AbortController();
  const stopped = download({
    signal: stop.signal,
    // Stops once two pieces are counted, which leaves pieces 0 and 1 in the record for the next
    // download to build on.
    onProgress: (received: number) => received >= 2 * PIECE && stop.abort(),
  });
  await expect(stopped).rejects.toMatchObject({ code: 'cancelled' });
  expect(readParts(folder, model, PIECE).done).toEqual(new Set([0, 1]));
  // The record holds for one piece size only. Read with another, the same numbers would mean other
  // bytes, so nothing counts as done.
  expect(readParts(folder, model, PIECE * 2).done.size).toBe(0);
  asked = [];
  const whole = await download();
  expect(asked[0]).toBe(2);
  // A whole archive isn't an installed model yet; the folder counts only after unpack has written
  // its mark.
  expect(installedFolder(folder, model)).toBeNull();
  const installed = await unpack(folder, model, whole);
  expect(installedFolder(folder, model)).toBe(installed);
  expect(readFileSync(join(installed, 'model.gguf')).length).toBe(3 * PIECE);
});

test('a program that ended while it unpacked a model fetches nothing again, and takes no room twice', async () => {
  const whole = await download();
  // Looks like what is left when the program ends in the middle of unpacking. The checked archive
  // beside it still counts in full.
  mkdirSync(join(folder, 'tiny.unpacking', 'tiny'), { recursive: true });
  expect(receivedBytes(folder, model, PIECE)).toBe(model.bytes);
  removeHalfUnpacked(folder);
  expect(existsSync(join(folder, 'tiny.unpacking'))).toBe(false);
  // One piece of the archive holds less than the file that its header announces, so tar fails and
  // unpack must clear its working folder.
  writeFileSync(join(folder, 'cut.tar'), archive.subarray(0, PIECE));
  await expect(unpack(folder, model, join(folder, 'cut.tar'))).rejects.toThrow();
  expect(existsSync(join(folder, 'tiny.unpacking'))).toBe(false);
  expect(installedFolder(folder, model)).toBeNull();
  await unpack(folder, model, whole);
  // Unpacking has removed the archive and its verified mark, so nothing counts as received any
  // more.
  expect(receivedBytes(folder, model, PIECE)).toBe(0);
});

test('a lost connection is tried again, and a piece that was changed on its way is refused', async () => {
  const retries: boolean[] = [];
  let isFirst = true;
  serve = (at) => {
    // Only the first request for piece 1 is lost; the second try gets it.
    if (at !== 1 || !isFirst) return 'good';
    isFirst = false;
    return 'lost';
  };
  await download({ onRetry: (isRetrying: boolean) => retries.push(isRetrying) });
  expect(retries).toEqual([true, false]);
  // The archive counts as present only with both files. They go, so that the next download has to
  // fetch pieces again.
  rmSync(join(folder, 'tiny.tar.verified'));
  rmSync(join(folder, 'tiny.tar'));
  // Piece 2 is wrong at each request, so trying again can't rescue it.
  serve = (at) => (at === 2 ? 'broken' : 'good');
  await expect(download()).rejects.toMatchObject({ code: 'corrupt' });
});

test('a slow connection may take its time; a stuck one is tried again', async () => {
  const retries: boolean[] = [];
  let isFirst = true;
  serve = (at) => {
    if (at === 0) return 'slow';
    if (at !== 1 || !isFirst) return 'good';
    isFirst = false;
    return 'stuck';
  };
  // The slow piece takes about 400 ms in all but is never silent for much longer than 100, so 250
  // ms of quiet lets it pass and catches the stuck one.
  await download({ quietMs: 250, onRetry: (isRetrying: boolean) => retries.push(isRetrying) });
  expect(retries).toEqual([true, false]);
  expect(asked.slice(0, 3)).toEqual([0, 1, 1]);
});

test('an archive that is another one than was promised is thrown away', async () => {
  // Has the form of a SHA-256 but not the archive's value, so the pieces pass their own check and
  // the whole fails.
  model = { ...model, sha256: 'a'.repeat(64) };
  await expect(download()).rejects.toMatchObject({ code: 'corrupt' });
  expect(readParts(folder, model, PIECE)).toEqual({ done: new Set(), legacyPrefix: 0 });
  // The archive's top folder is still 'tiny', so unpack looks for 'other' and doesn't find it.
  model = { ...model, id: 'other' };
  await expect(unpack(folder, model, join(folder, 'made.tar'))).rejects.toThrow('pack layout');
  // Five bytes more than the model has; the prefix is capped at the model's size.
  writeFileSync(legacyPath(folder, model), Buffer.alloc(model.bytes + 5));
  expect(readParts(folder, model, PIECE).legacyPrefix).toBe(model.bytes);
});

test('only who is signed in gets links', async () => {
  await expect(fetchLinks(model, [], service(null))).rejects.toMatchObject({ code: 'signed-out' });
  await expect(
    fetchLinks(model, [], { ...service(), origin: () => 'http://127.0.0.1:1' }),
  ).rejects.toMatchObject({
    code: 'network',
  });
});

test('an installer tells how far it is, and what went wrong', async () => {
  const states: string[] = [];
  let isInstalled = false;
  const installer = new ModelInstaller({
    facts: { platform: 'linux', arch: 'x64', totalMemBytes: 1 },
    pick: () => ({ ok: true, variant: 'pc-standard', model }),
    installed: () => (isInstalled ? folder : null),
    partial: () => 0,
    // Exactly what is needed: nothing is there yet, so the model and its extra bytes make twice
    // its size.
    freeBytes: () => model.bytes * 2,
    extraBytes: () => model.bytes,
    log() {},
    async download(_, signal) {
      // Keeps the install running long enough for the second start to meet it.
      await new Promise((done) => void setTimeout(done, 20));
      signal.throwIfAborted();
      isInstalled = true;
      return folder;
    },
  });
  const { promise, resolve } = Promise.withResolvers<void>();
  installer.onChange(({ state }) => {
    states.push(state);
    if (state !== 'downloading') resolve();
  });
  expect(installer.status()).toMatchObject({ state: 'available', tier: 'standard' });
  // The second start only returns the status and tells nobody, so the list below has 'downloading'
  // once.
  expect([installer.start().state, installer.start().state]).toEqual(['downloading', 'downloading']);
  await promise;
  expect(states).toEqual(['downloading', 'installed']);
});
