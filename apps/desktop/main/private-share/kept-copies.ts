// A reply that was kept as a copy of its own belongs to no share, nor does what has come from another workspace of a service. What came
// stays its sender's, wherever it lies.
import { createHash, hash } from 'node:crypto';
import { createReadStream } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { pipeline } from 'node:stream/promises';
import { isBarePage } from '#shared/page/format/bare-page.ts';
import { listIn, textsIn } from '#shared/values/given.ts';
import { atomicWrite, codeOf } from '../files/atomic-write.ts';
import { pagesIn } from '../workspace/carried-references.ts';
import { textOf } from '../workspace/file-text.ts';
import type { LocalStore } from '../workspace/local-store.ts';

/** `files` have come together, without those pages that the person has written, and with what has the digests of `others`. */
export async function noteKeptCopy(
  store: LocalStore,
  files: Iterable<string>,
  others: Iterable<string> = [],
): Promise<void> {
  const digests = new Set(others);
  for (const file of files) {
    // What came under an impossible name isn't there.
    const digest = await digestOf(store, file).catch(() => null);
    if (digest) digests.add(digest);
  }
  await add(store, [[...digests]]);
}

/** The digests of what came together, for each copy. */
export async function keptCopies(store: LocalStore): Promise<string[][]> {
  return readCopies(store).catch(() => []);
}

/** For changing: fails when there are some that can't be read now, and would be written over. */
async function readCopies(store: LocalStore): Promise<string[][]> {
  const text = await readFile(await placeOf(store), 'utf8').catch((error) => {
    if (codeOf(error) === 'ENOENT') return '[]';
    throw error;
  });
  try {
    return listIn(JSON.parse(text)).map(textsIn);
  } catch {
    return [];
  }
}

interface Place {
  store: LocalStore;
  rel: string;
}

/** An item is about to be copied from one workspace to another. What had come with others there is known here from its first moment. */
export async function expectKeptCopies(from: Place, to: LocalStore): Promise<void> {
  const pages = await pagesIn(from);
  await carry(
    from.store,
    to,
    pages.map((page) => [page, () => digestOf(from.store, page)]),
  );
}

/** An item was copied from one workspace to another, and is still in both: what had come with others there has come with them here. */
export async function carryKeptCopies(from: Place, to: Place): Promise<void> {
  const pages = await pagesIn(to);
  const now = async (page: string): Promise<string> => {
    await to.store.versions.keepForGood(page, await to.store.readBytes(page), to.store.now());
    // It may have been written anew on its way.
    return digestOf(to.store, page);
  };
  const wasAt = (page: string) => (from.rel + page.slice(to.rel.length)).replace(/^\//, '');
  await carry(
    from.store,
    to.store,
    pages.map((page) => [wasAt(page), () => now(page)]),
  );
}

/** Each page with where it was, and with what tells the digest that it has on the other side. */
async function carry(
  from: LocalStore,
  to: LocalStore,
  pages: readonly (readonly [was: string, digestNow: () => Promise<string>])[],
): Promise<void> {
  const copies = (await keptCopies(from)).map((digests) => new Set(digests));
  const carried = new Map<Set<string>, string[]>();
  for (const [was, digestNow] of copies.length ? pages : []) {
    const [state] = await statesOf(from, was, (digest) => copies.some((digests) => digests.has(digest)));
    const copy = state && copies.find((digests) => digests.has(state));
    if (copy) carried.set(copy, [...(carried.get(copy) ?? []), await digestNow()]);
  }
  if (carried.size)
    await add(
      to,
      [...carried].map(([digests, now]) => [...new Set([...digests, ...now])]),
    );
}

/**
 * Which of these digests belong to what a page says, or has said before. What every new page says alike tells nothing of where it came
 * from.
 */
export async function statesOf(
  store: LocalStore,
  page: string,
  isAsked: (digest: string) => boolean,
): Promise<string[]> {
  const { versions } = store;
  const found: string[] = [];
  const look = async (digest: string, read: () => Promise<Uint8Array>): Promise<void> => {
    if (isAsked(digest) && !isBarePage(textOf(await read(), page))) found.push(digest);
  };
  const now = await store.readBytes(page).catch(() => null);
  if (now?.length) await look(hash('sha256', now), async () => now);
  for (const time of await versions.times(page)) {
    // The oldest ones make room for new ones at any time.
    const digest = await versions.digest(page, time).catch(() => null);
    if (digest) await look(digest, () => versions.read(page, time)).catch(() => {});
  }
  return found;
}

/** What is known more fully from now on stands there once. */
async function add(store: LocalStore, copies: readonly string[][]): Promise<void> {
  const fuller = copies.map((digests) => new Set(digests));
  await store.locked('.lumivex/kept-copies', async () => {
    const known = (await readCopies(store)).filter(
      (one) => !fuller.some((digests) => one.every((digest) => digests.has(digest))),
    );
    await atomicWrite(await placeOf(store), JSON.stringify([...known, ...copies]));
  });
}

export async function digestOf(store: LocalStore, rel: string): Promise<string> {
  return digestOfFile((await store.fileAt(rel)).path);
}

/** A film doesn't fit into the memory. */
export async function digestOfFile(path: string): Promise<string> {
  const sum = createHash('sha256');
  await pipeline(createReadStream(path), sum);
  return sum.digest('hex');
}

const placeOf = (store: LocalStore) => store.appPath('kept-copies.json');
