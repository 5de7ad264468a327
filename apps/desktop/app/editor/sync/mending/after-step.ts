// Others have changed the page, and this person has, too, before either could know of the other. What the two changes have left together is
// put in order here, by whoever has to do with it: words, points of a list, rows, cells and their formulas.
import type * as Y from 'yjs';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { isOfSheet } from '#shared/page/format/page-kind.ts';
import { ID_IN_TAG } from '#shared/page/mend-blocks.ts';
import { outsideScripts } from '#shared/page/outside-scripts.ts';
import { rowsBesideColumns } from '#shared/page/rows-beside-columns.ts';
import { joinTwinRows } from '#shared/page/twin-rows.ts';
import { formulasOfBoth } from '#shared/sheets/formula/formulas-of-both.ts';
import { authorIn } from '../done-alike.ts';
import type { PageMemory } from '../page-memory.ts';
import { splice, textNow } from '../shared-text.ts';
import { gapsToOpen, openGaps, partWords, wordsRunOn } from './begun-together.ts';
import { breaksToDrop } from './emptied-lines.ts';
import { changeFiltered } from './filters-of-both.ts';
import { isInTextBlock, leavingDeletions, type TextStep } from './homeless-words.ts';
import { leaveLooseWords } from './loose-words.ts';
import { REPAIRS, type Repair, repairsAfter } from './mended-text.ts';
import { joinMovedTwice, lettersOf } from './moved-twice.ts';
import type { TextRun } from './moved-words.ts';
import {
  followMoves,
  followWords,
  hasKeptWords,
  houseLeft,
  leaveMoved,
  returnHomes,
  withoutCorrections,
} from './own-words.ts';
import { joinParted } from './parted-words.ts';
import { stepsWithout, strayAttributes } from './stray-attributes.ts';
import { dropFormulasTypedOver, putFormulas, settleValues } from './whole-values.ts';
import { wordsIntoPoints } from './words-into-points.ts';

/** A change of others that has just been taken in. */
export interface TakenStep {
  /** What the page said here until then. */
  before: string;
  /** What they have changed of that. */
  told: TextStep[];
  /** Where it may be a move: the shared text until then, with what had been taken out of it. */
  runs: readonly TextRun[] | null;
  /** The page as the room held it when all had reached it. */
  inRoom: string | null;
  /** What this window has written may not be in the room yet. */
  isSending(): boolean;
}

export interface StepOutcome {
  /** What the page says now. */
  text: string;
  /** Rows or cells of a table have come, or have been joined. */
  hasRows: boolean;
  /** A filtered table may be filtered otherwise. */
  isFiltered: boolean;
  /** What may be wrong by now; none where only letters between the tags have changed. */
  repairs: readonly Repair[];
}

export function mendAfterStep(memory: PageMemory, shared: Y.Text, step: TakenStep): StepOutcome {
  const { before, told, runs } = step;
  const strays = strayAttributes(shared, textNow(shared), told);
  const steps = stepsWithout(told, strays);
  splice(shared, strays);
  const now = textNow(shared);
  const repairs = repairsAfter(before, steps);
  const gaps = gapsToOpen(shared, now, steps);
  const isRead = memory.readByAll();
  const runOn = wordsRunOn(
    shared,
    before,
    now,
    steps,
    (letter) => memory.authors.has(letter.client) && !isRead({ id: letter }),
  );
  const parted = joinParted(shared, now, steps, (author) => memory.authors.has(author));
  const bringsCells = ({ insert }: TextStep) => typeof insert === 'string' && /<t[rdh]\b/.test(insert);
  let hasRows = steps.some(bringsCells) || leaveLooseWords(now, steps);
  if (
    (!runs || !followMoves(memory, shared, before, steps, runs)) &&
    !followWords(memory, shared, before, steps)
  ) {
    const all = withoutCorrections(memory, shared, leavingDeletions(before, now, steps));
    const deletions = all.filter((deletion) => !hasKeptWords(memory, shared, deletion));
    const mayReturn = deletions.length > 0 || isBare(now, steps);
    const areHome = mayReturn && returnHomes(memory, shared, deletions);
    if (!areHome && houseLeft(memory, shared, deletions)) hasRows = true;
    // Whoever has deleted a row has changed the formulas in which it counted.
    if (deletions.length > 0 && isOfSheet(now))
      putFormulas(shared, formulasOfBoth(before, before, now, textNow(shared)));
  }
  if (step.isSending() && changeCells(before, steps)) widenOwnRows(shared, step);
  if (steps.some(({ insert }) => typeof insert === 'string' && /<[ou]l\b/i.test(insert)))
    putIntoPoints(memory, shared);
  if (memory.takenAlong.length > 0) leaveMoved(memory, shared, steps);
  if (hasRows) joinOwnRows(memory, shared);
  else if (memory.lost.size > 0 && steps.some((one) => bringsLost(memory, one)))
    joinOwnMovedTwice(memory, shared, before);
  for (const mend of [parted, breaksToDrop(shared, now, steps)])
    if (mend.length > 0 && textNow(shared) === now) splice(shared, mend);
  openGaps(shared, gaps);
  partWords(shared, runOn);
  settleCells(memory, shared);
  const text = textNow(shared);
  const isFiltered = changeFiltered(before, told);
  return { text, hasRows, isFiltered, repairs: text === now ? repairs : REPAIRS };
}

/** Of several values that have come into one cell, one stays. */
export function settleCells(memory: PageMemory, shared: Y.Text): void {
  const letters = memory.inCells;
  if (letters.length === 0) return;
  settleValues(shared, letters);
  dropFormulasTypedOver(shared, letters);
  memory.inCells = [];
}

/** What this person has written between the points of a list gets into one. */
export function putIntoPoints(memory: PageMemory, shared: Y.Text): void {
  const text = textNow(shared);
  const isOwn = (at: number) => memory.hasWritten(shared, at);
  splice(shared, outsideScripts(text, wordsIntoPoints(text, isOwn)));
}

/** Of two people who have made the same rows or columns of a sheet, whoever wrote the second puts both together. */
export function joinOwnRows(memory: PageMemory, shared: Y.Text): void {
  splice(
    shared,
    joinTwinRows(textNow(shared), (at) => memory.hasWritten(shared, at)),
  );
}

/** Somebody has changed a table's columns, and couldn't know of rows that this person has just added: these get them, too. */
function widenOwnRows(shared: Y.Text, { before, inRoom }: TakenStep): void {
  if (inRoom === null) return;
  const now = textNow(shared);
  const known = new Set(inRoom.match(ID_IN_TAG));
  const theirs = now.replace(WHOLE_ROW, (row, mark: string) =>
    known.has(mark) || !before.includes(row) ? row : '',
  );
  if (theirs !== now) splice(shared, rowsBesideColumns(inRoom, now, theirs, now));
}

/** Whether the step puts in an element that has left its place: only such a one can stand there twice. */
function bringsLost(memory: PageMemory, { insert }: TextStep): boolean {
  return typeof insert === 'string' && insert.matchAll(ID_IN_TAG).some(([, id]) => memory.lost.has(id!));
}

/** Twins that stood there before are left as their author wrote them. */
function joinOwnMovedTwice(memory: PageMemory, shared: Y.Text, before: string): void {
  const hasLeft = (id: string) => memory.lost.has(id);
  if (joinMovedTwice(before, hasLeft, () => false).length > 0) return;
  const text = textNow(shared);
  const idOf = lettersOf(shared);
  const isOwn = (at: number, id: string, place: number) => {
    const [tag, letter, lost] = [idOf(at - place - 1), idOf(at), memory.lost.get(id)];
    // Whoever moved it has copied what others had written, and may have written more in the copy since.
    const isCopied = lost && letter.client === tag.client && letter.clock > tag.clock;
    const author = isCopied ? authorIn(lost, letter.clock - tag.clock - 1, text[at]!) : null;
    return memory.authors.has(author ?? letter.client);
  };
  splice(shared, joinMovedTwice(text, hasLeft, isOwn));
}

/** Whether the steps, which have led to this text, have left or put words where there is no paragraph. */
function isBare(now: string, steps: readonly TextStep[]): boolean {
  let is = 0;
  return steps.some(({ retain = 0, insert, delete: gone }) => {
    const at = is;
    is += retain + (typeof insert === 'string' ? insert.length : 0);
    return (gone !== undefined || typeof insert === 'string') && !isInTextBlock(now, at);
  });
}

/** Whether the steps, made in the text `before`, have put in cells or taken some away. What is typed in them is no such thing. */
function changeCells(before: string, steps: readonly TextStep[]): boolean {
  let was = 0;
  return steps.some(({ retain = 0, insert, delete: gone = 0 }) => {
    const start = was + retain;
    was = start + gone;
    return CELL_TAG.test(before.slice(start, was) + (typeof insert === 'string' ? insert : ''));
  });
}

const WHOLE_ROW = new RegExp(`<tr\\b[^<>]*( ${ELEMENT_ID_ATTR}="[^"]*").*?</tr>`, 'gis');
const CELL_TAG = /<t[dh]\b/i;
