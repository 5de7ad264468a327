/*
 * Lands hand-built packages in a LocalStore over a temporary folder, then reads the disk to see
 * what is there. The first test makes writes fail, so that landCopy has to take back the folder it
 * has just made. The second sends one package through land twice, the third compares the digests
 * that landPackage fills in with the bytes on disk. Each test has a root of its own and removes it
 * as its last step.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import type { ReadPackage } from '#shared/crypto/share/archive.ts';
import { LocalStore } from '../workspace/local-store.ts';
import { land } from './landing.ts';
import { sha256Of } from './pack-item.ts';
import { landCopy, landPackage } from './private-copy.ts';
import { ShareRecords } from './records.ts';

test('a copy for which the disk has no room leaves no folder, however often it is tried', async () => {
  const root = mkdtempSync(join(tmpdir(), 'lx-copy-'));
  const store = new LocalStore(root, { moveToTrash: async () => {} });
  const files = new Map(['a.txt', 'b.txt'].map((name) => [name, Buffer.from(name)]));
  const received = {
    manifest: { sender: { userId: 'u', name: 'Ben' } },
    entries: { files, comments: new Map(), forms: new Map(), answers: new Map() },
  } as unknown as ReadPackage;
  const land = () => landCopy({ store } as Parameters<typeof landCopy>[0], received, 'Ben', 'Plan');
  // Bound before the spy is set, so it reaches the real write and uses up none of the queued
  // answers.
  const landed = store.write.bind(store);
  const write = vi.spyOn(store, 'write');
  const copies = join(root, 'Private copies', 'From Ben');
  await land();
  for (let round = 0; round < 2; round++) {
    // a.txt is recorded as written but never reaches the disk, then b.txt fails. By then "Plan
    // (2)" exists: removeLanded has to get past the absent a.txt and still remove the empty
    // folder.
    write.mockResolvedValueOnce({} as never).mockRejectedValueOnce(new Error('ENOSPC'));
    await expect(land()).rejects.toThrow('ENOSPC');
    expect(readdirSync(copies)).toEqual(['Plan']);
  }
  expect(readdirSync(join(copies, 'Plan'))).toEqual(['a.txt', 'b.txt']);

  // What its person has put there meanwhile is none of it.
  write.mockImplementationOnce(async (...file) => {
    // copyFolderFor has made "Plan (2)" before the first write, so this file appears in the middle
    // of the landing. The rejection queued next meets b.txt, while a.txt is really written and has
    // to be removed again by its digest.
    writeFileSync(join(copies, 'Plan (2)', 'mine.txt'), 'mine');
    write.mockRejectedValueOnce(new Error('ENOSPC'));
    return landed(...file);
  });
  await expect(land()).rejects.toThrow('ENOSPC');
  expect(readdirSync(join(copies, 'Plan (2)'))).toEqual(['mine.txt']);
  rmSync(root, { recursive: true });
});

test('a copy with comments that are called anything lands, and no second time', async () => {
  const root = mkdtempSync(join(tmpdir(), 'lx-copy-'));
  const store = new LocalStore(root, { moveToTrash: async () => {} });
  // Turning this id into a string throws, because neither toString nor valueOf can be called.
  // Without `v: 1`, landAround passes over the set, so the context does without `comments`.
  const set = JSON.stringify({ comments: { one: { id: { toString: 1, valueOf: 1 }, rev: 1 } } });
  const shareId = '0b7a3c9e-1111-4222-8333-444455556666';
  const received = {
    manifest: { shareId, kind: 'send', title: 'Plan', sender: { name: 'Ben' }, recipients: [], files: [] },
    entries: {
      files: new Map([['a.html', Buffer.from('<p>')]]),
      comments: new Map([['a.html', Buffer.from(set)]]),
      forms: new Map(),
    },
  } as unknown as ReadPackage;
  const context = { store, records: new ShareRecords(store), person: () => ({}), time: String, log() {} };
  const landed = () => land(context as unknown as Parameters<typeof land>[0], received, { displayName: 'Ben' });
  expect(await landed()).toMatchObject({ title: 'Plan' });
  expect(await landed()).toBeNull();
  expect(readdirSync(join(root, 'Private copies', 'From Ben'))).toEqual(['Plan']);
  rmSync(root, { recursive: true });
});

test('a copy says how its letters are written, also where its original told that by its bytes alone', async () => {
  const root = mkdtempSync(join(tmpdir(), 'lx-copy-'));
  const store = new LocalStore(root, { moveToTrash: async () => {} });
  // Only a.html has letters beyond ASCII and no declaration, so it alone gets one: b.html has its
  // own, and c.html reads the same without.
  const pages = { 'a.html': '<p>Schöne Grüße', 'b.html': '<meta charset="utf-8"><p>é', 'c.html': '<p>plain' };
  const files = new Map(Object.entries(pages).map(([name, text]) => [name, Buffer.from(text)]));
  const entries = { files, comments: new Map(), forms: new Map(), answers: new Map() };
  const received = { manifest: { sender: { userId: 'u', name: 'Ben' } }, entries } as unknown as ReadPackage;
  const written = {};
  await landPackage({ store } as Parameters<typeof landPackage>[0], received, 'Plan', written);
  // Raw bytes, because the digests in `written` are of the files as they lie here: that of a.html
  // includes the added declaration.
  const held = Object.keys(pages).map((name) => readFileSync(join(root, 'Plan', name)));
  expect(held.map(String)).toEqual([
    `<meta charset="utf-8">${pages['a.html']}`,
    pages['b.html'],
    pages['c.html'],
  ]);
  // Until somebody changes it, it counts as it came.
  expect(Object.values(written)).toEqual(held.map(sha256Of));
  rmSync(root, { recursive: true });
});
