// What another program has put into the workspace is looked at when somebody first asks about it, and so is a page from before its origin was
// noted. What it says, or has said, may be known from what others have sent.
import { hash } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { pageReferences } from '#shared/crypto/share/page-references.ts';
import { baseName } from '#shared/files/local-key.ts';
import { isBarePage } from '#shared/page/format/bare-page.ts';
import { listIn, textsIn } from '#shared/values/given.ts';
import { textOf } from '../workspace/file-text.ts';
import { type CameWith, type LocalStore, NOTHING_CAME } from '../workspace/local-store.ts';
import { withPresentAddresses } from '../workspace/past-moves.ts';
import { digestsOf } from './digests.ts';
import { cameWithShare, type ShareRecord } from './records.ts';

/** The digests under which a page has come, and those of the files that its person has put into it since; none where nobody has sent it. */
export async function firstSight(
  store: LocalStore,
  page: string,
  shares: readonly ShareRecord[],
): Promise<string[]> {
  const cameWith = await whatCame(store, shares);
  const came =
    cameWith === NOTHING_CAME ? [] : await statesOf(store, page, (digest) => cameWith(digest) !== null);
  if (!came.length) return [];
  return [
    ...came.map(({ digest }) => digest),
    ...(await digestsOf(store, await putInSince(store, page, came))),
  ];
}

/** What others have sent to this computer, by whichever road. */
export async function whatCame(store: LocalStore, shares: readonly ShareRecord[]): Promise<CameWith> {
  const cameWith = await store.cameWith();
  const received = shares.filter(({ side }) => side === 'received').map(cameWithShare);
  const copies = [...received, ...(await keptCopies(store))].map((digests) => new Set(digests));
  if (copies.length === 0) return cameWith;
  return (page) => {
    const together = copies.filter((digests) => digests.has(page));
    const isAlong = cameWith(page);
    if (!together.length) return isAlong;
    return (file) => isAlong?.(file) === true || together.some((digests) => digests.has(file));
  };
}

/** The digests of what came together, as earlier versions of the program have noted them. */
async function keptCopies(store: LocalStore): Promise<string[][]> {
  const text = await readFile(await store.appPath('kept-copies.json'), 'utf8').catch(() => '[]');
  try {
    return listIn(JSON.parse(text)).map(textsIn);
  } catch {
    return [];
  }
}

/** The pictures and other files that a page names, and no pages. One that can't be read shows nothing. */
export async function shownIn(store: LocalStore, page: string): Promise<string[]> {
  const html = await store.read(page).catch(() => '');
  return pageReferences(html, page, store.rules.slug).flatMap(({ rel, kind }) => (kind === 'media' ? rel : []));
}

interface KnownState {
  digest: string;
  /** When it was replaced; a time to come for what the page says now. */
  time: number;
  bytes: Uint8Array<ArrayBuffer>;
}

/**
 * What a page says, or has said before, where that has one of these digests. What every new page says alike tells nothing of where it came
 * from.
 */
async function statesOf(
  store: LocalStore,
  page: string,
  isAsked: (digest: string) => boolean,
): Promise<KnownState[]> {
  const { versions } = store;
  const found: KnownState[] = [];
  const look = async (digest: string, time: number, read: () => Promise<Uint8Array<ArrayBuffer>>) => {
    if (!isAsked(digest)) return;
    // The oldest ones make room for new ones at any time.
    const bytes = await read().catch(() => null);
    if (!bytes || !isBarePage(textOf(bytes, page)))
      found.push({ digest, time, bytes: bytes ?? new Uint8Array() });
  };
  const now = await store.readBytes(page).catch(() => null);
  if (now?.length) await look(hash('sha256', now), Infinity, async () => now);
  for (const time of await versions.times(page)) {
    const digest = await versions.digest(page, time).catch(() => null);
    if (digest) await look(digest, time, () => versions.read(page, time));
  }
  return found;
}

/**
 * The files that a page's person has put into it until the program sees it for the first time: it shows them now, and didn't when it came, or
 * did before that.
 */
async function putInSince(store: LocalStore, page: string, came: readonly KnownState[]): Promise<string[]> {
  const { versions, rules } = store;
  // Nobody knows what it showed.
  if (came.some(({ bytes }) => !bytes.length)) return [];
  const shownIn = (bytes: Uint8Array) =>
    pageReferences(textOf(bytes, page), DEEP + page, rules.slug).flatMap(({ rel, kind }) =>
      kind === 'media' ? rel.replace(DEEP, '').replace(/^_\/.*\//, ELSEWHERE) : [],
    );
  const theirs = new Set<string>();
  for (const { bytes, time } of came)
    for (const rel of shownIn(await withPresentAddresses(store, page, bytes, time))) theirs.add(rel);
  const begun = Math.min(...came.map(({ time }) => time));
  for (const time of (await versions.times(page)).filter((one) => one < begun))
    for (const rel of shownIn(await versions.read(page, time))) theirs.delete(rel);
  return shownIn(await store.readBytes(page).catch(() => new Uint8Array())).filter(
    (rel) => !theirs.has(rel) && !theirs.has(ELSEWHERE + baseName(rel)),
  );
}

/** From the page's place of now, what it named before it was moved may lead out of the workspace: then only its name is known. */
const DEEP = '_/'.repeat(100);
const ELSEWHERE = '../';
