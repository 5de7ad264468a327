// The two routines that carry kept drafts from one origin to another. They run in a hidden page of each, and use nothing from
// around them.

export interface DraftRecords {
  database: string;
  /** What the records of each store are found by. */
  stores: Record<string, string>;
  records: Record<string, object[]>;
}

/** Answers nothing where there is no such database, and makes none. */
export async function readDrafts({ database, stores }: Omit<DraftRecords, 'records'>) {
  const { indexedDB } = globalThis as unknown as PageWithDatabases;
  const records: DraftRecords['records'] = {};
  const known = (await indexedDB?.databases()) ?? [];
  if (!known.some(({ name }) => name === database)) return records;
  const answerOf = <T>(request: Asked<T>) =>
    new Promise<T>((resolve, reject) => {
      request.onsuccess = () => resolve(request.result);
      request.onerror = () => reject(request.error);
    });
  const opened = await answerOf(indexedDB!.open(database, 1));
  for (const store of Object.keys(stores)) {
    records[store] = await answerOf(opened.transaction(store, 'readonly').objectStore(store).getAll());
  }
  opened.close();
  return records;
}

/** What is there already stays. Rejects when anything couldn't be stored. */
export async function writeDrafts({ database, stores, records }: DraftRecords): Promise<void> {
  const { indexedDB } = globalThis as unknown as PageWithDatabases;
  const opened = await new Promise<Database>((resolve, reject) => {
    const opening = indexedDB!.open(database, 1);
    opening.onupgradeneeded = () => {
      for (const [store, keyPath] of Object.entries(stores))
        opening.result.createObjectStore(store, { keyPath });
    };
    opening.onsuccess = () => resolve(opening.result);
    opening.onerror = () => reject(opening.error);
  });
  await new Promise<void>((resolve, reject) => {
    const transaction = opened.transaction(Object.keys(stores), 'readwrite');
    transaction.oncomplete = () => resolve();
    transaction.onabort = () => reject(transaction.error);
    for (const [store, keyPath] of Object.entries(stores)) {
      const shelf = transaction.objectStore(store);
      for (const record of records[store] ?? []) {
        const found = shelf.get((record as Record<string, unknown>)[keyPath]);
        found.onsuccess = () => found.result === undefined && shelf.put(record);
      }
    }
  });
  opened.close();
}

// As much of a browser's databases as is used here.

interface Asked<T> {
  result: T;
  error: unknown;
  onsuccess: () => void;
  onerror: () => void;
}

interface Store {
  get(key: unknown): Asked<unknown>;
  getAll(): Asked<object[]>;
  put(record: object): void;
}

interface Database {
  createObjectStore(name: string, options: { keyPath: string }): void;
  transaction(
    stores: string | string[],
    mode: 'readonly' | 'readwrite',
  ): { objectStore(name: string): Store; error: unknown; oncomplete: () => void; onabort: () => void };
  close(): void;
}

interface PageWithDatabases {
  indexedDB?: {
    databases(): Promise<{ name?: string }[]>;
    open(name: string, version: number): Asked<Database> & { onupgradeneeded: () => void };
  };
}
