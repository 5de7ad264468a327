// What was changed in a sheet in the last moments, and how much of it each author knew. Two people put rows into a sheet at the same moment, and
// each has changed the totals for the rows that they saw: whoever lets these count all rows must know which that were. So a change of rows says
// what its author knew.
import * as Y from 'yjs';
import { ID_IN_TAG } from '#shared/page/mend-blocks.ts';
import { WHOLE_ROW } from './mending/rows-of-both.ts';
import { authorsOf } from './mending/whole-values.ts';
import { HEARD_AFTER_MS } from './page-memory.ts';
import type { DecodedChange } from './told-changes.ts';

/** The page as its author saw it who has changed it last. */
export interface SeenByAuthor {
  before: string;
  after: string;
}

/** In the shared document, beside the text: what each window knew when it last changed rows, by the window's number. */
const KNOWN = 'known';

/** By authors: how many of their letters somebody knew. */
type Known = Readonly<Record<string, number>>;

export interface Signature {
  by: number;
  /** How many letters of others they knew in all. */
  letters: number;
  /** The same for those who had written something in the last moments. */
  known: Known;
  /** The marks of the rows that have gone: where two take away the same one, the room tells that of the first alone. */
  gone: readonly string[];
  /** Nobody has typed anything: formulas were carried along with the rows of both. */
  isMending?: boolean;
}

/** Beside these: what stood there twice, until a window has taken one of both away. */
const JOINED = 'joined';

/** Tells the others which elements that were, by their ids. */
export function sayJoined(doc: Y.Doc, ids: readonly string[]): void {
  if (ids.length > 0) say(doc, JOINED, { joined: ids });
}

/** It is read as it arrives. Page after page of what long-gone windows have said would only make the room heavier. */
function say(doc: Y.Doc, what: string, value: object): void {
  const [said, by] = [doc.getMap(what), String(doc.clientID)];
  doc.transact(() => {
    const others = Array.from(said.keys()).filter((author) => author !== by);
    for (const author of others.slice(0, MOST_CLEARED)) said.delete(author);
    said.set(by, value);
  });
}

/** Which ones others say that they have joined. */
export function joinedIn(changes: readonly DecodedChange[]): string[] {
  return valuesIn(changes).flatMap((value) => {
    const { joined } = Object(value) as { joined?: unknown };
    return Array.isArray(joined) ? joined.filter((id) => typeof id === 'string') : [];
  });
}

export class RecentChanges {
  #entries: Entry[] = [];
  /** Those who had written in the page when the room told all of it, as long as others may not know that this window has that. */
  #met: { authors: readonly number[]; time: number } = { authors: [], time: 0 };

  clear(): void {
    this.#entries = [];
    this.#met = { authors: [], time: 0 };
  }

  /** The room has told the whole page. */
  meet(doc: Y.Doc): void {
    this.#entries = [];
    this.#met = { authors: [...doc.store.clients.keys()], time: Date.now() };
  }

  /** One of this window's own. It is decoded when somebody asks for it: in most pages, nobody does. */
  add(update: Uint8Array): void {
    let changes: DecodedChange[] | null = null;
    this.#note({ changes: () => (changes ??= [Y.decodeUpdate(update)]), isOwn: true, signature: null });
  }

  /** What somebody else has told, once it is taken in. Answers what they knew, if it says so. */
  addTold(changes: readonly DecodedChange[]): Signature | null {
    const signature = signatureIn(changes);
    this.#note({ changes: () => changes, isOwn: false, signature });
    return signature;
  }

  /** To be called within a change of rows or formulas, with the marks of the rows that have gone. */
  sign(doc: Y.Doc, gone: readonly string[] = [], isMending = false): void {
    const met = this.#met.time > Date.now() - HEARD_AFTER_MS ? this.#met.authors : [];
    const recent = this.#entries.flatMap(({ changes }) => structsOf(changes()).map(({ id }) => id.client));
    const known = Object.fromEntries(
      Array.from(new Set([...met, ...recent]), (author) => [author, Y.getState(doc.store, author)]),
    );
    const by = doc.clientID;
    const signature: Signature = { by, letters: lettersBeside(doc, by), known, gone, isMending };
    say(doc, KNOWN, signature);
  }

  /** Null when whoever told the last change knew all that this window had done, or has changed no rows; and when nobody can tell what they saw. */
  asSeen(shared: Y.Text): SeenByAuthor | null {
    const entry = this.#entries.findLast(({ isOwn }) => !isOwn);
    const signature = entry?.signature;
    if (!entry || !signature) return null;
    const { by, known, letters } = signature;
    const since = structsOf(this.#entries.flatMap(({ changes }) => changes()))
      .filter(({ id }) => !authorsOf(by).includes(id.client))
      .reduce((sum, { length }) => sum + length, 0);
    // They were cut off for longer than anybody here remembers, and see to it themselves.
    if (letters < lettersBeside(shared.doc!, by) - since) return null;
    const at = this.#entries.indexOf(entry);
    const isKnown = (other: Entry) =>
      other === entry ||
      other.signature?.by === by ||
      structsOf(other.changes()).every(({ id, length }) => id.clock + length <= (known[id.client] ?? 0));
    // Who has only taken something away has written no letter that tells: it is known with the next one.
    const isOrNextKnown = ({ isOwn }: Entry, place: number) => {
      const next = this.#entries
        .slice(place)
        .find((one) => one.isOwn === isOwn && structsOf(one.changes()).length > 0);
      return next !== undefined && isKnown(next);
    };
    const unknown = this.#entries.filter((other, place) => place > at || !isOrNextKnown(other, place));
    if (!unknown.some((other) => other.isOwn && this.#entries.indexOf(other) < at)) return null;
    const others = this.#entries.filter((other) => other !== entry && !unknown.includes(other));
    const news = unknown.map((other) => unseenOf(other, known));
    // To take `after` here, too, where they only mended formulas was tried: their correction of a total was then lost on whoever typed beside it.
    const before = textWithout(shared, [...news, entry], others);
    const after = textWithout(shared, news, [...others, entry]);
    // Where two are sorting at once, the rows of both stand there.
    return holdsRowTwice(before) || holdsRowTwice(after) ? null : { before, after };
  }

  #note(entry: Omit<Entry, 'time'>): void {
    const time = Date.now();
    const recent = this.#entries.filter((one) => one.time > time - HEARD_AFTER_MS);
    this.#entries = [...recent.slice(1 - MOST), { ...entry, time }];
  }
}

interface Entry {
  changes(): readonly DecodedChange[];
  isOwn: boolean;
  signature: Signature | null;
  time: number;
}

/** Each of them is looked at. */
const MOST = 200;
/** Who takes much away at once seems to move something. */
const MOST_CLEARED = 2;

function signatureIn(changes: readonly DecodedChange[]): Signature | null {
  const isSignature = (value: unknown): value is Signature => {
    const { by, letters, known, gone } = Object(value) as Partial<Signature>;
    return typeof by === 'number' && typeof letters === 'number' && known !== undefined && Array.isArray(gone);
  };
  return valuesIn(changes).findLast(isSignature) ?? null;
}

/** What they put beside the text. */
function valuesIn(changes: readonly DecodedChange[]): unknown[] {
  return structsOf(changes).flatMap((one) =>
    one instanceof Y.Item && one.content instanceof Y.ContentAny ? [one.content.arr.at(-1)] : [],
  );
}

/** All that was ever written in the page, but for this window's own. */
function lettersBeside({ store }: Y.Doc, by: number): number {
  const own = authorsOf(by);
  return Array.from(store.clients.keys())
    .filter((author) => !own.includes(author))
    .reduce((sum, author) => sum + Y.getState(store, author), 0);
}

function structsOf(changes: readonly DecodedChange[]): DecodedChange['structs'] {
  return changes.flatMap(({ structs }) => structs);
}

function holdsRowTwice(text: string): boolean {
  const known = new Set<string>();
  return text.matchAll(ROW_TAG).some(([, mark]) => known.size === known.add(mark!).size);
}

const ROW_TAG = new RegExp(`<tr\\b[^<>]*?(${ID_IN_TAG.source})`, 'gi');

/** Both may have brought back the same row, and each a cell of its own in it: only that was news. */
function unseenOf(entry: Entry, known: Known): Entry {
  const isNew = ({ id, length }: DecodedChange['structs'][number]) =>
    id.clock + length > (known[id.client] ?? 0);
  const changes = () => entry.changes().map(({ structs, ds }) => ({ structs: structs.filter(isNew), ds }));
  return { ...entry, changes };
}

/** What the shared text would say without some changes. `known` are the others, which may have taken away the same. */
function textWithout(shared: Y.Text, without: readonly Entry[], known: readonly Entry[]): string {
  const [out, rest] = [without, known].map((entries) => entries.flatMap(({ changes }) => changes()));
  const first = firstLetters(out!, rest!);
  const [taken, gone] = [out!, rest!].map((changes) => Y.mergeDeleteSets(changes.map(({ ds }) => ds)));
  let text = '';
  /** What nobody has taken away. */
  let left = '';
  for (let item = shared._start; item; item = item.right) {
    if (!(item.content instanceof Y.ContentString)) continue;
    const { client, clock } = item.id;
    const { str } = item.content;
    const end = Math.min(clock + str.length, first.get(client) ?? Infinity);
    if (!item.deleted) {
      const there = str.slice(0, Math.max(0, end - clock));
      text += there;
      left += there;
    } else {
      for (const { clock: from, len } of taken!.clients.get(client) ?? [])
        for (let at = Math.max(from, clock); at < Math.min(from + len, end); at++)
          if (!Y.isDeleted(gone!, Y.createID(client, at))) text += str[at - clock];
    }
  }
  const marks = known.flatMap(({ signature }) => signature?.gone ?? []);
  if (marks.length === 0) return text;
  // Whoever takes a deletion back puts the row in once more.
  const there = new Set(left.match(ID_IN_TAG));
  return withoutRows(
    text,
    marks.filter((mark) => !there.has(mark)),
  );
}

/** In one go: somebody may have taken away thousands. */
function withoutRows(text: string, marks: readonly string[]): string {
  if (marks.length === 0) return text;
  const gone = new Set(marks);
  return text.replace(WHOLE_ROW, (row, mark: string) => (gone.has(mark) ? '' : row));
}

/** By authors: the first letter that only the changes to be left out have put in. Several may have done the same. */
function firstLetters(out: readonly DecodedChange[], known: readonly DecodedChange[]): Map<number, number> {
  const first = new Map<number, number>();
  for (const { id } of structsOf(out))
    first.set(id.client, Math.min(first.get(id.client) ?? Infinity, id.clock));
  for (const { id, length } of structsOf(known)) {
    const letter = first.get(id.client);
    if (letter !== undefined) first.set(id.client, Math.max(letter, id.clock + length));
  }
  return first;
}
