// Which datasets and write keys a workspace has: one file, which every change writes anew.

import { copyFile, readFile } from 'node:fs/promises';
import type {
  CollectionField,
  DatasetEntry,
  ListedDataset,
  WriteKeyEntry,
} from '#shared/responses/page-forms.ts';
import { isRecord } from '#shared/values/is-record.ts';
import { atomicWrite, codeOf } from '../files/atomic-write.ts';
import type { LocalStore } from '../workspace/local-store.ts';
import { DatasetError } from './dataset-error.ts';
import { newId, newKey } from './names.ts';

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
  writes.set(store, registryWrites(store) + 1);
}

/** How often this program has written it. Whoever keeps something of it in mind reads it again when that has changed. */
export function registryWrites(store: LocalStore): number {
  return writes.get(store) ?? 0;
}

const writes = new WeakMap<LocalStore, number>();

/** The names that a form has given up, once it asks for these fields. */
export function pastNames({ past = [], fields: before }: DatasetEntry, fields: CollectionField[]): string[] {
  const known = new Set([...past, ...before.map(({ name }) => name)]);
  for (const { name } of fields) known.delete(name);
  return [...known];
}

export function listed({ datasets }: DatasetRegistry): ListedDataset[] {
  return [...datasets].map(([id, { name, page, contract, fields, past }]) => ({
    id,
    name,
    page,
    contract,
    fields: fields.map((field) => field.name),
    ...(past?.length && { past }),
  }));
}

/** What a key writes into for a page. A copy that came may know its own forms by keys that are another page's here. */
export function behindKey(
  { datasets, keys }: DatasetRegistry,
  writeKey: string,
  page: string | undefined,
): WriteKeyEntry | null {
  if (!WRITE_KEY.test(writeKey)) return null;
  for (const { page: at, names } of datasets.values()) {
    if (names && at === page && Object.hasOwn(names.keys, writeKey)) return names.keys[writeKey]!;
  }
  return keys.get(writeKey) ?? null;
}

/** Every key with what it writes into; one that two pages have, twice. */
export function allKeys({ datasets, keys }: DatasetRegistry): [writeKey: string, entry: WriteKeyEntry][] {
  return [...keys, ...[...datasets.values()].flatMap(({ names }) => Object.entries(names?.keys ?? {}))];
}

export function addKey(
  { datasets, keys }: DatasetRegistry,
  datasetId: string,
  fields: CollectionField[],
): { id: string; writeKey: string } {
  if (!datasets.has(datasetId)) throw new DatasetError(404, 'dataset_not_found');
  const [id, writeKey] = [newId('lwk_'), newKey()];
  keys.set(writeKey, { id, datasetId, fields });
  return { id, writeKey };
}

/** Answers the text of the key. */
export function changeKey(
  { keys }: DatasetRegistry,
  datasetId: string,
  keyId: string,
  fields: CollectionField[],
): string {
  const found = [...keys].find(([, entry]) => entry.id === keyId && entry.datasetId === datasetId);
  if (!found) throw new DatasetError(404, 'write_key_not_found');
  found[1].fields = fields;
  return found[0];
}

function entriesOf<Entry>(value: unknown): Map<string, Entry> {
  const entries = isRecord(value) ? Object.entries(value) : [];
  return new Map(entries.filter(([, entry]) => isRecord(entry)) as [string, Entry][]);
}

function registryPath(store: LocalStore): Promise<string> {
  return store.appPath('data', 'datasets.json');
}
