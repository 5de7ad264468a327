// What the person has attached, as a model reads it beside their messages.
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { attachKind } from '#shared/chat/attachment-rules.ts';
import { extensionOf } from '#shared/files/file-kind.ts';
import { escapeHtml } from '#shared/text/escape-html.ts';
import type { ChatArtifactRecord, ChatThreadFile } from '../chat-files.ts';
import { defang } from '../message-notes.ts';
import type { ChatUploads } from './uploads.ts';

const MOST_FILES = 12;
const CURRENT_FILES_MAX_CHARS = 12_000;
const EARLIER_FILES_MAX_CHARS = 2000;

/** By message. */
export async function attachedFiles(
  uploads: Pick<ChatUploads, 'folderOf'>,
  { publicId, artifacts }: ChatThreadFile,
  answeredId: string,
): Promise<Map<string, string>> {
  // The limit is for the whole thread, not for one message: the last 12 uploads count, and a
  // message whose uploads are all older gets no block.
  const carried = artifacts
    .filter(({ kind, messageId, attId }) => kind === 'upload' && messageId && attId)
    .slice(-MOST_FILES);
  const blocks = new Map<string, string>();
  for (const [messageId, files] of Map.groupBy(carried, (file) => file.messageId!)) {
    // The files of a message share this allowance in their order. With 12,000 characters, a first
    // file of 9,000 leaves 3,000 for a second one of 5,000, which is then marked as cut. Files
    // after that are still listed, with none of their text.
    let left = messageId === answeredId ? CURRENT_FILES_MAX_CHARS : EARLIER_FILES_MAX_CHARS;
    const written: string[] = [];
    for (const file of files) {
      const text = await attachedText(uploads, publicId, file);
      const taken = Math.min(left, text?.length ?? 0);
      left -= taken;
      written.push(fileBlock(file.name, text, taken));
    }
    blocks.set(messageId, `<attached_files>\n${written.join('\n')}\n</attached_files>`);
  }
  return blocks;
}

/** Nothing when no text of it is kept. */
export async function attachedText(
  uploads: Pick<ChatUploads, 'folderOf'>,
  threadId: string,
  { attId = '' }: Pick<ChatArtifactRecord, 'attId'>,
): Promise<string | undefined> {
  // Passing the thread as `sentTo` leads to the folder of the sent attachment, not to the one
  // where unsent files wait.
  const folder = await uploads.folderOf({ id: attId, sentTo: threadId });
  return readFile(join(folder, '.text'), 'utf8').catch(() => undefined);
}

function fileBlock(name: string, text: string | undefined, taken: number): string {
  const isPicture = attachKind(name) === 'image';
  const type = isPicture ? 'image' : extensionOf(name) || 'file';
  let body = '';
  // Holds unless one of the branches below replaces it, so it is what a file gets that is no
  // picture and has no text kept.
  let complete = 'no — its text cannot be read in Private Mode';
  if (isPicture) {
    body = `[picture: ${name}]`;
    complete = 'no — a picture; only its name is here';
  } else if (text !== undefined) {
    // `taken` counts characters of the kept text, before defang and trim change its length, so
    // that the numbers in the note below fit the text that read_chat_file goes on with.
    body = defang(text.slice(0, taken)).trim();
    complete =
      taken === text.length
        ? 'yes'
        : `no — the first ${taken} of ${text.length} characters (read_chat_file reads more)`;
  }
  // These three stand inside quoted attributes, where a quote in a file name would otherwise end
  // the value early.
  const [title, ending, how] = [name, type, complete].map(escapeHtml);
  return `<file name="${title}" type="${ending}" complete="${how}">\n${body}\n</file>`;
}
