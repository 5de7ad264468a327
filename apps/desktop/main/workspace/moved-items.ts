// Which items have got another name or place since the program began, in this order.
import { afterMove, isInside } from '#shared/files/drive-path.ts';
import { isInTrash } from '#shared/files/trash-wrapper.ts';

type Move = readonly [from: string, to: string];

export class MovedItems {
  readonly #moves: Move[] = [];

  /** What was deleted has its place in the trash, also in that of the system. */
  add(from: string, to: string): void {
    this.#moves.push([from, to]);
  }

  /** Answers what has moved by then. What is deleted is left out: whatever comes late for it makes its folder anew. */
  fromNow(): () => readonly Move[] {
    const before = this.#moves.length;
    return () => this.#moves.slice(before).filter(([, to]) => !isInTrash(to));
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
