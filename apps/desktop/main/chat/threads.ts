// The chats of a workspace: they are listed, read, renamed and deleted here, and each has a folder for what it makes.

import { randomBytes } from 'node:crypto';
import { rm } from 'node:fs/promises';
import type { ChatArtifact, ChatMessage, ChatThread } from '#shared/chat/chat-thread.ts';
import { cutWhole } from '#shared/text/cut-whole.ts';
import { oneLine } from '#shared/text/one-line.ts';
import type { ChatArtifactRecord, ChatFiles, ChatMessageRecord, ChatThreadRow } from './chat-files.ts';
import type { ChatSpace } from './chat-space.ts';
import { handoffOf } from './message-notes.ts';

const MOST_TITLE = 120;

export interface ThreadsOptions {
  files: ChatFiles;
  space: ChatSpace;
  workspaceId: string;
  /** Whether the model writes that message now. */
  isLive(messageId: string): boolean;
  /** Ends what is being written in a thread. */
  dropTurns(threadId: string): void;
  /** The page that opens for a build; null when there is none. */
  entryOf(key: string): Promise<string | null>;
  cardOf(artifact: ChatArtifactRecord): ChatArtifact | Promise<ChatArtifact>;
  log(line: string): void;
}

/**
 * The artifacts here include uploads, which the thread's artifactCount leaves out.
 */
export interface ReadThread {
  thread: ChatThread;
  messages: ChatMessage[];
  artifacts: ChatArtifact[];
}

export function chatThreads({
  files,
  space,
  workspaceId,
  isLive,
  dropTurns,
  entryOf,
  cardOf,
  log,
}: ThreadsOptions) {
  const { store } = files;
  // A reply still marked as streaming that no running turn is writing, so nothing would ever
  // finish it.
  const isOrphan = ({ id, role, status }: ChatMessageRecord) =>
    role === 'assistant' && status === 'streaming' && !isLive(id);

  // Newest first by the last message; pinned chats aren't moved ahead here, only marked in what is
  // returned.
  async function listThreads(): Promise<ChatThread[]> {
    const { threads } = await files.readIndex();
    return [...threads.values()]
      .filter((row) => files.isOwn(row))
      .sort((a, b) => b.lastMessageAt - a.lastMessageAt)
      .map(threadDto);
  }

  // Reads the thread, and writes it back only when something has to be mended: a reply that was
  // cut off, or a page whose opening path has been found since.
  async function getThread(id: string): Promise<ReadThread> {
    let row = files.ownedRow(await files.readIndex(), id);
    let file = await files.readThread(id);
    const entries = new Map<string, string>();
    for (const { kind, openPath, savedAt, publicId, path } of file.artifacts) {
      if (kind !== 'page' || openPath || savedAt) continue;
      // A lookup that fails counts as no entry, so one broken build doesn't keep the chat from
      // being read. It is tried again at the next reading, as openPath stays empty.
      const entry = await entryOf(path).catch(() => null);
      if (entry) entries.set(publicId, entry);
    }
    if (entries.size > 0 || file.messages.some(isOrphan)) {
      // Orphans are looked for again in the stored messages, since the first reading may be out of
      // date by now. Row and file are both replaced by the mended ones for the answer below.
      [row, file] = await files.mutateThread(id, (current, stored) => {
        // The program ended while these were written.
        for (const message of stored.messages.filter(isOrphan)) {
          // Half a reply is kept and counts as complete; one without a word becomes an error,
          // whose code messageDto passes on only with that status.
          const isError = !message.content;
          message.status = isError ? 'error' : 'complete';
          message.meta = { ...message.meta, device: true, ...(isError && { errorCode: 'device' }) };
        }
        // A path that is already set stays; without a found entry it becomes null.
        for (const artifact of stored.artifacts) artifact.openPath ??= entries.get(artifact.publicId) ?? null;
        return [current, stored];
      });
    }
    return {
      thread: {
        ...threadDto(row),
        artifactCount: file.artifacts.filter(({ kind }) => kind !== 'upload').length,
        workspaceId,
      },
      messages: file.messages.map(messageDto),
      artifacts: await Promise.all(file.artifacts.map(cardOf)),
    };
  }

  // Fields of the wrong type are passed over. A title of blanks is empty after oneLine, so the old
  // one is kept.
  function updateThread(id: string, body: Record<string, unknown>): Promise<ChatThread> {
    return files.mutateThread(id, (row) => {
      if (typeof body.title === 'string') row.title = cutWhole(oneLine(body.title), MOST_TITLE) || row.title;
      if (typeof body.pinned === 'boolean') row.pinned = body.pinned;
      return threadDto(row);
    });
  }

  async function deleteThread(id: string): Promise<{ ok: true }> {
    // Index, thread and attachments change within one serial step, and the row's folder is handed
    // out of it, as the row is gone from the index afterwards.
    const dir = await files.serial(async () => {
      const index = await files.readIndex();
      const row = files.ownedRow(index, id);
      index.threads.delete(id);
      // A Map may lose entries while it is walked through. Uploads sent to other chats, or not
      // sent yet, stay.
      for (const [upload, { sentTo }] of index.uploads) if (sentTo === id) index.uploads.delete(upload);
      await files.writeIndex(index);
      await files.removeThread(id);
      await rm(await store.appPath('attachments', id), { recursive: true, force: true });
      return row.dir;
    });
    // What the chat has made goes to the trash instead of being erased. If that fails it is
    // logged, and the chat still counts as deleted.
    if (dir && (await store.exists(dir)))
      await store
        .trash(dir)
        .catch(({ message }: Error) => log(`[local-chats] thread files not trashed: ${message.slice(0, 80)}`));
    dropTurns(id);
    log(`[local-chats] thread deleted thread=${id.slice(0, 8)}`);
    return { ok: true };
  }

  /** Made when it isn't there, also when the person has moved it away. */
  function threadDir(id: string): Promise<string> {
    // Done inside mutateThread because row.dir is set here, and the other rows are needed to
    // choose a name.
    return files.mutateThread(id, async (row, _, { threads }) => {
      if (row.dir && (await store.stat(row.dir))?.type === 'folder') return row.dir;
      // The last name is the chat's own folder and those before it are its parents: "Chats" and
      // "Boats" give "Chats/Boats". space.folders has to return at least one name, or the root
      // itself would be popped as the chat's folder.
      const folders = [space.root, ...space.folders(row)];
      const wanted = folders.pop()!;
      let above = '';
      for (const folder of folders) above = await store.createFolder(above, folder);
      // A name that another chat still goes by would have one of them take the other along into the trash.
      const taken = new Set([...threads.values()].filter((other) => other !== row).map(({ dir }) => dir));
      // The first try has no number; if "Boats" is in use, "Boats (2)" follows, until neither a
      // row nor the disk has the name.
      for (let n = 1; ; n++) {
        const name = n === 1 ? wanted : `${wanted} (${n})`;
        const rel = `${above}/${name}`;
        if (taken.has(rel) || (await store.exists(rel))) continue;
        row.dir = await store.createFolder(above, name);
        return row.dir;
      }
    });
  }

  return { listThreads, getThread, updateThread, deleteThread, threadDir };
}

/**
 * No folder is set yet: threadDir makes one when it is first needed, so a chat without one leaves
 * deleteThread nothing to trash. The id is "lc" and 24 hex digits, from 12 random bytes.
 */
export function newThreadRow(userId: string, title: string, now: number): ChatThreadRow {
  const publicId = `lc${randomBytes(12).toString('hex')}`;
  return { publicId, userId, title, pinned: false, artifactCount: 0, lastMessageAt: now };
}

/**
 * Leaves out the row's userId and folder, and turns the time from milliseconds into ISO text.
 */
export function threadDto({ publicId, title, pinned, lastMessageAt }: ChatThreadRow): ChatThread {
  return { id: publicId, title, pinned, lastMessageAt: new Date(lastMessageAt).toISOString() };
}

export function messageDto({
  id,
  role,
  content,
  status,
  createdAt,
  meta = {},
}: ChatMessageRecord): ChatMessage {
  const isVyr = role === 'assistant';
  // Meta is stored loosely, so these are checked or converted below, and other entries, such as
  // device, aren't passed on. Replies, yesMode, materialIds and errorCode are given for the
  // assistant's messages alone.
  const { replies, replyTo, yesMode, errorCode, materialIds } = meta;
  return {
    id,
    role,
    content,
    status,
    createdAt: new Date(createdAt).toISOString(),
    createFlow: handoffOf(meta),
    replyTo: (replyTo as ChatMessage['replyTo'] | undefined) ?? null,
    replies: isVyr && Array.isArray(replies) ? replies.map(String) : [],
    ...(isVyr && typeof yesMode === 'string' && { yesMode }),
    ...(isVyr && Array.isArray(materialIds) && { materialIds: materialIds.map(String) }),
    errorCode: isVyr && status === 'error' && typeof errorCode === 'string' ? errorCode : null,
  };
}
