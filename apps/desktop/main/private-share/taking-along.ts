// Which files go along with a page that leaves this workspace.
import { hash } from 'node:crypto';
import { pageReferences } from '#shared/crypto/share/page-references.ts';
import { isInside } from '#shared/files/drive-path.ts';
import { baseName } from '#shared/files/local-key.ts';
import { textOf } from '../workspace/file-text.ts';
import { type CameWith, type LocalStore, NOTHING_CAME } from '../workspace/local-store.ts';
import { movedSince } from '../workspace/past-moves.ts';
import { type ShareRecord, ShareRecords } from './records.ts';
import { cameByAnyRoad, itemReceivedAt } from './written-by-others.ts';

/**
 * Whether a page may take a file along when it leaves this workspace, by whichever road. What somebody else has written may name any
 * file of this computer: it takes only those that it came with, also once the person has changed, renamed or moved the page.
 * What the person has put into it goes along.
 */
export function takingAlong(store: LocalStore): (page: string, file: string) => Promise<boolean> {
  const rules = new Map<string, Promise<(file: string) => Promise<boolean>>>();
  // A folder may hold thousands of pages.
  let known: Promise<[CameWith, ShareRecord[]]> | null = null;
  return async (page, file) => {
    if (!isShown(store, file)) return false;
    known ??= Promise.all([cameByAnyRoad(store), new ShareRecords(store).all()]);
    const rule = rules.get(page) ?? ruleFor(store, page, ...(await known));
    rules.set(page, rule);
    return (await rule)(file);
  };
}

async function ruleFor(
  store: LocalStore,
  page: string,
  cameWith: CameWith,
  shares: readonly ShareRecord[],
): Promise<(file: string) => Promise<boolean>> {
  const item = await itemReceivedAt(store, page, shares);
  const isInItem = async (file: string) => item === null || isInside(file, item);
  // Reading all versions of a long page takes a while.
  if (cameWith === NOTHING_CAME) return isInItem;
  const { versions, rules } = store;
  const { slug } = rules;
  const now = await store.readBytes(page);
  const states = [{ digest: hash('sha256', now), time: Infinity, read: async () => now }];
  for (const time of (await versions.times(page)).toReversed()) {
    // The oldest ones make room for new ones at any time.
    const digest = await versions.digest(page, time).catch(() => null);
    if (digest) states.unshift({ digest, time, read: () => versions.read(page, time) });
  }
  const last = states.findLastIndex(({ digest }) => cameWith(digest));
  if (last < 0) return isInItem;

  const own = new Set<string>();
  /** By their names alone: the page, or the folder of such a file, may have been moved since. */
  const theirs = new Map<string, (sha256: string) => boolean>();
  /** Where each address leads that came, from the page's place of now. */
  const addresses = new Map<string, string>();
  /** What files were called before they got a name. */
  const formerNames = new Map<string, Set<string>>();
  // Whatever is new since then, the person has put in.
  for (const { digest, time, read } of states.slice(0, last + 1)) {
    const bytes = await read().catch(() => null);
    const cameAlong = cameWith(digest);
    for (const { url, rel: named } of bytes ? pageReferences(textOf(bytes, page), DEEP + page, slug) : []) {
      const rel = named.startsWith(DEEP) ? named.slice(DEEP.length) : named;
      if (cameAlong) addresses.set(url, rel);
      if (cameAlong && !own.has(rel)) theirs.set(nameOf(rel), cameAlong);
      // A copy has begun with somebody else's words, also where nothing is known of its first version any more.
      else if (item === null && !theirs.has(nameOf(rel))) own.add(rel);
    }
    // Pages follow a file that gets another name, also those of others.
    for (const [from, to] of cameAlong ? await movedSince(store, time) : []) {
      const [before, name] = [nameOf(from), nameOf(to)];
      if (!theirs.has(before) || before === name) continue;
      theirs.set(name, cameAlong!);
      const former = formerNames.get(name) ?? new Set([name]);
      for (const one of formerNames.get(before) ?? [before]) former.add(one);
      formerNames.set(name, former);
    }
  }
  const shown = new Set(pageReferences(textOf(now, page), page, slug).map(({ rel }) => rel));
  /**
   * The page still leads to all that came under this name, or under one that its file may have had, and to one more: the person has a
   * picture that is called the same.
   */
  const isAdded = (file: string): boolean => {
    const names = formerNames.get(nameOf(file)) ?? new Set([nameOf(file)]);
    const came = [...addresses.values()].filter((rel) => names.has(nameOf(rel)));
    const isWhole = new Set(came).size === came.length && came.every((rel) => shown.has(rel));
    return isWhole && shown.has(file) && !came.includes(file);
  };
  return async (file) => {
    if (item !== null && isInside(file, item)) return true;
    const cameAlong = theirs.get(nameOf(file));
    if (!cameAlong || own.has(file) || isAdded(file)) return true;
    const bytes = await store.readBytes(file).catch(() => null);
    return bytes !== null && cameAlong(hash('sha256', bytes));
  };
}

/** A page may have lain further down: from its place of now, what it named then would lead out of the workspace. */
const DEEP = '_/'.repeat(100);

const nameOf = (rel: string) => baseName(rel).toLowerCase();

/** Nobody has ever seen a hidden file in a page. */
function isShown(store: LocalStore, rel: string): boolean {
  try {
    return store.relOf(store.keyOf(rel)) !== '';
  } catch {
    return false;
  }
}
