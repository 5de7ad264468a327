// Files that are attached to messages. Until its message is sent, one waits for a day; afterwards it belongs to the chat.
import { randomBytes } from 'node:crypto';
import { access, copyFile, link, mkdir, readdir, readFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
import {
  attachKind,
  CHAT_ATTACH_IMAGE_MAX_BYTES,
  CHAT_ATTACH_INLINE_MAX_BYTES,
  CHAT_ATTACH_MAX_FILES,
} from '#shared/chat/attachment-rules.ts';
import type { ChatAttachment } from '#shared/chat/chat-thread.ts';
import { atomicWrite } from '../../files/atomic-write.ts';
import { LocalHttpError } from '../../local-api/answers.ts';
import { mediaTypeOf } from '../../local-api/media-types.ts';
import type { ChatFiles, ChatUploadRecord } from '../chat-files.ts';
import { attachmentText, looksLikeImage, safeUploadName } from './upload-checks.ts';

export const NOT_ATTACHABLE =
  'This kind of file cannot be attached. Try a PDF, Word, PowerPoint, Excel, text, code or picture file.';
const UNSENT_TTL_MS = 24 * 3600_000;
/**
 * What is over this number waits for the next sweep.
 */
const MOST_SWEPT = 50;
const EXTRACTED_TEXT_MAX = 200_000;
const PENDING = '_pending';
/**
 * The ids have the form that keepUpload gives them: 12 random bytes are 24 hex digits, after 'lu'.
 * The name is a single segment, so the path can't lead any deeper.
 */
const CARD_PATH = /^\.lumivex\/attachments\/(lc[\da-f]{24})\/(lu[\da-f]{24})\/([^/]+)$/;

export const refuse = (message: string) => new LocalHttpError(400, message);
export const tooLarge = (bytes: number) => refuse(`Files can be ${Math.round(bytes / 2 ** 20)} MB at most.`);

export interface KeptFile {
  name: string;
  kind: string;
  bytes: Buffer;
  contentType?: unknown;
  /** What a window has read of a document, where this program can't. */
  extractedText?: unknown;
}

/**
 * An attachment is a folder with the file and, where there is text, a '.text' beside it, plus a
 * record in the index. keepUpload puts it among the unsent ones; takeAlong links it to a thread
 * when its message is sent. `sentTo` in the record decides which of the two folders is looked in,
 * and records without it are what sweepUnsent may remove.
 */
export class ChatUploads {
  readonly #files: ChatFiles;
  readonly #now: () => number;
  readonly #log: (line: string) => void;

  constructor(files: ChatFiles, log: (line: string) => void, now: () => number = Date.now) {
    this.#files = files;
    this.#log = log;
    this.#now = now;
  }

  async upload({
    fileName,
    contentType,
    dataBase64,
    extractedText,
  }: Record<string, unknown>): Promise<ChatAttachment> {
    const name = safeUploadName(fileName);
    const kind = attachKind(name);
    if (!kind) throw refuse(NOT_ATTACHABLE);
    const most = kind === 'image' ? CHAT_ATTACH_IMAGE_MAX_BYTES : CHAT_ATTACH_INLINE_MAX_BYTES;
    if (typeof dataBase64 !== 'string' || !dataBase64) throw refuse('The file is empty.');
    // Measured before decoding, so that a far too long string is never turned into bytes. Base64
    // takes 4 characters for 3 bytes: a limit of 3,000 bytes allows 4,000 characters and 8 spare
    // ones. The exact size is checked once it is decoded.
    if (dataBase64.length > 4 * Math.ceil(most / 3) + 8) throw tooLarge(most);
    const bytes = Buffer.from(dataBase64, 'base64');
    if (bytes.length === 0) throw refuse('The file is empty.');
    if (bytes.length > most) throw tooLarge(most);
    return this.keepUpload({ name, kind, bytes, contentType, extractedText });
  }

  /**
   * Both ways of attaching end here, upload and ChunkedUploads, which have checked the size and
   * kind before. The files are written ahead of the record, so the index doesn't name an
   * attachment whose bytes failed to be written.
   */
  async keepUpload({ name, kind, bytes, contentType, extractedText }: KeptFile): Promise<ChatAttachment> {
    const isPicture = kind === 'image';
    const given = typeof contentType === 'string' && contentType.length < 120 ? contentType : '';
    // A picture's type comes from its name, whatever the sender says, and its first bytes have to
    // fit that type. Other files keep the type they came with, if it is a string under 120
    // characters.
    const mimeType = isPicture ? mediaTypeOf(name) : given || 'application/octet-stream';
    if (isPicture && !looksLikeImage(bytes, mimeType)) throw refuse('That picture could not be read.');
    const id = `lu${randomBytes(12).toString('hex')}`;
    // The window's text is only a fallback, for .docx and .pdf names where attachmentText finds
    // nothing. An empty text that attachmentText does find still counts as text, and the record
    // says `readable`.
    const isRead =
      /\.(?:docx|pdf)$/i.test(name) && typeof extractedText === 'string' && extractedText.trim() !== '';
    const text = isPicture
      ? undefined
      : (attachmentText(name, bytes) ?? (isRead ? extractedText.slice(0, EXTRACTED_TEXT_MAX) : undefined));
    const { store } = this.#files;
    await atomicWrite(await store.appPath('attachments', PENDING, id, name), bytes);
    if (text !== undefined) await atomicWrite(await store.appPath('attachments', PENDING, id, '.text'), text);
    const record: ChatUploadRecord = {
      id,
      userId: this.#files.ownerId(),
      name,
      mimeType,
      sizeBytes: bytes.length,
      kind,
      createdAt: this.#now(),
      readable: text !== undefined,
    };
    // Reading, changing and writing the index happen in one turn of the queue. Outside of it, two
    // uploads at once could each write an index that lacks the other's record.
    await this.#files.serial(async () => {
      const index = await this.#files.readIndex();
      index.uploads.set(id, record);
      await this.#files.writeIndex(index);
    });
    this.#log(`[local-chats] attached kind=${kind} bytes=${bytes.length} text=${text !== undefined}`);
    // Not waited for, so the answer doesn't depend on it. sweepUnsent catches its own errors, so
    // nothing is left unhandled.
    void this.sweepUnsent();
    return { id, name, mimeType, sizeBytes: bytes.length, kind };
  }

  /** What was sent stays with its message. */
  removeUpload(id: string): Promise<{ ok: true }> {
    return this.#files.serial(async () => {
      const index = await this.#files.readIndex();
      const record = this.#own(index.uploads.get(id));
      // For an attachment that was sent, nothing is changed and the answer is still ok. For an
      // unsent one the record goes before the files, so that no record is left for a folder that
      // has gone.
      if (!record.sentTo) {
        index.uploads.delete(id);
        await this.#files.writeIndex(index);
        await this.#removePending(id);
      }
      return { ok: true };
    });
  }

  async sweepUnsent(): Promise<void> {
    try {
      // Older than this means unsent for more than 24 hours.
      const before = this.#now() - UNSENT_TTL_MS;
      const old = await this.#files.serial(async () => {
        const index = await this.#files.readIndex();
        const rows = [...index.uploads.values()]
          .filter(({ sentTo, createdAt }) => !sentTo && createdAt < before)
          .slice(0, MOST_SWEPT);
        // Records go inside the queue and files after it. Once the record is gone, resolveForSend
        // refuses the id, so no new message can pick up a file that is about to be deleted.
        for (const { id } of rows) index.uploads.delete(id);
        if (rows.length > 0) await this.#files.writeIndex(index);
        return rows;
      });
      for (const { id } of old) await this.#removePending(id);
      if (old.length > 0) this.#log(`[local-chats] swept unsent n=${old.length}`);
    } catch (error) {
      this.#log(`[local-chats] sweep failed: ${(error as Error).message.slice(0, 80)}`);
    }
  }

  /** Where an attachment lies on this computer; null for one that isn't there. */
  async uploadFile(id: string): Promise<{ abs: string; name: string } | null> {
    const record = (await this.#files.readIndex()).uploads.get(id);
    // An attachment of another owner looks the same as one that isn't there.
    if (!record || !this.#files.isOwn(record)) return null;
    const abs = join(await this.folderOf(record), record.name);
    return access(abs).then(
      () => ({ abs, name: record.name }),
      () => null,
    );
  }

  /** The path of a sent attachment's card. */
  cardPath({ id, name }: Pick<ChatUploadRecord, 'id' | 'name'>, threadId: string): string {
    return this.#files.store.keyOf(`.lumivex/attachments/${threadId}/${id}/${name}`);
  }

  /** For the app's own viewer, never for a document. `path` is that of an attachment's card. */
  async attachmentBytes(path: string): Promise<{ bytes: Buffer; mimeType: string; name: string } | null> {
    const own = `${this.#files.store.keyOf('')}/`;
    // A path outside this workspace or of another form leaves all the parts undefined, and so ends
    // in null on the next line.
    const [, threadId, id, name] = (path.startsWith(own) && CARD_PATH.exec(path.slice(own.length))) || [];
    if (!threadId || !id) return null;
    const { threads, uploads } = await this.#files.readIndex();
    const [record, thread] = [uploads.get(id), threads.get(threadId)];
    // The path alone proves nothing: the thread has to be the person's own, and the record has to
    // say that this very attachment was sent there under this name. The file is then read by what
    // the record says, not by the path.
    const isTheirs = thread && this.#files.isOwn(thread) && record?.sentTo === threadId && record.name === name;
    if (!isTheirs) return null;
    return readFile(join(await this.folderOf(record), record.name)).then(
      (bytes) => ({ bytes, mimeType: record.mimeType, name: record.name }),
      () => null,
    );
  }

  /** Before anything of a message is written. */
  async resolveForSend(ids: unknown): Promise<ChatUploadRecord[]> {
    if (ids === undefined || ids === null) return [];
    if (!Array.isArray(ids)) throw refuse('attachments must be a list.');
    // Repeated and empty ids go before the limit is checked, so ['a', 'a', ''] is one file.
    const wanted = [...new Set(ids.map(String).filter(Boolean))];
    if (wanted.length > CHAT_ATTACH_MAX_FILES)
      throw refuse(`At most ${CHAT_ATTACH_MAX_FILES} files per message.`);
    if (wanted.length === 0) return [];
    const { uploads } = await this.#files.readIndex();
    // One id that can't be used refuses the whole message, before anything is written.
    return wanted.map((id) => {
      const record = uploads.get(id);
      // It may have waited in a draft for longer than files are kept.
      if (!record || !this.#files.isOwn(record)) throw refuse('An attached file is gone. Attach it again.');
      if (record.sentTo) throw refuse('That file was already sent. Attach it again.');
      return record;
    });
  }

  /** The folder with an attachment and its text. */
  folderOf({ id, sentTo = PENDING }: Pick<ChatUploadRecord, 'id' | 'sentTo'>): Promise<string> {
    // Without `sentTo` this is the folder of the unsent ones. takeAlong and removePending leave it
    // out on purpose, to get that folder whatever the record says.
    return this.#files.store.appPath('attachments', sentTo, id);
  }

  /**
   * Has the files of a message's attachments lie with its thread, too. Gives what takes them away again: from among the
   * unsent ones when the message was kept, else from the thread.
   */
  async takeAlong(
    sent: readonly ChatUploadRecord[],
    threadId: string,
  ): Promise<(wasKept: boolean) => Promise<void>> {
    // Both places are worked out ahead, so that `leave` can clear either side, also after a
    // failure halfway.
    const places = await Promise.all(
      sent.map(async ({ id }) => ({
        before: await this.folderOf({ id }),
        after: await this.folderOf({ id, sentTo: threadId }),
      })),
    );
    // True removes the waiting copies, as the thread has its own now; false removes the thread's
    // and leaves the attachments waiting, to be sent again.
    const leave = async (wasKept: boolean) => {
      for (const { before, after } of places)
        await rm(wasKept ? before : after, { recursive: true, force: true });
    };
    try {
      for (const { before, after } of places) await linkFolder(before, after);
    } catch (error) {
      // Some folders may be linked and others not begun. Removing one that isn't there is no
      // error, so all of them can be cleared alike.
      await leave(false);
      throw error;
    }
    return leave;
  }

  #own(record: ChatUploadRecord | undefined): ChatUploadRecord {
    if (!record || !this.#files.isOwn(record)) throw new LocalHttpError(404, 'Not Found');
    return record;
  }

  async #removePending(id: string): Promise<void> {
    // Given the id only, so this can't reach the folder of a sent attachment.
    await rm(await this.folderOf({ id }), { recursive: true, force: true });
  }
}

/** Its files are in both places then, without taking room twice where the disk allows it. */
async function linkFolder(from: string, to: string): Promise<void> {
  await mkdir(to, { recursive: true });
  for (const name of await readdir(from)) {
    const [source, target] = [join(from, name), join(to, name)];
    // A hard link is a second name for the same data, so deleting the waiting folder later leaves
    // the thread's file whole. Where linking fails, as on a disk that has no hard links, a real
    // copy is made.
    await link(source, target).catch(() => copyFile(source, target));
  }
}
