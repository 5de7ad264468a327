// Which items have got another name or place since the program began, in this order.
import { afterMove, isInside } from '#shared/files/drive-path.ts';
import { isInTrash } from '#shared/files/trash-wrapper.ts';

export type Move = readonly [from: string, to: string];

export class MovedItems {
  readonly #moves: Move[] = [];
  /** Those, by their numbers, that links don't lead to yet. */
  readonly #open = new Set<number>();
  /** Somebody is about to follow these. */
  readonly #taken = new Set<number>();
  /** Those whose end nobody has heard of yet, each with how many there had been before. */
  readonly #unheard = new Set<{ move: Move; before: number }>();

  /** What was deleted has its place in the trash, also in that of the system. */
  add(from: string, to: string): void {
    if (!isInTrash(from) && !isInTrash(to)) this.#open.add(this.#moves.length);
    this.#moves.push([from, to]);
  }

  get count(): number {
    return this.#moves.length;
  }

  /** All but the first ones. */
  from(number: number): readonly Move[] {
    return this.#moves.slice(number);
  }

  /** The number of a move that is followed now; null when it wasn't made here. The item may have gone on to `to` from its new place. */
  take(from: string, to: string): number | null {
    const isIt = (at: number) => {
      let place = from;
      const wasThere = (move: Move) => (place = afterMove(place, ...move)) === to;
      return this.#moves[at]![0] === from && this.#moves.slice(at).some(wasThere);
    };
    const number = [...this.#open].find((at) => !this.#taken.has(at) && isIt(at)) ?? null;
    if (number !== null) this.#taken.add(number);
    return number;
  }

  followed(number: number): void {
    this.#open.delete(number);
    this.#taken.delete(number);
  }

  /** Of those that aren't followed yet; null when all are. */
  get firstOpen(): number | null {
    return this.#open.size ? Math.min(...this.#open) : null;
  }

  /** Answers what has moved by then. What is deleted is left out: whatever comes late for it makes its folder anew. */
  fromNow(): () => readonly Move[] {
    const before = this.#moves.length;
    return () => this.#moves.slice(before).filter(([, to]) => !isInTrash(to));
  }

  /** Runs a move that only this program knows of before it has ended: for everybody else, the item is still where it was. */
  async untilHeard<T>(move: Move, run: () => Promise<T>): Promise<T> {
    const unheard = { move, before: this.count };
    this.#unheard.add(unheard);
    try {
      return await run();
    } finally {
      this.#unheard.delete(unheard);
    }
  }

  /** Where an item is by now of which somebody says that it is here. What is new at the old place is meant itself. */
  meantBy(rel: string, isThere: (rel: string) => boolean): string {
    const unheard = [...this.#unheard];
    const isUnheard = ([from, to]: Move) => unheard.some(({ move }) => move[0] === from && move[1] === to);
    let place = rel;
    for (const move of this.#moves.slice(Math.min(...unheard.map(({ before }) => before)))) {
      const [from, to] = move;
      if (!isInside(place, from) || isInTrash(to)) continue;
      // Who has heard of a move says the new name. Only what was brought there unheard has gone on with it.
      if (place === rel && (!isUnheard(move) || isThere(from))) continue;
      place = afterMove(place, from, to);
    }
    return place;
  }

  /** Where the item may be that has left this place last. One in a folder may have gone before that went. */
  placesSince(rel: string): string[] {
    const places: string[] = [];
    for (let last = this.#moves.length - 1; last >= 0; last--) {
      const [from] = this.#moves[last]!;
      if (!isInside(rel, from)) continue;
      places.push(this.#moves.slice(last).reduce((now, move) => afterMove(now, ...move), rel));
      // Those before had only the same name.
      if (from === rel) break;
    }
    return places;
  }
}

/** Where an item was before these moves; null for one that has come since. */
export function placeBefore(rel: string, moves: readonly Move[]): string | null {
  let place = rel;
  for (const [from, to] of moves.toReversed()) {
    if (isInside(place, to)) place = afterMove(place, to, from);
    else if (isInside(place, from)) return null;
  }
  return place;
}

export function placeAfter(rel: string, moves: readonly Move[]): string {
  return moves.reduce((place, move) => afterMove(place, ...move), rel);
}
