// An item gets another place, and everything that belongs to it comes along, if need be after the program's next start.
import { readdirSync } from 'node:fs';
import { basename, dirname } from 'node:path';
import { afterMove, isInside } from '#shared/files/drive-path.ts';
import { codeOf } from '../files/atomic-write.ts';
import { findInside } from '../files/inside-folder.ts';
import type { BegunMove, BegunMoves, NewMove } from './begun-moves.ts';
import type { Belongings } from './belongings.ts';
import { isLetterCaseChange } from './letter-case.ts';

export class MovingItems {
  readonly #root: string;
  readonly #begun: BegunMoves;
  readonly #belongings: Belongings;
  /** Moves of which something is still on its way. */
  readonly #onTheWay = new Map<BegunMove, Promise<void>>();

  constructor(root: string, begun: BegunMoves, belongings: Belongings) {
    this.#root = root;
    this.#begun = begun;
    this.#belongings = belongings;
  }

  /**
   * What belongs to an item comes along, when `step` has moved it; without one, it has moved already. What belonged to an earlier one at
   * that place is set aside.
   */
  async bring(move: NewMove, step?: () => Promise<unknown>): Promise<void> {
    const begun = await this.#begun.begin(move);
    await this.#noted(begun, async () => {
      try {
        await step?.();
      } catch (error) {
        await this.#begun.drop(begun);
        throw error;
      }
      await this.#follow(begun);
    });
  }

  /** Waits until everything that belongs to what is here, or was here, has followed. Never fails. */
  async followed(rel: string): Promise<void> {
    for (;;) {
      const near = [...this.#onTheWay].filter(([{ from, to }]) => isInside(rel, from) || isInside(rel, to));
      if (near.length === 0) return;
      await Promise.allSettled(near.map(([, following]) => following));
    }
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
      await this.#noted(move, () => this.#follow(move)).catch((error) =>
        console.warn(`[workspace] not taken up: ${codeOf(error) ?? 'failed'}`),
      );
    }
  }

  /** Where what is here now was, as long as nothing that belongs to it has been told. */
  placeBefore(rel: string): string | null {
    const move = this.#begun.arriving(rel);
    // What has come up out of a folder, by now to that folder's own place, was nowhere else: this would never end.
    if (!move || isInside(move.from, move.to) || this.isAt(move.from)) return null;
    return afterMove(rel, move.to, move.from);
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

  #noted(move: BegunMove, bring: () => Promise<void>): Promise<void> {
    const following = bring().finally(() => this.#onTheWay.delete(move));
    this.#onTheWay.set(move, following);
    return following;
  }

  async #follow(begun: BegunMove): Promise<void> {
    const { from, to, isFile, aside } = begun;
    if (begun.hasFollowed) {
      const left = await this.#belongings.late(begun);
      return this.#begun.told(Object.assign(begun, { left }), false);
    }
    if (aside) {
      await this.#belongings.replaced(to, aside, isFile);
      // From now on it is the item's own that lies there.
      await this.#begun.change(begun, { aside: undefined });
    }
    begun.hasArrived = true;
    await this.#belongings.moved(from, to, isFile);
    await this.#begun.told(begun, this.#belongings.isLate);
  }
}

/** Some disks write accents their own way. */
function isNamed(name: string): (entry: string) => boolean {
  return (entry) => entry.normalize('NFC') === name.normalize('NFC');
}
