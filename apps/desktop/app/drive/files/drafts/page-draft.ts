// What a person has typed and the saved page does not hold yet, kept on their device. A draft is there from the
// moment `persistDraft` returns: it is held in memory, and the device stores it right after. All operations but
// `loadDrafts` are synchronous; before it has run there are no drafts. A page that is open in two windows has two: what
// was typed in one of them, which may be cut off or asleep, must not go with what the other one keeps.
import { computeMinimalEdit } from '#shared/text/text-merge.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { createStore } from '../../../core/store.ts';
import { noteDraftCause, readDraftCause, readIndex, writeIndex } from './draft-index.ts';
import {
  applyEdit,
  type DraftEntry,
  type DraftKey,
  type DraftShelf,
  NO_EDIT,
  openDraftShelf,
  placeOf,
} from './draft-shelf.ts';

export type { DraftCause, DraftEntry, DraftKey } from './draft-shelf.ts';

/** Until it is loaded again. */
export const THIS_WINDOW = Math.random().toString(36).slice(2);

/** The saved text that a draft was typed on; null when that is not known. */
export function draftBase({ content, base }: DraftEntry): string | null {
  return base ? applyEdit(content, base) : null;
}

const KEPT_WHEN_FULL_MS = 604_800_000;
const CHANNEL = 'lx-drafts';

const log = createLogger('drafts');
/** By their place on the shelf. */
const held = new Map<string, DraftEntry>();
let shelf: DraftShelf | null = null;
let lastWrite: Promise<boolean> = Promise.resolve(true);
let otherWindows: BroadcastChannel | null = null;
let owner: string | undefined;

/** The pages whose last words this device could not keep. They are in this window alone. */
export const unkeptDrafts = createStore<ReadonlySet<string>>(new Set());

/** Whose drafts these are from now on. What somebody else left on this device waits for them. */
export function setDraftOwner(userId: string | null): void {
  owner = userId ?? undefined;
}

/** Reads the drafts of this device; once, before the first page opens. Without a database there are none. */
export async function loadDrafts(
  open: (onReopened: () => void) => Promise<DraftShelf> = openDraftShelf,
): Promise<void> {
  held.clear();
  unkeptDrafts.set(new Set());
  try {
    shelf = await open(keepUnkept);
    for (const entry of await shelf.all()) held.set(placeOf(entry), entry);
    writeIndex([...readIndex(), ...[...held.values()].map(({ filePath }) => filePath)]);
    hearOtherWindows();
  } catch (error) {
    shelf = null;
    log.warn('[drafts] this device keeps no drafts', String(error).slice(0, 120));
  }
}

/**
 * Keeps a draft in the place of an earlier one of this window. False when this device keeps none. `typedOn` is the saved text
 * that the draft's changes were made on, when it is known.
 */
export function persistDraft(
  filePath: string,
  content: string,
  typedOn?: string,
  { holder, pageId, isOfGonePage }: Pick<DraftEntry, 'holder' | 'pageId' | 'isOfGonePage'> = {},
): boolean {
  if (!filePath) return false;
  if (!shelf) {
    noteKept(filePath, false);
    return false;
  }
  const base = typedOn === undefined ? undefined : (computeMinimalEdit(content, typedOn) ?? NO_EDIT);
  const entry: DraftEntry = {
    filePath,
    content,
    savedAt: Date.now(),
    byteLength: content.length,
    base,
    owner,
    window: THIS_WINDOW,
    holder,
    pageId,
    isOfGonePage,
  };
  keep(entry);
  // It was typed before it was known who writes here.
  const unowned = owner && held.get(placeOf({ filePath, window: THIS_WINDOW }));
  if (unowned) drop(unowned);
  return true;
}

/** The draft belongs to another path now, to another person or window. What was kept there since is newer, and stays. */
export function moveDraft({ cause, ...draft }: DraftEntry, to: Partial<DraftEntry>): void {
  const moved = { ...draft, ...to };
  const place = placeOf(moved);
  const there = held.get(place);
  if (!there || there.savedAt < moved.savedAt || place === placeOf(draft)) keep(moved);
  if (place !== placeOf(draft)) clearDraft(draft);
  if (cause) noteDraftCause(moved.filePath, cause);
}

/** The draft says something else now, which was typed on that saved text. One that another window has settled meanwhile stays settled. */
export function goOnFrom(draft: DraftEntry, content: string, typedOn: string): DraftEntry {
  const base = computeMinimalEdit(content, typedOn) ?? NO_EDIT;
  const next = { ...draft, content, byteLength: content.length, base, isOfGonePage: undefined };
  if (readDraft(draft)) moveDraft(draft, next);
  return next;
}

/** This window goes on with what another one has left: what it keeps from now on stands in its place. */
export function takeDraftOver(draft: DraftEntry): void {
  moveDraft(readDraft(draft) ?? draft, { window: THIS_WINDOW, holder: undefined });
}

function keep(entry: DraftEntry): void {
  const { filePath } = entry;
  const place = placeOf(entry);
  held.set(place, entry);
  const index = readIndex();
  if (!index.includes(filePath)) writeIndex([...index, filePath]);
  // The newest is stored, also when an earlier one had to wait for room.
  const storing = store(async (on) => {
    await on.put(held.get(place) ?? entry);
    tellOtherWindows(entry);
  });
  void storing.then((isStored) => held.get(place) === entry && noteKept(filePath, isStored));
}

/** What was typed last before a phone closed the database may be followed by nothing more. */
function keepUnkept(): void {
  for (const filePath of unkeptDrafts.get()) {
    const entry = held.get(placeOf({ filePath, owner, window: THIS_WINDOW }));
    if (entry) keep(entry);
  }
}

/** A draft of the page, this window's if it has one; or that very draft, as it is kept now. */
export function readDraft(which: string | DraftKey): DraftEntry | null {
  if (typeof which === 'string') return draftsOf(which)[0] ?? null;
  return readable(held.get(placeOf(which)));
}

/**
 * All that the person has of a page, this window's first and then the newest. As long as it isn't known who they are, anybody's.
 */
export function draftsOf(filePath: string): DraftEntry[] {
  const isHere = ({ window }: DraftEntry) => (window === THIS_WINDOW ? 1 : 0);
  return [...held.values()]
    .filter((entry) => entry.filePath === filePath && (!owner || !entry.owner || entry.owner === owner))
    .map(readable)
    .filter((draft) => draft !== null)
    .sort((one, other) => isHere(other) - isHere(one) || other.savedAt - one.savedAt);
}

/** What this very window keeps of the page. */
export function ownDraft(filePath: string): DraftEntry | null {
  return draftsOf(filePath).find(({ window }) => window === THIS_WINDOW) ?? null;
}

export function listDrafts(): DraftEntry[] {
  return readIndex().flatMap(draftsOf);
}

/** Drops what this window keeps of the page, or that very draft. */
export function clearDraft(which: string | DraftKey): void {
  const isPath = typeof which === 'string';
  const filePath = isPath ? which : which.filePath;
  const draft = isPath ? ownDraft(which) : which;
  if (isPath || which.window === THIS_WINDOW) noteKept(filePath, true);
  if (!draft && !readIndex().includes(filePath)) return;
  noteDraftCause(filePath, null);
  if (draft) drop(draft);
  tidyIndex((path) => path === filePath);
}

/** All that are the person's. Those of others on this device wait for them. */
export function clearAllDrafts(): void {
  // The device clears them later, when nobody may be signed in any more.
  const leaving = owner;
  const stays = (entry: DraftKey) => Boolean(leaving && entry.owner && entry.owner !== leaving);
  for (const [place, entry] of [...held]) {
    if (stays(entry)) continue;
    held.delete(place);
    noteDraftCause(entry.filePath, null);
  }
  unkeptDrafts.set(new Set());
  tidyIndex(() => true);
  void store((on) => on.clear(stays));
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

function readable(entry: DraftEntry | undefined): DraftEntry | null {
  if (!entry || typeof entry.content !== 'string' || typeof entry.savedAt !== 'number') return null;
  const cause = readDraftCause(entry.filePath);
  return cause ? { ...entry, cause } : entry;
}

function drop(draft: DraftKey): void {
  held.delete(placeOf(draft));
  void store((on) => on.remove(draft).then(() => tellOtherWindows(draft)));
}

/** The list is about everybody's drafts: a page stays on it as long as somebody has one. */
function tidyIndex(isAbout: (path: string) => boolean): void {
  const kept = new Set([...held.values()].map(({ filePath }) => filePath));
  writeIndex(readIndex().filter((path) => !isAbout(path) || kept.has(path)));
}

function noteKept(filePath: string, isKept: boolean): void {
  if (unkeptDrafts.get().has(filePath) !== isKept) return;
  const others = [...unkeptDrafts.get()].filter((path) => path !== filePath);
  unkeptDrafts.set(new Set(isKept ? others : [...others, filePath]));
}

/** A device that refuses is asked once more, after older drafts have made room. False when it refuses again. */
function store(write: (on: DraftShelf) => Promise<void>): Promise<boolean> {
  const on = shelf;
  if (!on) return Promise.resolve(false);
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
  return writing;
}

/** Drops drafts that are more than a week old and those that cannot be read, whoever typed them. Every other one stays. */
async function makeRoom(on: DraftShelf): Promise<void> {
  const oldest = Date.now() - KEPT_WHEN_FULL_MS;
  for (const [place, entry] of [...held]) {
    if (typeof entry.content === 'string' && entry.savedAt >= oldest) continue;
    held.delete(place);
    noteDraftCause(entry.filePath, null);
    await on.remove(entry);
  }
  tidyIndex(() => true);
}

/** A draft that another window keeps or settles is kept or settled here too. */
function hearOtherWindows(): void {
  otherWindows?.close();
  otherWindows = typeof BroadcastChannel === 'undefined' ? null : new BroadcastChannel(CHANNEL);
  if (!otherWindows) return;
  otherWindows.onmessage = async ({ data: draft }: MessageEvent<DraftKey>) => {
    // One that can't be read is still there.
    const entry = await shelf?.get(draft).catch(() => held.get(placeOf(draft)));
    if (entry) held.set(placeOf(entry), entry);
    else held.delete(placeOf(draft));
  };
}

function tellOtherWindows({ filePath, owner, window }: DraftKey): void {
  otherWindows?.postMessage({ filePath, owner, window } satisfies DraftKey);
}
