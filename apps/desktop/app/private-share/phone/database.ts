// What this phone keeps of private copies, in the browser's own database. Every change reads and writes in one step, so that
// two windows never overwrite each other.

export const DB = 'lx-private-share';
/** "copies" has what the list shows of each, "packages" the sealed bytes, which may be large. */
export const STORES = ['keys', 'pins', 'copies', 'packages'] as const;

export type StoreName = (typeof STORES)[number];

let opened: Promise<IDBDatabase> | null = null;

/** One database for everybody. When it can't be opened, the next call tries again. */
export function db(): Promise<IDBDatabase> {
  opened ??= openDatabase().catch((error) => {
    opened = null;
    throw error;
  });
  return opened;
}

export async function readRecord<T>(store: StoreName, key: string): Promise<T | undefined> {
  return answerOf((await db()).transaction(store).objectStore(store).get(key));
}

/** All whose key begins with `prefix`. */
export async function readRecords<T>(store: StoreName, prefix: string): Promise<T[]> {
  const range = IDBKeyRange.bound(prefix, `${prefix}\uffff`);
  return answerOf((await db()).transaction(store).objectStore(store).getAll(range));
}

/**
 * Answers the record as it is afterwards. `change` gets the one that is there, and answers undefined to write nothing;
 * `alongside` is written under the same key or not at all.
 */
export async function changeRecord<T>(
  store: StoreName,
  key: string,
  change: (now: T | undefined) => T | undefined,
  alongside?: { store: StoreName; value: unknown },
): Promise<T | undefined> {
  const database = await db();
  return new Promise((resolve, reject) => {
    const stores = alongside ? [store, alongside.store] : [store];
    const transaction = database.transaction(stores, 'readwrite', { durability: 'strict' });
    let result: T | undefined;
    let failure: unknown;
    transaction.oncomplete = () => resolve(result);
    transaction.onabort = () => reject(failure ?? transaction.error);
    const reading: IDBRequest<T | undefined> = transaction.objectStore(store).get(key);
    reading.onsuccess = () => {
      try {
        const next = change(reading.result);
        result = next ?? reading.result;
        if (next === undefined) return;
        transaction.objectStore(store).put(next, key);
        if (alongside) transaction.objectStore(alongside.store).put(alongside.value, key);
      } catch (error) {
        failure = error;
        transaction.abort();
      }
    };
  });
}

export function answerOf<T>(request: IDBRequest<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });
}

async function openDatabase(): Promise<IDBDatabase> {
  const request = indexedDB.open(DB, 1);
  request.onupgradeneeded = () => {
    for (const store of STORES) {
      if (!request.result.objectStoreNames.contains(store)) request.result.createObjectStore(store);
    }
  };
  const database = await answerOf(request);
  // Phones close the databases of windows that lie in the background.
  database.onclose = () => {
    opened = null;
  };
  database.onversionchange = () => {
    database.close();
    opened = null;
  };
  return database;
}
