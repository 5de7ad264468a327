// Larger attachments come in pieces, in any order and more than once. They are kept until the file is whole, or nobody goes on.
import { randomBytes } from 'node:crypto';
import { readFile, rm } from 'node:fs/promises';
import { attachKind, CHAT_ATTACH_MAX_BYTES, CHUNK_SIZE } from '#shared/chat/attachment-rules.ts';
import type { ChatAttachment } from '#shared/chat/chat-thread.ts';
import { atomicWrite } from '../../files/atomic-write.ts';
import { json, type LocalApiAnswer, LocalHttpError } from '../../local-api/answers.ts';
import type { ChatFiles } from '../chat-files.ts';
import { safeUploadName } from './upload-checks.ts';
import { type ChatUploads, NOT_ATTACHABLE, refuse, tooLarge } from './uploads.ts';

/**
 * Lives in memory only, while the pieces lie on disk under its id. `got` is a set, so a piece that
 * is sent twice counts once. `at` is when the upload began or last took a piece.
 */
interface ChunkedUploadSession {
  id: string;
  userId: string;
  name: string;
  contentType: string;
  totalSize: number;
  totalChunks: number;
  got: Set<number>;
  at: number;
}

const STALE_MS = 3600_000;

/**
 * uploadInit opens a session and says how to cut the file, uploadRoute takes the pieces, and
 * uploadComplete joins them and hands the bytes to keepUpload, from where they go the same way as
 * a small attachment.
 */
export class ChunkedUploads {
  readonly #files: ChatFiles;
  readonly #uploads: Pick<ChatUploads, 'keepUpload'>;
  readonly #now: () => number;
  readonly #sessions = new Map<string, ChunkedUploadSession>();
  /**
   * One promise for all calls of uploadInit. Those that come at the same time wait for the same
   * clearing, so it can't delete the pieces of a session that another call has just opened.
   */
  #cleared: Promise<void> | undefined;

  constructor(files: ChatFiles, uploads: Pick<ChatUploads, 'keepUpload'>, now: () => number = Date.now) {
    this.#files = files;
    this.#uploads = uploads;
    this.#now = now;
  }

  isOpen(id: string): boolean {
    return this.#sessions.has(id);
  }

  async uploadInit({
    fileName,
    contentType,
    totalSize: announced,
  }: Record<string, unknown>): Promise<{ uploadId: string; chunkSize: number; totalChunks: number }> {
    const name = safeUploadName(fileName);
    const kind = attachKind(name);
    if (!kind) throw refuse(NOT_ATTACHABLE);
    if (kind === 'image') throw refuse('Send a picture in one request.');
    // Rounded down before the check, so 0.5 is refused as empty, and so is what isn't a number.
    const totalSize = Math.floor(Number(announced));
    if (!Number.isFinite(totalSize) || totalSize <= 0) throw refuse('The file is empty.');
    if (totalSize > CHAT_ATTACH_MAX_BYTES) throw tooLarge(CHAT_ATTACH_MAX_BYTES);
    // What an earlier run of the program has begun can't be gone on with.
    await (this.#cleared ??= this.#clear());
    // Abandoned uploads are looked for only when a new one begins. One that has taken no piece for
    // over an hour goes, with its files.
    for (const { id, at } of this.#sessions.values()) if (this.#now() - at > STALE_MS) await this.#drop(id);
    const id = `lup_${randomBytes(12).toString('hex')}`;
    // A file of two and a half times CHUNK_SIZE comes in 3 pieces, the last one half as long.
    const totalChunks = Math.ceil(totalSize / CHUNK_SIZE);
    this.#sessions.set(id, {
      id,
      userId: this.#files.ownerId(),
      name,
      totalSize,
      totalChunks,
      got: new Set(),
      at: this.#now(),
      contentType: typeof contentType === 'string' ? contentType : '',
    });
    return { uploadId: id, chunkSize: CHUNK_SIZE, totalChunks };
  }

  async uploadRoute(
    method: string,
    id: string,
    operation: string | null,
    body: Record<string, unknown>,
  ): Promise<LocalApiAnswer> {
    // Comes before the method is looked at, so an unknown id is a 404 whatever is asked of it.
    const session = this.#open(id);
    const { got, totalChunks } = session;
    if (method === 'POST' && operation === 'chunk') {
      const chunkIndex = await this.#take(session, body);
      return json(200, { success: true, chunkIndex, received: got.size, totalChunks });
    }
    if (method === 'GET' && operation === 'status')
      return json(200, { uploadedIndices: [...got].sort((a, b) => a - b), totalChunks });
    if (method !== 'DELETE' || operation !== null) throw new LocalHttpError(404, 'Not Found');
    await this.#drop(id);
    return json(200, { success: true });
  }

  async uploadComplete({ uploadId, extractedText }: Record<string, unknown>): Promise<ChatAttachment> {
    if (typeof uploadId !== 'string' || !uploadId) throw refuse('uploadId is required');
    const { name, contentType, totalSize, totalChunks, got } = this.#open(uploadId);
    // Counting is enough, because `got` holds only different indices within the range.
    if (got.size < totalChunks) throw refuse('Some of the file has not arrived yet.');
    const chunks: Buffer[] = [];
    // Read by index, so the order in which the pieces came doesn't matter.
    for (let at = 0; at < totalChunks; at++) chunks.push(await readFile(await this.#pathOf(uploadId, at)));
    // All bytes are in memory by now. The session ends even if the length turns out wrong below,
    // which is why that message asks for the file to be attached again.
    await this.#drop(uploadId);
    const bytes = Buffer.concat(chunks);
    if (bytes.length !== totalSize) throw refuse('The file did not arrive whole. Attach it again.');
    const kind = attachKind(name) ?? 'document';
    return this.#uploads.keepUpload({ name, kind, bytes, contentType, extractedText });
  }

  async #take(session: ChunkedUploadSession, { chunkIndex, data }: Record<string, unknown>): Promise<number> {
    const { id, totalChunks, totalSize } = session;
    const index = Math.floor(Number(chunkIndex));
    // Written as a negation so that NaN is refused too: both comparisons are false for it.
    if (!(index >= 0 && index < totalChunks)) throw refuse('chunkIndex is out of range');
    const bytes = Buffer.from(typeof data === 'string' ? data : '', 'base64');
    // The last piece is what remains. With a size of 2.5 times CHUNK_SIZE, index 2 has to bring
    // half a chunk; with an exact multiple, the last one is a full chunk like the others.
    const expected = index === totalChunks - 1 ? totalSize - index * CHUNK_SIZE : CHUNK_SIZE;
    if (bytes.length !== expected) throw refuse('The chunk is not the expected size');
    await atomicWrite(await this.#pathOf(id, index), bytes);
    // Only after the write, so that uploadComplete doesn't count a piece that failed to reach the
    // disk. Sending a piece again replaces its file.
    session.got.add(index);
    session.at = this.#now();
    return index;
  }

  #open(id: string): ChunkedUploadSession {
    const session = this.#sessions.get(id);
    // Someone else's upload gets the same answer as one that doesn't exist.
    if (!session || !this.#files.isOwn(session)) throw new LocalHttpError(404, 'Not Found');
    return session;
  }

  async #clear(): Promise<void> {
    await rm(await this.#files.store.appPath('attachments', '_staging'), { recursive: true, force: true });
  }

  #pathOf(id: string, index: number): Promise<string> {
    return this.#files.store.appPath('attachments', '_staging', id, `${index}.part`);
  }

  async #drop(id: string): Promise<void> {
    // The session goes first, so that no new call finds it while its files are being deleted.
    this.#sessions.delete(id);
    await rm(await this.#files.store.appPath('attachments', '_staging', id), { recursive: true, force: true });
  }
}
