// Values by key in a database of this browser, which all tabs share.
import type { KeyValueStore } from './key-value-store.ts';

const STORE = 'values';

/** Every operation fails when the browser keeps no database. The next one tries to open it again. */
export function idbStore(database: string): Required<KeyValueStore> {
  let opened: Promise<IDBDatabase> | null = null;
  const forget = () => {
    opened = null;
  };

  const open = (): Promise<IDBDatabase> => {
    opened ??= openDatabase(database, forget).catch((error) => {
      forget();
      throw error;
    });
    return opened;
  };

  /** Settles once what `work` does is kept. */
  const write = async (
    work: (store: IDBObjectStore, fail: (error: unknown) => void) => void,
  ): Promise<void> => {
    const transaction = (await open()).transaction(STORE, 'readwrite', { durability: 'strict' });
    await new Promise<void>((resolve, reject) => {
      let failure: unknown;
      transaction.oncomplete = () => resolve();
      transaction.onabort = () => reject(failure ?? transaction.error);
      work(transaction.objectStore(STORE), (error) => {
        failure = error;
        transaction.abort();
      });
    });
  };

  return {
    get: async (key) => answerOf((await open()).transaction(STORE).objectStore(STORE).get(key)),
    set: (key, value) => write((store) => store.put(value, key)),
    delete: (key) => write((store) => store.delete(key)),
    update: (key, change) =>
      write((store, fail) => {
        const reading = store.get(key);
        reading.onsuccess = () => {
          try {
            const next = change(reading.result);
            if (next === undefined) store.delete(key);
            else store.put(next, key);
          } catch (error) {
            fail(error);
          }
        };
      }),
    deletePrefix: (prefix) => write((store) => store.delete(IDBKeyRange.bound(prefix, `${prefix}\uffff`))),
  };
}

async function openDatabase(name: string, onClose: () => void): Promise<IDBDatabase> {
  const request = indexedDB.open(name, 1);
  request.onupgradeneeded = () => request.result.createObjectStore(STORE);
  const database = await answerOf(request);
  // Phones close the databases of windows that lie in the background.
  database.onclose = onClose;
  database.onversionchange = () => {
    database.close();
    onClose();
  };
  return database;
}

function answerOf<T>(request: IDBRequest<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });
}
