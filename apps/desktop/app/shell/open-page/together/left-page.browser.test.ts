/*
 * These tests write in a page, then leave it or end its window, and check through the listeners of
 * `followOpenPage` whether the last words reach the room or the file. A hand-made sync client
 * settles what the room answers, and a mocked `writeFile` records what is saved.
 */
import { expect, test, vi } from 'vitest';
import { loadDrafts } from '../../../drive/files/drafts/page-draft.ts';
import type { SyncClient } from '../../../editor/sync/sync-client.ts';
import { openPageCopy } from '../changes/page-copy.ts';
import { pageIdentity } from '../changes/page-identity.ts';
import { setLivePage } from '../live-page.ts';
import { type OpenFile, openFile } from '../open-file.ts';
import { writeLast } from '../saving/write-page.ts';
import { followOpenPage } from './page-room.ts';

test('what was typed while the line was cut is saved once that is back, though another page is open by then', async () => {
  const client = {
    joinPageRoom() {},
    leavePageRoom() {},
    seedContent() {},
    updateContent() {},
    keptByRoom: async () => 'unreachable',
    isInRoom: () => false,
    textInRoom: () => null,
  };
  const writeFile = vi.fn(async () => ({ success: true, revision: 'r2' }));
  vi.stubGlobal('veskarune', { writeFile });
  await loadDrafts();
  const line = followOpenPage(client as unknown as SyncClient);
  // The live page is set before the file, since the listener on the file leaves the joined room
  // once the live page is another one. The identity comes last: its listener joins the room of the
  // page that is live by then.
  const open = (name: string) => {
    const content = `<p data-lumivex-ele-id="a">${name}</p>`;
    const file = { filePath: `ws/${name}.html`, content, permissions: { write: true } };
    const page = openPageCopy(file as unknown as OpenFile, 'r1');
    setLivePage(page);
    openFile.set(file as unknown as OpenFile);
    pageIdentity.set({ pageId: name, publicId: null });
    return page;
  };
  const first = open('first');
  first.continueFrom(first.text().replace('first', 'first words'));
  open('second');
  line.onReconnected!();
  await expect.poll(() => writeFile.mock.calls.flat()).toContainEqual(expect.stringContaining('first words'));
});

test.each([
  ['goes to its room, without a wait', true, 1, 0],
  ['goes to its file while the room hasn’t answered', false, 1, 1],
])('what was typed last in a window that ends %s', async (_how, isInRoom, given, written) => {
  const updateContent = vi.fn();
  const client = {
    joinPageRoom() {},
    leavePageRoom() {},
    seedContent() {},
    // Joining sends the text as it was opened, which is just "words", so that call is not counted.
    updateContent: (text: string) => text.includes('last words') && updateContent(),
    // This never settles, so a save that waited for the room's word would write nothing before the
    // check below.
    keptByRoom: () => new Promise(() => {}),
    isInRoom: () => isInRoom,
    textInRoom: () => null,
  };
  const writeFile = vi.fn(async (_path: string, _text: string) => ({ success: true, revision: 'r2' }));
  vi.stubGlobal('veskarune', { writeFile });
  followOpenPage(client as unknown as SyncClient);
  const content = '<p data-lumivex-ele-id="a">words</p>';
  const file = { filePath: `ws/${isInRoom}.html`, content, permissions: { write: true } };
  const page = openPageCopy(file as unknown as OpenFile, 'r1');
  setLivePage(page);
  openFile.set(file as unknown as OpenFile);
  pageIdentity.set({ pageId: `${isInRoom}`, publicId: null });
  page.continueFrom(content.replace('words', 'last words'));
  writeLast(page);
  expect([updateContent.mock.calls.length, writeFile.mock.calls.length]).toEqual([given, written]);
  // With no live page, the listener on the file leaves the room, and the next case starts without
  // this page joined.
  setLivePage(null);
  openFile.set(null);
});
