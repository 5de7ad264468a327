// The chats of one person in one workspace become those of another person in another one: of somebody who came as a guest and
// has signed in.
import { cp } from 'node:fs/promises';
import { codeOf } from '../files/atomic-write.ts';
import type { ChatUploads } from './attachments/uploads.ts';
import type { ChatArtifactRecord, ChatFiles } from './chat-files.ts';

interface Chats {
  files: ChatFiles;
  uploads: ChatUploads;
}

export interface Adoption {
  /** The ids of the one who had them and of the one who has them now. */
  before: string;
  now: string;
  /** Where an item is now that had this key. */
  follow(key: string): string;
}

export async function adoptChats(from: Chats, to: Chats, { before, now, follow }: Adoption): Promise<void> {
  const isTheirs = ({ userId }: { userId: string }): boolean => userId === before;
  const index = await from.files.readIndex();
  const threads = [...index.threads.values()].filter(isTheirs);
  const uploads = [...index.uploads.values()].filter(isTheirs);
  for (const upload of uploads) {
    const place = await to.uploads.folderOf(upload);
    await cp(await from.uploads.folderOf(upload), place, { recursive: true }).catch((error) => {
      if (codeOf(error) !== 'ENOENT') throw error;
    });
  }
  const [source, target] = [from.files.store, to.files.store];
  await to.files.serial(async () => {
    const joined = await to.files.readIndex();
    for (const row of threads) {
      const file = await from.files.readThread(row.publicId);
      const artifacts = file.artifacts.map((artifact) => followed(artifact, follow));
      await to.files.writeThread({ ...file, artifacts });
      const dir = row.dir && follow(source.keyOf(row.dir)).slice(target.keyOf('').length + 1);
      joined.threads.set(row.publicId, { ...row, userId: now, ...(dir && { dir }) });
    }
    for (const upload of uploads) joined.uploads.set(upload.id, { ...upload, userId: now });
    await to.files.writeIndex(joined);
  });
}

function followed(artifact: ChatArtifactRecord, follow: (key: string) => string): ChatArtifactRecord {
  const { path, openPath, copy } = artifact;
  return {
    ...artifact,
    path: follow(path),
    openPath: openPath && follow(openPath),
    ...(copy && { copy: follow(copy) }),
  };
}
