// Where drafts lie on this device: in IndexedDB, which keeps what was handed to it even when the browser is killed
// a moment later. Local storage is written late, so it holds only what can be missed.

export interface DraftEntry {
  /** The page's drive path. */
  filePath: string;
  content: string;
  /** Milliseconds since the epoch. */
  savedAt: number;
  /** The length of `content` in UTF-16 code units. */
  byteLength: number;
  /** The revision of the saved page that the content is based on, when it was known. */
  revision?: string | null;
  /** On reading only: why the page could not be saved. */
  cause?: DraftCause;
}

export type DraftCause = 'network' | 'signin';

export interface DraftShelf {
  all(): Promise<DraftEntry[]>;
  get(filePath: string): Promise<DraftEntry | undefined>;
  put(entry: DraftEntry): Promise<void>;
  remove(filePath: string): Promise<void>;
}

const DATABASE = 'lx-drafts';
const PAGES = 'pages';

/** Rejects where the browser keeps no database. */
export async function openDraftShelf(): Promise<DraftShelf> {
  const opening = indexedDB.open(DATABASE, 1);
  opening.onupgradeneeded = () => opening.result.createObjectStore(PAGES, { keyPath: 'filePath' });
  const database = await answerOf(opening);
  // Another window wants to change or drop the database: it must not wait for this one.
  database.onversionchange = () => database.close();

  const read = <T>(ask: (pages: IDBObjectStore) => IDBRequest<T>) =>
    answerOf(ask(database.transaction(PAGES).objectStore(PAGES)));

  const write = (change: (pages: IDBObjectStore) => void) =>
    new Promise<void>((resolve, reject) => {
      const transaction = database.transaction(PAGES, 'readwrite', { durability: 'strict' });
      transaction.oncomplete = () => resolve();
      transaction.onabort = () => reject(transaction.error ?? new Error('The draft was not stored.'));
      change(transaction.objectStore(PAGES));
      // Without this the browser may wait for more, and a window that closes now would lose the draft.
      transaction.commit();
    });

  return {
    all: () => read<DraftEntry[]>((pages) => pages.getAll()),
    get: (filePath) => read<DraftEntry | undefined>((pages) => pages.get(filePath)),
    put: (entry) => write((pages) => pages.put(entry)),
    remove: (filePath) => write((pages) => pages.delete(filePath)),
  };
}

function answerOf<T>(request: IDBRequest<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });
}
