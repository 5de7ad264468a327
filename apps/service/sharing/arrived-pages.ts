// Pages that have come from another workspace. Whoever could write there has written their scripts, and may be nobody who writes here:
// such pages stay strangers'.
import { pageReferences } from '#shared/crypto/share/page-references.ts';
import { isInside } from '#shared/files/drive-path.ts';
import { MEDIA_API_PATH } from '#shared/page/media-references.ts';
import {
  carryKeptCopies,
  digestOf,
  expectKeptCopies,
  noteKeptCopy,
} from '../../desktop/main/private-share/kept-copies.ts';
import { pagesIn } from '../../desktop/main/workspace/carried-references.ts';
import { isReadByWriters } from '../publishing/seen-by-writers.ts';
import type { Place } from '../workspaces/belongings.ts';
import { isKeptFrom } from './private-folders.ts';
import { sharesIn } from './stored-shares.ts';

/**
 * To be called before an item gets its place: nobody opens a stranger's page as one of their own while the rest of what came is still
 * being looked at. `read` gives the digests of its files; answers them for `noteArrived`, if they were needed. Never fails.
 */
export async function expectArrival(from: Place, to: Place, read: () => Promise<string[]>): Promise<string[]> {
  const { store } = to.workspace;
  let came: string[] = [];
  await quietly(async () => {
    if (hasOtherWriters(from, to)) await noteKeptCopy(store, [], (came = await read()));
    else await expectKeptCopies({ ...from, store: from.workspace.store }, store);
  });
  return came;
}

/**
 * To be called once an item says what it will say here, and before it leaves its old place. `came`: the digests that its files had when
 * they came, of which only pages have others by now. Never fails.
 */
export async function noteArrived(from: Place, to: Place, came: readonly string[]): Promise<void> {
  const { store } = to.workspace;
  await quietly(async () => {
    if (hasOtherWriters(from, to)) {
      const pages = await pagesIn({ ...to, store });
      await noteKeptCopy(store, pages, new Set([...came, ...(await leftBehind(from, to))]));
      // By what they said when they came, they are known from now on, whatever is written in them.
      for (const page of pages)
        await store.versions.keepForGood(page, await store.readBytes(page), store.now());
    } else await carryKeptCopies({ ...from, store: from.workspace.store }, { ...to, store });
  });
}

async function quietly(note: () => Promise<void>): Promise<void> {
  try {
    await note();
  } catch (error) {
    console.warn('[sharing] where a page came from isn’t known:', String(error).slice(0, 120));
  }
}

/** The digests of what its pages show from where they were, as far as whoever could write in them there may read it. */
async function leftBehind(from: Place, to: Place): Promise<string[]> {
  const [there, here] = [from.workspace.store, to.workspace.store];
  const digests: string[] = [];
  const files = new Set<string>();
  for (const page of await pagesIn({ ...to, store: here })) {
    // One that is too large to be read shows nothing.
    const html = await here.read(page).catch(() => '');
    for (const { url, rel } of pageReferences(html, page, there.rules.slug))
      if (url.includes(MEDIA_API_PATH)) files.add(rel);
  }
  for (const rel of files) {
    if (!isReadByWriters(from, { ...from, rel })) continue;
    const digest = await digestOf(there, rel).catch(() => null);
    if (digest) digests.push(digest);
  }
  return digests;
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
