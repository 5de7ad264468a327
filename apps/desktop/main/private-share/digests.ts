// Files are known by their digests wherever they go, whatever they are called there.
import { createHash } from 'node:crypto';
import { createReadStream } from 'node:fs';
import { pipeline } from 'node:stream/promises';
import type { LocalStore } from '../workspace/local-store.ts';

export async function digestOf(store: LocalStore, rel: string): Promise<string> {
  const sum = createHash('sha256');
  // A film doesn't fit into the memory.
  await pipeline(createReadStream((await store.fileAt(rel)).path), sum);
  return sum.digest('hex');
}

/** What isn't there has none. */
export async function digestsOf(store: LocalStore, files: readonly string[]): Promise<string[]> {
  const digests: string[] = [];
  for (const file of new Set(files)) digests.push(await digestOf(store, file).catch(() => ''));
  return digests.filter(Boolean);
}
