// An item gets another place, and everything that belongs to it comes along, if need be after the program's next start.
import { AsyncLocalStorage } from 'node:async_hooks';
import { readdirSync } from 'node:fs';
import { basename, dirname } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { afterMove, isInside } from '#shared/files/drive-path.ts';
import { isInTrash } from '#shared/files/trash-wrapper.ts';
import { codeOf } from '../files/atomic-write.ts';
import { findInside } from '../files/inside-folder.ts';
import type { BegunMove, BegunMoves, NewMove } from './begun-moves.ts';
import type { Belongings } from './belongings.ts';
import { isLetterCaseChange } from './letter-case.ts';

/** Thousands of pages may lead to an item: whoever has moved it waits for them no longer than this. */
const LATE_MS = 3000;

export class MovingItems {
  readonly #root: string;
  readonly #begun: BegunMoves;
  readonly #belongings: Belongings;
  /** Moves after which an item doesn't have all of its own yet, and places where something new is being made. */
  readonly #onTheWay = new Map<Pick<BegunMove, 'from' | 'to'>, Promise<void>>();
  /** Those of these moves whose item has left its place: from where to where it went then, and what has to be told before it. */
  readonly #gone = new Map<BegunMove, Pick<BegunMove, 'from' | 'to'> & { before: Promise<unknown> }>();
  /** Whose step runs. */
  readonly #stepping = new AsyncLocalStorage<BegunMove>();
  /** Those of which anything is still to be done. */
  readonly underWay = new Set<Promise<void>>();

  constructor(root: string, begun: BegunMoves, belongings: Belongings) {
    this.#root = root;
    this.#begun = begun;
    this.#belongings = belongings;
  }

  /**
   * What belongs to an item comes along, when `step` has moved it; without one, it has moved already. What belonged to an earlier one at
   * that place is set aside. Where very many pages lead to the item, some of them may follow later.
   */
  async bring(move: NewMove, step?: () => Promise<unknown>): Promise<void> {
    const begun = await this.#begun.begin(move, !step);
    const { own, all } = this.#noted(begun, async (hasItsOwn) => {
      try {
        if (step) await this.#stepping.run(begun, step);
      } catch (error) {
        await this.#begun.drop(begun);
        throw error;
      }
      if (!this.#gone.has(begun)) this.#hasGone(begun);
      // What is found by itself may be looked for within a lock.
      if (!move.isFound) await this.#gone.get(begun)?.before;
      await this.#follow(begun, hasItsOwn, move);
    });
    await own;
    await Promise.race([all, setTimeout(LATE_MS, undefined, { ref: false })]);
  }

  /** Waits until everything that belongs to what is here, or was here, has followed; not for links that lead there. Never fails. */
  async followed(rel: string): Promise<void> {
    for (;;) {
      const near = [...this.#onTheWay].filter(([{ from, to }]) => isInside(rel, from) || isInside(rel, to));
      if (near.length === 0) return;
      await Promise.allSettled(near.map(([, following]) => following));
    }
  }

  /** Runs what makes something new at a place, and gives it that for itself: what is asked for there waits until then. */
  async making<T>(rel: string, make: () => Promise<T>): Promise<T> {
    const place = { from: rel, to: rel };
    const made = make().finally(() => this.#onTheWay.delete(place));
    const settled = made.then(() => {});
    settled.catch(() => {});
    this.#onTheWay.set(place, settled);
    return made;
  }

  /** Whether something new is just being made here, or around it. */
  isMaking(rel: string): boolean {
    return [...this.#onTheWay.keys()].some(({ from, to }) => from === to && isInside(rel, from));
  }

  /** Where things at this place were that have just come here with their folder, or were deleted again, and haven't all of their own yet. */
  placesBefore(rel: string): string[] {
    const coming = this.#comingTo(rel).filter(({ to }) => rel !== to);
    return coming.map(({ from, to }) => afterMove(rel, to, from));
  }

  /** Runs a step once that folder has all of its own. What is asked for at this place waits for both. */
  afterArrival(rel: string, step: () => Promise<void>): void {
    const arrived = Promise.allSettled(this.#comingTo(rel).map((move) => this.#onTheWay.get(move)));
    const done = this.making(rel, () => arrived.then(step)).finally(() => this.underWay.delete(done));
    done.catch(() => {});
    this.underWay.add(done);
  }

  #comingTo(rel: string): BegunMove[] {
    const isComing = ({ to }: BegunMove, cameTo: string) =>
      isInside(rel, to) || (rel === cameTo && isInTrash(to));
    return [...this.#gone].filter(([move, { to }]) => isComing(move, to)).map(([move]) => move);
  }

  /** To be called by the step of a move, in the moment in which the item gets its new place. */
  gone(): void {
    const move = this.#stepping.getStore();
    if (move) this.#hasGone(move);
  }

  /** Whether an item has just left this place that hasn't all of its own yet: what belongs there is that item's. */
  isLeft(rel: string): boolean {
    return [...this.#gone.keys()].some(({ from, to }) => isInside(rel, from) && !isInside(rel, to));
  }

  /** Goes on with what an earlier run was ended in. Never fails: what can't follow now waits for the next start. */
  async takeUp(): Promise<void> {
    // Its disk may not be there yet: then the next start does so.
    if (!this.#hasItems()) return;
    const hasGone = ({ from, to }: BegunMove) => !this.isAt(from, isLetterCaseChange(from, to));
    for (const move of await this.#begun.fromBefore(hasGone)) {
      // People may be at work by now: what has come to its old place since is another one, with all that is there.
      if (!hasGone(move)) {
        await this.#begun.drop(move);
        continue;
      }
      await this.#noted(move, (hasItsOwn) => this.#follow(move, hasItsOwn)).all.catch((error) =>
        console.warn(`[workspace] not taken up: ${codeOf(error) ?? 'failed'}`),
      );
    }
  }

  /** Where what is here now was, as long as nothing that belongs to it has been told. */
  placeBefore(rel: string): string | null {
    // The last one that has left its place first: something else may have come there since.
    const open = [...this.#gone].filter(([move]) => !move.hasArrived).reverse();
    const place = open.reduce((now, [, { from, to }]) => afterMove(now, to, from), rel);
    const before = this.#placeInEarlierRun(place);
    return before === rel ? null : before;
  }

  #placeInEarlierRun(rel: string): string {
    const move = this.#begun.arriving(rel);
    if (!move?.hasLeft || this.#gone.has(move)) return rel;
    // What has come up out of a folder, by now to that folder's own place, was nowhere else: this would never end.
    if (isInside(move.from, move.to) || this.isAt(move.from)) return rel;
    return this.#placeInEarlierRun(afterMove(rel, move.to, move.from));
  }

  /** `isExact` tells "Plan" from "plan" where the disk doesn't. */
  isAt(rel: string, isExact = false): boolean {
    try {
      const { path, facts } = findInside(this.#root, rel);
      return facts !== null && (!isExact || readdirSync(dirname(path)).some(isNamed(basename(path))));
    } catch {
      return false;
    }
  }

  #hasItems(): boolean {
    try {
      return readdirSync(this.#root).length > 0;
    } catch {
      return false;
    }
  }

  /**
   * All that went to or from these places before has its own first. What an item finds at its new place would else be set aside as an
   * earlier one's, and what follows it to a place that it has left again would stay there.
   */
  #hasGone(move: BegunMove): void {
    const isNear = (one: string, other: string) => isInside(one, other) || isInside(other, one);
    const isBefore = ({ from, to }: BegunMove) =>
      [from, to].some((place) => isNear(place, move.from) || isNear(place, move.to));
    const before = [...this.#gone.keys()].filter(isBefore).map((one) => this.#onTheWay.get(one));
    // Something new in it leaves behind what an earlier one of its name had there.
    for (const [{ from, to }, made] of this.#onTheWay)
      if (from === to && isInside(from, move.from)) before.push(made);
    move.hasLeft = true;
    this.#gone.set(move, { from: move.from, to: move.to, before: Promise.allSettled(before) });
  }

  #noted(
    move: BegunMove,
    bring: (hasItsOwn: () => void) => Promise<void>,
  ): { own: Promise<void>; all: Promise<void> } {
    const { promise, resolve } = Promise.withResolvers<void>();
    const all = bring(resolve).finally(() => this.underWay.delete(all));
    this.underWay.add(all);
    const own = Promise.race([promise, all]).finally(() => {
      this.#onTheWay.delete(move);
      this.#gone.delete(move);
    });
    // Whoever has begun it hears that from `all`, too.
    own.catch(() => {});
    this.#onTheWay.set(move, own);
    return { own, all };
  }

  /** The item may have moved on since: `places` are those of this move. */
  async #follow(begun: BegunMove, hasItsOwn: () => void, places: NewMove = begun): Promise<void> {
    const { from, to, isFile, aside } = places;
    if (begun.hasFollowed) {
      const left = await this.#belongings.late(begun);
      return this.#begun.told(Object.assign(begun, { left }), false);
    }
    if (aside) {
      await this.#belongings.replaced(to, aside, isFile);
      // From now on it is the item's own that lies there.
      await this.#begun.change(begun, { aside: undefined });
    }
    Object.assign(begun, { hasArrived: true, hasItsOwn: false });
    await this.#belongings.moved(from, to, isFile, () => {
      begun.hasItsOwn = true;
      hasItsOwn();
    });
    await this.#begun.told(begun, this.#belongings.isLate);
  }
}

/** Some disks write accents their own way. */
function isNamed(name: string): (entry: string) => boolean {
  return (entry) => entry.normalize('NFC') === name.normalize('NFC');
}
