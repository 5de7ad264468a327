// A reply that was kept as a copy of its own belongs to no share. What came in it stays its sender's, also outside the folder for copies.
import { hash } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { listIn, textsIn } from '#shared/values/given.ts';
import { atomicWrite } from '../files/atomic-write.ts';
import type { LocalStore } from '../workspace/local-store.ts';

/** `paths` are the files of the copy, without those pages that the person has written. */
export async function noteKeptCopy(store: LocalStore, copyRel: string, paths: Iterable<string>): Promise<void> {
  const digests: string[] = [];
  for (const path of paths) {
    // What came under an impossible name isn't there.
    const bytes = await store.readBytes(`${copyRel}/${path}`).catch(() => null);
    if (bytes) digests.push(hash('sha256', bytes));
  }
  await store.locked('.lumivex/kept-copies', async () => {
    await atomicWrite(await placeOf(store), JSON.stringify([...(await keptCopies(store)), digests]));
  });
}

/** The digests of what came together, for each copy. */
export async function keptCopies(store: LocalStore): Promise<string[][]> {
  try {
    return listIn(JSON.parse(await readFile(await placeOf(store), 'utf8'))).map(textsIn);
  } catch {
    return [];
  }
}

const placeOf = (store: LocalStore) => store.appPath('kept-copies.json');
