// Which answers a document's scripts may read, in the workspace on this computer.
import { isWrittenByOthers } from '../private-share/written-by-others.ts';
import type { LocalStore } from '../workspace/local-store.ts';
import { behindKey, readRegistry } from './dataset-registry.ts';

/**
 * Those of its own forms. A page may show the answers of another one, by the key in its text, as long as nobody else has
 * written that text.
 */
export async function mayReadAnswers(store: LocalStore, page: string, writeKey: string): Promise<boolean> {
  const registry = await readRegistry(store);
  const key = behindKey(registry, writeKey, page);
  const isOwn = key !== null && registry.datasets.get(key.datasetId)?.page === page;
  return isOwn || !(await isWrittenByOthers(store, page));
}
