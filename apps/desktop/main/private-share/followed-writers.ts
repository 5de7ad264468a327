// What is made of somebody else's page is theirs as well: a copy, what is written after it or by its scripts, and what it becomes in another
// workspace.
import { isInside } from '#shared/files/drive-path.ts';
import { isInTrash, placeBeforeTrash, trashedAt } from '#shared/files/trash-wrapper.ts';
import { keepReferencesInCopy } from '../workspace/followed-references.ts';
import type { LocalStore } from '../workspace/local-store.ts';
import { isPageOrText } from './named-files.ts';
import { ShareRecords } from './records.ts';
import { itemReceivedAt, noteStrangers, originOf } from './written-by-others.ts';

/** To be called once an item has been copied: it shows what its original shows, and stays whose that is. Never fails. */
export async function followOriginal(store: LocalStore, from: string, to: string): Promise<void> {
  const placeNow = store.following(to);
  await keepOrigin({ store, rel: from }, { store, rel: to }).catch(() => {});
  await keepReferencesInCopy(store, from, placeNow());
}

interface Place {
  store: LocalStore;
  rel: string;
}

/** The same for a copy in another workspace, and for whoever writes addresses of its own into it. It may get another name meanwhile. */
export async function keepOrigin(from: Place, to: Place): Promise<void> {
  const placeNow = to.store.following(to.rel);
  const noted = (await from.store.versions.pages()).filter((one) => isInside(one, from.rel));
  // Whose a page is comes first: an album has hundreds of pictures, and the copy may be open by now.
  const turnOf = (one: string) => (isPageOrText(one) ? 0 : 1);
  for (const page of noted.sort((one, other) => turnOf(one) - turnOf(other))) {
    const origin = await originOf(from.store, page);
    let place: string;
    do {
      place = placeNow();
      const copy = place + page.slice(from.rel.length);
      if (await to.store.exists(copy)) await to.store.versions.noteOrigin(copy, origin);
    } while (placeNow() !== place);
  }
}

/**
 * To be called once a page was made after another one, such as a translation, or by that one's scripts. `find` answers which that one is, and
 * throws where it lies in another workspace or is closed to the person: then all that can be told is that others may have written it. Never
 * fails itself.
 */
export async function followWriter(store: LocalStore, find: () => string, page: string): Promise<void> {
  try {
    const original = answerOf(find);
    if (original === page) return;
    const origin = original === null ? [] : await originOf(store, original);
    if (origin.length) await store.versions.noteOrigin(page, origin);
    else if (original === null || (await isReceivedAt(store, original))) await noteStrangers(store, [page]);
  } catch {
    // The original has gone meanwhile.
  }
}

async function isReceivedAt(store: LocalStore, page: string): Promise<boolean> {
  return itemReceivedAt(await new ShareRecords(store).all(), page) !== null;
}

function answerOf(find: () => string): string | null {
  try {
    return find();
  } catch {
    return null;
  }
}

/** A page that was deleted is there again as it once was: if others had sent it, it stays theirs. */
export async function staysWhoseItWas(store: LocalStore, page: string): Promise<void> {
  const deleted = (await store.versions.pages()).filter(
    (one) => isInTrash(one) && placeBeforeTrash(one) === page,
  );
  const timeOf = (one: string) => trashedAt(one.split('/')[1]!);
  const last = deleted.sort((one, other) => timeOf(one) - timeOf(other)).at(-1);
  if (last !== undefined) await store.versions.noteOrigin(page, await originOf(store, last));
}

/** Forgets the versions of a page, but not whose it is. */
export async function forgetVersions(store: LocalStore, page: string): Promise<void> {
  // They may be all that tells it until now.
  await originOf(store, page);
  await store.versions.forgotten(page);
}
