// What a person has typed and the saved page does not hold yet, kept on their device. A draft is there from the
// moment `persistDraft` returns: it is held in memory, and the device stores it right after. All operations but
// `loadDrafts` are synchronous; before it has run there are no drafts.
import { computeMinimalEdit } from '#shared/text/text-merge.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { noteDraftCause, readDraftCause, readIndex, writeIndex } from './draft-index.ts';
import { applyEdit, type DraftEntry, type DraftShelf, openDraftShelf } from './draft-shelf.ts';

export type { DraftCause, DraftEntry } from './draft-shelf.ts';

/** The saved text that a draft was typed on; null when that is not known. */
export function draftBase({ content, base }: DraftEntry): string | null {
  return base ? applyEdit(content, base) : null;
}

const KEPT_WHEN_FULL_MS = 604_800_000;
const CHANNEL = 'lx-drafts';

const log = createLogger('drafts');
const held = new Map<string, DraftEntry>();
let shelf: DraftShelf | null = null;
let lastWrite: Promise<boolean> = Promise.resolve(true);
let otherWindows: BroadcastChannel | null = null;
let owner: string | undefined;

/** Whose drafts these are from now on. What somebody else left on this device waits for them. */
export function setDraftOwner(userId: string | null): void {
  owner = userId ?? undefined;
}

/** Reads the drafts of this device; once, before the first page opens. Without a database there are none. */
export async function loadDrafts(open: () => Promise<DraftShelf> = openDraftShelf): Promise<void> {
  held.clear();
  try {
    shelf = await open();
    for (const entry of await shelf.all()) held.set(entry.filePath, entry);
    writeIndex([...readIndex(), ...held.keys()]);
    hearOtherWindows();
  } catch (error) {
    shelf = null;
    log.warn('[drafts] this device keeps no drafts', String(error).slice(0, 120));
  }
}

/**
 * Keeps a draft in the place of an earlier one. False when this device keeps none. `typedOn` is the saved text that
 * the draft's changes were made on, when it is known.
 */
export function persistDraft(filePath: string, content: string, typedOn?: string): boolean {
  if (!shelf || !filePath) return false;
  const base = typedOn === undefined ? undefined : (computeMinimalEdit(content, typedOn) ?? undefined);
  const entry: DraftEntry = {
    filePath,
    content,
    savedAt: Date.now(),
    byteLength: content.length,
    base,
    owner,
  };
  held.set(filePath, entry);
  const index = readIndex();
  if (!index.includes(filePath)) writeIndex([...index, filePath]);
  // The newest is stored, also when an earlier one had to wait for room.
  store(async (on) => {
    await on.put(held.get(filePath) ?? entry);
    tellOtherWindows(filePath);
  });
  return true;
}

export function readDraft(filePath: string): DraftEntry | null {
  const entry = filePath ? held.get(filePath) : undefined;
  if (!entry || typeof entry.content !== 'string' || typeof entry.savedAt !== 'number') return null;
  if (owner && entry.owner && entry.owner !== owner) return null;
  const cause = readDraftCause(filePath);
  return cause ? { ...entry, cause } : entry;
}

export function listDrafts(): DraftEntry[] {
  return readIndex()
    .map(readDraft)
    .filter((draft) => draft !== null);
}

export function clearDraft(filePath: string): void {
  if (!held.has(filePath) && !readIndex().includes(filePath)) return;
  forget(filePath);
  writeIndex(readIndex().filter((path) => path !== filePath));
}

/** Clears the draft of a path and of everything below it. */
export function clearDraftsUnder(pathOrPrefix: string): void {
  if (!pathOrPrefix) return;
  const prefix = pathOrPrefix.endsWith('/') ? pathOrPrefix : `${pathOrPrefix}/`;
  const below = (path: string) => path === pathOrPrefix || path.startsWith(prefix);
  const index = readIndex();
  const gone = index.filter(below);
  if (gone.length === 0) return;
  gone.forEach(forget);
  writeIndex(index.filter((path) => !below(path)));
}

export function clearAllDrafts(): void {
  for (const path of new Set([...held.keys(), ...readIndex()])) noteDraftCause(path, null);
  held.clear();
  writeIndex([]);
  store((on) => on.clear());
}

/** Settles when the device has stored everything given to it so far; false when it refused the last of it. */
export function draftsStored(): Promise<boolean> {
  return lastWrite;
}

/** The name under which messages speak of a draft's page. */
export function draftDisplayName(filePath: string): string {
  const segments = filePath.split('/').filter(Boolean);
  const leaf = segments.at(-1);
  if (!leaf) return filePath;
  if (/^index\.html?$/i.test(leaf) && segments.length >= 2) return segments.at(-2)!;
  return leaf.replace(/\.html?$/i, '') || leaf;
}

function forget(filePath: string): void {
  held.delete(filePath);
  noteDraftCause(filePath, null);
  store((on) => on.remove(filePath).then(() => tellOtherWindows(filePath)));
}

/** A device that refuses is asked once more, after older drafts have made room. */
function store(write: (on: DraftShelf) => Promise<void>): void {
  const on = shelf;
  if (!on) return;
  const writing = write(on)
    .catch(async () => {
      await makeRoom(on);
      await write(on);
    })
    .then(
      () => true,
      (error) => {
        log.warn('[drafts] the device refused a draft', String(error).slice(0, 120));
        return false;
      },
    );
  lastWrite = Promise.all([lastWrite, writing]).then(([, stored]) => stored);
}

/** Drops drafts that are more than a week old and those that cannot be read. Every other one stays. */
async function makeRoom(on: DraftShelf): Promise<void> {
  const oldest = Date.now() - KEPT_WHEN_FULL_MS;
  const stay: string[] = [];
  for (const path of readIndex()) {
    const draft = readDraft(path);
    if (draft && draft.savedAt >= oldest) {
      stay.push(path);
      continue;
    }
    held.delete(path);
    noteDraftCause(path, null);
    await on.remove(path);
  }
  writeIndex(stay);
}

/** A draft that another window keeps or settles is kept or settled here too. */
function hearOtherWindows(): void {
  otherWindows?.close();
  otherWindows = typeof BroadcastChannel === 'undefined' ? null : new BroadcastChannel(CHANNEL);
  if (!otherWindows) return;
  otherWindows.onmessage = async ({ data: filePath }: MessageEvent<string>) => {
    const entry = await shelf?.get(filePath).catch(() => undefined);
    if (entry) held.set(filePath, entry);
    else held.delete(filePath);
  };
}

function tellOtherWindows(filePath: string): void {
  otherWindows?.postMessage(filePath);
}
