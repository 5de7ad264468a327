// Which datasets and write keys a workspace has.
import { readFile, rename } from 'node:fs/promises';
import type { DatasetEntry, WriteKeyEntry } from '#shared/responses/page-forms.ts';
import { atomicWrite, codeOf } from '../files/atomic-write.ts';
import type { LocalStore } from '../workspace/local-store.ts';

export interface DatasetRegistry {
  datasets: Record<string, DatasetEntry>;
  /** By the text of the key. */
  keys: Record<string, WriteKeyEntry>;
}

export const DATASET_ID = /^[a-z\d_]{6,80}$/i;
export const KEY_ID = /^[a-z\d_]{4,80}$/i;
export const WRITE_KEY = /^[a-z\d_-]{10,64}$/i;

/** An empty one for a workspace that has none. A damaged file is set aside, so that nothing is written over it. */
export async function readRegistry(store: LocalStore): Promise<DatasetRegistry> {
  const path = await registryPath(store);
  let text: string;
  try {
    text = await readFile(path, 'utf8');
  } catch (error) {
    if (codeOf(error) === 'ENOENT') return emptyRegistry();
    throw error;
  }
  try {
    const { datasets, keys } = JSON.parse(text) as DatasetRegistry;
    // Without a prototype, no name stands for something that nobody put there.
    return { datasets: bare(datasets), keys: bare(keys) };
  } catch {
    await rename(path, `${path}.damaged-${Date.now()}`);
    return emptyRegistry();
  }
}

export async function writeRegistry(store: LocalStore, registry: DatasetRegistry): Promise<void> {
  await atomicWrite(await registryPath(store), JSON.stringify(registry));
}

function emptyRegistry(): DatasetRegistry {
  return { datasets: bare({}), keys: bare({}) };
}

function bare<Value>(entries: Record<string, Value>): Record<string, Value> {
  return Object.assign(Object.create(null) as Record<string, Value>, entries);
}

function registryPath(store: LocalStore): Promise<string> {
  return store.appPath('data', 'datasets.json');
}
