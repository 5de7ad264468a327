// A turn of a chat: it begins with the person's message, in which the reply is kept from the first moment on, and ends however
// the model's writing went.
import { randomUUID } from 'node:crypto';
import { mkdir, rename } from 'node:fs/promises';
import { dirname } from 'node:path';
import type { DeviceTurn } from '#shared/chat/device-turn.ts';
import { LocalHttpError } from '../local-api/answers.ts';
import { askedMedia, namedOutputFormat } from './artifacts/asked-output.ts';
import { newArtifactId } from './artifacts/cards.ts';
import { parseChatTarget, targetKindWords } from './artifacts/targets.ts';
import { attachedFiles } from './attachments/attached-files.ts';
import { type ChatUploads, refuse } from './attachments/uploads.ts';
import type { ChatFiles, ChatMessageRecord, ChatThreadFile, ChatUploadRecord } from './chat-files.ts';
import { deviceHistory, personSaidFrom, replyNote, resolveReply, titleFromMessage } from './message-notes.ts';
import { messageDto, newThreadRow, threadDto } from './threads.ts';
import { type ChatData, toolsFor } from './tools/chat-tools.ts';
import { listFiles } from './tools/list-files.ts';
import type { LiveTurns } from './tools/live-turns.ts';

export interface TurnStepsOptions {
  files: ChatFiles;
  turns: LiveTurns;
  uploads: ChatUploads;
  data?: ChatData;
  now(): number;
}

const MOST_WORDS = 100_000;

export function turnSteps({ files, turns, uploads, data, now }: TurnStepsOptions) {
  const { store } = files;

  /** Checks everything before it writes anything. */
  async function begin(body: Record<string, unknown>): Promise<DeviceTurn> {
    const content = typeof body.content === 'string' ? body.content.trim().slice(0, MOST_WORDS) : '';
    const attached = await uploads.resolveForSend(body.attachments);
    if (!content && attached.length === 0) throw refuse('The message is empty.');
    const threadId = await threadFor(body.threadId, content);
    if (turns.liveIn(threadId)) throw new LocalHttpError(409, 'Vyr is still answering');
    const turnId = randomUUID();
    const target = parseChatTarget(body.target);
    const said: ChatMessageRecord = {
      ...{ id: randomUUID(), role: 'user', content, status: 'complete', createdAt: now() },
    };
    const reply: ChatMessageRecord = {
      ...{
        id: turnId,
        role: 'assistant',
        content: '',
        status: 'streaming',
        createdAt: now(),
        meta: { device: true },
      },
    };
    const cowriteAsk = (target?.kind === 'doc' || target?.kind === 'presentation') && !target.mode;
    const history = deviceHistory((await files.readThread(threadId)).messages);
    turns.save(turnId, {
      ...{ userId: files.ownerId(), threadId, reads: [], filesMade: 0, target, cowriteAsk },
      said: personSaidFrom(history, content),
    });
    try {
      const [thread, file] = await files.mutateThread(threadId, async (row, stored, index) => {
        const replyTo = resolveReply(stored, body.replyTo);
        if (replyTo) said.meta = { replyTo };
        stored.messages.push(said, reply);
        row.lastMessageAt = now();
        for (const upload of attached) {
          await takeAlong(upload, threadId);
          const record = index.uploads.get(upload.id);
          if (record) record.sentTo = threadId;
          stored.artifacts.push(uploadArtifact(upload, threadId, said.id));
        }
        return [threadDto(row), stored] as const;
      });
      return {
        ...{ turnId, threadId, making: makingOf(target?.kind, content), vars: { cowriteAsk } },
        history: await historyFor(file, said.id, target?.folder),
        tools: toolsFor({
          datasets: (await data?.hasDatasets()) ?? false,
          attachments: file.artifacts.some(({ kind }) => kind === 'upload'),
        }),
        events: [{ type: 'start', thread, message: messageDto(said), turnId }],
      };
    } catch (error) {
      turns.end(turnId);
      throw error;
    }
  }

  /** Keeps what was written, also of a reply that was stopped. */
  async function finish(turnId: string, body: Record<string, unknown>): Promise<{ events: object[] }> {
    const { threadId } = turns.load(turnId, files.ownerId());
    const message = await files.mutateThread(threadId, (row, { messages }) => {
      const reply = messages.find(({ id }) => id === turnId);
      if (!reply) throw new LocalHttpError(404, 'Not Found');
      reply.content = typeof body.text === 'string' ? body.text : '';
      const isError = body.status === 'error' || (body.status === 'stopped' && !reply.content);
      reply.status = isError ? 'error' : 'complete';
      const replies = Array.isArray(body.replies) ? body.replies.map(String).slice(0, 3) : [];
      reply.meta = { ...reply.meta, device: true, replies, ...(isError && { errorCode: 'device' }) };
      row.lastMessageAt = now();
      return messageDto(reply);
    });
    turns.end(turnId);
    return { events: [{ type: 'done', message }] };
  }

  async function threadFor(given: unknown, content: string): Promise<string> {
    if (typeof given === 'string' && given) {
      files.ownedRow(await files.readIndex(), given);
      return given;
    }
    const row = newThreadRow(files.ownerId(), titleFromMessage(content) || 'New chat', now());
    await files.serial(async () => {
      const index = await files.readIndex();
      index.threads.set(row.publicId, row);
      await files.writeIndex(index);
    });
    return row.publicId;
  }

  async function takeAlong(upload: ChatUploadRecord, threadId: string): Promise<void> {
    const place = await uploads.folderOf({ id: upload.id, sentTo: threadId });
    await mkdir(dirname(place), { recursive: true });
    await rename(await uploads.folderOf({ id: upload.id }), place);
  }

  async function historyFor(
    file: ChatThreadFile,
    currentId: string,
    folder: string | undefined,
  ): Promise<DeviceTurn['history']> {
    const blocks = await attachedFiles(uploads, file, currentId);
    const listing = folder === undefined ? '' : (await listFiles(store, folder)).content.slice(0, 3000);
    const messages = file.messages
      .filter(({ status }) => status !== 'streaming')
      .map((message) => {
        const replyTo = message.meta?.replyTo as Parameters<typeof replyNote>[0] | undefined;
        const notes = [
          replyTo && replyNote(replyTo),
          blocks.get(message.id),
          message.id === currentId && listing && `<folder>\n${listing}\n</folder>`,
        ];
        return { ...message, content: [...notes, message.content].filter(Boolean).join('\n') };
      });
    return deviceHistory(messages);
  }

  return { begin, finish };
}

function makingOf(kind: string | undefined, content: string): string {
  return targetKindWords(kind) || namedOutputFormat(content) || askedMedia(content)[0] || '';
}

function uploadArtifact(
  upload: ChatUploadRecord,
  threadId: string,
  messageId: string,
): ChatThreadFile['artifacts'][0] {
  const { id, name, mimeType, sizeBytes, createdAt } = upload;
  return {
    ...{
      publicId: newArtifactId(),
      kind: 'upload',
      name,
      mimeType,
      sizeBytes,
      createdAt,
      messageId,
      attId: id,
    },
    ...{ path: `~local/.lumivex/attachments/${threadId}/${id}/${name}`, openPath: null, savedAt: null },
  };
}
