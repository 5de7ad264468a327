// What a browser remembers of the folders that it keeps in step: the handle of the folder on the disk, and for each file
// what both sides held when they were last alike. Signing out deletes all of it. Nothing here fails: a browser that keeps
// no database remembers nothing.

/** Begins as the databases do that belong to the signed-in person. */
const DB_NAME = 'veskarune-folder-sync';
const DB_VERSION = 2;
const STORE_NAME = 'handles';
const HASHES_STORE = 'hashes';

export interface SyncHashEntry {
  /** The digest of what this computer held, or the size of a large file that was never read. */
  localHash: string;
  /** The same for the cloud. */
  cloudHash: string;
  lastSyncedAt: string;
  /** In bytes; only beside a size in place of digests. */
  size?: number;
  /** The service's tag for that content, where it is known: what still has it need not be fetched. */
  cloudETag?: string;
}

/** By the file's path below the folder. */
export type SyncHashes = Map<string, SyncHashEntry> & {
  /** The mark of the only folder of which this holds; none where that has none. */
  folder?: string | undefined;
};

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

export async function saveHashesToDB(cloudPath: string, hashes: SyncHashes): Promise<void> {
  const { folder } = hashes;
  const kept = { ...Object.fromEntries(hashes), ...(folder && { [FOLDER]: folder }) };
  await write(HASHES_STORE, (store) => store.put(kept, cloudPath));
}

export async function loadHashesFromDB(cloudPath: string): Promise<SyncHashes> {
  const stored = await read(HASHES_STORE, (store) => store.get(cloudPath));
  const { [FOLDER]: folder, ...files } = (stored ?? {}) as Record<string, SyncHashEntry> & {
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
