// A copy begins without the history of its original. But what somebody else has sent stays theirs in a copy, also once the original was
// changed: the version that came goes along.
import { hash } from 'node:crypto';
import { pageReferences } from '#shared/crypto/share/page-references.ts';
import { isHtmlName, isInside } from '#shared/files/drive-path.ts';
import { isInTrash, placeBeforeTrash, trashedAt } from '#shared/files/trash-wrapper.ts';
import { findInside } from '../files/inside-folder.ts';
import { keepReferencesInCopy } from '../workspace/followed-references.ts';
import { type LocalStore, NOTHING_CAME } from '../workspace/local-store.ts';
import { noteKeptCopy } from './kept-copies.ts';
import { liesAround } from './shown-files.ts';
import { cameByAnyRoad, isWrittenByOthers } from './written-by-others.ts';

/**
 * To be called once an item has been copied, before anything else is written into the copy: what others have sent stays theirs there, and it
 * shows what its original shows. Never fails.
 */
export async function followOriginal(store: LocalStore, from: string, to: string): Promise<void> {
  const placeNow = store.following(to);
  await keepWhatCame(store, from, to);
  await keepReferencesInCopy(store, from, placeNow());
}

/** To be called before anything is written into the copy, which may get another name meanwhile. Never fails. */
export async function keepWhatCame(store: LocalStore, from: string, to: string): Promise<void> {
  const { versions } = store;
  const placeNow = store.following(to);
  try {
    // Most files are pictures, and thousands may be copied at once.
    if (!isHtmlName(to) && findInside(store.root, to).facts?.isFile()) return;
    const cameWith = await cameByAnyRoad(store);
    if (cameWith === NOTHING_CAME) return;
    const keep = async (page: string, copy: string): Promise<void> => {
      if (!(await store.exists(copy))) return;
      for (const time of await versions.times(page)) {
        // The oldest ones make room for new ones at any time.
        const digest = await versions.digest(page, time).catch(() => null);
        const bytes = digest && cameWith(digest) ? await versions.read(page, time).catch(() => null) : null;
        if (bytes) await versions.keepAlways(copy, bytes, time);
      }
      await versions.begins(copy, store.now());
    };
    for (const page of (await versions.pages()).filter((one) => isInside(one, from))) {
      let place: string;
      do {
        place = placeNow();
        await keep(page, place + page.slice(from.length));
      } while (placeNow() !== place);
    }
  } catch {
    // The copy is there all the same.
  }
}

/** A page was written anew on its way here: what it said `before` stays among its versions if somebody else had sent that. */
export async function keepIfItCame(store: LocalStore, page: string, before: Uint8Array): Promise<void> {
  const cameWith = await cameByAnyRoad(store);
  if (cameWith(hash('sha256', before))) await store.versions.keepAlways(page, before, store.now());
}

/**
 * To be called once a page was made after another one, such as a translation, or by that one's scripts. What others have sent stays theirs
 * there, too. `find` answers which that one is, and throws where it lies in another workspace or is closed to the person: then all that can
 * be told is that others may have written it. Never fails itself.
 */
export async function followWriter(store: LocalStore, find: () => string, page: string): Promise<void> {
  try {
    const original = answerOf(find);
    if (original === page) return;
    if (original !== null) {
      await keepWhatCame(store, original, page);
      await keepIfItCame(store, page, await store.readBytes(original));
      if (!(await isWrittenByOthers(store, original)) || (await isWrittenByOthers(store, page))) return;
    }
    // Others may write in the original, which is the person's own.
    const namedIn = async (one: string) => pageReferences(await store.read(one), one, store.rules.slug);
    const before = new Set(original === null ? [] : (await namedIn(original)).map(({ rel }) => rel));
    const shown = (await namedIn(page)).map(({ rel }) => rel).filter((file) => !isHtmlName(file));
    await noteKeptCopy(store, [page, ...shown.filter((file) => before.has(file) || liesAround(page, file))]);
    await store.versions.keepForGood(page, await store.readBytes(page), store.now());
  } catch {
    // The original has gone meanwhile.
  }
}

function answerOf(find: () => string): string | null {
  try {
    return find();
  } catch {
    return null;
  }
}

/** A page that was deleted is there again as it once was, and its versions are in the trash: if others had sent it, it stays theirs. */
export async function staysWhoseItWas(store: LocalStore, page: string): Promise<void> {
  const deleted = (await store.versions.pages()).filter(
    (one) => isInTrash(one) && placeBeforeTrash(one) === page,
  );
  const timeOf = (one: string) => trashedAt(one.split('/')[1]!);
  const last = deleted.sort((one, other) => timeOf(one) - timeOf(other)).at(-1);
  if (last === undefined || !(await isWrittenByOthers(store, last))) return;
  const shown = pageReferences(await store.read(page), page, store.rules.slug).map(({ rel }) => rel);
  await noteKeptCopy(store, [page, ...shown.filter((file) => !isHtmlName(file) && liesAround(page, file))]);
  // By what it says now, it is known from now on, whatever is written in it.
  await store.versions.keepForGood(page, await store.readBytes(page), store.now());
}

/** Forgets the versions of a page, but not those that came from somebody else: without them, it would count as the person's own. */
export async function dropOwnVersions(store: LocalStore, page: string): Promise<void> {
  const { versions } = store;
  const cameWith = await cameByAnyRoad(store);
  const theirs: [number, Uint8Array][] = [];
  for (const time of cameWith === NOTHING_CAME ? [] : await versions.times(page))
    if (cameWith(await versions.digest(page, time))) theirs.push([time, await versions.read(page, time)]);
  const since = await versions.since(page);
  await versions.dropped(page);
  for (const [time, bytes] of theirs) await versions.keepAlways(page, bytes, time);
  if (since !== null) await versions.begins(page, since);
}
