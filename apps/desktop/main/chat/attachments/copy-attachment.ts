// Pages can't be made where attachments are kept. A copy in the chat's own folder stands in for one: the same each time.
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { LocalHttpError } from '../../local-api/answers.ts';
import type { ChatFiles } from '../chat-files.ts';
import type { ChatUploads } from './uploads.ts';

export interface CopyOptions {
  files: ChatFiles;
  uploads: Pick<ChatUploads, 'folderOf'>;
  threadDir(threadId: string): Promise<string>;
}

export function copyAttachment({ files, uploads, threadDir }: CopyOptions) {
  const { store } = files;
  return async (artifactId: string): Promise<{ path: string }> => {
    const { threadId } = await files.findArtifact(artifactId);
    const folder = await threadDir(threadId);
    return files.mutateThread(threadId, async (_, { artifacts }) => {
      const attached = artifacts.find(({ publicId, kind }) => kind === 'upload' && publicId === artifactId);
      if (!attached) throw new LocalHttpError(404, 'Not Found');
      const { name, attId: id = '', copy } = attached;
      if (copy && (await store.exists(store.relOf(copy)))) return { path: copy };
      const content = await readFile(join(await uploads.folderOf({ id, sentTo: threadId }), name));
      const made = await store.createFile(folder, name, { ensureUnique: true, uniqueStyle: 'paren', content });
      attached.copy = store.keyOf(made.rel);
      return { path: attached.copy };
    });
  };
}
