// Pages that have come from another workspace. Whoever could write there has written their scripts, and may be nobody who writes here:
// such pages stay strangers'.
import { pageReferences } from '#shared/crypto/share/page-references.ts';
import { isInside } from '#shared/files/drive-path.ts';
import { MEDIA_API_PATH } from '#shared/page/media-references.ts';
import { carryKeptCopies, digestOf, noteKeptCopy } from '../../desktop/main/private-share/kept-copies.ts';
import { pagesIn } from '../../desktop/main/workspace/carried-references.ts';
import { itemsBelow } from '../../desktop/main/workspace/items-below.ts';
import { isReadByWriters } from '../publishing/seen-by-writers.ts';
import type { Place } from '../workspaces/belongings.ts';
import { isKeptFrom } from './private-folders.ts';
import { sharesIn } from './stored-shares.ts';

/** To be called once an item says what it will say here, and before it leaves its old place. Never fails. */
export async function noteArrived(from: Place, to: Place): Promise<void> {
  const { store } = to.workspace;
  try {
    if (hasOtherWriters(from, to)) {
      const below = (await store.stat(to.rel))?.type === 'folder' ? await itemsBelow(store, to.rel) : null;
      const files = below?.filter(({ isFolder }) => !isFolder).map(({ rel }) => rel);
      await noteKeptCopy(store, files ?? [to.rel], await leftBehind(from, to));
    } else await carryKeptCopies({ ...from, store: from.workspace.store }, { ...to, store });
  } catch (error) {
    console.warn('[sharing] where a page came from isn’t known:', String(error).slice(0, 120));
  }
}

/** The digests of what its pages show from where they were, as far as whoever could write in them there may read it. */
async function leftBehind(from: Place, to: Place): Promise<string[]> {
  const { store } = from.workspace;
  const files = new Set<string>();
  for (const page of await pagesIn({ ...to, store: to.workspace.store })) {
    const references = pageReferences(await to.workspace.store.read(page), page, store.rules.slug);
    for (const { url, rel } of references) if (url.includes(MEDIA_API_PATH)) files.add(rel);
  }
  const seen = [...files].filter((rel) => isReadByWriters(from, { workspace: from.workspace, rel }));
  const digests = await Promise.all(seen.map((rel) => digestOf(store, rel).catch(() => null)));
  return digests.filter((digest) => digest !== null);
}

/** Whether somebody may write in one place, or in a part of it, and not in the other. */
function hasOtherWriters(from: Place, to: Place): boolean {
  const here = new Set(writersAt(to));
  return writersAt(from).some((person) => !here.has(person));
}

/** By their ids. */
function writersAt({ workspace, rel }: Place): string[] {
  const members = Object.keys(workspace.roles).filter(
    (person) => workspace.roles[person] !== 'VIEWER' && !isKeptFrom(person, workspace, rel),
  );
  const given = sharesIn(workspace).people.filter(
    (share) => share.role === 'EDITOR' && (isInside(rel, share.rel) || isInside(share.rel, rel)),
  );
  return [...members, ...given.map(({ person }) => person)];
}
