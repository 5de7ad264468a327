// Which files belong to a page: its scripts get them, and they go along when it leaves this workspace, by whichever road. In the
// person's own pages, that is whatever they show, as far as colleagues who have written there see it, too. What somebody else has written
// may name any file of this computer, and guess the names of others: to it belongs what is noted so, and what lies in the folder for
// pictures beside it, where all is put that goes into pages.
import { isInside } from '#shared/files/drive-path.ts';
import { childRel, parentRel } from '#shared/files/local-key.ts';
import type { LocalStore } from '../workspace/local-store.ts';
import { digestOf } from './digests.ts';
import { whatCame } from './first-sight.ts';
import { type ShareRecord, ShareRecords } from './records.ts';
import { hasCome, isTogether, itemReceivedAt, seenByWriters, stillCounting } from './written-by-others.ts';

type Rule = (file: string) => boolean | Promise<boolean>;

/** A folder may hold thousands of pages, and a page hundreds of pictures: each page is looked at once. */
export function takingAlong(store: LocalStore): (page: string, file: string) => Promise<boolean> {
  const rules = new Map<string, Promise<Rule>>();
  let shares: Promise<ShareRecord[]> | undefined;
  return async (page, file) => {
    if (!isShown(store, file)) return false;
    shares ??= new ShareRecords(store).all();
    const rule = rules.get(page) ?? shares.then((known) => ruleFor(store, page, known));
    rules.set(page, rule);
    return (await rule)(file);
  };
}

async function ruleFor(store: LocalStore, page: string, shares: readonly ShareRecord[]): Promise<Rule> {
  const item = itemReceivedAt(shares, page);
  const isOwn = item === null && !(await hasCome(store, page, shares));
  const origin = stillCounting(await store.versions.origin(page));
  if (isOwn) {
    const isSeen = await seenByWriters(store, page);
    return (file) => isSeen(file) || isTogether(origin, { store, rel: file });
  }
  const cameWith = await whatCame(store, shares);
  const media = childRel(parentRel(page), 'media', store.rules);
  return async (file) => {
    if (isInside(file, media) || (item !== null && isInside(file, item))) return true;
    if (await isTogether(origin, { store, rel: file })) return true;
    const digest = await digestOf(store, file).catch(() => '');
    return origin.some((note) => note === digest || cameWith(note)?.(digest));
  };
}

/** Nobody has ever seen a hidden file in a page. */
function isShown(store: LocalStore, rel: string): boolean {
  try {
    return store.relOf(store.keyOf(rel)) !== '';
  } catch {
    return false;
  }
}
