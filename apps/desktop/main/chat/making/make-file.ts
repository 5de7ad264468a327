// Files and sheets that a chat writes. They lie in the chat's own folder until the person saves them; a sheet can be made in a
// folder of Files right away.
import { attachKind, holdsText } from '#shared/chat/attachment-rules.ts';
import { extensionOf } from '#shared/files/file-kind.ts';
import { nameProblem } from '#shared/files/local-key.ts';
import { sheetDocumentHtml } from '#shared/page/format/sheet-markup.ts';
import { mediaTypeOf } from '../../local-api/media-types.ts';
import { bringsForeign } from '../../page-writing/checks/foreign-addresses.ts';
import { parsePage } from '../../page-writing/source/page-tree.ts';
import type { LocalStore } from '../../workspace/local-store.ts';
import { newArtifactId } from '../artifacts/cards.ts';
import type { ParsedChatTarget } from '../artifacts/targets.ts';
import type { ChatArtifactRecord, ChatFiles } from '../chat-files.ts';
import { type ChatSpace, isInSpace } from '../chat-space.ts';
import { safeFileName } from '../safe-file-name.ts';
import { localRel, resolveInto } from '../tools/model-paths.ts';
import { csvSheetTab, rowsFrom } from './csv-sheet.ts';

export const CHAT_FILE_MAX_CONTENT = 512 * 1024;
const MOST_NAME = 80;
/** Pages, and what is printed from one. */
const LOADS = /html|pdf/;

export interface MakingOptions {
  files: ChatFiles;
  threadDir(threadId: string): Promise<string>;
  /** Prints a page; without it there are no PDFs. */
  printPdf?(html: string): Promise<Uint8Array>;
  /** Hears of each file that is made right among the person's own, by its drive path. */
  filed?(path: string): void;
  now(): number;
  log(line: string): void;
}

export type FileMaking = ReturnType<typeof fileMaking>;

export function fileMaking({ files, threadDir, printPdf, filed, now, log }: MakingOptions) {
  const { store } = files;

  /** `said` is what the person has said in the chat: a page may load what they have named, and nothing else from other hosts. */
  async function makeFile(
    threadId: string,
    turnId: string,
    fileName: unknown,
    content: string,
    said = '',
  ): Promise<ChatArtifactRecord> {
    const name = safeChatFileName(fileName);
    if (!name) throw new Error('filename needs a name and an extension, like "notes.md".');
    const problem = nameProblem(name);
    if (problem)
      throw new Error(`"${name}" cannot be a file name on this computer (${problem}). Pick another name.`);
    const ending = extensionOf(name).toLowerCase();
    if (!attachKind(name))
      throw new Error(
        `.${ending} files cannot be made here. Use a common text, code, document, spreadsheet, slides or image format.`,
      );
    if (content.length > CHAT_FILE_MAX_CONTENT)
      throw new Error('content is too long (512 KB at most). Make it shorter or split it into two files.');
    // What the model has read may have asked it to send the person's papers away in the address of a picture.
    if (LOADS.test(mediaTypeOf(name)) && bringsForeign(parsePage(content), { words: said }))
      throw new Error(
        'This file would load something from another site, or send something there. Make it again with all that it needs in the file itself. Links that people follow may stay.',
      );
    const bytes = ending === 'pdf' ? await pdfOf(content) : Buffer.from(content);
    if (ending !== 'pdf' && !holdsText(name))
      throw new Error(`.${ending} files cannot be made in Private Mode.`);
    const rel = await writeNewFile(store, await threadDir(threadId), name, bytes);
    return keep(threadId, {
      kind: 'file',
      name: rel.split('/').at(-1)!,
      mimeType: mediaTypeOf(name),
      sizeBytes: bytes.length,
      path: store.keyOf(rel),
      openPath: null,
      savedAt: null,
      messageId: turnId,
      source: content,
    });
  }

  async function pdfOf(content: string): Promise<Uint8Array> {
    if (!printPdf)
      throw new Error(
        'A PDF cannot be made in Private Mode yet. Offer the same content as a Markdown file (.md) instead.',
      );
    const isPage = /<html[\s>]/i.test(content);
    return printPdf(
      isPage
        ? content
        : `<!doctype html><html><head><meta charset="utf-8"></head><body>${content}</body></html>`,
    );
  }

  /** `folder`: one of Files. */
  async function makeSheetFromCsv(
    threadId: string,
    turnId: string,
    fileName: unknown,
    content: string,
    folder?: string | null,
  ): Promise<ChatArtifactRecord> {
    if (content.length > CHAT_FILE_MAX_CONTENT)
      throw new Error('content is too long (512 KB at most). Make it shorter.');
    const rows = rowsFrom(content, /\.tsv$/i.test(String(fileName)));
    if (rows.length === 0) throw new Error('The CSV has no rows.');
    log(
      `[local-chats] sheet rows=${rows.length} cols=${Math.max(...rows.map((row) => row.length))}` +
        ` contentLines=${content.split('\n').length} literalNewlines=${content.split('\\n').length - 1}`,
    );
    const base =
      (safeChatFileName(fileName) || 'Spreadsheet.csv')
        .replace(/\.[ct]sv$/i, '')
        .trim()
        .replace(/[ .]+$/, '') || 'Spreadsheet';
    const page = Buffer.from(sheetDocumentHtml(base, [csvSheetTab(rows, 'Sheet1')]));
    const name = nameProblem(`${base}.html`) ? 'Spreadsheet.html' : `${base}.html`;
    const isInFiles = typeof folder === 'string';
    const rel = await writeNewFile(store, isInFiles ? folder : await threadDir(threadId), name, page);
    const path = store.keyOf(rel);
    if (isInFiles) filed?.(path);
    return keep(threadId, {
      kind: 'page',
      name: base,
      mimeType: 'text/html',
      sizeBytes: page.length,
      path,
      openPath: path,
      savedAt: isInFiles ? now() : null,
      messageId: turnId,
      source: content,
    });
  }

  function keep(
    threadId: string,
    made: Omit<ChatArtifactRecord, 'publicId' | 'createdAt'>,
  ): Promise<ChatArtifactRecord> {
    return files.mutateThread(threadId, (row, { artifacts }) => {
      const artifact = { ...made, publicId: newArtifactId(), createdAt: now() };
      artifacts.push(artifact);
      row.lastMessageAt = now();
      return artifact;
    });
  }

  return { makeFile, makeSheetFromCsv };
}

/**
 * Where a sheet goes that was asked for from a folder; null for the chat's own, empty for the top of Files. Where the person may make
 * no files, it stays in the chat.
 */
export async function sheetFolder(
  store: LocalStore,
  target: ParsedChatTarget | null | undefined,
  placement: { into?: string; toFiles: boolean },
  space: ChatSpace,
): Promise<string | null> {
  const rel = target ? await wantedFolder(store, target, placement, space) : null;
  const folder = rel === null ? null : await store.stat(rel);
  return folder && folder.permissions?.create !== false ? rel : null;
}

async function wantedFolder(
  store: LocalStore,
  target: ParsedChatTarget,
  { into, toFiles }: { into?: string; toFiles: boolean },
  space: ChatSpace,
): Promise<string | null> {
  const place = into?.trim() ? into : target.folder;
  if (toFiles || localRel(store, place) === '') return '';
  const found = await resolveInto(store, place);
  if ('error' in found) return target.folder === '' ? '' : null;
  if (found.kind === 'page') return null;
  const rel = store.relOf(found.path);
  return isInSpace(space, rel) ? null : rel;
}

/** Empty for a name without an ending. The chat's pictures are PNG files. */
export function safeChatFileName(given: unknown): string {
  const name = safeFileName(given, MOST_NAME);
  const isOtherPicture = attachKind(name) === 'image' && extensionOf(name) !== 'png';
  return isOtherPicture ? `${name.slice(0, -extensionOf(name).length)}png` : name;
}

/** Never over a file that is there. */
async function writeNewFile(
  store: LocalStore,
  folder: string,
  name: string,
  content: Uint8Array,
): Promise<string> {
  const { rel } = await store.createFile(folder, name, { ensureUnique: true, uniqueStyle: 'paren', content });
  return rel;
}
