// A reply that was kept as a copy of its own belongs to no share, nor does what has come from another workspace of a service. What came
// stays its sender's, wherever it lies.
import { createHash, hash } from 'node:crypto';
import { createReadStream } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { pipeline } from 'node:stream/promises';
import { listIn, textsIn } from '#shared/values/given.ts';
import { atomicWrite } from '../files/atomic-write.ts';
import { pagesIn } from '../workspace/carried-references.ts';
import type { LocalStore } from '../workspace/local-store.ts';

/** `files` have come together, without those pages that the person has written, and with what has the digests of `others`. */
export async function noteKeptCopy(
  store: LocalStore,
  files: Iterable<string>,
  others: readonly string[] = [],
): Promise<void> {
  const digests = [...others];
  for (const file of files) {
    // What came under an impossible name isn't there.
    const digest = await digestOf(store, file).catch(() => null);
    if (digest) digests.push(digest);
  }
  await add(store, [digests]);
}

/** The digests of what came together, for each copy. */
export async function keptCopies(store: LocalStore): Promise<string[][]> {
  try {
    return listIn(JSON.parse(await readFile(await placeOf(store), 'utf8'))).map(textsIn);
  } catch {
    return [];
  }
}

/** An item was copied from one workspace to another, and is still in both: what had come with others there has come with them here. */
export async function carryKeptCopies(
  from: { store: LocalStore; rel: string },
  to: { store: LocalStore; rel: string },
): Promise<void> {
  const copies = (await keptCopies(from.store)).map((digests) => new Set(digests));
  const carried = new Map<Set<string>, string[]>();
  for (const page of copies.length ? await pagesIn(to) : []) {
    const was = (from.rel + page.slice(to.rel.length)).replace(/^\//, '');
    const states = await statesOf(from.store, was);
    const copy = copies.find((digests) => states.some((digest) => digests.has(digest)));
    // It may have been written anew on its way.
    if (copy) carried.set(copy, [...(carried.get(copy) ?? []), await digestOf(to.store, page)]);
  }
  if (carried.size)
    await add(
      to.store,
      [...carried].map(([digests, now]) => [...digests, ...now]),
    );
}

/** The digests of what a page says, and of what it has said before. */
export async function statesOf(store: LocalStore, page: string): Promise<string[]> {
  const { versions } = store;
  const now = await store.readBytes(page).catch(() => null);
  // Before anybody has written in it, it says the same as any other.
  const states = now?.length ? [hash('sha256', now)] : [];
  for (const time of await versions.times(page)) {
    // The oldest ones make room for new ones at any time.
    const digest = await versions.digest(page, time).catch(() => null);
    if (digest) states.push(digest);
  }
  return states;
}

async function add(store: LocalStore, copies: readonly string[][]): Promise<void> {
  await store.locked('.lumivex/kept-copies', async () => {
    await atomicWrite(await placeOf(store), JSON.stringify([...(await keptCopies(store)), ...copies]));
  });
}

/** A film doesn't fit into the memory. */
export async function digestOf(store: LocalStore, rel: string): Promise<string> {
  const sum = createHash('sha256');
  await pipeline(createReadStream((await store.fileAt(rel)).path), sum);
  return sum.digest('hex');
}

const placeOf = (store: LocalStore) => store.appPath('kept-copies.json');
