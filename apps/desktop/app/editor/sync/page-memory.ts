// What a window remembers of the page that it shares: what it has written there, what the others can have read of that, and what anybody
// has taken away. By this it tells which of the things that two people's changes have left are its own to mend.
import * as Y from 'yjs';
import { itemOf, letterAt } from './letters.ts';
import { hadWords, type LostElement, type LostText, lostElements, lostText } from './lost-text.ts';

export class PageMemory {
  /** The numbers under which this window has written in the page: each document has another. */
  readonly authors = new Set<number>();
  /** The ids of elements that this person has taken away or joined to others. */
  readonly removed = new Set<string>();
  /** Those that have gone with their words, until this person puts them back. */
  readonly deleted = new Set<string>();
  /** What was taken out of the page since the room answered, by its ids: it may have to come back. */
  readonly lost = new Map<string, LostElement>();
  /** What has followed others' words since the person last changed anything. Two windows could go on after each other for ever. */
  readonly followed = new Set<string>();
  /** The ids of what others had deleted and this person has gone on in, as they stand in the tags. */
  readonly broughtBack = new Set<string>();
  /** By the last change that took anything. */
  justLost: [id: string, LostElement][] = [];
  /** What this person has taken away, the last first: they may take that back. */
  taken: LostText[] = [];
  /** By the last change of anybody's that took as much. */
  lastTaken: LostText | null = null;
  /** In the cells that have got a value or a formula since others were last settled. */
  inCells: Y.ID[] = [];
  /** Words of paragraphs that this person has joined to others, taken along when somebody moved these; the first letter of each. */
  takenAlong: { joined: string; first: Y.ID; words: string }[] = [];
  /** What stood there twice until this window took one away, by its ids. */
  readonly joined = new Set<string>();
  /** Those that it hasn't told others of yet. */
  justJoined: string[] = [];
  /** What a column had taken along from this person's rows, and this window has brought back, behind the id of its row. */
  readonly cellsBack = new Set<string>();
  /** What everybody may have known of all letters in the last moments, the oldest first. */
  #lately: { known: Map<number, number>; time: number }[] = [];
  /** How much of what this window wrote has reached the room. */
  readonly #stored = new Map<number, number>();

  /** For another page. */
  forget(): void {
    this.forgetLost();
    this.forgetKnown();
    this.inCells = [];
    this.takenAlong = [];
    this.joined.clear();
    this.justJoined = [];
    for (const known of [
      this.authors,
      this.removed,
      this.deleted,
      this.followed,
      this.broughtBack,
      this.cellsBack,
    ])
      known.clear();
    this.#stored.clear();
  }

  /** Nothing that was taken away can come back. */
  forgetLost(): void {
    this.lost.clear();
    this.justLost = [];
    this.taken = [];
    this.lastTaken = null;
  }

  /** The room has answered anew: its document counts the letters for itself. */
  forgetKnown(): void {
    this.#lately = [];
  }

  /** To be told of every change of the shared text. */
  noteChange(event: Y.YTextEvent, isOwn: boolean): void {
    const taken = lostText(event, this.readByAll());
    if (!taken) return;
    this.lastTaken = taken;
    if (isOwn) this.taken = [taken, ...this.taken].slice(0, MOST_TAKEN);
    const lost = lostElements(taken);
    // What has come back since, and was only joined to something else now, hasn't gone.
    this.justLost = lost.length > 0 ? lost : this.justLost.filter(([id]) => !taken.text.includes(`="${id}"`));
    for (const [id, element] of lost) {
      this.lost.set(id, element);
      if (isOwn && hadWords(element)) this.deleted.add(id);
    }
  }

  /** To be told before each change. `isSending`: what this window wrote last may not have reached the room. */
  noteKnown({ store }: Y.Doc, isSending: boolean): void {
    const time = Date.now();
    this.#lately = this.#lately.filter((one) => one.time > time - UNSEEN_MS);
    const known = new Map(Array.from(store.clients.keys(), (author) => [author, Y.getState(store, author)]));
    for (const author of this.authors) {
      if (isSending) known.set(author, this.#stored.get(author) ?? 0);
      else this.#stored.set(author, known.get(author) ?? 0);
    }
    this.#lately.push({ known, time });
  }

  /** All that this window has written is in the room, also while others' changes still wait to be taken in. */
  noteStored(store: Y.Doc['store']): void {
    for (const author of this.authors) this.#stored.set(author, Y.getState(store, author));
  }

  /** Tells the letters that others have had the time to read: whoever leaves them where they are means it. */
  readByAll(): (letter: { id: Y.ID }) => boolean {
    const known = this.#lately.find(({ time }) => time > Date.now() - UNSEEN_MS)?.known;
    return ({ id }) => !known || id.clock < (known.get(id.client) ?? 0);
  }

  hasWritten(shared: Y.Text, at: number): boolean {
    const author = letterAt(shared, at)?.client;
    return author !== undefined && this.authors.has(author);
  }

  /** This person has written the letter there right behind the one in front of it, which somebody has taken away. */
  hasGoneOn(shared: Y.Text, at: number): boolean {
    const id = letterAt(shared, at);
    const item = itemOf(shared, id);
    if (!item || !this.hasWritten(shared, at)) return false;
    return id!.clock > item.id.clock || Y.compareIDs(item.origin, item.left?.lastId ?? null);
  }
}

const MOST_TAKEN = 20;
/** Within it, nobody else can have read a word and chosen to keep it. */
const UNSEEN_MS = 1000;
/** After so long, everybody who isn't cut off has heard of a change, and nobody needs to remember what was known of it. */
export const HEARD_AFTER_MS = 20_000;
