/*
 * Puts a small client, made in each test, in the place of the line to the service, and checks what
 * passes between it, the frame's reports and the open page. Somebody is signed in before the room
 * is installed, as the line is only loaded for a signed-in person. Loading is asynchronous, so
 * tests with a working line wait until `connectSync` was called, and some keep the handlers given
 * there to speak as the service. Live page, open file, drafts and room keeper are shared by the
 * whole module, so a test that sets them clears them at its end.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { session } from '../../../core/session/session.ts';
import { clearDraft, draftBase, loadDrafts, readDraft } from '../../../drive/files/drafts/page-draft.ts';
import { takeFrameReport } from '../../../editor/reports/frame-reports.ts';
import type { SyncClient, SyncHandlers } from '../../../editor/sync/sync-client.ts';
import { openPageCopy } from '../changes/page-copy.ts';
import { pageIdentity } from '../changes/page-identity.ts';
import { giveUpPage, type LivePage, setLivePage } from '../live-page.ts';
import { type OpenFile, openFile } from '../open-file.ts';
import { keepDraft } from '../saving/keep-draft.ts';
import { scheduleRetry } from '../saving/retry-save.ts';
import { installPageRoom } from './install-page-room.ts';
import { setRoomKeeper } from './kept-by-room.ts';
import * as pageRoom from './page-room.ts';

// A report is passed on only if the element differs from the last one told. Of the six, the second
// 'a' and the second 'b' are dropped; null is told as no cursor, which reads as undefined here,
// and after it 'b' is news again.
test('others hear where somebody is when they get there, not at each letter', async () => {
  const [connectSync, updatePresence] = [vi.fn(), vi.fn()];
  const client = { connectSync, updatePresence } as Partial<SyncClient> as SyncClient;
  session.set({ user: { id: 'me', displayName: 'Me', email: null }, authChecked: true });
  installPageRoom(async () => [client, { followOpenPage: () => ({}) }]);
  // Reports that come before the client is there reach nobody, so the test has to wait for it.
  await expect.poll(() => connectSync.mock.calls.length).toBe(1);
  for (const elementId of ['a', 'a', 'b', 'b', null, 'b']) takeFrameReport('cursor-position', { elementId });
  const told = updatePresence.mock.calls.map(([cursor]) => cursor?.elementId);
  expect(told).toEqual(['a', 'b', undefined, 'b']);
});

// The file says "We meet.", the room already "We meet on Fri.", and the person makes it "All of us
// meet on Fri.". The draft has to be based on the room's text: based on the file's, "on Fri" would
// pass for something this person typed.
test('what is typed stands on what the room held last, so that others’ words there are theirs', async () => {
  const content = '<p data-lumivex-ele-id="a">We meet.</p>';
  const inRoom = content.replace('meet', 'meet on Fri');
  const connectSync = vi.fn();
  const client = {
    connectSync,
    joinPageRoom() {},
    leavePageRoom() {},
    seedContent() {},
    updateContent() {},
    kickSync: () => false,
    // The room can't confirm that it has the words, so there is a draft to read.
    keptByRoom: async () => 'unreachable',
    isInRoom: () => true,
    textInRoom: () => inRoom,
  };
  session.set({ user: { id: 'me', displayName: 'Me', email: null }, authChecked: true });
  // The real `page-room.ts` goes in here, so its own `followOpenPage` ties the client to the page.
  installPageRoom(async () => [client as unknown as SyncClient, pageRoom]);
  await expect.poll(() => connectSync.mock.calls.length).toBe(1);
  await loadDrafts();
  const file = { filePath: 'ws/plan.html', content, permissions: { write: true } } as unknown as OpenFile;
  const page = openPageCopy(file, 'r1');
  setLivePage(page);
  openFile.set(file);
  pageIdentity.set({ pageId: 'plan', publicId: null });
  page.continueFrom(inRoom.replace('We', 'All of us'));
  keepDraft(page);
  expect(draftBase(readDraft(file.filePath)!)).toBe(inRoom);
  setLivePage(null);
  openFile.set(null);
  // What counts as saved has moved on to the room's text as well, away from the content the file
  // was opened with.
  expect(page.saved.text).toBe(inRoom);
  giveUpPage(page);
  clearDraft(file.filePath);
  pageIdentity.set({ pageId: null, publicId: null });
});

test('what couldn’t be saved on the way is saved as soon as the line is back', async () => {
  let line: SyncHandlers | undefined;
  const known: Partial<SyncClient> = { connectSync: (handlers) => (line = handlers) };
  const client = {
    ...known,
    joinPageRoom() {},
    leavePageRoom() {},
    seedContent() {},
    updateContent() {},
    kickSync() {},
  };
  session.set({ user: { id: 'me', displayName: 'Me', email: null }, authChecked: true });
  installPageRoom(async () => [client as unknown as SyncClient, pageRoom]);
  await expect.poll(() => line).toBeDefined();

  // Edition 1 against saved edition 0: there is something left to save.
  const page = { filePath: 'ws/plan.html', edition: 1, savedEdition: 0, text: () => 'words' } as LivePage;
  page.textWithTyped = () => null;
  page.isBeingTypedIn = () => false;
  page.saved = { text: '', revision: null };
  setLivePage(page);
  const save = vi.fn(async () => true);
  scheduleRetry(page, 4, save);
  // The retry is still waiting for its time. Coming back calls `save` at once, with the page and
  // the 4 it was scheduled with, so the check needs no waiting.
  line!.onReconnected!();
  expect(save).toHaveBeenCalledWith(page, 4);
  setLivePage(null);
});

test('what was typed without a line is no draft any more once the room has it', async () => {
  let line: SyncHandlers | undefined;
  const client = {
    connectSync: (handlers: SyncHandlers) => (line = handlers),
    leavePageRoom() {},
    kickSync: () => false,
    keptByRoom: async () => 'stored',
    isInRoom: () => true,
  };
  session.set({ user: { id: 'me', displayName: 'Me', email: null }, authChecked: true });
  installPageRoom(async () => [client as unknown as SyncClient, pageRoom]);
  await expect.poll(() => line).toBeDefined();
  await loadDrafts();
  const content = '<p data-lumivex-ele-id="a">words</p>';
  const file = { filePath: 'ws/plan.html', content, permissions: { write: true } } as unknown as OpenFile;
  const page = openPageCopy(file, null);
  setLivePage(page);
  openFile.set(file);
  // Makes the draft stay for now; the answer changes to 'stored' before the room's text comes in.
  setRoomKeeper(async () => 'unreachable');
  page.continueFrom(content.replace('words', 'my words'));
  keepDraft(page);
  expect(readDraft(file.filePath)?.content).toContain('my words');
  setRoomKeeper(async () => 'stored');
  line!.onRemoteContentChange!(content.replace('words', 'my words and theirs'), true);
  // The keeper answers through a promise, so the draft goes a little later than the text arrives.
  await expect.poll(() => readDraft(file.filePath)).toBeNull();

  // The other way round: the room's answer is held back while the file is opened anew and a newer
  // draft is kept. When 'stored' comes at last, it speaks of the earlier text and must not take
  // "newer words" away.
  const storing = Promise.withResolvers<'stored'>();
  setRoomKeeper(() => storing.promise);
  line!.onRemoteContentChange!(content, true);
  const anew = openPageCopy(file, null);
  setLivePage(anew);
  anew.continueFrom(content.replace('words', 'newer words'));
  keepDraft(anew);
  storing.resolve('stored');
  // That something doesn't happen can't be polled for, so the late answer gets a moment to do its
  // harm.
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(readDraft(file.filePath)?.content).toContain('newer words');
  clearDraft(file.filePath);
  setRoomKeeper(null);
  setLivePage(null);
  openFile.set(null);
});

test('a line whose code can’t be fetched without a connection comes with that', async () => {
  // Only while the browser says it is offline does a failed load wait for the connection;
  // otherwise the error is thrown on.
  const isOnline = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  onTestFinished(() => isOnline.mockRestore());
  session.set({ user: { id: 'me', displayName: 'Me', email: null }, authChecked: true });
  const loadLine = vi.fn(() => Promise.reject(new Error('no connection')));
  installPageRoom(loadLine);
  // The rejection has to be handled first, as only then does anybody listen for 'online'. That
  // event calls the loader again straight away, which makes two calls.
  await new Promise((rest) => setTimeout(rest));
  window.dispatchEvent(new Event('online'));
  expect(loadLine).toHaveBeenCalledTimes(2);
});
