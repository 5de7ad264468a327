// Other programs rename and move pages, too. The program notes as which file it has seen each page last: found again under another path,
// a page gets its versions, comments and answers there, and a text is written on there.
import { appendFileSync, mkdirSync, opendirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { afterMove, isHtmlName, isInside } from '#shared/files/drive-path.ts';
import { specForName } from '#shared/files/file-kind.ts';
import { baseName } from '#shared/files/local-key.ts';
import { type FoundItem, findInside } from '../files/inside-folder.ts';
import type { Belonging } from './belongings.ts';
import type { PageRoom } from './deleted-pages.ts';
import { type AllFiles, filesByNumber, itemsBelow } from './items-below.ts';
import type { LocalStore } from './local-store.ts';
import { keepOutsideGit } from './outside-git.ts';
import { PathLocks } from './path-locks.ts';
import { fileOf, isSameFile, numberOf } from './same-file.ts';

/** A page, and the file that it was; null once it is no longer awaited. */
type Line = [rel: string, file: string | null];

/** Whoever opens a page waits for it, and a disk in the network may take minutes to list all files. */
const MOST_SEARCH_MS = 3000;

/** Git or a sync replaces hundreds of pages, which are then opened one after the other. */
const LIST_KEPT_MS = 10_000;

/** The times of files lag behind the clock, by less than this. */
const TICK_MS = 20;

/** So many notes stand below each other before the outdated ones are dropped. */
const MOST_LINES = 3000;

export class SeenPages {
  readonly #store: LocalStore;
  readonly #path: string;
  readonly #room: PageRoom;
  readonly #locks = new PathLocks();
  #files: Map<string, string> | null = null;
  /** The paths under which the files of a number were seen: pages are looked for by the thousand. */
  readonly #places = new Map<string, Set<string>>();
  #lines = 0;
  /** Where all files were, and when that was asked. */
  #listed: { at: number; files: ReturnType<AllFiles> } | null = null;

  constructor(store: LocalStore, path: string, room: PageRoom) {
    this.#store = store;
    this.#path = path;
    this.#room = room;
  }

  /** The program has written this page or text, or looked at it. */
  note(rel: string, facts: FoundItem['facts']): void {
    const file = fileOf(facts);
    if (
      !(isHtmlName(rel) || specForName(baseName(rel)).kind === 'text') ||
      !file ||
      this.#all().get(rel) === file
    )
      return;
    this.#change([[rel, file]]);
  }

  /**
   * The program has written this page or text, which was another file before. One that another program has moved here still waits for
   * what belongs to it: it is known from its old place until it is settled.
   */
  written(rel: string, before: FoundItem['facts'], facts: FoundItem['facts']): void {
    // What had this name is still on its way from here, and takes the note along: a new page is noted after that.
    if (this.#placeOnTheWay(rel) !== rel) return;
    const was = fileOf(before);
    const isKnownHere = !was || isSameFile(this.#all().get(rel), was);
    this.note((isKnownHere ? undefined : this.#formerPlace(rel, was)) ?? rel, facts);
  }

  /** Gives the page at a path, or those below it, what belongs to them, if another program has moved them there. */
  async settle(place: string): Promise<void> {
    const { path, facts } = findInside(this.#store.root, place);
    if (facts?.isFile() && !isHtmlName(place)) return this.note(place, facts);
    if (facts?.isFile()) return this.#settlePage(place);
    if (!facts || isEmpty(path) || !this.#hasLost()) return;
    const pages = (await itemsBelow(this.#store, place).catch(() => [])).filter(({ rel }) => isHtmlName(rel));
    for (const { rel } of pages) await this.#settlePage(rel);
  }

  /** Where the page or text lies that was seen here, when another program has moved it; else null. */
  async placeNow(rel: string, allFiles?: AllFiles): Promise<string | null> {
    const file = this.#all().get(rel);
    return file && !findInside(this.#store.root, rel).facts ? this.#findFile(file, allFiles) : null;
  }

  async #findFile(file: string, allFiles = () => filesByNumber(this.#store)): Promise<string | null> {
    const found = (await allFiles()).get(numberOf(file));
    return found?.find((rel) => this.#isThere(rel, file)) ?? null;
  }

  /** Where all files are, or were after this time. */
  #filesSince(time: number): ReturnType<AllFiles> {
    if (this.#listed && this.#listed.at >= time) return this.#listed.files;
    const listed = { at: Date.now(), files: setTimeout(TICK_MS).then(() => filesByNumber(this.#store)) };
    const letGo = () => void (this.#listed === listed && (this.#listed = null));
    void listed.files.then(() => setTimeout(LIST_KEPT_MS, null, { ref: false })).then(letGo);
    this.#listed = listed;
    return listed.files;
  }

  /** What another program has taken out of a folder isn't deleted with that: to be handed to `keep` afterwards. */
  takenOutOf(folder: string): Line[] {
    return this.#below(folder).filter(([rel, file]) => !this.#isThere(rel, file));
  }

  keep(notes: Line[]): void {
    this.#change(notes);
  }

  get belonging(): Belonging {
    const forget = (place: string) => this.#change(this.#below(place).map(([rel]) => [rel, null]));
    const follow = (from: string, to: string, moved = this.#below(from)) =>
      this.#change([
        ...moved.map(([rel]): Line => [rel, null]),
        ...moved.map(([rel, file]): Line => [to + rel.slice(from.length), file]),
      ]);
    return {
      name: 'seen pages',
      // Without the others, a page would be known at its new place and have nothing there.
      turn: 'last',
      moved: (from, to) => follow(from, to),
      // The new one may have been seen already. Under the other path, it would pass for one that has come from there.
      replaced: (rel, aside) =>
        follow(
          rel,
          aside,
          this.#below(rel).filter(([path, file]) => !this.#isThere(this.#placeOnTheWay(path), file)),
        ),
      // Whoever knows what was deleted knows it when it comes back.
      trashed: forget,
      dropped: forget,
    };
  }

  /** Whoever asks meanwhile waits until all of it is there. */
  async #settlePage(rel: string): Promise<void> {
    if (isHtmlName(rel)) await this.#locks.run([rel], () => this.#takeBelongings(rel));
  }

  async #takeBelongings(rel: string): Promise<void> {
    const { facts } = findInside(this.#store.root, rel);
    const file = fileOf(facts);
    const known = this.#all().get(rel);
    // What the store itself is moving has its own in a moment.
    if (!file || known === file || this.#store.begunMoves.around(rel)) return;
    const former = this.#formerPlace(rel, file) ?? (await this.#room.takeDeleted(file));
    // Most programs write a page anew to change it. It is another one if the one before is still somewhere.
    const hasLeft = async () => {
      if (known === undefined || isSameFile(known, file)) return false;
      const tooLong = setTimeout(MOST_SEARCH_MS, null, { ref: false });
      // The one before had left when this one came.
      const search = this.#findFile(known, () => this.#filesSince(facts!.ctimeMs));
      return isHtmlName((await Promise.race([search, tooLong])) ?? '');
    };
    const isOther = former !== undefined || (await hasLeft());
    // The store may have begun to move it meanwhile.
    if (isOther && former === undefined && this.#store.begunMoves.around(rel)) return;
    if (isOther && (known || this.#room.isKeeping(rel))) await this.#room.setAside(rel);
    if (former !== undefined) await this.#room.bring(former, rel);
    this.note(rel, facts);
  }

  /** Where the file that is here now was seen, if another program has moved it. */
  #formerPlace(rel: string, file: string): string | undefined {
    // Some disks take "Plan" and "plan" for one name.
    const isOnlyNamed = (path: string) => path !== rel && path.toLowerCase() === rel.toLowerCase();
    const seen = this.#all();
    return [...(this.#places.get(numberOf(file)) ?? [])].find(
      (path) => isSameFile(seen.get(path), file) && (isOnlyNamed(path) || !this.#isThere(path, file)),
    );
  }

  /** Where what was here is by now, as long as the store is just moving it. */
  #placeOnTheWay(rel: string): string {
    const move = this.#store.begunMoves.around(rel);
    return move && isInside(rel, move.from) ? afterMove(rel, move.from, move.to) : rel;
  }

  /** Whether any page that was seen isn't where it was. */
  #hasLost(): boolean {
    return [...this.#all()].some(([rel, file]) => isHtmlName(rel) && !this.#isThere(rel, file));
  }

  #isThere(rel: string, file: string): boolean {
    try {
      return isSameFile(file, fileOf(findInside(this.#store.root, rel).facts));
    } catch {
      return false;
    }
  }

  #below(place: string): [rel: string, file: string][] {
    return [...this.#all()].filter(([rel]) => isInside(rel, place));
  }

  #all(): Map<string, string> {
    if (this.#files) return this.#files;
    this.#files = new Map();
    for (const [rel, file] of readLines(this.#path)) this.#take(rel, file);
    return this.#files;
  }

  #take(rel: string, file: string | null): void {
    this.#lines++;
    const before = this.#files!.get(rel);
    if (before) this.#places.get(numberOf(before))?.delete(rel);
    if (file === null) return void this.#files!.delete(rel);
    this.#files!.set(rel, file);
    const places = this.#places.get(numberOf(file));
    if (places) places.add(rel);
    else this.#places.set(numberOf(file), new Set([rel]));
  }

  #change(lines: Line[]): void {
    if (!lines.length) return;
    this.#all();
    for (const [rel, file] of lines) this.#take(rel, file);
    try {
      // A few letters cost less than the way to another thread.
      this.#store.disk.check();
      mkdirSync(dirname(this.#path), { recursive: true });
      keepOutsideGit(dirname(this.#path));
      if (this.#lines <= MOST_LINES + 2 * this.#files!.size) {
        appendFileSync(this.#path, lines.map(asText).join(''));
        return;
      }
      this.#lines = this.#files!.size;
      writeFileSync(`${this.#path}.new`, [...this.#files!].map(asText).join(''));
      renameSync(`${this.#path}.new`, this.#path);
    } catch {
      // They are known until the program ends.
    }
  }
}

/** To look for all pages that were seen takes much longer than this, and each new folder is asked about. */
function isEmpty(folder: string): boolean {
  try {
    const entries = opendirSync(folder);
    try {
      return entries.readSync() === null;
    } finally {
      entries.closeSync();
    }
  } catch {
    return false;
  }
}

function asText(line: readonly [string, string | null]): string {
  return `${JSON.stringify(line)}\n`;
}

function readLines(path: string): Line[] {
  let text = '';
  try {
    text = readFileSync(path, 'utf8');
  } catch {
    // None was seen yet.
  }
  return text.split('\n').flatMap((line): Line[] => {
    try {
      return [JSON.parse(line)];
    } catch {
      // The last one may be half written.
      return [];
    }
  });
}
