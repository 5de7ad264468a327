// Somebody may have changed a file after whoever replaces or deletes it has looked: then it stays.
import type { Stats } from 'node:fs';
import { NO_FILE } from '#shared/files/folder-sync.ts';
import { findInside } from '../files/inside-folder.ts';
import type { LocalStore } from '../workspace/local-store.ts';
import { RevisionConflict } from '../workspace/write-fence.ts';
import { tagOf } from './file-answer.ts';

/** `replaces` is the `ETag` that the file had, or `NO_FILE`. Proxies that pack files put "W/" before it. */
export function refuseUnseen(facts: Stats | null, replaces: unknown): void {
  if (typeof replaces === 'string' && replaces.replace(/^W\//, '') !== (facts ? tagOf(facts) : NO_FILE))
    throw new RevisionConflict('');
}

/** The same for a deletion, whose address says what was seen: of a text, its revision. */
export async function refuseUnseenIn(store: LocalStore, rel: string, query: URLSearchParams): Promise<void> {
  const revision = query.get('revision');
  if (revision !== null && revision !== (await store.revision(rel))) throw new RevisionConflict('');
  refuseUnseen(findInside(store.root, rel).facts, query.get('replaces'));
}
