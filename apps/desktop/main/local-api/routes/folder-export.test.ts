/*
 * Real folders of a temporary workspace are packed, and the answer's body is unzipped again to
 * compare what arrives with what was written. The tests share one store and one root, so each that
 * packs a folder has a top folder of its own. The body is packed while it is read, which is why a
 * test can change the workspace between two reads, and why rights must stay as they are until the
 * last one.
 */
import { randomBytes } from 'node:crypto';
import { chmodSync, chownSync, mkdirSync, mkdtempSync, rmSync, symlinkSync, utimesSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { unzipSync } from 'fflate';
import { afterAll, expect, test } from 'vitest';
import { PARTLY_HEADER } from '#shared/files/folder-export.ts';
import { RIGHTS_HOLD } from '../../files/rights-for-tests.ts';
import { LocalStore } from '../../workspace/local-store.ts';
import { readCall } from '../api-call.ts';
import { answerFolderExport } from './folder-export.ts';

const root = mkdtempSync(join(tmpdir(), 'lumivex-export-'));
const NOBODY = 65_534;
const store = new LocalStore(root, { moveToTrash: async () => {} });
afterAll(() => rmSync(root, { recursive: true }));

function ask(key: string) {
  // The route takes the key as a single path segment, so its slashes have to be encoded. That also
  // keeps the URL parser from resolving the dots in '~local/../..' before the store sees them.
  const url = new URL(`http://app.test/api/v1/workspaces/_/folders/${encodeURIComponent(key)}/export`);
  return answerFolderExport(store, readCall({ method: 'GET', url }));
}

test('a folder unpacks byte for byte under its own name, without what is hidden or only linked', async () => {
  // The film is stored as it is because of its ending, while the others are deflated. The empty
  // file yields no chunk and gets only the closing push.
  const files = {
    'Été/page.html': Buffer.from('<p>à la mer</p>'.repeat(20_000)),
    'Été/media/film.mp4': randomBytes(200_000),
    'Été/data.bin': randomBytes(200_000),
    'Été/empty.txt': Buffer.alloc(0),
  };
  for (const [rel, bytes] of Object.entries(files)) await store.write(`Trips/${rel}`, bytes);
  await store.write('secret.html', 'secret');
  for (const name of ['later', '.git']) mkdirSync(join(root, 'Trips/Été', name));
  symlinkSync(join(root, 'secret.html'), join(root, 'Trips/Été/link.html'));
  // Time 0 lies in 1970, before the first year a zip can hold, so the export has to raise it.
  utimesSync(join(root, 'Trips/Été/empty.txt'), 0, 0);

  const unpacked = unzipSync(await new Response((await ask('~local/Trips/Été'))!.body).bytes());
  expect(Object.keys(unpacked).sort()).toEqual([...Object.keys(files), 'Été/later/', 'Été/media/'].sort());
  for (const [name, bytes] of Object.entries(files)) expect(bytes.equals(unpacked[name]!), name).toBe(true);
});

test('a folder that gets another name while it is sent arrives whole, as it was called', async () => {
  const names = ['a.bin', 'b.bin', 'c.bin'];
  for (const name of names) await store.write(`Talks/2026/${name}`, randomBytes(300_000));
  const answer = await ask('~local/Talks/2026');
  const reader = (answer!.body as ReadableStream<Uint8Array>).getReader();
  // Packing has begun under the old name once this chunk is here; files opened after the rename
  // have to be found under Lectures.
  const parts = [(await reader.read()).value!];
  await store.rename('Talks', 'Lectures');
  for (let part = await reader.read(); !part.done; part = await reader.read()) parts.push(part.value);
  expect(Object.keys(unzipSync(Buffer.concat(parts))).sort()).toEqual(names.map((name) => `2026/${name}`));
});

test.runIf(RIGHTS_HOLD)('what may not be read is left out, and the answer says so', async () => {
  for (const name of ['open.txt', 'shut.txt', 'shut/in.txt']) await store.write(`Mixed/${name}`, name);
  const whole = await ask('~local/Mixed');
  expect(whole!.headers).not.toHaveProperty(PARTLY_HEADER);
  // The file and the folder count once each, which makes 2. What lies in the shut folder is never
  // seen, so it adds nothing.
  const shut = ['shut.txt', 'shut'].map((name) => join(root, 'Mixed', name));
  for (const path of shut) chmodSync(path, 0);
  // An administrator may read everything.
  const isAdministrator = process.getuid?.() === 0;
  if (isAdministrator) {
    for (const path of [root, join(root, 'Mixed'), join(root, 'Mixed/open.txt')])
      chownSync(path, NOBODY, NOBODY);
    process.seteuid!(NOBODY);
  }
  const answer = await ask('~local/Mixed');
  const unpacked = unzipSync(await new Response(answer!.body).bytes());
  // The body has been read to its end by now. The rights come back before the chmod, which needs
  // the owner or an administrator, and before any expectation can fail.
  if (isAdministrator) process.seteuid!(0);
  for (const path of shut) chmodSync(path, 0o755);
  expect(answer!.headers).toMatchObject({ [PARTLY_HEADER]: '2' });
  expect(Object.keys(unpacked).sort()).toEqual(['Mixed/open.txt', 'Mixed/shut/']);
});

test('only folders of the workspace are packed', async () => {
  expect((await ask('~local/nowhere'))?.status).toBe(404);
  await expect(ask('~local/../..')).rejects.toThrow();
});
