// Pages can't be made where attachments are kept. A copy in the chat's own folder stands in for one: the same each time.
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { childRel } from '#shared/files/local-key.ts';
import { LocalHttpError } from '../../local-api/answers.ts';
import { freeName } from '../../workspace/free-name.ts';
import type { ChatFiles } from '../chat-files.ts';
import type { ChatUploads } from './uploads.ts';

export interface CopyOptions {
  files: ChatFiles;
  uploads: Pick<ChatUploads, 'folderOf'>;
  threadDir(threadId: string): Promise<string>;
}

/** A page that is made of one of these has its name, so that no two may share it. */
const OPENED_AS_PAGE = /\.(?:docx|csv|tsv|xlsx?)$/i;
const SHARE_A_PAGE = ['.html', '.docx', '.csv', '.tsv', '.xlsx', '.xls'];

export function copyAttachment({ files, uploads, threadDir }: CopyOptions) {
  const { store } = files;

  function nameIn(folder: string, wanted: string): Promise<string> {
    return freeName(wanted, 'paren', store.now, async (name) => {
      const stem = name.replace(OPENED_AS_PAGE, '');
      const names = stem === name ? [name] : SHARE_A_PAGE.map((ending) => stem + ending);
      const found = await Promise.all(names.map((one) => store.exists(childRel(folder, one, store.rules))));
      return found.includes(true);
    });
  }

  return async (artifactId: string): Promise<{ path: string }> => {
    const { threadId } = await files.findArtifact(artifactId);
    const folder = await threadDir(threadId);
    return files.mutateThread(threadId, async (_, { artifacts }) => {
      const attached = artifacts.find(({ publicId, kind }) => kind === 'upload' && publicId === artifactId);
      if (!attached) throw new LocalHttpError(404, 'Not Found');
      const { name, attId: id = '', copy } = attached;
      if (copy && (await store.exists(store.relOf(copy)))) return { path: copy };
      const content = await readFile(join(await uploads.folderOf({ id, sentTo: threadId }), name));
      const free = await nameIn(folder, name);
      const made = await store.createFile(folder, free, { ensureUnique: true, uniqueStyle: 'paren', content });
      attached.copy = store.keyOf(made.rel);
      return { path: attached.copy };
    });
  };
}
