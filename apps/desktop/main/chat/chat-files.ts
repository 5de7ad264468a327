// The files in which the workspace keeps its chats: one that lists them all, and one for each. Their changes happen one after the
// other, and a file that can't be read is put aside before another takes its place.
import { copyFile, readFile, rm } from 'node:fs/promises';
import type { ChatArtifact, ChatMessage } from '#shared/chat/chat-thread.ts';
import { isInside } from '#shared/files/drive-path.ts';
import { atomicWrite, codeOf } from '../files/atomic-write.ts';
import { LocalHttpError } from '../local-api/answers.ts';
import type { LocalStore } from '../workspace/local-store.ts';

export interface ChatThreadRow {
  publicId: string;
  userId: string;
  title: string;
  pinned: boolean;
  /** Where the chat keeps what it makes. */
  dir?: string;
  /** Without what the person has attached. */
  artifactCount: number;
  lastMessageAt: number;
}

export interface ChatUploadRecord {
  id: string;
  userId: string;
  name: string;
  mimeType: string;
  sizeBytes: number;
  kind: string;
  createdAt: number;
  /** Its text lies beside it. */
  readable: boolean;
  /** The thread whose message carried it. */
  sentTo?: string;
}

export interface ChatIndex {
  threads: Map<string, ChatThreadRow>;
  uploads: Map<string, ChatUploadRecord>;
}

export interface ChatMessageRecord extends Pick<ChatMessage, 'id' | 'role' | 'content' | 'status'> {
  createdAt: number;
  meta?: Record<string, unknown>;
}

export interface ChatArtifactRecord
  extends Pick<
    ChatArtifact,
    'kind' | 'name' | 'mimeType' | 'sizeBytes' | 'path' | 'openPath' | 'messageId' | 'madeOf'
  > {
  publicId: string;
  savedAt: number | null;
  createdAt: number;
  /** Of an attachment: its upload, and the key of its copy among the chat's files. */
  attId?: string;
  copy?: string;
  /** What the chat wrote into it. */
  source?: string;
}

export interface ChatThreadFile {
  v: 1;
  publicId: string;
  messages: ChatMessageRecord[];
  artifacts: ChatArtifactRecord[];
}

const FOLDER = 'chats';
const NOBODY = 'local';
const THREAD_ID = /^lc[\da-f]{24}$/;

export class ChatFiles {
  readonly store: LocalStore;
  readonly #signedIn: () => string | null;
  #last: Promise<unknown> = Promise.resolve();
  /** The places that the artifacts of each thread name, as far as it was written or asked about: there are thousands of threads. */
  readonly #places = new Map<string, readonly string[]>();

  constructor(store: LocalStore, signedIn: () => string | null) {
    this.store = store;
    this.#signedIn = signedIn;
  }

  ownerId(): string {
    return this.#signedIn() ?? NOBODY;
  }

  /** What was said before anybody signed in stays theirs. */
  isOwn({ userId }: { userId: string }): boolean {
    return userId === this.ownerId() || userId === NOBODY;
  }

  /** Runs a change when those that were asked for earlier are done. */
  serial<T>(change: () => Promise<T>): Promise<T> {
    const done = this.#last.then(change);
    this.#last = done.catch(() => {});
    return done;
  }

  async readIndex(): Promise<ChatIndex> {
    const { threads, uploads } = await this.#read('index');
    return { threads: rowsOf(threads), uploads: rowsOf(uploads) };
  }

  async writeIndex({ threads, uploads }: ChatIndex): Promise<void> {
    await this.#write('index', { threads: Object.fromEntries(threads), uploads: Object.fromEntries(uploads) });
  }

  /** One that is missing or broken reads as empty. */
  async readThread(id: string): Promise<ChatThreadFile> {
    checkThreadId(id);
    return this.#threadFrom(id, await this.#read(id).catch(() => ({})));
  }

  async writeThread(file: ChatThreadFile): Promise<void> {
    await this.#write(checkThreadId(file.publicId), file);
    this.#places.set(file.publicId, placesIn(file));
  }

  /** The threads whose artifacts lie at this path of the workspace, or in the folder there. */
  async threadsWith(rel: string): Promise<string[]> {
    const found: string[] = [];
    for (const id of (await this.readIndex()).threads.keys()) {
      const places = this.#places.get(id) ?? placesIn(await this.readThread(id));
      this.#places.set(id, places);
      if (places.some((place) => isInside(place, rel))) found.push(id);
    }
    return found;
  }

  async removeThread(id: string): Promise<void> {
    this.#places.delete(id);
    await rm(await this.#pathOf(checkThreadId(id)), { force: true });
  }

  /** A change that throws leaves both files as they were. A thread that `begins` is there only after its first change. */
  mutateThread<T>(
    id: string,
    change: (row: ChatThreadRow, file: ChatThreadFile, index: ChatIndex) => T | Promise<T>,
    begins?: ChatThreadRow,
  ): Promise<T> {
    return this.serial(async () => {
      const index = await this.readIndex();
      if (begins) index.threads.set(id, begins);
      const row = this.ownedRow(index, id);
      const file = this.#threadFrom(id, await this.#read(id));
      const result = await change(row, file, index);
      row.artifactCount = file.artifacts.filter(({ kind }) => kind !== 'upload').length;
      await this.writeThread(file);
      await this.writeIndex(index);
      return result;
    });
  }

  /** Somebody else's thread isn't there. */
  ownedRow({ threads }: ChatIndex, id: string): ChatThreadRow {
    const row = threads.get(id);
    if (!row || !this.isOwn(row)) throw new LocalHttpError(404, 'Not Found');
    return row;
  }

  /** In whichever of the person's own threads it is. */
  async findArtifact(id: string): Promise<{ threadId: string; artifact: ChatArtifactRecord }> {
    const { threads } = await this.readIndex();
    for (const row of threads.values()) {
      if (!this.isOwn(row)) continue;
      const { artifacts } = await this.readThread(row.publicId);
      const artifact = artifacts.find(({ publicId }) => publicId === id);
      if (artifact) return { threadId: row.publicId, artifact };
    }
    throw new LocalHttpError(404, 'Not Found');
  }

  #threadFrom(id: string, { messages, artifacts }: Record<string, unknown>): ChatThreadFile {
    return {
      v: 1,
      publicId: id,
      messages: Array.isArray(messages) ? messages : [],
      artifacts: (Array.isArray(artifacts) ? artifacts : []).map((artifact) => this.#addressed(artifact)),
    };
  }

  /** What a chat has made lies in its own workspace, which may have another address by now. */
  #addressed(artifact: ChatArtifactRecord): ChatArtifactRecord {
    const now = (key: string): string => key.replace(/^[^/]+/, () => this.store.rules.slug);
    const { path, openPath, copy } = artifact;
    return {
      ...artifact,
      path: path && now(path),
      openPath: openPath && now(openPath),
      ...(copy && { copy: now(copy) }),
    };
  }

  async #pathOf(name: string): Promise<string> {
    return this.store.appPath(FOLDER, `${name}.json`);
  }

  async #read(name: string): Promise<Record<string, unknown>> {
    const path = await this.#pathOf(name);
    let text: string;
    try {
      text = await readFile(path, 'utf8');
    } catch (error) {
      if (codeOf(error) === 'ENOENT') return {};
      throw error;
    }
    try {
      const value: unknown = JSON.parse(text);
      if (value && typeof value === 'object' && !Array.isArray(value)) return value as Record<string, unknown>;
    } catch {}
    await copyFile(path, `${path}.broken`);
    return {};
  }

  async #write(name: string, value: object): Promise<void> {
    await atomicWrite(await this.#pathOf(name), JSON.stringify(value), { mode: 0o600 });
  }
}

/** What an artifact names by its drive path. */
export const PLACE_FIELDS = [
  'path',
  'openPath',
  'copy',
] as const satisfies readonly (keyof ChatArtifactRecord)[];

/** Below the workspace, whose address may change. */
function placesIn({ artifacts }: ChatThreadFile): string[] {
  const keys = artifacts.flatMap((artifact) => PLACE_FIELDS.map((field) => artifact[field]));
  return keys.flatMap((key) => (key ? key.slice(key.indexOf('/') + 1) : []));
}

function checkThreadId(id: string): string {
  if (!THREAD_ID.test(id)) throw new LocalHttpError(404, 'Not Found');
  return id;
}

function rowsOf<Row>(value: unknown): Map<string, Row> {
  const rows = value && typeof value === 'object' && !Array.isArray(value) ? Object.entries(value) : [];
  return new Map(rows.filter(([, row]) => row && typeof row === 'object')) as Map<string, Row>;
}
