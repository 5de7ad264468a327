// The papers, pictures and films that partners send, and those that staff send them. Each lies in a file of its own, named by
// its key, and only this computer's own account can read it. What a file is, its first bytes say.
import { randomBytes } from 'node:crypto';
import { mkdirSync, rmSync } from 'node:fs';
import { stat } from 'node:fs/promises';
import { join } from 'node:path';
import { typeByFirstBytes } from '#shared/files/first-bytes.ts';
import { FILE_MAX_BYTES, type FileUpload, type StoredFile } from '#shared/service/partners/stored-files.ts';
import { atomicWrite } from '../../desktop/main/files/atomic-write.ts';
import { fileAnswer } from '../../desktop/main/local-api/file-answer.ts';
import type { Person } from '../accounts/people.ts';
import type { World } from '../serving/area.ts';
import { oneForEach } from '../serving/one-for-each.ts';
import { refusal } from '../serving/refusal.ts';
import { readKept, writeKept } from '../workspaces/kept-record.ts';

export interface KeptPaper extends StoredFile {
  /** The id of whoever sent it. Empty once their account is gone. */
  owner: string;
  type: string;
  /** The ids of those whom it was sent to. */
  readers: string[];
}

export const PICTURES = ['image/png', 'image/jpeg', 'image/webp', 'image/gif'];
export const PAPERS = ['application/pdf', 'image/png', 'image/jpeg'];
export const ALL_KINDS = ['application/pdf', ...PICTURES, 'video/mp4', 'video/quicktime', 'video/webm'];

const LONGEST_NAME = 200;
/** Of one person. */
const MOST_FILES = 500;

export class StoredFiles {
  readonly #folder: string;
  readonly #list: string;
  readonly #files: Map<string, KeptPaper>;
  /** The ids of deleted accounts: a large file may still have been on its way. */
  readonly #gone = new Set<string>();

  constructor(folder: string) {
    this.#folder = join(folder, 'files');
    this.#list = join(folder, 'files.json');
    this.#files = new Map((readKept<KeptPaper[]>(this.#list) ?? []).map((file) => [file.key, file]));
  }

  /** Keeps what somebody has uploaded, or says why not. `types` are those that are taken. */
  async take(owner: Person, given: Partial<Record<keyof FileUpload, unknown>>, types = ALL_KINDS) {
    if (this.#gone.has(owner.id)) return refusal(401, 'This account is gone');
    if ([...this.#files.values()].filter((file) => file.owner === owner.id).length >= MOST_FILES)
      return refusal(409, 'You have sent too many files.');
    const bytes = Buffer.from(typeof given.dataBase64 === 'string' ? given.dataBase64 : '', 'base64');
    if (bytes.length > FILE_MAX_BYTES) return refusal(413, 'That file is larger than 10 MB.');
    const type = typeByFirstBytes(bytes);
    if (!type || !types.includes(type)) return refusal(415, 'Files of this kind aren’t taken here.');
    const name = String(given.fileName ?? '').trim();
    return this.keep(owner, name.slice(-LONGEST_NAME).toWellFormed() || 'file', type, bytes);
  }

  async keep({ id }: Pick<Person, 'id'>, name: string, type: string, bytes: Uint8Array): Promise<StoredFile> {
    const key = randomBytes(16).toString('hex');
    mkdirSync(this.#folder, { recursive: true, mode: 0o700 });
    await atomicWrite(join(this.#folder, key), bytes, { mode: 0o600 });
    this.#files.set(key, { key, name, type, owner: id, readers: [] });
    this.#keepList();
    return { key, name };
  }

  /** The file with this key, if the person has sent it themselves: a request may name no other. */
  own({ id }: Person, key: unknown): KeptPaper | null {
    const file = this.find(key);
    return file?.owner === id ? file : null;
  }

  /** For whoever has already found out that the person may see it. */
  find(key: unknown): KeptPaper | null {
    return (typeof key === 'string' && this.#files.get(key)) || null;
  }

  /** From now on that person may read it, too. */
  share(key: string, { id }: Pick<Person, 'id'>): void {
    const file = this.#files.get(key);
    if (!file || file.readers.includes(id)) return;
    file.readers.push(id);
    this.#keepList();
  }

  mayRead({ id }: Person, { owner, readers }: KeptPaper): boolean {
    return owner === id || readers.includes(id);
  }

  /** Opened by itself, nothing in it runs, and it loads nothing. */
  async answer({ key, name, type }: KeptPaper, { headers: asked }: Request): Promise<Response> {
    const path = join(this.#folder, key);
    const file = { path, name: `file.${ENDINGS[type]}`, facts: await stat(path) };
    const { status, headers, body } = await fileAnswer(file, (header) => asked.get(header));
    return new Response(body, {
      status,
      headers: {
        ...headers,
        'Cache-Control': 'no-store',
        'Content-Disposition': `inline; filename*=UTF-8''${encodeURIComponent(name)}`,
        // A browser's own reader of PDFs is a part that a policy shuts out; its player asks for the film as this host.
        ...(type !== 'application/pdf' && { 'Content-Security-Policy': 'sandbox allow-same-origin' }),
      },
    });
  }

  /** With all that they have sent, but for what others were sent: that is theirs now. */
  forget({ id }: Pick<Person, 'id'>): void {
    this.#gone.add(id);
    const known = [...this.#files.values()].filter(
      ({ owner, readers }) => owner === id || readers.includes(id),
    );
    if (known.length === 0) return;
    for (const file of known) {
      if (file.owner === id) file.owner = '';
      file.readers = file.readers.filter((reader) => reader !== id);
      if (file.owner || file.readers.length > 0) continue;
      const { key } = file;
      this.#files.delete(key);
      rmSync(join(this.#folder, key), { force: true });
    }
    this.#keepList();
  }

  #keepList(): void {
    writeKept(this.#list, [...this.#files.values()], { mode: 0o600 });
  }
}

export const storedFilesOf = oneForEach(
  ({ options }: World) => new StoredFiles(join(options.folder, 'partners')),
);

const ENDINGS: Readonly<Record<string, string>> = {
  'application/pdf': 'pdf',
  'image/png': 'png',
  'image/jpeg': 'jpg',
  'image/webp': 'webp',
  'image/gif': 'gif',
  'video/mp4': 'mp4',
  'video/quicktime': 'mov',
  'video/webm': 'webm',
};
