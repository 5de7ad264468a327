// What was looked at is replaced, and nothing else. A revision alone doesn't say that: where its file is gone, or another one has come to a
// free place, a write would go through.
import type { LocalStore } from './local-store.ts';
import { RevisionConflict, type WriteFence } from './write-fence.ts';

/** `revision` is the one that was looked at, and empty where nothing was. Fails with a `RevisionConflict`. */
export function replaceSeen(
  store: LocalStore,
  rel: string,
  content: string | Uint8Array,
  revision: string,
  fence: WriteFence = {},
): Promise<string> {
  const guard = async () => {
    await fence.guard?.();
    if ((await store.exists(rel)) !== Boolean(revision)) throw new RevisionConflict('');
  };
  return store.write(rel, content, revision, { ...fence, guard });
}
