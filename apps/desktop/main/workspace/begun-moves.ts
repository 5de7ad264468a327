// Which items are on their way to another place: each is noted before it moves, until all that belongs to it has followed. If the
// program ends in between, its next start goes on from there.
import { readFileSync, statSync } from 'node:fs';
import { mkdir, rm } from 'node:fs/promises';
import { dirname } from 'node:path';
import { afterMove, isInside } from '#shared/files/drive-path.ts';
import { atomicWrite } from '../files/atomic-write.ts';

export interface NewMove {
  from: string;
  to: string;
  isFile: boolean;
  /** Where what belonged to an earlier item at the new place still has to go. */
  aside?: string | undefined;
  /** Another program has moved it. */
  isFound?: boolean;
  /** Nothing that leads to the item is written anew. */
  leavesLinks?: boolean;
}

/** `to` is where the item is by now: it may have moved on. */
export interface BegunMove extends NewMove {
  /** The item's own pages, each with the revision that it had before its links were counted from the new place. */
  pages: Map<string, string>;
  /** Pages that lead to the item and couldn't be written. */
  left: string[];
  /** It isn't at its old place any more. */
  hasLeft?: boolean;
  /** What belongs to the item is being told. */
  hasArrived?: boolean;
  /** Only links that lead to the item are still to follow. */
  hasItsOwn?: boolean;
  /** All of it has followed. */
  hasFollowed?: boolean;
}

/** Some pages can't be written for years. What is under way always stays. */
const MOST_LATE = 100;

export class BegunMoves {
  readonly #file: string | null;
  readonly #workspace: string;
  /** In the order in which they began. */
  #moves: BegunMove[];
  readonly #ofOthers: readonly KeptMove[];
  /** Everything that belongs to these has been told of them. */
  readonly #told = new WeakSet<BegunMove>();
  #written: Promise<unknown> = Promise.resolve();

  /** The file may be that of several workspaces, but of one program at a time. Without one, they end with the program. */
  constructor(file: string | null, workspace: string) {
    this.#file = file;
    this.#workspace = workspace;
    const kept = file ? readKept(file) : [];
    this.#ofOthers = kept.filter((one) => one.workspace !== workspace);
    this.#moves = kept
      .filter((one) => one.workspace === workspace)
      .map(({ workspace: _, pages, ...move }) => ({ ...move, pages: new Map(pages) }));
  }

  /** What an earlier run has left, in the order in which it began. Of a move for which `hasGone` answers no, nothing stays. */
  async fromBefore(hasGone: (move: BegunMove) => boolean): Promise<readonly BegunMove[]> {
    if (this.#moves.length === 0) return [];
    const gone = this.#moves.filter(hasGone);
    this.#moves = [];
    for (const move of gone) {
      this.movedOn(move.from, move.to);
      this.#moves.push(Object.assign(move, { hasLeft: true }));
    }
    await this.#keep();
    return gone;
  }

  /** Settles once the next start would know of it. */
  async begin(move: NewMove, hasLeft = false): Promise<BegunMove> {
    const begun = { ...move, hasLeft, pages: new Map(), left: [] };
    this.#moves.push(begun);
    await this.#keep();
    return begun;
  }

  /** The item has got its new place. What had come to the old one before has moved on with it. */
  movedOn(from: string, to: string): void {
    for (const move of this.#moves) {
      // One that has only been begun goes where it was meant to, whatever leaves that place first.
      if (!move.hasLeft) continue;
      move.to = afterMove(move.to, from, to);
      move.left = move.left.map((page) => afterMove(page, from, to));
      move.pages = new Map([...move.pages].map(([page, revision]) => [afterMove(page, from, to), revision]));
    }
  }

  /** Nothing has come of it. */
  async drop(move: BegunMove): Promise<void> {
    this.#moves = this.#moves.filter((one) => one !== move);
    await this.#keep();
  }

  async change(move: BegunMove, changes: Partial<BegunMove>): Promise<void> {
    Object.assign(move, changes);
    await this.#keep();
  }

  /** Everything that belongs to the item has been told. `isLate` says that some of it, or of an earlier item, couldn't follow yet. */
  async told(move: BegunMove, isLate: boolean): Promise<void> {
    this.#told.add(move);
    if (!isLate) {
      for (const one of this.#moves) one.hasFollowed ||= this.#told.has(one);
      this.#moves = this.#moves.filter((one) => !one.hasFollowed || one.left.length > 0);
    }
    const late = this.#moves.filter((one) => !this.#isUnderWay(one));
    const outdated = new Set(late.slice(0, -MOST_LATE));
    this.#moves = this.#moves.filter((one) => !outdated.has(one));
    await this.#keep();
  }

  /** The one between these places whose belongings are still being told, or else the last one from there: it has moved on. */
  between(from: string, to: string): BegunMove | undefined {
    const some = this.#moves.filter((move) => move.from === from && this.#isUnderWay(move));
    return some.findLast((move) => move.to === to) ?? some.at(-1);
  }

  /** Those that have begun after this one. */
  after(move: BegunMove): readonly BegunMove[] {
    return this.#moves.slice(this.#moves.indexOf(move) + 1);
  }

  /** The move by which the program itself brings what is at this place, or has taken it from there, until it has its own. */
  around(rel: string): BegunMove | undefined {
    const isNear = ({ from, to, isFound }: BegunMove) => !isFound && (isInside(rel, to) || isInside(rel, from));
    return this.#moves.find((move) => isNear(move) && !move.hasItsOwn && this.#isUnderWay(move));
  }

  /** The one by which what is at this place has come, as long as nothing that belongs to it has been told. */
  arriving(rel: string): BegunMove | undefined {
    return this.#moves.find((move) => !move.hasArrived && isInside(rel, move.to) && this.#isUnderWay(move));
  }

  #isUnderWay(move: BegunMove): boolean {
    return !move.hasFollowed && !this.#told.has(move);
  }

  /** On a full disk they are known until the program ends. */
  async #keep(): Promise<void> {
    const file = this.#file;
    if (!file) return;
    const write = async () => {
      const own = this.#moves.map(({ pages, ...move }): KeptMove => {
        return { workspace: this.#workspace, ...move, pages: [...pages] };
      });
      const all = [...this.#ofOthers, ...own];
      if (all.length === 0) return rm(file, { force: true });
      await mkdir(dirname(file), { recursive: true });
      const isForSameDisk =
        statSync(dirname(file)).dev === statSync(this.#workspace, { throwIfNoEntry: false })?.dev;
      await atomicWrite(file, JSON.stringify(all), { mode: 0o600, isForSameDisk });
    };
    this.#written = this.#written.then(write).catch(() => {});
    await this.#written;
  }
}

type KeptMove = Omit<BegunMove, 'pages'> & { workspace: string; pages: [string, string][] };

function readKept(file: string): KeptMove[] {
  try {
    const kept: unknown = JSON.parse(readFileSync(file, 'utf8'));
    return Array.isArray(kept) ? kept.filter(isWhole) : [];
  } catch {
    return [];
  }
}

/** Another version of the program may have written it. */
function isWhole(kept: Partial<KeptMove> | null): boolean {
  const texts = [kept?.workspace, kept?.from, kept?.to, kept?.aside ?? ''];
  return (
    texts.every(isText) &&
    isListOf(kept?.left, isText) &&
    isListOf(kept?.pages, (page) => isListOf(page, isText))
  );
}

function isText(value: unknown): boolean {
  return typeof value === 'string';
}

function isListOf(value: unknown, isOne: (item: unknown) => boolean): boolean {
  return Array.isArray(value) && value.every(isOne);
}
