// The room of one page: its text as a shared document that everybody on the page changes, and its file, which follows.
// The room outlives its visitors, so that whoever was cut off finds the same document again.
import { createHash } from 'node:crypto';
import { readFile, rename } from 'node:fs/promises';
import { setTimeout as wait } from 'node:timers/promises';
import * as Y from 'yjs';
import { SHARED_TEXT } from '#shared/service/sync-events.ts';
import { applyChange } from '#shared/text/many-pieces.ts';
import { atomicWrite } from '../../desktop/main/files/atomic-write.ts';
import { noteColleague, noteOtherWriter } from '../../desktop/main/private-share/written-by-others.ts';
import type { LocalStore } from '../../desktop/main/workspace/local-store.ts';
import { RevisionConflict } from '../../desktop/main/workspace/write-fence.ts';
import { seeingAll } from '../sharing/seen-store.ts';
import { documentWith } from './changed-text.ts';
import { tryHistory } from './tried-change.ts';

/** Changes that come within this time are written together. */
const STORE_AFTER_MS = 150;
/** After a write that has failed, as on a full disk. */
const STORE_AGAIN_MS = 1000;

export class PageRoom {
  #rel: string;
  readonly #store: LocalStore;
  readonly #doc = new Y.Doc();
  readonly #text = this.#doc.getText(SHARED_TEXT);
  /** What the file holds, as far as the room knows, and the document as it was then. */
  #saved: { text: string; revision: string; state: Uint8Array };
  #storing: Promise<void> | null = null;
  /** Work on the file, one after the other. */
  #fileWork: Promise<unknown> = Promise.resolve();
  /** The page is being saved by other means: changes wait. */
  #saving: Promise<unknown> | null = null;
  /** Somebody writes here to whom only this part of the workspace is shared. */
  readonly #guests = new Map<string | undefined, Promise<void>>();
  /** Who of the workspace has written here, by their ids. */
  readonly #colleagues = new Set<string>();
  /** Who has changed the document last. */
  #writer: string | null = null;
  #isClosed = false;
  #isMoving = false;

  private constructor(store: LocalStore, rel: string, saved: { text: string; revision: string }) {
    this.#store = store;
    this.#rel = rel;
    this.#saved = { ...saved, state: new Uint8Array() };
  }

  static async open(store: LocalStore, rel: string): Promise<PageRoom> {
    const room = new PageRoom(store, rel, await store.readWithRevision(rel));
    const path = await room.#historyPath();
    const { text } = room.#saved;
    const history = await historyOf(text, path);
    if (history) Y.applyUpdate(room.#doc, history);
    const before = room.#text.toString();
    if (!before) room.#text.insert(0, text);
    else if (before !== text)
      Y.applyUpdate(room.#doc, (await documentWith({ state: room.state(), before, now: text })).update);
    room.#saved.state = room.state();
    // Made once more after another start, the same change would stand twice for whoever was on the page.
    if (history && before !== text) await atomicWrite(path, room.#saved.state);
    return room;
  }

  /** Where the page is now, relative to its workspace. */
  get rel(): string {
    return this.#rel;
  }

  /** Its place is about to change, and with it who may do what there. */
  get isMoving(): boolean {
    return this.#isMoving;
  }

  /** Hears every change with whoever made it; nobody for what comes from the page's file. */
  onChange(hear: (update: Uint8Array, from: unknown) => void): void {
    this.#doc.on('update', hear);
  }

  /** The whole document. */
  state(): Uint8Array {
    return Y.encodeStateAsUpdate(this.#doc);
  }

  /** Takes in what another program has written into the file. */
  followFile(): Promise<void> {
    return this.#withFile(() => this.#followFile());
  }

  /**
   * Takes somebody's change. Settles once the file holds it; rejects when the page has gone before that. `by` is their id. With `isUntouched`, a
   * script of the page has written it, and nobody is named.
   */
  async take(update: Uint8Array, from: unknown, by: string | null = null, isUntouched = false): Promise<void> {
    while (this.#saving) await this.#saving;
    // Somebody else's words may wait for the same write.
    if (!isUntouched) this.#writer = by;
    else if (!this.#storing) this.#writer = null;
    applyChange(this.#doc, update, from);
    await this.#storeSoon(STORE_AFTER_MS);
    if (this.#isClosed && this.#text.toString() !== this.#saved.text) throw new Error('The page is gone');
  }

  /**
   * To be awaited before a change of somebody is taken to whom only a part of the workspace is shared, which is `within`: from then on the page is
   * theirs, too, and has that and what it has shown until now.
   */
  noteGuest(within?: string): Promise<void> {
    const known = this.#guests.get(within);
    if (known) return known;
    const noted = this.#withFile(async () => {
      // What somebody has just put in is named here alone.
      await this.#write();
      // Whatever becomes of it now, it can be had back.
      const { versions, now } = this.#store;
      await versions.keepAlways(this.#rel, Buffer.from(this.#saved.text), now(), null);
      await noteOtherWriter(this.#store, this.#rel, { within });
    });
    this.#guests.set(within, noted);
    noted.catch(() => this.#guests.delete(within));
    return noted;
  }

  /** The same of somebody who works in the workspace. Their words don't wait for it. */
  noteColleague(person: string, within?: string): void {
    if (this.#colleagues.has(person)) return;
    this.#colleagues.add(person);
    const noted = this.#withFile(() => noteColleague(this.#store, this.#rel, person, within));
    noted.catch(() => this.#colleagues.delete(person));
  }

  /** Until the file can be written: nobody may type the next letter that would bring it there. */
  #storeSoon(after: number): Promise<void> {
    this.#storing ??= wait(after, undefined, { ref: after === STORE_AFTER_MS })
      .then(() => {
        this.#storing = null;
        return this.stored();
      })
      .catch((error) => {
        if (this.#isClosed) throw error;
        if (after === STORE_AFTER_MS)
          console.warn('[sync] a page can’t be written yet:', String(error).slice(0, 120));
        return this.#storeSoon(STORE_AGAIN_MS);
      });
    return this.#storing;
  }

  /** Settles once the file holds all that the room holds now. */
  stored(): Promise<void> {
    return this.#withFile(() => this.#write());
  }

  /** Runs a save that doesn't come through the room, and brings it to everybody on the page. */
  async savedBy<T>(save: () => Promise<T>): Promise<T> {
    const saving = this.#withFile(async () => {
      await this.#write();
      const answer = await save();
      await this.#followFile();
      return answer;
    });
    const ended = saving
      .catch(() => {})
      .then(() => {
        // Another save may have begun meanwhile.
        if (this.#saving === ended) this.#saving = null;
      });
    this.#saving = ended;
    return saving;
  }

  /**
   * Settles once the file holds all that the room holds. Nothing more is written until `moved` settles: what is typed
   * meanwhile then goes to the page's new place, or nowhere when it is gone.
   */
  hold(moved: Promise<unknown>): Promise<void> {
    return new Promise((held) => {
      void this.#withFile(async () => {
        // Its words stay in the room, and are written later.
        await this.#write().catch(() => {});
        this.#isMoving = true;
        held();
        await moved;
        this.#isMoving = false;
      });
    });
  }

  async moveTo(rel: string): Promise<void> {
    const before = await this.#historyPath();
    this.#rel = rel;
    await rename(before, await this.#historyPath()).catch(() => {});
  }

  /** The page is gone, or the service ends: nothing is written to its place any more. */
  close(): void {
    this.#isClosed = true;
  }

  #withFile<T>(task: () => Promise<T>): Promise<T> {
    const done = this.#fileWork.then(task);
    this.#fileWork = done.catch(() => {});
    return done;
  }

  async #write(): Promise<void> {
    const text = this.#text.toString();
    if (this.#isClosed || text === this.#saved.text) return;
    const state = this.state();
    const rel = this.#rel;
    const path = await this.#historyPath();
    try {
      await atomicWrite(nextTo(path), state);
      // Whoever has just asked for the page has only set that off.
      const write = () => this.#store.write(this.#rel, text, this.#saved.revision, { by: this.#writer });
      const revision = await seeingAll(write);
      this.#saved = { text, revision, state };
      await rename(nextTo(path), this.#rel === rel ? path : await this.#historyPath());
    } catch (error) {
      if (!(error instanceof RevisionConflict)) throw error;
      await this.#followFile();
      await this.#write();
    }
  }

  async #followFile(): Promise<void> {
    const revision = await this.#store.revision(this.#rel);
    // A page that another program has thrown away is written again with the next change.
    if (revision === null || revision === this.#saved.revision) return;
    const inFile = await this.#store.readWithRevision(this.#rel);
    // Changed where it was as the file had it, the document takes in what people are writing as it does among themselves.
    const { text: before, state: was } = this.#saved;
    const { state, update } = await documentWith({ state: was, before, now: inFile.text });
    // Nobody is told of it before it is kept: after a sudden end they would bring it a second time.
    await atomicWrite(await this.#historyPath(), state);
    this.#saved = { ...inFile, state };
    applyChange(this.#doc, update);
  }

  /** With the document's history, whoever was cut off while the service restarted finds their place again. */
  #historyPath(): Promise<string> {
    return this.#store.appPath('rooms', createHash('sha256').update(this.#rel).digest('hex'));
  }
}

/** Where a history waits until the file holds its text. */
function nextTo(path: string): string {
  return `${path}.next`;
}

/**
 * The history of what a page's file holds. The service may have ended between writing the file and keeping its history: those
 * who wrote the last words still have them, and would bring them a second time.
 */
async function historyOf(text: string, path: string): Promise<Uint8Array | null> {
  const [kept, next] = await Promise.all([path, nextTo(path)].map(readHistory));
  if (!next) return kept ?? null;
  const doc = new Y.Doc();
  for (const history of [kept, next]) if (history) Y.applyUpdate(doc, history);
  return doc.getText(SHARED_TEXT).toString() === text ? Y.encodeStateAsUpdate(doc) : (kept ?? null);
}

/** A damaged or endless history would keep everybody out of the page: without it, the room begins with what the file holds. */
async function readHistory(path: string): Promise<Uint8Array | null> {
  try {
    const history = await readFile(path);
    await tryHistory(history);
    Y.applyUpdate(new Y.Doc(), history);
    return history;
  } catch {
    return null;
  }
}
