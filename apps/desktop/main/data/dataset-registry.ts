// Which datasets and write keys a workspace has: one file, which every change writes anew.
import { copyFile, readFile } from 'node:fs/promises';
import type { DatasetEntry, WriteKeyEntry } from '#shared/responses/page-forms.ts';
import { atomicWrite, codeOf } from '../files/atomic-write.ts';
import type { LocalStore } from '../workspace/local-store.ts';

export interface DatasetRegistry {
  datasets: Map<string, DatasetEntry>;
  /** By the text of the key. */
  keys: Map<string, WriteKeyEntry>;
}

export const DATASET_ID = /^[a-z\d_]{6,80}$/i;
export const KEY_ID = /^[a-z\d_]{4,80}$/i;
export const WRITE_KEY = /^[a-z\d_-]{10,64}$/i;

/** An empty one for a workspace that has none. A damaged file is copied first, since the next change writes over it. */
export async function readRegistry(store: LocalStore): Promise<DatasetRegistry> {
  const path = await registryPath(store);
  let text: string;
  try {
    text = await readFile(path, 'utf8');
  } catch (error) {
    if (codeOf(error) === 'ENOENT') return { datasets: new Map(), keys: new Map() };
    throw error;
  }
  let found: Record<string, unknown> | null = null;
  try {
    found = JSON.parse(text);
  } catch {}
  if (!isRecord(found)) await copyFile(path, `${path}.broken`);
  return { datasets: entriesOf(found?.datasets), keys: entriesOf(found?.keys) };
}

export async function writeRegistry(store: LocalStore, { datasets, keys }: DatasetRegistry): Promise<void> {
  const text = JSON.stringify({ datasets: Object.fromEntries(datasets), keys: Object.fromEntries(keys) });
  await atomicWrite(await registryPath(store), text);
}

function entriesOf<Entry>(value: unknown): Map<string, Entry> {
  const entries = isRecord(value) ? Object.entries(value) : [];
  return new Map(entries.filter(([, entry]) => isRecord(entry)) as [string, Entry][]);
}

export function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

function registryPath(store: LocalStore): Promise<string> {
  return store.appPath('data', 'datasets.json');
}
