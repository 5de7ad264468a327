// A formula names the cells that its writer saw when they typed it. Others may be moving rows at that moment, and correct it before they know
// how these stand everywhere. So whoever has typed it sees to it that it names the same cells still, until all have heard of it.
import * as Y from 'yjs';
import { formulasLeftBehind, formulasWritten } from '#shared/sheets/formula/formulas-of-both.ts';
import type { TextSplice } from '#shared/text/text-merge.ts';
import type { Signature } from '../recent-changes.ts';
import { withAttribute } from './rows-of-both.ts';
import { authorsOf } from './whole-values.ts';

interface Writing {
  /** The page as its writer saw it. */
  text: string;
  /** Those in which they have written a formula there. */
  cells(): Set<string>;
  /** By this window's numbers: how much it had written when it last said so. */
  letters: ReadonlyMap<number, number>;
  /** How often it has said so again. */
  times: number;
  time: number;
}

export class TypedFormulas {
  #writings: Writing[] = [];
  /** Nearly always nobody does so while the person types a formula, and a page can be long. */
  #movedAt = 0;

  clear(): void {
    this.#writings = [];
    this.#movedAt = 0;
  }

  /** Somebody else has moved rows, put some in, or taken some out. */
  noteMoved(): void {
    this.#movedAt = Date.now();
  }

  /** To be told when the person has changed formulas or rows, with the page as they saw it before and after. */
  note(doc: Y.Doc, before: string, text: string): void {
    let cells: Set<string> | null = null;
    const time = Date.now();
    const recent = this.#writings.filter((one) => one.time > time - KNOWN_AFTER_MS);
    const find = () => (cells ??= new Set(formulasWritten(before, text)));
    this.#writings = [
      ...recent.slice(1 - MOST),
      { text, cells: find, letters: lettersOf(doc), times: 0, time },
    ];
  }

  /**
   * What lets them name their cells in `now`, from its end to its start: `put` is to put it there. `told` is what somebody else has just said
   * that they knew.
   */
  keep(doc: Y.Doc, now: string, told: Signature | null, put: (formulas: TextSplice[]) => void): void {
    if (this.#movedAt < Date.now() - KNOWN_AFTER_MS) return;
    const seen = new Set<string>();
    const splices: TextSplice[] = [];
    const said: Writing[] = [];
    for (const writing of this.#writings.toReversed()) {
      const { text, letters } = writing;
      const own = writing.cells();
      for (const cell of seen) own.delete(cell);
      for (const cell of own) seen.add(cell);
      if (own.size === 0) continue;
      const isKnown = told !== null && letters.entries().every(([by, count]) => (told.known[by] ?? 0) >= count);
      const wrong = formulasLeftBehind(text, own, now);
      // They have written another one. And two who have written in one cell could go on for ever.
      const givesWay = (isKnown && !told.isMending) || writing.times >= MOST_TIMES;
      if (givesWay) for (const cell of wrong.keys()) own.delete(cell);
      else for (const splice of wrong.values()) splices.push(withAttribute(splice, now));
      if (!givesWay && wrong.size > 0) said.push(writing);
    }
    put(splices.sort((one, other) => other.index - one.index));
    for (const writing of said) {
      writing.letters = lettersOf(doc);
      writing.times++;
    }
  }
}

function lettersOf({ clientID, store }: Y.Doc): ReadonlyMap<number, number> {
  return new Map(authorsOf(clientID).map((author) => [author, Y.getState(store, author)]));
}

const KNOWN_AFTER_MS = 20_000;
const MOST = 10;
const MOST_TIMES = 20;
