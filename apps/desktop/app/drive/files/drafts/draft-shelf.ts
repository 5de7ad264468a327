// Where drafts lie on this device: in IndexedDB, which keeps what was handed to it even when the browser is killed
// a moment later. Local storage is written late, so it holds only what can be missed.
//
// A draft of a long page is stored as its difference from an earlier state of the page, its ground. The ground is
// stored once and serves every draft that has most of its text, so that keeping one costs little while someone types.
import { DRAFT_DATABASE, DRAFT_STORES } from '#shared/files/draft-database.ts';
import { computeMinimalEdit, type TextSplice } from '#shared/text/text-merge.ts';
import { pause } from '../../../core/pause.ts';

export interface DraftEntry {
  /** The page's drive path. */
  filePath: string;
  content: string;
  /** Milliseconds since the epoch. */
  savedAt: number;
  /** The length of `content` in UTF-16 code units. */
  byteLength: number;
  /** Turns the content back into the saved text that it was typed on. */
  base?: TextSplice;
  /** Who typed it. */
  owner?: string;
  /** In which of their windows. */
  window?: string;
  /** A lock that a window holds as long as it looks after the draft itself. */
  holder?: string;
  /** Leads to its page on the service, also when another one has the path by now. */
  pageId?: string;
  /** Its page is gone: whatever has the path now is another one. */
  isOfGonePage?: boolean;
  /** On reading only: why the page could not be saved. */
  cause?: DraftCause;
}

export type DraftCause = 'network' | 'signin';

/** Of one page, each window of each person who has worked on this device may have a draft. */
export type DraftKey = Pick<DraftEntry, 'filePath' | 'owner' | 'window'>;

export interface DraftShelf {
  /** Tidies up, too: asked first. */
  all(): Promise<DraftEntry[]>;
  get(key: DraftKey): Promise<DraftEntry | undefined>;
  put(entry: DraftEntry): Promise<void>;
  remove(key: DraftKey): Promise<void>;
  /** Leaves nothing on the device of the pages of those whose drafts don't stay. */
  clear(stays: (entry: DraftKey) => boolean): Promise<void>;
}

/** Shorter pages are stored whole. */
const LONG_PAGE = 100_000;
/** A ground outlives the time for which a window uses it: another window may be about to tidy up. */
const GROUND_USED_MS = 12 * 3_600_000;
const GROUND_KEPT_MS = 2 * GROUND_USED_MS;

const FLUSH_EVERY_MS = 1000;
const REOPENS_AFTER_MS = 1000;

const PAGES = 'pages';
const GROUNDS = 'grounds';

interface Ground {
  id: string;
  text: string;
  storedAt: number;
}

/** Found by its `filePath`, which holds the owner and the window, too. The page's own path is `path` then. */
type StoredDraft = Omit<DraftEntry, 'content'> & { path?: string } & (
    | { content: string }
    | { ground: string; edit: TextSplice }
  );

/** Rejects where the browser keeps no database. `onReopened` is told when one that was closed can be written again. */
export async function openDraftShelf(onReopened = () => {}): Promise<DraftShelf> {
  /** By page: what this window has stored. */
  const grounds = new Map<string, Ground>();
  let database = await openDatabase(reopen);

  /** Phones close the databases of windows that lie in the background. What is typed after that must be kept, too. */
  async function reopen(): Promise<void> {
    grounds.clear();
    const opened = await openDatabase(reopen).catch(() => null);
    if (!opened) return pause(REOPENS_AFTER_MS).then(reopen);
    database = opened;
    onReopened();
  }

  const read = <T>(store: string, ask: (records: IDBObjectStore) => IDBRequest<T>) =>
    answerOf(ask(database.transaction(store).objectStore(store)));

  let flushedAt = 0;
  /** All of it survives the end of the program; once a second it is also made to survive a power cut. */
  const durability = (): IDBTransactionDurability => {
    if (Date.now() - flushedAt < FLUSH_EVERY_MS) return 'relaxed';
    flushedAt = Date.now();
    return 'strict';
  };

  const write = async (change: (pages: IDBObjectStore, grounds: IDBObjectStore) => void): Promise<void> => {
    const transaction = database.transaction([PAGES, GROUNDS], 'readwrite', { durability: durability() });
    const end = ended(transaction);
    change(transaction.objectStore(PAGES), transaction.objectStore(GROUNDS));
    // Without this the browser may wait for more, and a window that closes now would lose the draft.
    transaction.commit();
    return end;
  };

  async function whole(stored: StoredDraft | undefined, texts = groundText): Promise<DraftEntry | undefined> {
    if (!stored) return undefined;
    const { path, ...record } = stored;
    const filePath = path ?? record.filePath;
    if ('content' in record) return { ...record, filePath };
    const { ground, edit, ...facts } = record;
    const text = await texts(ground);
    return text === undefined ? undefined : { ...facts, filePath, content: applyEdit(text, edit) };
  }

  const groundText = async (id: string) =>
    (await read<Ground | undefined>(GROUNDS, (records) => records.get(id)))?.text;

  function putLong({ content, ...draft }: DraftEntry): Promise<void> {
    const facts = asStored(draft);
    const { filePath } = facts;
    const known = grounds.get(filePath);
    const edit = known && Date.now() - known.storedAt < GROUND_USED_MS && smallEdit(known.text, content);
    if (edit) return write((pages) => pages.put({ ...facts, ground: known.id, edit }));
    const ground: Ground = { id: crypto.randomUUID(), text: content, storedAt: Date.now() };
    grounds.set(filePath, ground);
    return write((pages, records) => {
      records.put(ground);
      pages.put({ ...facts, ground: ground.id, edit: NO_EDIT });
    }).catch((error) => {
      grounds.delete(filePath);
      throw error;
    });
  }

  /** Gives owners the drafts that were once found by their page alone, and drops grounds that nothing stands on any more. */
  async function tidy(drafts: readonly StoredDraft[], texts: readonly Ground[]): Promise<void> {
    const unowned = drafts.filter(({ owner, path }) => owner && path === undefined);
    const used = new Set(drafts.map((draft) => 'ground' in draft && draft.ground));
    const old = texts.filter(({ id, storedAt }) => !used.has(id) && Date.now() - storedAt > GROUND_KEPT_MS);
    if (unowned.length + old.length === 0) return;
    await write((pages, records) => {
      for (const draft of unowned) {
        pages.delete(draft.filePath);
        pages.put(asStored(draft));
      }
      for (const { id } of old) records.delete(id);
    });
  }

  return {
    async all() {
      // In one look: the first page of a window waits for it.
      const look = database.transaction([PAGES, GROUNDS]);
      const listed = <T>(store: string): Promise<T[]> => answerOf(look.objectStore(store).getAll());
      const [stored, texts] = await Promise.all([listed<StoredDraft>(PAGES), listed<Ground>(GROUNDS)]);
      // A device without room for that still gives back what it has.
      await tidy(stored, texts).catch(() => {});
      const textOf = async (id: string) => texts.find((ground) => ground.id === id)?.text;
      const drafts = await Promise.all(stored.map((draft) => whole(draft, textOf)));
      return drafts.filter((draft) => draft !== undefined);
    },
    get: async (key) =>
      whole(await read<StoredDraft | undefined>(PAGES, (records) => records.get(placeOf(key)))),
    put: (entry) =>
      entry.content.length < LONG_PAGE ? write((pages) => pages.put(asStored(entry))) : putLong(entry),
    remove: (key) => write((pages) => pages.delete(placeOf(key))),
    clear(stays) {
      grounds.clear();
      // In one step: a draft that is kept right after it stays.
      const transaction = database.transaction([PAGES, GROUNDS], 'readwrite', { durability: 'strict' });
      const pages = transaction.objectStore(PAGES);
      const records = transaction.objectStore(GROUNDS);
      const drafts: IDBRequest<StoredDraft[]> = pages.getAll();
      drafts.onsuccess = () => {
        const staying = drafts.result.filter(({ path, filePath, owner }) =>
          stays({ filePath: path ?? filePath, owner }),
        );
        for (const draft of drafts.result) if (!staying.includes(draft)) pages.delete(draft.filePath);
        const used = new Set(staying.map((draft) => 'ground' in draft && draft.ground));
        const ids = records.getAllKeys();
        ids.onsuccess = () => {
          for (const id of ids.result) if (!used.has(String(id))) records.delete(id);
        };
      };
      return ended(transaction);
    },
  };
}

/** Where a draft lies on the shelf. */
export function placeOf({ filePath, owner, window }: DraftKey): string {
  if (window) return `${filePath}\n${owner ?? ''}\n${window}`;
  return owner ? `${filePath}\n${owner}` : filePath;
}

function asStored<T extends DraftKey>(draft: T): T & { path?: string } {
  const place = placeOf(draft);
  return place === draft.filePath ? draft : { ...draft, filePath: place, path: draft.filePath };
}

export const NO_EDIT: TextSplice = { index: 0, deleteCount: 0, insert: '' };

/** Null when so much is different that the whole text is better stored anew. */
function smallEdit(ground: string, content: string): TextSplice | null {
  const edit = computeMinimalEdit(ground, content) ?? NO_EDIT;
  return edit.insert.length * 4 < content.length ? edit : null;
}

export function applyEdit(text: string, edit: TextSplice): string {
  return text.slice(0, edit.index) + edit.insert + text.slice(edit.index + edit.deleteCount);
}

async function openDatabase(onClose: () => Promise<void>): Promise<IDBDatabase> {
  const opening = indexedDB.open(DRAFT_DATABASE, 1);
  opening.onupgradeneeded = () => {
    for (const [store, keyPath] of Object.entries(DRAFT_STORES)) {
      opening.result.createObjectStore(store, { keyPath });
    }
  };
  const database = await answerOf(opening);
  // Another window wants to change or drop the database: it must not wait for this one.
  database.onversionchange = () => database.close();
  database.onclose = () => void onClose();
  return database;
}

function ended(transaction: IDBTransaction): Promise<void> {
  return new Promise((resolve, reject) => {
    transaction.oncomplete = () => resolve();
    transaction.onabort = () => reject(transaction.error ?? new Error('The draft was not stored.'));
  });
}

function answerOf<T>(request: IDBRequest<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });
}
