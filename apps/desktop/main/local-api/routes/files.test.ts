/*
 * Saves are sent through the file routes as requests over a LocalStore in a fresh temporary
 * folder, and the tests then look at what the store and the disk hold. Requests are awaited one
 * after the other, since each save starts from what the one before it left. One test follows who
 * is recorded as author, the other what reaches the trash.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { LocalStore } from '../../workspace/local-store.ts';
import { answerFrom, readCall } from '../api-call.ts';
import { Listing } from '../reading/listing.ts';
import { fileRoutes } from './files.ts';

test('a save names whoever asks, unless a page’s script has written it by itself', async () => {
  const root = mkdtempSync(join(tmpdir(), 'lx-saves-'));
  onTestFinished(() => rmSync(root, { recursive: true, force: true }));
  const store = new LocalStore(root, { moveToTrash: async () => {} });
  store.whoWrites = () => 'ada';
  const routes = fileRoutes({ store, listing: new Listing(store, { hasPagePictures: false }) });
  const writers: unknown[] = [];
  // The second save sends isUntouched and the fourth names an asking page in its query. Either is
  // enough for a null author, so the fourth gets null although its isUntouched is false.
  for (const [content, isUntouched, asking = ''] of [
    ['<p>May I?</p>', false],
    ['<p>May I?</p><p>Yes. Ada</p>', true],
    ['<p>May I?</p><p>No.</p>', false],
    ['<p>Yes. Ada</p>', false, '?pagePath=~local/Ask.html'],
  ] as const) {
    const url = new URL(`http://app.test/api/v1/files/~local/Boat.html${asking}`);
    const body = Buffer.from(JSON.stringify({ content, isUntouched }));
    await answerFrom(routes, readCall({ method: 'POST', url, body }));
    writers.push((await store.versions.authors('Boat.html')).now);
  }
  expect(writers).toEqual(['ada', null, 'ada', null]);
});

test('a text that is written anew leaves what it said in the trash', async () => {
  const root = mkdtempSync(join(tmpdir(), 'lx-saves-'));
  onTestFinished(() => rmSync(root, { recursive: true, force: true }));
  const inTrash: string[] = [];
  const moveToTrash = async (path: string) => {
    inTrash.push(readFileSync(path, 'utf8'));
    rmSync(path);
  };
  const store = new LocalStore(root, { moveToTrash });
  const routes = fileRoutes({ store, listing: new Listing(store, { hasPagePictures: false }) });
  writeFileSync(join(root, 'list.md'), 'bread, butter');
  // Only the first round keeps what was there, so 'bread, butter' goes to the trash and 'x' is
  // replaced without a trace.
  for (const [content, keepVersion] of [
    ['x', true],
    ['xy', false],
  ]) {
    const url = new URL('http://app.test/api/v1/files/~local/list.md');
    const body = JSON.stringify({ content, keepVersion, revision: await store.revision('list.md') });
    await answerFrom(routes, readCall({ method: 'POST', url, body: Buffer.from(body) }));
  }
  expect([readFileSync(join(root, 'list.md'), 'utf8'), inTrash]).toEqual(['xy', ['bread, butter']]);
});
