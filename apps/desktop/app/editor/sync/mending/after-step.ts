// Others have changed the page, and this person has, too, before either could know of the other. What the two changes have left together is
// put in order here, by whoever has to do with it: words, points of a list, rows, cells and their formulas.
//
// All repairs are called in `mendAfterStep`, from the first to the last. It is the same after a letter of somebody else and after a day without
// a connection; a few are needed only then. Where a repair has to stand behind another one, or in front of it, a line beside it says why. All
// others may stand anywhere in their part, and a new one needs no more than that.
import type * as Y from 'yjs';
import { isOfSheet } from '#shared/page/format/page-kind.ts';
import { rowsBesideColumns } from '#shared/page/rows-beside-columns.ts';
import type { Absence } from '../after-absence.ts';
import type { PageMemory } from '../page-memory.ts';
import { fromEnd, holdsSheet, splice, textNow } from '../shared-text.ts';
import { attributesAlong, ownLeftAttributes } from './attributes-along.ts';
import { gapsToOpen, openGaps, partWords, wordsRunOn } from './begun-together.ts';
import { changeCells, changesFrom, putInColumns } from './cells-in-columns.ts';
import { type Changes, changesWithout, haveChanged } from './changed-places.ts';
import { breaksToDrop } from './emptied-lines.ts';
import { changeFiltered } from './filters-of-both.ts';
import { isInTextBlock, leavingDeletions } from './homeless-words.ts';
import type { NamedCell } from './left-in-rows.ts';
import { correctionsLeft, isInLine, linesOfBoth, mendLines } from './lines-of-both.ts';
import { leaveLooseWords } from './loose-words.ts';
import { REPAIRS, type Repair, repairsAfter } from './mended-text.ts';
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
import { strayAttributes } from './stray-attributes.ts';
import { stylesOfBoth } from './styles-of-both.ts';
import { bringTwinsBack, joinOwnMovedTwice, joinOwnRows } from './twins-gone.ts';
import { settleCells } from './whole-values.ts';
import { putIntoPoints } from './words-into-points.ts';
import { dropWrittenTwice, writtenTwice } from './written-twice.ts';

/** A change of others that has just been taken in. */
export interface TakenStep {
  /** What the page said here until then. */
  before: string;
  /** What they have changed of that. */
  told: Changes;
  /** Where it may be a move: the shared text until then, with what had been taken out of it. */
  runs: readonly TextRun[] | null;
  /** This window was cut off, and both have gone on. */
  absence: Absence | null;
  /** What their windows have joined of what stood there twice, by its ids. */
  joined: readonly string[];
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
  const { before, told, absence } = step;
  const allChanges = changesFrom(shared, told);

  // 1. WHAT STANDS IN NO TAG ANY MORE GOES. All others read tags.
  const corrections = absence?.sides ? correctionsLeft(shared, ...absence.sides) : [];
  const strays = fromEnd([...strayAttributes(shared, textNow(shared), told), ...corrections]);
  const given = ownLeftAttributes(memory, shared, step, strays);
  const changes = changesWithout(textNow(shared), told, strays);
  splice(shared, strays);

  // 2. THE TEXT IS READ as it has just become. Nothing is changed yet: what is found is known by its letters, which keep their names when
  // places move.
  const now = textNow(shared);
  const isRead = memory.readByAll();
  const isNews = (letter: Y.ID) => memory.authors.has(letter.client) && !isRead({ id: letter });
  const lines = absence?.sides ? linesOfBoth(shared, now, ...absence.sides) : [];
  const gaps = gapsToOpen(shared, now, changes).filter((gap) => !isInLine(shared, lines, gap));
  const twice = absence && !isOfSheet(now) ? writtenTwice(shared, now, changes, isNews) : [];
  const runOn = wordsRunOn(shared, before, now, changes, isNews);
  const parted = joinParted(shared, now, changes, (author) => memory.authors.has(author));
  const breaks = breaksToDrop(shared, now, changes);

  // 3. WORDS GET THEIR PLACE AGAIN.
  const hasHoused = giveHomes(memory, shared, step, changes, now);
  // Behind `giveHomes`, which notes what was taken along, letter by letter. A line that is mended gets new letters.
  if (memory.takenAlong.length > 0) leaveMoved(memory, shared, changes);
  mendLines(shared, lines);
  if (absence?.base) splice(shared, stylesOfBoth(absence.base, before, absence.inRoom, textNow(shared)));
  if (absence?.base) splice(shared, rowsBesideColumns(absence.base, before, absence.inRoom, textNow(shared)));
  if (changes.some(({ arrived }) => /<[ou]l\b/i.test(arrived))) putIntoPoints(memory, shared);
  // Of twins that both have taken away, one has to be there before any are joined.
  bringTwinsBack(memory, shared, step.joined);
  const hasRows =
    hasHoused ||
    changes.some(({ arrived }) => /<t[rdh]\b/.test(arrived)) ||
    leaveLooseWords(now, changes, holdsSheet(shared));
  if (hasRows) joinOwnRows(memory, shared);
  else joinOwnMovedTwice(memory, shared, before, changes);

  // 4. LETTERS ARE PARTED AND JOINED.
  // These two know places, and are given up where the text has changed since.
  for (const mend of [parted, breaks]) if (textNow(shared) === now) splice(shared, mend);
  // No gap is opened in front of what goes. And all windows put in the same one: `partWords` would put one of its own there.
  openGaps(shared, dropWrittenTwice(shared, twice, gaps));
  partWords(shared, runOn);

  // 5. CELLS GET WHAT IS THEIRS, whatever all others have left.
  splice(shared, attributesAlong(textNow(shared), given));
  // Reads what the cells have just got.
  settleCells(memory, shared);
  // Of a cell that comes or goes, the text may tell "td></td><".
  const haveTags = haveChanged(changes, /[<>]/);
  const all = allChanges();
  // Last: it follows each cell through all that others have changed, and through all that was mended here.
  if (haveTags) putInColumns(memory, shared, before, all);

  const text = textNow(shared);
  const repairs = text === now ? repairsAfter(before, changes) : REPAIRS;
  // The row's writer may not have put its cells in order yet, and this window shows them so.
  return {
    text,
    hasRows: hasRows || changeCells(changes),
    isFiltered: changeFiltered(before, told),
    repairs,
  };
}

/** What the words stood in is elsewhere now, or gone. Answers whether some have got into rows. */
function giveHomes(
  memory: PageMemory,
  shared: Y.Text,
  { before, runs }: TakenStep,
  changes: Changes,
  now: string,
): boolean {
  // What has only moved would get a second home.
  if (runs && followMoves(memory, shared, before, changes, runs)) return false;
  if (followWords(memory, shared, before, changes)) return false;
  const all = withoutCorrections(memory, shared, leavingDeletions(before, now, changes));
  const deletions = all.filter((deletion) => !hasKeptWords(memory, shared, deletion));
  const mayReturn = deletions.length > 0 || isBare(now, changes);
  const areHome = mayReturn && returnHomes(memory, shared, deletions);
  return !areHome && houseLeft(memory, shared, deletions);
}

/** Whether the changes, which have led to this text, have left or put words where there is no paragraph. */
function isBare(now: string, changes: Changes): boolean {
  return changes.some(({ is }) => !isInTextBlock(now, is));
}
