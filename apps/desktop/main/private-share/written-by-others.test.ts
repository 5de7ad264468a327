import { hash } from 'node:crypto';
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { type CameWith, LocalStore } from '../workspace/local-store.ts';
import { keepWhatCame } from './came-versions.ts';
import { type ShareRecord, ShareRecords } from './records.ts';
import { takingAlong } from './written-by-others.ts';

const stranger: CameWith = () => () => false;

test.each([
  [undefined, true, 0],
  [async () => stranger, false, 1],
])('the versions of a page are read only where others have sent something', async (cameWith, may, reads) => {
  const folder = mkdtempSync(join(tmpdir(), 'lx-others-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const store = new LocalStore(folder, { moveToTrash: async () => {}, cameWith });
  writeFileSync(join(folder, 'Plan.html'), '<img src="sea.png">');
  writeFileSync(join(folder, 'sea.png'), 'sea');
  await store.versions.keepAlways('Plan.html', Buffer.from('<img src="sea.png">'), 1);
  const read = vi.spyOn(store.versions, 'digest');
  expect(await takingAlong(store)('Plan.html', 'sea.png')).toBe(may);
  expect(read).toHaveBeenCalledTimes(reads);
});

test('of a page that somebody has sent, no version is read that was written since it came', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'lx-others-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const states = ['', '<img src="sea.png">', '<img src="sea.png"><img src="own.png">'];
  const came = hash('sha256', states[1]!);
  const cameWith = async () => (page: string) => (page === came ? () => false : null);
  const store = new LocalStore(folder, { moveToTrash: async () => {}, cameWith });
  for (const [at, text] of [...states, `${states[2]}<p>`].entries())
    await store.versions.keepAlways('Plan.html', Buffer.from(text), at + 1);
  for (const name of ['Plan.html', 'sea.png', 'own.png']) writeFileSync(join(folder, name), states[2]!);
  const read = vi.spyOn(store.versions, 'read');
  const mayTake = takingAlong(store);
  expect([await mayTake('Plan.html', 'sea.png'), await mayTake('Plan.html', 'own.png')]).toEqual([false, true]);
  expect(read.mock.calls).toEqual([['Plan.html', 2]]);
});

test('a changed page that is copied out of a private copy takes none of the other files along that its sender has named', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'lx-others-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const store = new LocalStore(folder, { moveToTrash: async () => {} });
  for (const name of ['Trip', 'Papers', 'Work']) mkdirSync(join(folder, name));
  const came = '<p>Come!</p><img src="../Papers/Passport.png">';
  writeFileSync(join(folder, 'Papers/Passport.png'), 'me');
  writeFileSync(join(folder, 'Trip/Plan.html'), `${came}<p>Yes</p>`);
  await store.versions.keepAlways('Trip/Plan.html', Buffer.from(came), 1);
  const record = { shareId: 'share-1', side: 'received', itemRel: 'Trip', root: 'Plan.html' };
  const written = { 'Plan.html': hash('sha256', came) };
  await new ShareRecords(store).save({ v: 1, ...record, base: written, written } as unknown as ShareRecord);
  await store.copy('Trip/Plan.html', 'Work/Plan.html');
  await keepWhatCame(store, 'Trip/Plan.html', 'Work/Plan.html');
  expect(await takingAlong(store)('Work/Plan.html', 'Papers/Passport.png')).toBe(false);
});
