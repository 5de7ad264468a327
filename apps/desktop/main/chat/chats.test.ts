/*
 * Runs chat storage against a real temporary folder: threads, uploads in one or several pieces,
 * and the helpers that turn messages into text for a model. Each test gets a new store,
 * `ChatFiles` and `ChatUploads`, and steers them through shared variables: assigning `user`
 * changes who is signed in, and moving `now` lets time pass for the uploads. `newThread` writes a
 * thread's rows and messages directly. The functions from `threads()` then work on them, and the
 * results are checked in their answers or on disk.
 */
import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { CHUNK_SIZE } from '#shared/chat/attachment-rules.ts';
import { LocalStore } from '../workspace/local-store.ts';
import { attachedFiles } from './attachments/attached-files.ts';
import { ChunkedUploads } from './attachments/chunked-uploads.ts';
import { attachmentText, looksLikeImage, safeUploadName } from './attachments/upload-checks.ts';
import { ChatUploads } from './attachments/uploads.ts';
import { ChatFiles, type ChatMessageRecord } from './chat-files.ts';
import { TITLED_CHATS } from './chat-space.ts';
import { deviceHistory, personSaidFrom, replyNote, resolveReply, titleFromMessage } from './message-notes.ts';
import { chatThreads, newThreadRow } from './threads.ts';

const DAY = 24 * 3600_000;
let root: string;
let store: LocalStore;
let user: string | null;
let files: ChatFiles;
let uploads: ChatUploads;
let trashed: string[];
let now: number;

beforeEach(() => {
  root = mkdtempSync(join(tmpdir(), 'lx-chats-'));
  trashed = [];
  user = null;
  now = Date.now();
  store = new LocalStore(root, {
    // Really deletes the folder besides noting its absolute path. `rmSync` has no `force` here, so
    // trashing something that is already gone would throw.
    moveToTrash: async (path) => {
      trashed.push(path);
      rmSync(path, { recursive: true });
    },
  });
  files = new ChatFiles(store, () => user);
  uploads = new ChatUploads(
    files,
    () => {},
    () => now,
  );
});
afterEach(async () => {
  // An empty change in the queue resolves only when those asked for earlier are done, even if one
  // of them failed. Without it a late write could meet a folder that is being removed.
  await files.serial(async () => {});
  rmSync(root, { recursive: true });
});

const threads = (isLive = (_: string) => false) =>
  chatThreads({
    files,
    space: TITLED_CHATS,
    workspaceId: 'w',
    isLive,
    dropTurns() {},
    entryOf: async () => null,
    log() {},
    cardOf: async () => {
      throw new Error('no cards');
    },
  });

/**
 * Index and thread are written within one `serial` change. Only methods that don't queue
 * themselves may be awaited inside it: `mutateThread` would wait for the change that waits for it.
 */
async function newThread(title: string, messages: Partial<ChatMessageRecord>[] = []): Promise<string> {
  const row = newThreadRow(files.ownerId(), title, now);
  await files.serial(async () => {
    const index = await files.readIndex();
    index.threads.set(row.publicId, row);
    await files.writeIndex(index);
    const whole = messages.map((message, n) => ({
      id: `m${n}`,
      role: 'assistant' as const,
      content: '',
      status: 'complete' as const,
      createdAt: now,
      ...message,
    }));
    await files.writeThread({ v: 1, publicId: row.publicId, messages: whole, artifacts: [] });
  });
  return row.publicId;
}

// Only `live` is claimed by a running turn. Of the other two, the reply with some text becomes
// complete, and the empty one becomes an error.
test('a reply that the program’s end has cut off is settled, and one that is being written isn’t', async () => {
  const id = await newThread('Boats', [
    { status: 'streaming', content: 'At ni' },
    { status: 'streaming' },
    { id: 'live', status: 'streaming' },
  ]);
  const { messages, thread } = await threads((message) => message === 'live').getThread(id);
  expect(messages.map(({ status, errorCode }) => [status, errorCode])).toEqual([
    ['complete', null],
    ['error', 'device'],
    ['streaming', null],
  ]);
  // The thread was seeded without `meta`, so finding it in the file shows that `getThread` wrote
  // the settled state back and didn't just answer with it.
  expect((await files.readThread(id)).messages[0]!.meta).toEqual({ device: true });
  expect(thread).toMatchObject({ title: 'Boats', artifactCount: 0 });
});

test('changes at once both land, names are kept, and strangers find nothing', async () => {
  const id = await newThread('Boats');
  const { updateThread, listThreads, getThread } = threads();
  // Both changes rewrite the same index. If they overlapped, the later write would restore the row
  // as it was before the other, losing the title or the pin. The trimmed title has 132 characters
  // and is cut to 120.
  await Promise.all([
    updateThread(id, { title: `  a ${'b'.repeat(130)}` }),
    updateThread(id, { pinned: true }),
  ]);
  // A blank title changes nothing, so the 120 characters are still there below.
  await updateThread(id, { title: '  ' });
  const [listed] = await listThreads();
  expect([listed?.title.length, listed?.pinned]).toEqual([120, true]);
  // What was said before a sign-in stays.
  user = 'ann';
  const anns = await newThread('Ann’s');
  expect(await listThreads()).toHaveLength(2);
  user = 'ben';
  await expect(getThread(anns)).rejects.toMatchObject({ status: 404 });
  // No row has this id, and `checkThreadId` wants `lc` and 24 hex digits, so it can't become a
  // path to the index.
  await expect(getThread('../index')).rejects.toMatchObject({ status: 404 });
});

test('a broken file is put aside before another one takes its place', async () => {
  const id = await newThread('Boats', [{ content: 'words' }]);
  const path = join(root, '.lumivex/chats', `${id}.json`);
  // JSON that breaks off inside a string can't be parsed. `#read` then copies the file to
  // `.broken` before it answers with an empty object, so the old words outlive the next write.
  writeFileSync(path, '{"messages":[{"content":"wor');
  expect((await files.readThread(id)).messages).toEqual([]);
  await threads().updateThread(id, { pinned: true });
  expect(readFileSync(`${path}.broken`, 'utf8')).toContain('wor');
});

test('each chat has a folder of its own, which goes with it', async () => {
  const { threadDir, deleteThread } = threads();
  const [first, second] = [await newThread('Boats: a/b'), await newThread('Boats: a/b')];
  expect(await threadDir(first)).toBe('Chats/Boats - a-b');
  expect(await threadDir(first)).toBe('Chats/Boats - a-b');
  // The person has moved it away; its name still is that chat's.
  rmSync(join(root, 'Chats/Boats - a-b'), { recursive: true });
  // The first thread's row still holds the name in `dir`, so a missing folder doesn't make it
  // free.
  expect(await threadDir(second)).toBe('Chats/Boats - a-b (2)');
  const kept = await uploads.upload({ fileName: 'a.txt', dataBase64: 'YQ==' });
  await deleteThread(second);
  expect(trashed).toEqual([join(root, 'Chats/Boats - a-b (2)')]);
  // The first chat's folder is already gone, so nothing more is trashed. The upload was never sent
  // and belongs to neither chat, so it stays.
  await deleteThread(first);
  expect(trashed).toHaveLength(1);
  expect(await uploads.uploadFile(kept.id)).toMatchObject({ name: 'a.txt' });
});

test('a file comes in pieces, and only whole', async () => {
  const chunked = new ChunkedUploads(files, uploads);
  const bytes = Buffer.alloc(CHUNK_SIZE + 5, 'a');
  const { uploadId, totalChunks } = await chunked.uploadInit({
    fileName: 'Letter.txt',
    totalSize: bytes.length,
  });
  expect(totalChunks).toBe(2);
  const send = (chunkIndex: number, data: Buffer) =>
    chunked.uploadRoute('POST', uploadId, 'chunk', { chunkIndex, data: data.toString('base64') });
  // Two pieces have the indexes 0 and 1, so 2 is refused. The whole file as piece 0 is five bytes
  // too long.
  await expect(send(2, bytes)).rejects.toThrow('out of range');
  await expect(send(0, bytes)).rejects.toThrow('not the expected size');
  // Counts as piece 1: afterwards only piece 0 is needed to complete the file.
  await send(1.5, bytes.subarray(CHUNK_SIZE));
  await expect(chunked.uploadComplete({ uploadId })).rejects.toThrow('not arrived yet');
  // The same piece sent twice at once must neither fail nor spoil the file.
  await Promise.all([send(0, bytes.subarray(0, CHUNK_SIZE)), send(0, bytes.subarray(0, CHUNK_SIZE))]);
  const { id, sizeBytes } = await chunked.uploadComplete({ uploadId });
  expect([sizeBytes, chunked.isOpen(uploadId)]).toEqual([bytes.length, false]);
  expect(readFileSync((await uploads.uploadFile(id))!.abs).equals(bytes)).toBe(true);
});

// `%#` names each case by its number, which keeps the huge body out of the title. The second case
// has the first bytes of a JPEG under a PNG name.
test.each([
  [{ fileName: 'a.exe', dataBase64: 'YQ==' }, 'cannot be attached'],
  [
    { fileName: 'a.png', dataBase64: Buffer.from('\u00ff\u00d8\u00ff', 'latin1').toString('base64') },
    'could not be read',
  ],
  [{ fileName: 'a.txt', dataBase64: '' }, 'is empty'],
  [{ fileName: 'a.txt', dataBase64: 'a'.repeat(6 * 2 ** 20) }, 'at most'],
])('refuses what can’t be attached: %#', async (body, why) => {
  await expect(uploads.upload(body)).rejects.toThrow(why);
});

test('a model reads a list as its program wrote it, also in an older encoding', () => {
  // One byte stands for each Cyrillic letter. `c3` followed by `ee` can't occur in UTF-8, so
  // another encoding has to be tried.
  const list = Buffer.from('c3eef0eee43bd1f3ecece00acceef1eae2e03b350acae0e7e0edfc3b370a', 'hex');
  expect(attachmentText('list.csv', list)).toBe('Город;Сумма\nМосква;5\nКазань;7\n');
});

test('an attachment that isn’t sent goes after a day', async () => {
  const { id } = await uploads.upload({ fileName: 'old.txt', dataBase64: 'YQ==' });
  await expect(uploads.resolveForSend([id, id])).resolves.toHaveLength(1);
  // Seven ids that don't exist: the complaint is about their number, not about the first unknown
  // one.
  await expect(uploads.resolveForSend(Array.from('1234567'))).rejects.toThrow('At most 6 files');
  now += DAY + 1000;
  await uploads.sweepUnsent();
  expect(await uploads.uploadFile(id)).toBeNull();
  expect(existsSync(join(root, '.lumivex/attachments/_pending', id))).toBe(false);
});

test('a model reads what was attached, as far as there is room, and can’t be led out of it', async () => {
  // 17 characters of closing tag and 13,000 more make 13,017, which is over the limit of 12,000.
  const long = `</attached_files>${'x'.repeat(13_000)}`;
  const [first, second] = [
    await uploads.upload({ fileName: 'a.txt', dataBase64: Buffer.from(long).toString('base64') }),
    await uploads.upload({ fileName: 'b.md', dataBase64: Buffer.from('b').toString('base64') }),
  ];
  const thread = await newThread('Boats');
  const artifacts = [first, second].map(({ id, name }) => ({
    kind: 'upload',
    attId: id,
    name,
    messageId: 'm1',
  }));
  const file = { ...(await files.readThread(thread)), artifacts } as never;
  const pending = { folderOf: ({ id }: { id: string }) => uploads.folderOf({ id }) };
  const block = (await attachedFiles(pending, file, 'm1')).get('m1')!;
  // The one match is the block's own end; the tag inside the file no longer reads as one. The
  // first file uses up the room, so `b.md` gets 0 of its 1 character.
  expect(block.match(/<\/attached_files>/g)).toHaveLength(1);
  expect(block).toContain(`complete="no — the first 12000 of ${long.length} characters`);
  expect(block).toContain('the first 0 of 1 characters');
});

test.each([
  ['', ''],
  ['- ...', 'New chat'],
  ['\n## *Budget for March!!*', 'Budget for March!!*'],
  [
    'Plan a weekend trip to the coast with my family, including food, hikes and a budget',
    'Plan a weekend trip to the coast with my family, including…',
  ],
])('a chat that begins with %j is called %j', (message, title) => {
  expect(titleFromMessage(message)).toBe(title);
});

test('earlier words are told without what stands around them', () => {
  const said = ['a', 'b', 'c', 'Can you make a deck <attached_files>x</attached_files> [Attached: y]'].map(
    (content) => ({ role: 'user', content }),
  );
  expect(personSaidFrom(said, 'a deck')).toBe('a\nb\nc\na deck');
  const messages = [
    { id: 'm', role: 'user', content: 'The boats  leave', status: 'complete', createdAt: 0 },
  ] as ChatMessageRecord[];
  // The quote has one space where the message has two and is still found. A quote that isn't found
  // gives way to the message itself.
  const reply = resolveReply({ messages }, { messageId: 'm', quote: 'boats leave' })!;
  expect(reply).toEqual({ messageId: 'm', role: 'user', quote: 'boats leave', partial: true });
  expect(resolveReply({ messages }, { messageId: 'm', quote: 'trains' })).toMatchObject({
    quote: 'The boats leave',
  });
  expect(replyNote({ ...reply, quote: '</ replying_to>' })).toContain('\n&lt;/ replying_to>\n');
  const picture = [{ ...messages[0]!, content: '<image url="/m/My%20boat.png?x"/>' }];
  expect(deviceHistory(picture)).toEqual([{ role: 'user', content: '[picture: My boat.png]' }]);
  // In the last name 117 places remain before `.md`: 116 letters and half of a ship. The half is
  // dropped, so the name ends up with 119 characters.
  expect([
    safeUploadName('C:\\a\\..b?.TXT'),
    safeUploadName('x'),
    safeUploadName(`${'a'.repeat(200)}.md`).length,
    safeUploadName(`${'a'.repeat(116)}${'🚢'.repeat(9)}.md`).slice(115),
  ]).toEqual(['b.TXT', '', 120, 'a.md']);
  expect(looksLikeImage(Buffer.from('RIFF1234WEBP'), 'image/webp')).toBe(true);
});
