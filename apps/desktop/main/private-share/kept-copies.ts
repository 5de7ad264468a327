// A reply that was kept as a copy of its own belongs to no share, nor does what has come from another workspace of a service. What came
// stays its sender's, wherever it lies.
import { createHash, hash } from 'node:crypto';
import { createReadStream } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { pipeline } from 'node:stream/promises';
import { isBarePage } from '#shared/page/format/bare-page.ts';
import { listIn, textsIn } from '#shared/values/given.ts';
import { atomicWrite } from '../files/atomic-write.ts';
import { pagesIn } from '../workspace/carried-references.ts';
import { textOf } from '../workspace/file-text.ts';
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
    const [state] = await statesOf(from.store, was, (digest) => copies.some((digests) => digests.has(digest)));
    const copy = state && copies.find((digests) => digests.has(state));
    if (!copy) continue;
    // It may have been written anew on its way.
    carried.set(copy, [...(carried.get(copy) ?? []), await digestOf(to.store, page)]);
    await to.store.versions.keepForGood(page, await to.store.readBytes(page), to.store.now());
  }
  if (carried.size)
    await add(
      to.store,
      [...carried].map(([digests, now]) => [...digests, ...now]),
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
