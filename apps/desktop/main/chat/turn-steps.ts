// A turn of a chat: it begins with the person's message, in which the reply is kept from the first moment on, and ends however
// the model's writing went.
import { randomUUID } from 'node:crypto';
import type { DeviceTurn } from '#shared/chat/device-turn.ts';
import { LocalHttpError } from '../local-api/answers.ts';
import { askedMedia, namedOutputFormat } from './artifacts/asked-output.ts';
import { newArtifactId } from './artifacts/cards.ts';
import { type ResolvedChatTarget, resolveTarget, targetKindWords } from './artifacts/targets.ts';
import { attachedFiles, attachedText } from './attachments/attached-files.ts';
import { type ChatUploads, refuse } from './attachments/uploads.ts';
import type { ChatFiles, ChatMessageRecord, ChatThreadFile, ChatUploadRecord } from './chat-files.ts';
import { type FilmsHere, kindsHere } from './making/films.ts';
import { personChoseMode } from './making/make-tool.ts';
import {
  deviceHistory,
  MATERIAL_MAX_CHARS,
  madeNote,
  personSaidFrom,
  replyNote,
  resolveReply,
  titleFromMessage,
} from './message-notes.ts';
import { messageDto, newThreadRow, threadDto } from './threads.ts';
import { type ChatData, toolsFor } from './tools/chat-tools.ts';
import { type DeviceTurnState, keepRead, type LiveTurns } from './tools/live-turns.ts';

export interface TurnStepsOptions {
  files: ChatFiles;
  turns: LiveTurns;
  uploads: ChatUploads;
  data?: ChatData;
  films?: FilmsHere;
  workspaceName(): string;
  now(): number;
  log(line: string): void;
}

const MOST_WORDS = 100_000;
const MOST_REPLIES = 3;
const MOST_LINKS = 20;
/** A model that was stopped hands over what it has written. */
const STOP_WAIT_MS = 1500;

export function turnSteps({ files, turns, uploads, data, films, workspaceName, now, log }: TurnStepsOptions) {
  const { store } = files;

  /** Checks everything before it writes anything. What fails leaves no trace: no thread, no message, no moved file. */
  async function begin(body: Record<string, unknown>): Promise<DeviceTurn> {
    const content = typeof body.content === 'string' ? body.content.trim().slice(0, MOST_WORDS) : '';
    const attached = await uploads.resolveForSend(body.attachments);
    if (!content && attached.length === 0) throw refuse('The message is empty.');
    const given = typeof body.threadId === 'string' && body.threadId;
    const newRow = given
      ? undefined
      : newThreadRow(files.ownerId(), titleFromMessage(content) || attached[0]?.name || 'New chat', now());
    const threadId = given || newRow!.publicId;
    const place = { workspaceName: workspaceName(), log };
    const resolved = await resolveTarget(store, body.target, kindsHere(films), place);
    const target = resolved?.target ?? null;
    const mode = body.accept === 'cowrite' || body.accept === 'build' ? body.accept : undefined;
    const isWritten = target?.kind === 'doc' || target?.kind === 'presentation';
    const cowriteAsk = isWritten && !target.mode && !mode;

    const materialIds = Array.isArray(body.materialIds)
      ? body.materialIds.map(String).slice(0, MOST_LINKS)
      : [];

    const turnId = randomUUID();
    const createdAt = now();
    const said: ChatMessageRecord = { id: randomUUID(), role: 'user', content, status: 'complete', createdAt };
    const reply: ChatMessageRecord = {
      id: turnId,
      role: 'assistant',
      content: '',
      status: 'streaming',
      createdAt,
      meta: { device: true, ...(materialIds.length > 0 && { materialIds }) },
    };
    /** With it came the files that the reply is about: the person's message, or the one that they say again. */
    let answeredId = said.id;
    const [thread, file] = await keepMessage();
    // Also where the person has stopped it by now: its next step is told so.
    const { reads } = turns.load(turnId, files.ownerId(), true);
    for (const { id, name } of attached) {
      const text = await attachedText(uploads, threadId, { attId: id });
      if (text) keepRead({ reads }, name, text);
    }
    const cannot = askedMedia(content).find(
      (medium) => medium === 'a 3D model' || (medium === 'a video' && !films),
    );
    const making = makingOf(target?.kind, content);
    return {
      turnId,
      threadId,
      making: making === cannot ? '' : making,
      vars: { cowriteAsk, help: body.intent === 'help', ...(cannot && { cannotMake: true, medium: cannot }) },
      history: await historyFor(file, said.id, answeredId, resolved),
      tools: toolsFor({
        datasets: (await data?.hasDatasets().catch(() => false)) ?? false,
        attachments: file.artifacts.some(({ kind }) => kind === 'upload'),
        films: films !== undefined,
      }),
      events: [{ type: 'start', thread, message: messageDto(said), turnId }],
    };

    async function keepMessage() {
      let leave: Awaited<ReturnType<ChatUploads['takeAlong']>> | undefined;
      try {
        const kept = await files.mutateThread(
          threadId,
          async (row, stored, { uploads: records }) => {
            // Messages that arrive together are let in one after the other.
            if (turns.liveIn(threadId)) throw new LocalHttpError(409, 'Vyr is still answering');
            const replies = stored.messages.filter(({ role }) => role === 'assistant');
            const last = replies.at(-1);
            const choseMode = personChoseMode(replies.findLast(({ status }) => status !== 'error'));
            const isAgain =
              last?.status === 'error' &&
              stored.messages.findLast(({ role }) => role === 'user')?.content === content;
            if (isAgain && attached.length === 0) answeredId = withFiles(stored, content) ?? said.id;
            // An answer is about what they asked for before, with all that came along; so is what is said again.
            const before = choseMode || isAgain ? last?.meta : undefined;
            if (materialIds.length === 0 && before?.materialIds)
              reply.meta = { ...reply.meta, materialIds: before.materialIds };
            turns.save(turnId, {
              userId: files.ownerId(),
              threadId,
              reads: Array.isArray(before?.reads) ? before.reads : [],
              filesMade: 0,
              refused: [],
              target,
              cowriteAsk,
              choseMode,
              mode,
              said: personSaidFrom(deviceHistory(stored.messages), content),
            });
            if (attached.some(({ id }) => records.get(id)?.sentTo !== undefined || !records.has(id)))
              throw refuse('That file was already sent. Attach it again.');
            leave = await uploads.takeAlong(attached, threadId);
            const replyTo = resolveReply(stored, body.replyTo);
            if (replyTo) said.meta = { replyTo };
            stored.messages.push(said, reply);
            row.lastMessageAt = now();
            for (const upload of attached) {
              records.set(upload.id, { ...upload, sentTo: threadId });
              stored.artifacts.push(uploadArtifact(upload, uploads.cardPath(upload, threadId), said.id));
            }
            return [threadDto(row), stored] as const;
          },
          newRow,
        );
        await leave?.(true);
        return kept;
      } catch (error) {
        turns.end(turnId);
        await leave?.(false);
        throw error;
      }
    }
  }

  /** Keeps what was written, also of a reply that was stopped. */
  async function finish(turnId: string, body: Record<string, unknown>): Promise<{ events: object[] }> {
    const { threadId, refused, reads } = turns.load(turnId, files.ownerId(), true);
    // Who was told by a refused step that the person has stopped it takes that for a failure.
    const status = body.status === 'error' && turns.wasStopped(turnId) ? 'stopped' : body.status;
    const keep = files.mutateThread(threadId, (row, { messages }) => {
      const reply = messages.find(({ id }) => id === turnId);
      if (!reply) throw new LocalHttpError(404, 'Not Found');
      reply.content = typeof body.text === 'string' ? body.text : '';
      const isError = status === 'error' || (status === 'stopped' && !reply.content);
      reply.status = isError ? 'error' : 'complete';
      const replies = Array.isArray(body.replies) ? body.replies.map(String).slice(0, MOST_REPLIES) : [];
      reply.meta = {
        ...reply.meta,
        device: true,
        replies,
        ...(refused.length > 0 && { refused }),
        ...(isError && { errorCode: 'device' }),
      };
      if (isError || personChoseMode(reply)) reply.meta.reads = reads.map(beginningOf);
      row.lastMessageAt = now();
      const { materialIds } = reply.meta;
      return { message: messageDto(reply), ...(Array.isArray(materialIds) && { materialIds }) };
    });
    // A reply that can't be kept doesn't keep the next message out.
    const kept = await keep.finally(() => turns.end(turnId));
    return { events: [{ type: 'done', ...kept }] };
  }

  async function historyFor(
    file: ChatThreadFile,
    currentId: string,
    answeredId: string,
    target: ResolvedChatTarget | null,
  ): Promise<DeviceTurn['history']> {
    const blocks = await attachedFiles(uploads, file, answeredId);
    const messages = file.messages
      .filter(({ status }) => status !== 'streaming')
      .map((message, at, all) => {
        const replyTo = message.meta?.replyTo as Parameters<typeof replyNote>[0] | undefined;
        const isCurrent = message.id === currentId;
        const notes = [
          message.role === 'user' && madeNote(all[at - 1], file.artifacts),
          replyTo && replyNote(replyTo),
          blocks.get(message.id),
          isCurrent && target?.listing && `<folder name="${target.name}">\n${target.listing}\n</folder>`,
        ];
        return { ...message, content: [...notes, message.content].filter(Boolean).join('\n') };
      });
    return deviceHistory(messages);
  }

  /** Whoever still writes in the thread is told so by their next step, and what they have written until then is kept. */
  async function stop(threadId: string): Promise<{ stopped: boolean }> {
    files.ownedRow(await files.readIndex(), threadId);
    const stopped = turns.liveIn(threadId);
    await turns.stopIn(threadId, STOP_WAIT_MS);
    return { stopped };
  }

  return { begin, finish, stop };
}

/** The last message of these words that brought files. */
function withFiles({ messages, artifacts }: ChatThreadFile, content: string): string | undefined {
  const hasFiles = (id: string) =>
    artifacts.some(({ kind, messageId }) => kind === 'upload' && messageId === id);
  return messages.findLast((one) => one.role === 'user' && one.content === content && hasFiles(one.id))?.id;
}

/** As much as can go along with what is handed over. */
function beginningOf({ name, text }: DeviceTurnState['reads'][0]): DeviceTurnState['reads'][0] {
  return { name, text: text.slice(0, MATERIAL_MAX_CHARS) };
}

function makingOf(kind: string | undefined, content: string): string {
  return targetKindWords(kind) || namedOutputFormat(content) || askedMedia(content)[0] || '';
}

function uploadArtifact(
  { id, name, mimeType, sizeBytes, createdAt }: ChatUploadRecord,
  path: string,
  messageId: string,
): ChatThreadFile['artifacts'][0] {
  return {
    publicId: newArtifactId(),
    kind: 'upload',
    name,
    mimeType,
    sizeBytes,
    createdAt,
    messageId,
    attId: id,
    path,
    openPath: null,
    savedAt: null,
  };
}
