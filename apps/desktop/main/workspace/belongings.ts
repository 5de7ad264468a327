// What belongs to a workspace's items and is kept by their paths: comments, versions, answers, shares, and what else there
// is. The store tells of every item that gets another path, by whichever road, so that all of it goes along.
//
// An item that is deleted moves to a place in the trash, also where the system keeps that and nothing lies there. What
// belonged to it waits under that path: it comes back with the item, and a new one of the same name begins with nothing.
import { afterMove } from '#shared/files/drive-path.ts';
import { isInTrash, placeInTrash } from '#shared/files/trash-wrapper.ts';
import { codeOf } from '../files/atomic-write.ts';
import type { BegunMove } from './begun-moves.ts';

export interface Belonging {
  /** For the log. */
  name: string;
  /**
   * It hears of everything before all others, or after them. What takes long, and leads to the item without being its own, is "late": that
   * comes after all of these, and nobody waits long for it.
   */
  turn?: 'first' | 'late' | 'last';
  /** An item has another path, and so has all in it. One that `isFile` has nothing in it. */
  moved(from: string, to: string, isFile: boolean): Promise<void> | void;
  /**
   * The program makes an item at a path that an earlier one had, whose own place is `aside` from now on. Without this,
   * `moved` is called. Whoever makes items while it changes its own records must not wait for those here.
   */
  replaced?(rel: string, aside: string, isFile: boolean): Promise<void> | void;
  /**
   * A folder at the top is there only because something has just been written into it: nobody has asked for a new one, so it
   * is the one that had this path last.
   */
  madeAnew?(rel: string): Promise<void> | void;
  /** The program has given an item to the system's trash, out of which it may come back at any time. */
  trashed?(rel: string): Promise<void> | void;
  /**
   * All that was at this path, or below it, is gone for good. Without this, what belonged to it stays, and is in nobody's
   * way.
   */
  dropped?(rel: string): Promise<void> | void;
  /** These pages couldn't follow an item when it moved. Answers which of them still can't. */
  late?(move: BegunMove): Promise<string[]>;
}

/**
 * Where something can't follow for long, thousands of items wait: after so many that still can't, the others are tried with the next one
 * that moves.
 */
const MOST_FAILED = 20;

interface Move {
  from: string;
  to: string;
  isFile: boolean;
}

export class Belongings {
  #all: readonly { belonging: Belonging; unfinished: Move[] }[] = [];
  readonly #log: (line: string) => void;

  constructor(log: (line: string) => void = (line) => console.warn(line)) {
    this.#log = log;
  }

  /** Told of everything that happens from now on, after those that were added before, unless they have a turn of their own. */
  add(...belongings: Belonging[]): void {
    const all = [...this.#all, ...belongings.map((belonging) => ({ belonging, unfinished: [] }))];
    this.#all = all.sort((one, other) => turnOf(one.belonging) - turnOf(other.belonging));
  }

  /** Something couldn't follow its item yet. */
  get isLate(): boolean {
    return this.#all.some(({ unfinished }) => unfinished.length > 0);
  }

  /**
   * Never fails. What can't follow now holds up nothing else, and is tried again when the next item moves. `hasItsOwn` hears when only what
   * is "late" is left.
   */
  async moved(from: string, to: string, isFile: boolean, hasItsOwn: () => void = () => {}): Promise<void> {
    const firstLate = this.#all.find(({ belonging }) => belonging.turn === 'late');
    for (const one of this.#all) {
      const { belonging, unfinished } = one;
      if (one === firstLate) hasItsOwn();
      const late = unfinished.splice(0);
      for (const move of late) move.to = afterMove(move.to, from, to);
      const now = { from, to, isFile };
      const failed: Move[] = [];
      for (const move of [...late, now]) {
        const follow = () => belonging.moved(move.from, move.to, move.isFile);
        const isTried = move === now || failed.length < MOST_FAILED;
        if (!isTried) unfinished.push(move);
        else if (!(await this.#tried(belonging, follow))) failed.push(move);
      }
      unfinished.push(...failed);
    }
  }

  /** Tries again what couldn't follow an item in an earlier run. Answers the pages that still can't. */
  async late(move: BegunMove): Promise<string[]> {
    const left: string[] = [];
    for (const { belonging } of this.#all) left.push(...((await belonging.late?.(move)) ?? []));
    return left;
  }

  async replaced(rel: string, aside: string, isFile: boolean): Promise<void> {
    for (const { belonging } of this.#all) {
      await this.#tried(belonging, () =>
        (belonging.replaced ?? belonging.moved).call(belonging, rel, aside, isFile),
      );
    }
  }

  async madeAnew(rel: string): Promise<void> {
    for (const { belonging } of this.#all) await this.#tried(belonging, () => belonging.madeAnew?.(rel));
  }

  async trashed(rel: string): Promise<void> {
    for (const { belonging } of this.#all) await this.#tried(belonging, () => belonging.trashed?.(rel));
  }

  async dropped(rel: string): Promise<void> {
    const aside = placeInTrash(rel, 'gone', Date.now());
    for (const { belonging } of this.#all) {
      await this.#tried(belonging, () => {
        if (belonging.dropped) return belonging.dropped(rel);
        return isInTrash(rel) ? undefined : belonging.moved(rel, aside, false);
      });
    }
  }

  async #tried({ name }: Belonging, step: () => Promise<void> | void): Promise<boolean> {
    try {
      await step();
      return true;
    } catch (error) {
      this.#log(`[workspace] ${name} left behind: ${codeOf(error) ?? 'failed'}`);
      return false;
    }
  }
}

function turnOf({ turn }: Belonging): number {
  return TURNS.indexOf(turn);
}

const TURNS: readonly Belonging['turn'][] = ['first', undefined, 'last', 'late'];
