// Others have changed the page, and this person has, too, before either could know of the other. What the two changes have left together is
// put in order here, by whoever has to do with it: words, points of a list, rows, cells and their formulas.
//
// THE REPAIRS IN THEIR ORDER. They are needed on two roads: after a STEP of others, taken in while this window is on the page (this file),
// and on a RETURN, when it was cut off and both sides have gone on (`../after-absence.ts`). A new one gets its place in this list, and a road.
// "Free" means that no reason for the place was found: all tests and laws beside this folder pass with it elsewhere, too.
//
// Before the two texts meet
//  - partOwnRows (return): both have added the last rows of a sheet, and written other things there. Others would take them for the same rows.
//
// What reads the text as it has just become. It changes nothing yet, and remembers letters, which keep their names when places move
//  1. strayAttributes (both): an element got an attribute while its tag was taken away. First of all, and taken out at once, since all others
//     read tags. On a return, wordsLeft takes out corrections of words that are gone together with them.
//  2. repairsAfter (step): which repairs of broken tags can be needed at the end. A return tries them all.
//  3. linesOfBoth (return): both have changed the same words of a line. Before 4, which leaves these lines out.
//  4. gapsToOpen (both): two have begun to write in one place, and their words would be one.
//  5. writtenTwice (return): both have written the same there. It is to stand there once.
//  6. wordsRunOn (both): a line was written anew, or joined, beside a word that its writer couldn't know of.
//  7. joinParted (step): a paragraph was parted in the middle of a word that was still being written.
//
// What gives words their place again
//  8. followMoves (both), followWords (step): what they stood in is elsewhere now, and they go there. Where that was so, 9 and 10 are left
//     out: what has only moved would get a second home.
//  9. returnHomes, then houseLeft where that had nothing to do (both): what they stood in is deleted. After a step, withoutCorrections and
//     hasKeptWords first leave out deletions that have meant these words. On a return, houseLeft sees to cells, and `RoomText` to the rest.
// 10. formulasBeside (both, on a return by `RoomText`): formulas count the rows of a sheet. Behind 9, by which rows come back.
// 11. The splices of linesOfBoth (return). Free.
// 12. widenOwnRows (step): new rows get the columns that others have put in meanwhile. Free. A return does so by rowsBesideColumns, after 13.
// 13. putIntoPoints (both): words stand between the points of a list. Free.
// 14. leaveMoved (step): words that were taken along come a second time with what others have moved. Behind 8, which notes them; else free.
// 15. joinOwnRows, or else joinOwnMovedTwice (step): two have made the same row, or moved the same element. Free. After a return, `RoomText`
//     joins the rows. Before it, bringTwinsBack, where each of both has taken away the other's.
// 16. stylesOfBoth (return): both have changed the look of one element. Free.
//
// What parts and joins letters
// 17. The splices of joinParted, and breaksToDrop (step): an emptied line got a break while somebody was writing in it. They hold places, and are
//     given up where the text has changed since 7. Else free.
// 18. dropWrittenTwice (return). Before 19: no gap is opened in front of what goes.
// 19. openGaps (both). Before 20: all windows put in the same space here, where partWords would put one of its own. Else free.
// 20. partWords (both). Free behind 19.
// 21. completeWords (return): of a word, only the rest was left. Free.
// 22. attributesAlong (step): a cell got a formula or a look while its row was moved, which 1 has taken out. Before 23, which reads them.
// 23. settleCells (both, on a return by `RoomText`): of several values in one cell, one stays. Free.
// 24. putUnderHeads (step): words in new and moved rows stand under their headings, whatever was on its way. It looks at what all others left.
//     Where cells have names, 25 would put them there, too, but only this brings back a word that has gone with somebody's column.
// 25. putUnderColumns (both): cells that are named by their columns stand in these, each once. Last.
//
// `RoomText` goes on with what needs the whole page in order: mendText for broken tags, then the filters and totals of sheets.
//
// Why a return does without 7, 14, joinOwnMovedTwice and breaksToDrop isn't known: nobody has met a case that needs them there.
import type * as Y from 'yjs';
import { cellsUnderColumns } from '#shared/page/cells-of-columns.ts';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { isOfSheet } from '#shared/page/format/page-kind.ts';
import { ID_IN_TAG } from '#shared/page/mend-blocks.ts';
import { outsideScripts } from '#shared/page/outside-scripts.ts';
import { rowsBesideColumns } from '#shared/page/rows-beside-columns.ts';
import { joinTwinRows } from '#shared/page/twin-rows.ts';
import { GRID_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { lettersOf } from '../letters.ts';
import { authorIn } from '../lost-text.ts';
import type { PageMemory } from '../page-memory.ts';
import { splice, textNow } from '../shared-text.ts';
import { attributesAlong, ownLeftAttributes } from './attributes-along.ts';
import { gapsToOpen, openGaps, partWords, wordsRunOn } from './begun-together.ts';
import { breaksToDrop } from './emptied-lines.ts';
import { changeFiltered } from './filters-of-both.ts';
import { isInTextBlock, leavingDeletions, type TextStep } from './homeless-words.ts';
import type { NamedCell } from './left-in-rows.ts';
import { leaveLooseWords } from './loose-words.ts';
import { REPAIRS, type Repair, repairsAfter } from './mended-text.ts';
import { joinMovedTwice } from './moved-twice.ts';
import type { TextRun } from './moved-words.ts';
import { isInNewRow, isOwnRow, noteOthersRows, noteWords, putUnderHeads } from './new-rows.ts';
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
import { formulasBeside } from './rows-of-both.ts';
import { stepsWithout, strayAttributes } from './stray-attributes.ts';
import { bringTwinsBack, dropTwins } from './twins-gone.ts';
import { dropFormulasTypedOver, settleValues } from './whole-values.ts';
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
  /** The person has written a formula in that cell of late. */
  hasTypedFormula(cell: NamedCell): boolean;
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
  const isOwn = (at: number) => memory.hasWritten(shared, at);
  // A cell that comes back, as somebody was writing in its row, has lost a formula that was only carried along, too.
  const given = ownLeftAttributes(before, textNow(shared), told, strays, isOwn).filter(
    ({ cell, text }) => !runs || !text.startsWith(` ${GRID_ATTRS.formula}=`) || step.hasTypedFormula(cell),
  );
  splice(shared, strays);
  const now = textNow(shared);
  const repairs = repairsAfter(before, steps);
  noteOthersRows(memory, before, now, steps);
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
    // Whoever has deleted a row has changed the formulas in which it counted. Each is put in with the name of its attribute: in a row that
    // goes at that moment, it would be left as a word otherwise.
    if (deletions.length > 0 && isOfSheet(now))
      splice(shared, formulasBeside({ before, after: now }, before, textNow(shared)));
  }
  if (changeCells(before, steps, !step.isSending())) widenOwnRows(memory, shared, step);
  if (steps.some(({ insert }) => typeof insert === 'string' && /<[ou]l\b/i.test(insert)))
    putIntoPoints(memory, shared);
  if (memory.takenAlong.length > 0) leaveMoved(memory, shared, steps);
  bringTwinsBack(memory, shared);
  if (hasRows) joinOwnRows(memory, shared);
  else if (memory.lost.size > 0 && steps.some((one) => bringsLost(memory, one)))
    joinOwnMovedTwice(memory, shared, before);
  for (const mend of [parted, breaksToDrop(shared, now, steps)])
    if (mend.length > 0 && textNow(shared) === now) splice(shared, mend);
  openGaps(shared, gaps);
  partWords(shared, runOn);
  splice(shared, attributesAlong(textNow(shared), given));
  settleCells(memory, shared);
  if (memory.newRows.size > 0) {
    if (changeTags(before, steps)) putUnderHeads(memory, shared, before);
    else if (isInNewRow(memory, now, steps)) noteWords(memory, textNow(shared));
  }
  if (changeTags(before, steps)) putUnderColumns(memory, shared);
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
  dropTwins(
    memory,
    shared,
    joinTwinRows(textNow(shared), (at) => memory.hasWritten(shared, at)),
  );
}

/**
 * Somebody has changed a table's columns, and couldn't know of rows that this person has just added: these get them, too. They may be in the
 * room already. Whoever had seen them would have changed them with the others, and takes along what they have changed in one that has only
 * moved.
 */
function widenOwnRows(memory: PageMemory, shared: Y.Text, { before, inRoom }: TakenStep): void {
  if (inRoom === null) return;
  const now = textNow(shared);
  const known = new Set(inRoom.match(ID_IN_TAG));
  // By itself, each of 50,000 rows would be looked for in the whole page.
  const [rows, idOf] = [new Set(before.match(WHOLE_ROW)), lettersOf(shared)];
  const isRead = memory.readByAll();
  const isNews = (mark: string, id: Y.ID) =>
    !isRead({ id }) && !memory.lost.get(mark.split('"')[1]!)?.from.cameWith({ id });
  const own = new Set<string>();
  const theirs = now.replace(WHOLE_ROW, (row, mark: string, at: number) => {
    const id = idOf(at);
    const isOwn = memory.broughtBack.has(mark) || memory.authors.has(id.client);
    const isAdded = isOwn && rows.has(row) && (!known.has(mark) || isNews(mark, id));
    if (isAdded) own.add(mark);
    return isAdded ? '' : row;
  });
  // The columns of earlier steps they have by now. Others' new rows tell nothing: they are getting theirs, too.
  const base = before.replace(WHOLE_ROW, (row, mark: string) =>
    own.has(mark) || memory.latestRows.has(mark) ? '' : row,
  );
  if (own.size > 0) splice(shared, rowsBesideColumns(base, now, theirs, now));
}

/** Whoever has written a new row sees to it that its cells stand in their columns. */
export function putUnderColumns(memory: PageMemory, shared: Y.Text): void {
  const text = textNow(shared);
  const isOwn = (at: number) => {
    const [mark = ''] = text.slice(at, text.indexOf('>', at)).match(ID_IN_TAG) ?? [];
    return isOwnRow(memory, shared, mark, at);
  };
  splice(shared, cellsUnderColumns(text, isOwn));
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
  dropTwins(memory, shared, joinMovedTwice(text, hasLeft, isOwn));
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

/**
 * Whether the steps, made in the text `before`, have put in cells or taken some away, perhaps `onlyInRows` that stay. What is typed in them
 * is no such thing.
 */
function changeCells(before: string, steps: readonly TextStep[], onlyInRows: boolean): boolean {
  let was = 0;
  return steps.some(({ retain = 0, insert, delete: gone = 0 }) => {
    const start = was + retain;
    was = start + gone;
    const changed = before.slice(start, was) + (typeof insert === 'string' ? insert : '');
    return CELL_TAG.test(changed) && !(onlyInRows && ROW_TAG.test(changed));
  });
}

/** Of a cell that comes or goes, the text may tell "td></td><". */
function changeTags(before: string, steps: readonly TextStep[]): boolean {
  let was = 0;
  return steps.some(({ retain = 0, insert, delete: gone = 0 }) => {
    const start = was + retain;
    was = start + gone;
    return /[<>]/.test(before.slice(start, was) + (typeof insert === 'string' ? insert : ''));
  });
}

const WHOLE_ROW = new RegExp(`<tr\\b[^<>]*( ${ELEMENT_ID_ATTR}="[^"]*").*?</tr>`, 'gis');
const CELL_TAG = /<t[dh]\b/i;
const ROW_TAG = /<tr\b/i;
