// The cards of what chats have made, as what follows the items of the workspace: they lead to a page wherever it goes, and call it what
// the person calls it.
import { baseName } from '#shared/files/local-key.ts';
import { isInTrash } from '#shared/files/trash-wrapper.ts';
import type { Belonging } from '../../workspace/belongings.ts';
import { type ChatFiles, PLACE_FIELDS } from '../chat-files.ts';

export function followedCards(files: ChatFiles): Belonging {
  const { store } = files;
  return {
    name: 'cards of chats',
    moved(from, to) {
      const [old, now] = [store.keyOf(from), store.keyOf(to)];
      const follow = (key: string) =>
        key === old || key.startsWith(`${old}/`) ? now + key.slice(old.length) : key;
      // In the trash, it is called something else.
      const isRenamed = baseName(from) !== baseName(to) && ![from, to].some(isInTrash);
      return files.serial(async () => {
        for (const id of await files.threadsWith(from)) {
          const thread = await files.readThread(id);
          let hasChanged = false;
          for (const artifact of thread.artifacts) {
            if (isRenamed && artifact.path === old) artifact.name = baseName(to);
            for (const field of PLACE_FIELDS) {
              const key = artifact[field];
              if (!key || follow(key) === key) continue;
              artifact[field] = follow(key);
              hasChanged = true;
            }
          }
          if (hasChanged) await files.writeThread(thread);
        }
      });
    },
    // Chats make their folders while they change their own files.
    replaced() {},
  };
}
