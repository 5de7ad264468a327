// Received files that are too large for memory lie in the browser's private file system as long as their page is open. A
// page that is closed can't remove its own: the next one that receives something does.
import { opfsTempStore, tempNames } from '../../private-share/decrypt/temp-store.ts';

const lockOf = (name: string) => `lx-tm-temporary:${name}`;

/** Until the answered function is called, or the page closes. */
export function holdTemporary(name: string): () => void {
  const { promise, resolve } = Promise.withResolvers<void>();
  navigator.locks?.request(lockOf(name), () => promise).catch(() => {});
  return resolve;
}

/** A file that is still being written can't be removed; the browser refuses that. */
export async function removeLeftTemporaries(): Promise<void> {
  try {
    const names = await tempNames();
    const { held = [], pending = [] } = await navigator.locks.query();
    const used = new Set([...held, ...pending].map((lock) => lock.name));
    await Promise.allSettled(
      names.filter((name) => !used.has(lockOf(name))).map((name) => opfsTempStore.remove(name)),
    );
  } catch {
    // Without such a file system there is nothing to remove.
  }
}
