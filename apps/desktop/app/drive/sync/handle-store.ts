// What a browser remembers of the folders that it keeps in step: the handle of the folder on the disk, and for each file
// what both sides held when they were last alike. Signing out deletes all of it. Nothing here fails: a browser that keeps
// no database remembers nothing.

import type { SyncedFile, SyncedFiles } from '#shared/files/sync/folder-here.ts';

/** Begins as the databases do that belong to the signed-in person. */
const DB_NAME = 'veskarune-folder-sync';
const DB_VERSION = 2;
const STORE_NAME = 'handles';
const HASHES_STORE = 'hashes';

/** What the last sync knew of one file. */
export interface SyncHashEntry extends SyncedFile {
  /** In bytes; only beside a size in place of digests, for a large file that was never read. */
  size?: number;
}

export function openDB(): Promise<IDBDatabase> {
  return new Promise((resolve, reject) => {
    const opening = indexedDB.open(DB_NAME, DB_VERSION);
    opening.onupgradeneeded = () => {
      for (const name of [STORE_NAME, HASHES_STORE])
        if (!opening.result.objectStoreNames.contains(name)) opening.result.createObjectStore(name);
    };
    opening.onsuccess = () => {
      // Signing out in another window must not wait for this one.
      opening.result.onversionchange = () => opening.result.close();
      resolve(opening.result);
    };
    opening.onerror = () => reject(opening.error);
  });
}

export async function saveHandleToDB(cloudPath: string, handle: FileSystemDirectoryHandle): Promise<void> {
  await write(STORE_NAME, (store) => store.put(handle, cloudPath));
}

export async function loadHandleFromDB(cloudPath: string): Promise<FileSystemDirectoryHandle | null> {
  const handle = await read(STORE_NAME, (store) => store.get(cloudPath));
  return (handle as FileSystemDirectoryHandle | undefined) ?? null;
}

/** The drive folders that have a handle. */
export async function boundPathsInDB(): Promise<string[]> {
  return ((await read(STORE_NAME, (store) => store.getAllKeys())) ?? []).map(String);
}

export async function removeHandleFromDB(cloudPath: string): Promise<void> {
  await write(STORE_NAME, (store) => store.delete(cloudPath));
}

export async function saveHashesToDB(cloudPath: string, hashes: SyncedFiles): Promise<void> {
  const { folder } = hashes;
  const files = [...hashes].map(([path, entry]) => [path, { ...entry, cloudHash: entry.localHash }]);
  const kept = { ...Object.fromEntries(files), ...(folder && { [FOLDER]: folder }) };
  await write(HASHES_STORE, (store) => store.put(kept, cloudPath));
}

export async function loadHashesFromDB(cloudPath: string): Promise<SyncedFiles> {
  const stored = await read(HASHES_STORE, (store) => store.get(cloudPath));
  const { [FOLDER]: folder, ...files } = (stored ?? {}) as Record<string, SyncedFile> & {
    [FOLDER]?: string;
  };
  return Object.assign(new Map(Object.entries(files)), { folder });
}

/** No file is called so. */
const FOLDER = '/';

async function read<T>(name: string, ask: (store: IDBObjectStore) => IDBRequest<T>): Promise<T | undefined> {
  return inStore(name, 'readonly', (store, done, fail) => {
    const request = ask(store);
    request.onsuccess = () => done(request.result);
    request.onerror = () => fail(request.error);
  });
}

async function write(name: string, change: (store: IDBObjectStore) => void): Promise<void> {
  await inStore<void>(name, 'readwrite', (store, done, fail) => {
    const { transaction } = store;
    transaction.oncomplete = () => done();
    transaction.onabort = () => fail(transaction.error);
    change(store);
  });
}

async function inStore<T>(
  name: string,
  mode: IDBTransactionMode,
  work: (store: IDBObjectStore, done: (value: T) => void, fail: (error: unknown) => void) => void,
): Promise<T | undefined> {
  const database = await openDB().catch(() => null);
  if (!database) return undefined;
  try {
    return await new Promise<T>((done, fail) =>
      work(database.transaction(name, mode).objectStore(name), done, fail),
    );
  } catch {
    return undefined;
  } finally {
    database.close();
  }
}
