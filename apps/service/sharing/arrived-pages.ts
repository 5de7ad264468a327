// Pages that have come from another workspace. Whoever could write there has written their scripts, and may be nobody who writes here:
// such pages stay strangers'.
import { pageReferences } from '#shared/crypto/share/page-references.ts';
import { isHtmlName, isInside } from '#shared/files/drive-path.ts';
import { MEDIA_API_PATH } from '#shared/page/media-references.ts';
import { digestsOf } from '../../desktop/main/private-share/digests.ts';
import { keepOrigin } from '../../desktop/main/private-share/followed-writers.ts';
import { isPageOrText } from '../../desktop/main/private-share/named-files.ts';
import { noteShown, noteStrangers } from '../../desktop/main/private-share/written-by-others.ts';
import { pagesIn } from '../../desktop/main/workspace/carried-references.ts';
import { itemsBelow } from '../../desktop/main/workspace/items-below.ts';
import type { LocalStore } from '../../desktop/main/workspace/local-store.ts';
import { isReadByWriters } from '../publishing/seen-by-writers.ts';
import type { Place } from '../workspaces/belongings.ts';
import { isKeptFrom } from './private-folders.ts';
import { sharesIn } from './stored-shares.ts';

/** To be called as soon as an item is there, before anybody hears of it. Never fails. */
export async function markArrived(from: Place, to: Place): Promise<void> {
  const here = { ...to, store: to.workspace.store };
  await quietly(async () => {
    // A page first: its scripts ask for the rest.
    if (hasOtherWriters(from, to))
      for (const files of [await pagesIn(here), await textsIn(here)]) await noteStrangers(here.store, files);
    else await keepOrigin({ ...from, store: from.workspace.store }, here);
  });
}

/**
 * To be called once its pages lead to where everything is now, and before it leaves its old place. What has come with them belongs to them, and so
 * does what they show from where they were, as far as whoever could write in them there may read it. Never fails.
 */
export async function noteArrived(from: Place, to: Place): Promise<void> {
  const [there, { store }] = [from.workspace.store, to.workspace];
  await quietly(async () => {
    if (!hasOtherWriters(from, to)) return;
    const here = { ...to, store };
    for (const page of await pagesIn(here)) {
      await noteShown(store, page, to.rel);
      // One that is too large to be read shows nothing.
      const html = await store.read(page).catch(() => '');
      const left = pageReferences(html, page, there.rules.slug).filter(
        (one) => one.url.includes(MEDIA_API_PATH) && isReadByWriters(from, { ...from, rel: one.rel }),
      );
      await store.versions.noteOrigin(
        page,
        await digestsOf(
          there,
          left.map((one) => one.rel),
        ),
      );
    }
    for (const text of await textsIn(here)) await noteShown(store, text, to.rel);
  });
}

/** An item’s scripts, and what else pages of one's own may load of it. */
async function textsIn({ store, rel }: { store: LocalStore; rel: string }): Promise<string[]> {
  const isFolder = (await store.stat(rel))?.type === 'folder';
  const items = isFolder ? await itemsBelow(store, rel) : [{ rel, isFolder }];
  const files = items.filter((item) => !item.isFolder).map((item) => item.rel);
  return files.filter((file) => !isHtmlName(file) && isPageOrText(file));
}

async function quietly(note: () => Promise<void>): Promise<void> {
  try {
    await note();
  } catch (error) {
    console.warn('[sharing] where a page came from isn’t known:', String(error).slice(0, 120));
  }
}

/** Whether somebody may write in one place, or in a part of it, and not in the other. */
export function hasOtherWriters(from: Place, to: Place): boolean {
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
