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

/**
 * The same, and what the file held goes to the trash, as a file beside it: the file itself keeps its place, and whatever belongs to it. For all
 * that isn't a page: these have versions.
 */
export function replaceKept(
  store: LocalStore,
  rel: string,
  content: string | Uint8Array,
  revision: string,
  fence?: WriteFence,
): Promise<string> {
  const replace = () => replaceSeen(store, rel, content, revision, fence);
  return revision ? keepingInTrash(store, rel, replace) : replace();
}

/** Whatever `replace` puts in the file's place, what it holds now can be had back. */
export async function keepingInTrash<T>(store: LocalStore, rel: string, replace: () => Promise<T>): Promise<T> {
  const before = (await store.exists(rel)) ? (await store.copy(rel, rel, { ensureUnique: true })).rel : null;
  try {
    return await replace();
  } finally {
    if (before) await store.trash(before).catch(() => {});
  }
}
