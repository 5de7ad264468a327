// A formula names the cells that its writer saw when they typed it. Others may be moving rows at that moment, and correct it before they know
// how these stand everywhere. So whoever has typed it sees to it that it names the same cells still, until all have heard of it.
import * as Y from 'yjs';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import {
  formulasLeftBehind,
  formulasWritten,
  tablesAround,
  type WrittenFormulas,
} from '#shared/sheets/formula/formulas-of-both.ts';
import { GRID_ATTRS } from '#shared/sheets/grid-attrs.ts';
import type { TextSplice } from '#shared/text/text-merge.ts';
import { HEARD_AFTER_MS } from '../page-memory.ts';
import type { Signature } from '../recent-changes.ts';
import { attributesAlong } from './attributes-along.ts';
import { cellName, type NamedCell, placeOfCell } from './left-in-rows.ts';
import { withAttribute } from './rows-of-both.ts';
import { authorsOf, valueAt } from './whole-values.ts';

interface Writing {
  /** How long the page was that its writer saw. */
  length: number;
  /** What they have written there. It is read when somebody asks for it: nearly always, nobody does. */
  formulas(): WrittenFormulas;
  /** By this window's numbers: how much it had written when it last said so. */
  letters: ReadonlyMap<number, number>;
  /** How often it has said so again. */
  times: number;
  time: number;
}

export class TypedFormulas {
  #writings: Writing[] = [];
  /** Nearly always nobody does so while the person types a formula. */
  #movedAt = 0;

  clear(): void {
    this.#writings = [];
    this.#movedAt = 0;
  }

  /** Somebody else has moved rows, put some in, or taken some out. */
  noteMoved(): void {
    this.#movedAt = Date.now();
  }

  /**
   * To be told when the person has changed formulas or rows, with the page as they saw it before and after. `authors` are the numbers under which
   * they have done so.
   */
  note(doc: Y.Doc, before: string, text: string, authors: Iterable<number> = authorsOf(doc.clientID)): void {
    let found: WrittenFormulas | null = null;
    const formulas = () => (found ??= formulasWritten(before, text));
    this.forgetKnown();
    const recent = this.#writings.slice(1 - MOST);
    const writing = { length: text.length, letters: writtenBy(doc, authors), times: 0, time: Date.now() };
    this.#writings = [...recent, { ...writing, formulas }];
    while (this.#writings.length > 1 && lettersIn(this.#writings) > MOST_LETTERS) this.#writings.shift();
  }

  /** Others who are just moving rows hear only now of what was written while this window was cut off, and right before that. */
  comeBack(doc: Y.Doc, before: string, text: string, authors: Iterable<number>): void {
    for (const writing of this.#writings) writing.time = Date.now();
    this.note(doc, before, text, authors);
  }

  /** Whether the person has written a formula there of late, and not only carried it along with their rows and columns. */
  has(cell: NamedCell): boolean {
    const name = cellName(cell);
    return this.#writings.some(({ formulas }) => formulas().cells.has(name));
  }

  /**
   * What lets them name their cells in `now`, from its end to its start: `put` is to put it there. `told` is what somebody else has just said
   * that they knew, and `isOwn` tells the letters of this window.
   */
  keep(
    shared: Y.Text,
    now: string,
    told: Signature | null,
    isOwn: (at: number) => boolean,
    put: (formulas: TextSplice[]) => void,
  ): void {
    this.forgetKnown();
    if (this.#movedAt < Date.now() - HEARD_AFTER_MS) return;
    const seen = new Set<string>();
    const writings = this.#writings.toReversed().filter((writing) => {
      const { cells } = writing.formulas();
      for (const cell of seen) cells.delete(cell);
      for (const cell of cells.keys()) seen.add(cell);
      return cells.size > 0;
    });
    if (writings.length === 0) return;
    const tables = tablesAround(
      now,
      writings.map(({ formulas }) => formulas()),
    );
    const splices: TextSplice[] = [];
    const said: Writing[] = [];
    for (const writing of writings) {
      const [{ letters }, written] = [writing, writing.formulas()];
      const isKnown = told !== null && letters.entries().every(([by, count]) => (told.known[by] ?? 0) >= count);
      const wrong = formulasLeftBehind(written, tables);
      const count = splices.length;
      for (const [cell, formula] of wrong) {
        // They have written another one, or taken it out. And two who have written in one cell could go on for ever.
        const isTheirs = isKnown && !told.isMending && !(typeof formula !== 'string' && isOwn(formula.index));
        if (isTheirs || writing.times >= MOST_TIMES) written.cells.delete(cell);
        else if (typeof formula !== 'string') splices.push(withAttribute(formula, now));
        // Of two corrections, each may have taken away the other.
        else splices.push(...putBack(shared, now, cell, formula));
      }
      if (splices.length > count) said.push(writing);
    }
    put(splices.sort((one, other) => other.index - one.index));
    for (const writing of said) {
      writing.letters = writtenBy(shared.doc!, authorsOf(shared.doc!.clientID));
      writing.times++;
    }
  }

  /** Whoever has written another formula there since has meant it; and each writing holds the whole page twice. */
  forgetKnown(): void {
    const since = Date.now() - HEARD_AFTER_MS;
    this.#writings = this.#writings.filter(({ time }) => time > since);
  }
}

/** None where somebody has typed something else in the cell, or emptied it. */
function putBack(shared: Y.Text, now: string, cell: string, formula: string): TextSplice[] {
  const [id, inRow] = cell.split(' ');
  const named = { mark: ` ${ELEMENT_ID_ATTR}="${id}"`, inRow: inRow === undefined ? null : Number(inRow) };
  const place = placeOfCell(now, named);
  const words = now.indexOf('>', place) + 1;
  if (place < 0 || !valueAt(shared, words)?.isResult) return [];
  return attributesAlong(now, [{ cell: named, text: ` ${GRID_ATTRS.formula}="${formula}"` }]);
}

function lettersIn(writings: readonly Writing[]): number {
  return writings.reduce((sum, { length }) => sum + length, 0);
}

function writtenBy({ store }: Y.Doc, authors: Iterable<number>): ReadonlyMap<number, number> {
  return new Map(Array.from(authors, (author) => [author, Y.getState(store, author)]));
}

const MOST = 10;
/** A sheet of 50,000 rows has some twenty million. */
const MOST_LETTERS = 50_000_000;
const MOST_TIMES = 20;
