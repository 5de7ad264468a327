// The chats of the workspace on this computer, at the service's own addresses. This file only joins their parts.
import type { LocalIdentity } from '#shared/shell/local-identity.ts';
import { json, type LocalApiAnswer, LocalHttpError } from '../local-api/answers.ts';
import type { ApiCall } from '../local-api/api-call.ts';
import type { LocalStore } from '../workspace/local-store.ts';
import { artifactCards } from './artifacts/cards.ts';
import { saveIntoFiles } from './artifacts/save-into-files.ts';
import { applyChatTarget } from './artifacts/targets.ts';
import { ChunkedUploads } from './attachments/chunked-uploads.ts';
import { ChatUploads } from './attachments/uploads.ts';
import { ChatFiles } from './chat-files.ts';
import { fileMaking, sheetFolder } from './making/make-file.ts';
import { chatThreads } from './threads.ts';
import type { ChatData } from './tools/chat-tools.ts';
import { Corpus } from './tools/corpus.ts';
import { type DeviceTurnState, LiveTurns } from './tools/live-turns.ts';
import { toolCalls } from './tools/tool-calls.ts';
import { turnSteps } from './turn-steps.ts';

export interface LocalChatsOptions {
  store: LocalStore;
  identity: () => LocalIdentity;
  thumbnailUrl?: (key: string) => string | null;
  /** What belongs to a page follows it. */
  moved?: (from: string, to: string) => Promise<void>;
  /** Without it the model has no tools for tables. */
  data?: ChatData;
  log: (line: string) => void;
  now?: () => number;
}

const MOST_FILES_A_TURN = 5;
const UPLOAD = /^\/uploads\/(lup_[\da-f]{24})(?:\/(chunk|status))?$/;

export class LocalChats {
  readonly uploads: ChatUploads;
  readonly #chunked: ChunkedUploads;
  readonly #routes: Record<string, (id: string, body: Record<string, unknown>) => Promise<unknown>>;

  constructor({
    store,
    identity,
    data,
    log,
    thumbnailUrl = () => null,
    moved = async () => {},
    now = Date.now,
  }: LocalChatsOptions) {
    const files = new ChatFiles(store, () => identity().user?.id ?? null);
    const turns = new LiveTurns(log, now);
    const uploads = new ChatUploads(files, log, now);
    const chunked = new ChunkedUploads(files, uploads, now);
    const threads = chatThreads({
      ...{ files, log, isLive: (id) => turns.isLive(id), dropTurns: (id) => turns.dropTurns(id) },
      entryOf: (key) => cards.entryOf(key),
      cardOf: (artifact) => cards.cardOf(artifact),
    });
    const { threadDir } = threads;
    const cards = artifactCards({ files, threadDir, thumbnailUrl, now, log });
    const save = saveIntoFiles({ files, cardOf: cards.cardOf, moved, now, log });
    const making = fileMaking({ files, threadDir, now, log });
    const { begin, finish } = turnSteps({ files, turns, uploads, data, now });
    const { tool } = toolCalls({
      ...{ files, turns, uploads, data, log },
      corpus: new Corpus(store, log),
      make,
    });

    async function make(
      state: DeviceTurnState,
      turnId: string,
      { filename, content }: Record<string, unknown>,
      events: object[],
    ): Promise<{ content: string }> {
      if (state.filesMade >= MOST_FILES_A_TURN)
        throw new Error(`at most ${MOST_FILES_A_TURN} files in one reply`);
      const text = typeof content === 'string' ? content : '';
      if (!text.trim()) throw new Error('content is empty: write all of the file into it');
      const isSheet = /\.[ct]sv$/i.test(String(filename)) && state.target?.kind === 'sheet';
      const place = isSheet
        ? await sheetFolder(store, state.target, applyChatTarget(state.target, { outputType: 'sheet' }))
        : null;
      const artifact = isSheet
        ? await making.makeSheetFromCsv(state.threadId, turnId, filename, text, place)
        : await making.makeFile(state.threadId, turnId, filename, text);
      state.filesMade++;
      events.push({ type: 'artifact', artifact: cards.cardOf(artifact) });
      return { content: `Made "${artifact.name}". The person sees it as a card; don't repeat its content.` };
    }

    this.uploads = uploads;
    this.#chunked = chunked;
    this.#routes = {
      'GET threads': async () => ({ threads: await threads.listThreads() }),
      'GET threads/:id': (id) => threads.getThread(id),
      'PATCH threads/:id': (id, body) => threads.updateThread(id, body),
      'DELETE threads/:id': (id) => threads.deleteThread(id),
      'POST threads/:id/page-artifacts': async (id, body) => ({ artifact: await cards.recordPage(id, body) }),
      'POST threads/:id/video-artifacts': async (id, body) => ({ artifact: await cards.recordVideo(id, body) }),
      'POST threads/:id/build-target': async (id, { name }) => ({
        folderPath: await cards.buildTarget(id, String(name ?? '')),
      }),
      'POST artifacts/:id/save': async (id, { destPath }) => ({ artifact: await save(id, destPath) }),
      'POST attachments': async (_, body) => ({ attachment: await uploads.upload(body) }),
      'DELETE attachments/:id': (id) => uploads.removeUpload(id),
      'POST attachments/upload-init': (_, body) => chunked.uploadInit(body),
      'POST attachments/upload-complete': async (_, body) => ({
        attachment: await chunked.uploadComplete(body),
      }),
      'POST device/begin': (_, body) => begin(body),
      'POST device/:id/tool': (id, body) => tool(id, body),
      'POST device/:id/finish': (id, body) => finish(id, body),
    };
  }

  /** Null for what isn't a chat's. Documents have no part in them. */
  async route(call: ApiCall): Promise<LocalApiAnswer | null> {
    const { method, frame } = call;
    const path = call.path.replace(/\/+$/, '');
    const [, uploadId, operation = null] = UPLOAD.exec(path) ?? [];
    const isChat = path === '/chat' || path.startsWith('/chat/');
    if (uploadId ? !this.#chunked.isOpen(uploadId) : !isChat) return null;
    if (frame) throw new LocalHttpError(403, "This page can't do that");
    if (uploadId) return this.#chunked.uploadRoute(method, uploadId, operation, call.json());
    const [area = '', id = '', ...rest] = path.slice('/chat/'.length).split('/');
    // Only the program's own model takes the steps of a turn.
    if (area === 'device' && !call.fromDevice) throw new LocalHttpError(404, 'Not Found');
    const named = [area, ...(id ? [':id', ...rest] : [])].join('/');
    const exact = this.#routes[`${method} ${[area, id, ...rest].filter(Boolean).join('/')}`];
    const route = exact ?? this.#routes[`${method} ${named}`];
    if (!route) throw new LocalHttpError(404, 'Not Found');
    return json(200, await route(id, call.json()));
  }
}
