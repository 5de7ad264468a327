// The chats of a workspace, at the service's own addresses. This file only joins their parts.
import type { ChatRoutes } from '#shared/chat/routes.ts';
import { LOCAL_WORKSPACE_ID } from '#shared/files/local-key.ts';
import type { LocalIdentity } from '#shared/shell/local-identity.ts';
import { json, type LocalApiAnswer, LocalHttpError } from '../local-api/answers.ts';
import { type ApiCall, decoded } from '../local-api/api-call.ts';
import { messageOf, ourFault, refusalOf } from '../local-api/refusal.ts';
import type { Belonging } from '../workspace/belongings.ts';
import type { LocalStore } from '../workspace/local-store.ts';
import { artifactCards } from './artifacts/cards.ts';
import { followedCards } from './artifacts/followed-cards.ts';
import { saveIntoFiles } from './artifacts/save-into-files.ts';
import { ChunkedUploads } from './attachments/chunked-uploads.ts';
import { copyAttachment } from './attachments/copy-attachment.ts';
import { ChatUploads } from './attachments/uploads.ts';
import { ChatFiles } from './chat-files.ts';
import { type ChatSpace, TITLED_CHATS } from './chat-space.ts';
import { cannotMake } from './making/cannot-make.ts';
import { type FilmsHere, videoChoice } from './making/films.ts';
import { fileMaking } from './making/make-file.ts';
import { makeTool } from './making/make-tool.ts';
import { chatThreads } from './threads.ts';
import type { ChatData } from './tools/chat-tools.ts';
import { Corpus } from './tools/corpus.ts';
import { LiveTurns } from './tools/live-turns.ts';
import { toolCalls } from './tools/tool-calls.ts';
import { turnSteps } from './turn-steps.ts';

export interface LocalChatsOptions {
  store: LocalStore;
  /**
   * A function, not a value: the constructor wraps it in closures that ask again at each call, so
   * a person who signs in or a changed name shows without building the chats anew. `user` is null
   * while nobody is signed in.
   */
  identity: () => Pick<LocalIdentity, 'localName'> & { user: { id: string } | null };
  thumbnailUrl?: (key: string) => string | null;
  /** Without it the model has no tools for tables. */
  data?: ChatData;
  space?: ChatSpace;
  /** Of a workspace that isn't the one on this computer. */
  workspaceId?: string;
  /** Puts a refusal in the words of a template. */
  prompts?: { build(name: string, vars: Record<string, string>): string };
  /** Without it there are none. */
  films?: FilmsHere;
  /** Without it there are no PDFs. */
  printPdf?: (html: string) => Promise<Uint8Array>;
  /** Hears of each file that is made right among the person's own, by its drive path. */
  filed?: (path: string) => void;
  log: (line: string) => void;
  now?: () => number;
}

/**
 * The id is "lup_" and 24 lowercase hex digits. The second group is absent for the bare address of
 * an upload, and any other ending, such as "/uploads/lup_…/cancel", doesn't match at all.
 */
const UPLOAD = /^\/uploads\/(lup_[\da-f]{24})(?:\/(chunk|status))?$/;
const ATTACHMENT = /^\/media\/raw\/(.+)$/;

type ChatRoute<Said> = (id: string, body: Record<string, unknown>) => Promise<Said>;

/** By what stands behind "/chat/" in the list of routes. The service alone writes replies and hears reports. */
type ChatTable = {
  /**
   * Each remaining route must have a handler here whose answer has the type the shared list gives
   * it, or the table doesn't compile. Keys that `Below` turns into never drop out.
   */
  [Route in Exclude<keyof ChatRoutes, `POST /chat/${'send' | 'stop' | 'reports'}`> as Below<Route>]: ChatRoute<
    ChatRoutes[Route]['answer']
  >;
} & Record<string, ChatRoute<unknown>>;

/**
 * Brings a route to the form of the table's keys, where the parameter is called ":id" whatever its
 * name. "POST /chat/things/:thingId/save" becomes "POST things/:id/save", and "GET /chat/things"
 * becomes "GET things".
 */
type Below<Route> = Route extends `${infer Method} /chat/${infer Area}/:${infer Rest}`
  ? `${Method} ${Area}/:id${Rest extends `${string}/${infer Step}` ? `/${Step}` : ''}`
  : Route extends `${infer Method} /chat/${infer Path}`
    ? `${Method} ${Path}`
    : never;

/**
 * Builds the parts of the chats once, around one shared ChatFiles, and leads calls to them. A call
 * goes through `route`, which turns failures into answers, to `#answer`, which picks between
 * attachments, uploads sent in pieces and the table of handlers.
 */
export class LocalChats {
  readonly uploads: ChatUploads;
  readonly files: ChatFiles;
  readonly belonging: Belonging;
  readonly #chunked: ChunkedUploads;
  readonly #log: (line: string) => void;
  readonly #routes: Record<string, ChatRoute<unknown>>;

  constructor(options: LocalChatsOptions) {
    const {
      store,
      identity,
      data,
      films,
      log,
      prompts,
      printPdf,
      filed,
      space = TITLED_CHATS,
      now = Date.now,
    } = options;
    const { thumbnailUrl = () => null, workspaceId = LOCAL_WORKSPACE_ID } = options;
    const files = new ChatFiles(store, () => identity().user?.id ?? null);
    // Threads, the steps of a turn and the tools must share this one instance: `isLive` would
    // otherwise know nothing of a turn that `begin` has started.
    const turns = new LiveTurns(log, now);
    const uploads = new ChatUploads(files, log, now);
    const chunked = new ChunkedUploads(files, uploads, now);
    const threads = chatThreads({
      files,
      space,
      workspaceId,
      log,
      isLive: (id) => turns.isLive(id),
      dropTurns: (id) => turns.dropTurns(id),
      // Threads and cards need each other. `cards` is declared further down, so it may only be
      // read inside these arrows, once the constructor is past that line; handing over
      // `cards.entryOf` itself would throw a ReferenceError here.
      entryOf: (key) => cards.entryOf(key),
      cardOf: (artifact) => cards.cardOf(artifact),
    });
    const { threadDir } = threads;
    const cards = artifactCards({ files, threadDir, thumbnailUrl, now, log });
    const { cardOf } = cards;
    const save = saveIntoFiles({ files, space, cardOf, now, log });
    const making = fileMaking({ files, threadDir, printPdf, filed, now, log });
    const make = makeTool({
      files,
      space,
      films,
      making,
      cardOf,
      log,
      // Binds the templates, so that a medium is all the tool has to give. Without `prompts`, or
      // when a template is empty or throws, the fixed English sentence is used.
      cannotMake: (it) => cannotMake(it, prompts),
    });
    const copy = copyAttachment({ files, uploads, threadDir });
    // The first answer takes the open choice off the message, so a second answer to the same
    // question gets a 404.
    const choose = videoChoice(files);
    const workspaceName = () => identity().localName;
    const { begin, finish, stop } = turnSteps({ files, turns, uploads, data, films, workspaceName, now, log });
    const { tool } = toolCalls({ files, turns, uploads, data, log, make, corpus: new Corpus(store, log) });

    this.uploads = uploads;
    this.files = files;
    this.belonging = followedCards(files);
    this.#chunked = chunked;
    this.#log = log;
    const ofWindows: ChatTable = {
      'GET threads': async () => ({ threads: await threads.listThreads() }),
      'GET threads/:id': (id) => threads.getThread(id),
      'PATCH threads/:id': (id, body) => threads.updateThread(id, body),
      'DELETE threads/:id': (id) => threads.deleteThread(id),
      'POST threads/:id/page-artifacts': async (id, body) => ({ artifact: await cards.recordPage(id, body) }),
      'POST threads/:id/video-artifacts': async (id, body) => ({ artifact: await cards.recordVideo(id, body) }),
      'POST threads/:id/sound-artifacts': async (id, body) => ({ artifact: await cards.recordSound(id, body) }),
      'POST threads/:id/build-target': async (id, { name }) => ({
        folderPath: await cards.buildTarget(id, String(name ?? '')),
      }),
      'POST threads/:id/video-choice': (id, body) => choose(id, body),
      'POST threads/:id/stop': (id) => stop(id),
      'POST artifacts/:id/save': async (id, { destPath }) => ({ artifact: await save(id, destPath) }),
      'POST artifacts/:id/copy': (id) => copy(id),
      'POST attachments': async (_, body) => ({ attachment: await uploads.upload(body) }),
      'DELETE attachments/:id': (id) => uploads.removeUpload(id),
      'POST attachments/upload-init': (_, body) => chunked.uploadInit(body),
      'POST attachments/upload-complete': async (_, body) => ({
        attachment: await chunked.uploadComplete(body),
      }),
    };
    const ofDevice: Record<string, ChatRoute<unknown>> = {
      'POST device/begin': (_, body) => begin(body),
      'POST device/:id/tool': (id, body) => tool(id, body),
      'POST device/:id/finish': (id, body) => finish(id, body),
    };
    // The keys of the two tables don't overlap, since those of the device all begin with
    // "device/". If they ever did, the entry of `ofWindows` would win.
    this.#routes = { ...ofDevice, ...ofWindows };
  }

  /** Null for what isn't a chat's. Documents have no part in them. Never throws: every failure is an answer. */
  async route(call: ApiCall): Promise<LocalApiAnswer | null> {
    // "/chat/threads/" then finds the same handler as "/chat/threads".
    const path = call.path.replace(/\/+$/, '');
    try {
      // The await matters: a bare return of the promise would let a rejection pass by the catch
      // below.
      return await this.#answer(call, path);
    } catch (error) {
      const refusal = refusalOf(error, call.method);
      if (refusal) return refusal;
      // Ids don't go into the log: 24 hex digits behind one of the prefixes, or the shape of a
      // UUID, become ":id".
      const name = path.replace(/\b(?:lc|la|lup_|lu)[\da-f]{24}\b|[\da-f]{8}-[\da-f-]{27}/g, ':id');
      this.#log(`[local-chats] failed ${call.method} ${name}: ${messageOf(error).slice(0, 120)}`);
      return ourFault();
    }
  }

  async #answer(call: ApiCall, path: string): Promise<LocalApiAnswer | null> {
    const { method, frame } = call;
    // For other methods, or no match, the empty array leaves `file` undefined and the call goes on
    // to the checks below.
    const [, file] = (method === 'GET' && ATTACHMENT.exec(path)) || [];
    if (file) return frame ? null : this.#attachment(decoded(file));
    const [, uploadId, operation = null] = UPLOAD.exec(path) ?? [];
    const isChat = path === '/chat' || path.startsWith('/chat/');
    // An upload id counts only while it is open here. For any other the answer is null, "not a
    // chat's", and not a 404.
    if (uploadId ? !this.#chunked.isOpen(uploadId) : !isChat) return null;
    // Comes after the null above, so that a framed page is refused only at addresses that belong
    // to chats.
    if (frame) throw new LocalHttpError(403, "This page can't do that");
    if (uploadId) return this.#chunked.uploadRoute(method, uploadId, operation, call.json());
    const [area = '', id = '', ...rest] = path.slice('/chat/'.length).split('/');
    // Only the program's own model takes the steps of a turn.
    if (area === 'device' && !call.fromDevice) throw new LocalHttpError(404, 'Not Found');
    // Only the second segment is replaced: "threads/lc…/stop" gives "threads/:id/stop". What
    // follows must match the key word for word.
    const named = [area, ...(id ? [':id', ...rest] : [])].join('/');
    // The literal path goes first, or "attachments/upload-init" would be taken for an attachment
    // with the id "upload-init".
    const exact = this.#routes[`${method} ${[area, id, ...rest].filter(Boolean).join('/')}`];
    const route = exact ?? this.#routes[`${method} ${named}`];
    if (!route) throw new LocalHttpError(404, 'Not Found');
    // The body is read only once a handler is found. `id` is whatever stands second, so "begin"
    // for "device/begin", and empty for "attachments"; such handlers ignore it.
    return json(200, await route(id, call.json()));
  }

  /** Whatever somebody has attached, it never runs as a page of the program. */
  async #attachment(key: string): Promise<LocalApiAnswer | null> {
    const found = await this.uploads.attachmentBytes(key);
    if (!found) return null;
    // "sandbox" keeps scripts from running and gives the document an origin of its own if it is
    // opened directly. "nosniff" holds the browser to the stated type. The browser may keep the
    // bytes for an hour, shared caches not at all.
    const headers = {
      'Content-Type': found.mimeType,
      'Content-Security-Policy': 'sandbox',
      'X-Content-Type-Options': 'nosniff',
      'Cache-Control': 'private, max-age=3600',
    };
    return { status: 200, headers, body: new Uint8Array(found.bytes) };
  }
}
