// Moves what a chat has made out of its own folder to where the person wants it.
import type { ChatArtifact } from '#shared/chat/chat-thread.ts';
import { baseName, childRel, parentRel } from '#shared/files/local-key.ts';
import { LocalHttpError } from '../../local-api/answers.ts';
import { refuse } from '../attachments/uploads.ts';
import type { ChatArtifactRecord, ChatFiles } from '../chat-files.ts';
import { type ChatSpace, isInSpace } from '../chat-space.ts';
import { relOrRefuse } from './cards.ts';

const PICK_A_FOLDER = 'Pick a folder in Files';

export interface SaveOptions {
  files: ChatFiles;
  space: ChatSpace;
  cardOf(artifact: ChatArtifactRecord): ChatArtifact;
  now(): number;
  log(line: string): void;
}

/**
 * The returned save works in three steps: it refuses what can't be moved, moves the file or folder
 * on disk, and then writes the new place into the thread. The move comes first, so a failed one
 * leaves the card pointing at where the thing still lies.
 */
export function saveIntoFiles({ files, space, cardOf, now, log }: SaveOptions) {
  const { store } = files;

  return async function save(id: string, destination: unknown): Promise<ChatArtifact> {
    const { threadId, artifact } = await files.findArtifact(id);
    if (artifact.kind === 'upload') throw refuse('Attached files are not saved from the chat.');
    if (artifact.savedAt) throw refuse('This is already saved');
    // Slashes at the end go, so that 'Reports//' is 'Reports' and '/' is the empty string, which
    // stands for the top. A missing destination is the top as well.
    const folder = relOrRefuse(store, String(destination ?? '').replace(/(?<!\/)\/+$/, ''), PICK_A_FOLDER);
    // The top is taken as a folder without asking the disk; anything else has to be there and be a
    // folder.
    const isFolder = folder === '' || (await store.stat(folder))?.type === 'folder';
    if (!isFolder || isInSpace(space, folder)) throw refuse(PICK_A_FOLDER);
    const from = store.relOf(artifact.path);
    const to = await moveToFreeName(from, folder);
    const saved = await files.mutateThread(threadId, (_, { artifacts }) => {
      // Looked up again in the thread that is about to be written, since the move took time and
      // the artifact may have gone meanwhile.
      const current = artifacts.find(({ publicId }) => publicId === id);
      if (!current) throw new LocalHttpError(404, 'Not Found');
      const path = store.keyOf(to);
      // This has to come before `path` is overwritten, because the old path's length is what is
      // cut off. With path 'k/site' and openPath 'k/site/index.html', a move to 'k/Web/site' gives
      // 'k/Web/site/index.html'. An openPath outside the old path stays as it is.
      const { openPath } = current;
      if (openPath && (openPath === current.path || openPath.startsWith(`${current.path}/`)))
        current.openPath = path + openPath.slice(current.path.length);
      return Object.assign(current, { path, savedAt: now(), name: baseName(to) });
    });
    log(
      `[local-chats] saved kind=${artifact.kind} art=${id.slice(0, 8)}` +
        ` dest-depth=${folder.split('/').filter(Boolean).length}`,
    );
    return cardOf(saved);
  };

  async function moveToFreeName(from: string, folder: string): Promise<string> {
    const isFile = (await store.stat(from))?.type === 'file';
    const name = baseName(from);
    // Only a file has an ending to keep last: 'plan.doc' becomes 'plan (2).doc', while a folder
    // 'v1.2' becomes 'v1.2 (2)'. A dot at the very start doesn't count, so '.notes' has no ending.
    const dot = isFile ? name.lastIndexOf('.') : -1;
    const [stem, ending] = dot > 0 ? [name.slice(0, dot), name.slice(dot)] : [name, ''];
    // Tries the plain name, then (2) up to (99). When all of these are taken, the time in base 36
    // stands in for the number.
    for (let n = 1; n < 100; n++) {
      const wanted = n === 1 ? name : `${stem} (${n})${ending}`;
      if (await store.exists(childRel(folder, wanted, store.rules))) continue;
      return move(from, childRel(folder, wanted, store.rules));
    }
    return move(from, childRel(folder, `${stem} (${now().toString(36)})${ending}`, store.rules));
  }

  async function move(from: string, to: string): Promise<string> {
    if (parentRel(from) === parentRel(to) && from === to) return from;
    return store.relocate(from, to);
  }
}
