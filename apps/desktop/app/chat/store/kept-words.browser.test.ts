/*
 * Checks in a real browser that chat drafts survive a reload, a closed window and a change of
 * workspace, and that signing out wipes them. A reload is played by `opened()`, which shuts the
 * running copy of the script, empties the drafts and imports a fresh copy. A test then recalls the
 * words under another `new:` key and compares the drafts with both storages. The drafts store is
 * shared by all copies, while kept words and the record's name belong to one copy, so the steps in
 * `opened()` depend on their order.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { changeDraft, draftOf, drafts, moveDraft } from './drafts.ts';
// Texts come with a script by its own name alone.
import './kept-words.ts';

type KeptWords = typeof import('./kept-words.ts');

const KEY = 'lx_chat_words';
/**
 * Reads the tab's copy only. No entry reads as `{}`, since the script removes the key once no
 * words are left.
 */
const stored = () => JSON.parse(sessionStorage.getItem(KEY) ?? '{}');

let loads = 0;
let close = (): void => {};

/** The window as it is after a reload: what the page before had in its memory is gone. */
async function opened(): Promise<Pick<KeptWords, 'forgetWords' | 'keepWordsFor' | 'recallWords'>> {
  // Comes before the drafts are emptied: a copy that still listens would take that for deleted
  // text and drop the kept words. Closing also writes whatever waits for the timer.
  close();
  // The browser takes a moment to let go of what that page has held.
  await expect.poll(holdsRecord).toBe(false);
  // Done before the import, because the new copy remembers the drafts it finds while loading and
  // would note a later emptying as a change.
  drafts.set(new Map());
  // The changing number gives each import its own address, so the module runs again with a new
  // random record name.
  const script: KeptWords = await import(
    /* @vite-ignore */ `/apps/desktop/app/chat/store/kept-words.ts?load=${++loads}`
  );
  close = script.installKeptWords();
  // `close` may run again in the next `opened()`. By then no timer is pending, so it writes
  // nothing into the cleared storage.
  onTestFinished(close);
  return script;
}

/** But for the window that one test keeps open. */
async function holdsRecord(): Promise<boolean> {
  // A new copy asks for the lock of each record once and doesn't wait, so it would pass over a
  // record whose lock is still held.
  const { held = [] } = await navigator.locks.query();
  return held.some(({ name = '' }) => name.startsWith(`${KEY}:`) && name !== `${KEY}:open`);
}

beforeEach(() => {
  sessionStorage.clear();
  localStorage.clear();
});

test('words are written once for many keys, and at once when the page is left', async () => {
  const { recallWords } = await opened();
  recallWords('w1', 'new:1');
  // The prototype serves both storages, so one spy counts the writes for tab and device.
  const write = vi.spyOn(Storage.prototype, 'setItem');
  onTestFinished(() => write.mockRestore());
  for (const text of ['T', 'Ti', 'Tid', 'Tide']) changeDraft('new:1', { text });
  changeDraft('thread', { text: 'An answer' });
  // The first change starts a timer of 300 ms and later ones don't restart it. All five changes
  // run without a pause, so it can't have fired yet.
  expect(write).not.toHaveBeenCalled();
  window.dispatchEvent(new Event('pagehide'));
  expect(write, 'for the tab, and for the device').toHaveBeenCalledTimes(2);
  expect(stored()).toEqual({ 'in w1': 'Tide', thread: 'An answer' });

  const [before] = Object.keys(localStorage).filter((key) => key.startsWith(`${KEY}:`));
  const again = await opened();
  // The tab's copy and the old record hold the same words, so every entry moves to the new record
  // and the old one is removed as empty.
  await expect.poll(() => localStorage.getItem(before!), { message: 'taken over' }).toBeNull();
  again.recallWords('w1', 'new:5');
  expect([draftOf('new:5').text, draftOf('thread').text]).toEqual(['Tide', 'An answer']);
  changeDraft('new:5', { text: '' });
  await expect.poll(stored).toEqual({ thread: 'An answer' });
});

test('words of a window that was closed are taken over, those of one that is open stay with it', async () => {
  const ofOpen = JSON.stringify({ 'in w9': 'Another one', other: 'Mine' });
  localStorage.setItem(`${KEY}:closed`, JSON.stringify({ 'in w9': 'A long question' }));
  localStorage.setItem(`${KEY}:open`, ofOpen);
  const { promise, resolve: closeOther } = Promise.withResolvers<void>();
  // Taken before the script loads, so its request for this record gets no lock and leaves the
  // words alone.
  const held = navigator.locks.request(`${KEY}:open`, () => promise);
  (await opened()).recallWords('w9', 'new:9');
  await expect.poll(() => draftOf('new:9').text).toBe('A long question');
  expect(localStorage.getItem(`${KEY}:closed`)).toBeNull();
  expect(localStorage.getItem(`${KEY}:open`)).toBe(ofOpen);
  close();
  closeOther();
  await held;
  const { forgetWords, recallWords } = await opened();
  recallWords('w9', 'new:9');
  await expect.poll(() => draftOf('other').text).toBe('Mine');
  // `in w9` already has other words here, so that entry stays in the record and only `other`
  // moves. The record is rewritten before the drafts are filled, so it is settled once the poll
  // has seen `Mine`.
  expect([draftOf('new:9').text, localStorage.getItem(`${KEY}:open`)]).toEqual([
    'A long question',
    JSON.stringify({ 'in w9': 'Another one' }),
  ]);
  forgetWords();
  expect(Object.keys(localStorage).filter((key) => key.startsWith(KEY))).toEqual([]);
});

test('words of another workspace stay with it, and none outlive a sign-out', async () => {
  const { forgetWords, recallWords } = await opened();
  recallWords('w1', 'new:1');
  changeDraft('new:1', { text: 'For one' });
  recallWords('w2', 'new:2');
  expect(draftOf('new:2').text).toBe('');
  recallWords('w1', 'new:3');
  expect(draftOf('new:3').text).toBe('For one');
  drafts.set(new Map());
  forgetWords();
  expect(sessionStorage.getItem(KEY)).toBe(null);
  recallWords('w1', 'new:4');
  expect(draftOf('new:4').text).toBe('');
});

test('a conversation that begins takes no words of the next one along', async () => {
  const { recallWords } = await opened();
  recallWords('w1', 'new:1');
  changeDraft('new:1', { text: 'And where?' });
  // Both new keys are kept under `in w1`, so this text replaces the first one there. When `new:1`
  // then moves away, its `And where?` no longer matches what lies there, and `Something else` is
  // left in place.
  changeDraft('new:2', { text: 'Something else' });
  moveDraft('new:1', 'thread');
  recallWords('w2', 'new:3');
  recallWords('w1', 'new:4');
  expect([draftOf('thread').text, draftOf('new:4').text]).toEqual(['And where?', 'Something else']);
});

test('a conversation that asks for help with the program does so after a reload, also once it has begun', async () => {
  const { recallWords } = await opened();
  recallWords('w1', 'new:1');
  changeDraft('new:1', { help: true });
  moveDraft('new:1', 'thread');
  changeDraft('new:2', { help: true });
  const again = await opened();
  again.recallWords('w1', 'new:5');
  expect([draftOf('thread').help, draftOf('new:5').help]).toEqual([true, true]);
  again.recallWords('w2', 'new:6');
  expect(draftOf('new:6').help).toBe(false);
  // Help has a list of its own in the tab, written at once, and doesn't count as words.
  expect(sessionStorage.getItem(KEY)).toBe(null);
  again.forgetWords();
  drafts.set(new Map());
  again.recallWords('w1', 'new:7');
  expect(draftOf('new:7').help).toBe(false);
});

test('files that have arrived come back with the words; one that was on its way is to be attached again', async () => {
  const { recallWords } = await opened();
  recallWords('w1', 'new:1');
  const attachment = { id: 'lu1', name: 'a.txt', mimeType: 'text/plain', sizeBytes: 1, kind: 'text' } as const;
  const file = new File(['a'], 'a.txt');
  changeDraft('new:1', {
    attachments: [
      { key: '1', name: 'a.txt', file, state: 'ready', progress: 1, attachment },
      { key: '2', name: 'b.txt', file, state: 'uploading', progress: 0.4 },
    ],
  });
  window.dispatchEvent(new Event('pagehide'));
  const again = await opened();
  again.recallWords('w1', 'new:5');
  // The file object is dropped from both. `b.txt` keeps its 0.4 but turns from `uploading` to
  // `failed`, as nothing can carry on its upload.
  expect(draftOf('new:5').attachments).toEqual([
    { key: '1', name: 'a.txt', state: 'ready', progress: 1, attachment },
    { key: '2', name: 'b.txt', state: 'failed', progress: 0.4, problem: expect.stringContaining('again') },
  ]);
});

test('a file goes on its way up while its writer looks at another workspace', async () => {
  const { recallWords } = await opened();
  recallWords('w1', 'new:1');
  const file = new File(['a'], 'a.txt');
  const held = { key: '1', name: 'a.txt', file, state: 'uploading', progress: 0.4 } as const;
  changeDraft('new:1', { text: 'See this', attachments: [held] });
  recallWords('w2', 'new:2');
  expect(draftOf('new:2').attachments).toEqual([]);
  recallWords('w1', 'new:3');
  // Without a reload the draft itself moves from `new:1` to `new:3`, file object included, instead
  // of being rebuilt from storage as failed.
  expect([draftOf('new:3').text, draftOf('new:3').attachments[0]]).toEqual(['See this', held]);
  changeDraft('new:3', { text: '', attachments: [] });
  window.dispatchEvent(new Event('pagehide'));
  expect(stored()).toEqual({});
});

test('a message that comes back joins the file that is still on its way up in the workspace that was left', async () => {
  const { keepWordsFor, recallWords } = await opened();
  recallWords('w1', 'new:1');
  const file = new File(['a'], 'a.txt');
  const held = { key: '1', name: 'a.txt', file, state: 'waiting', progress: 0.4 } as const;
  changeDraft('new:1', { attachments: [held] });
  recallWords('w2', 'new:2');
  // The text joins the live draft `new:1`. Were it only kept, the recall would skip it, because a
  // draft with attachments isn't filled again.
  keepWordsFor('w1', { text: 'See you there', attachments: [] });
  recallWords('w1', 'new:3');
  expect(draftOf('new:3')).toMatchObject({ text: 'See you there', attachments: [held] });
});

test('where a conversation builds, and what it replies to, comes back with its words', async () => {
  const { recallWords } = await opened();
  recallWords('w1', 'new:1');
  const about = {
    target: { folderPath: 'ws/Contracts', kind: 'doc' },
    replyTo: { messageId: 'm', quote: 'Until May' } as never,
  };
  // Alone this isn't kept, for there is neither text nor a file. The text that follows takes
  // target and reply along into the same entry.
  changeDraft('new:1', about);
  changeDraft('new:1', { text: 'A lease' });
  const again = await opened();
  again.recallWords('w1', 'new:5');
  expect(draftOf('new:5')).toMatchObject({ text: 'A lease', ...about });
});
