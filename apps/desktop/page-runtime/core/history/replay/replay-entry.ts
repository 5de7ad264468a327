/**
 * Shows one side of an undo entry on the page: the side before it to undo, the side after it to redo. Whatever
 * changes is posted to the shell as it goes, so that its copy follows.
 *
 * What somebody else wrote into an element since is kept: only the difference between the two sides is taken out of
 * what stands there now, or put into it. When that difference has no certain place any more, the page stays as it is.
 */
import { DOC_LOOK_ATTR, wornDocDesign } from '#shared/documents/dom/apply-design.ts';
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import type {
  AiEditEntry,
  DeckRecolourEntry,
  DocDesignEntry,
  TextEditEntry,
  UndoEntry,
} from '#shared/page/edit-operation.ts';
import { stepsOf } from '../../ai-edits/ai-edit-entry.ts';
import { idOfMarkup } from '../../collaboration/blocks.ts';
import { remoteGeneration } from '../../collaboration/report-stamp.ts';
import { sendContentChanged, sendUntold } from '../../frame/content-report.ts';
import { postToHost } from '../../frame/host-link.ts';
import { buildCssSelector } from '../../identity/element-selectors.ts';
import { canvas } from '../../neighbours/canvas.ts';
import { documents } from '../../neighbours/documents.ts';
import { stripTransientEditorChrome } from '../../operations/clean-markup.ts';
import { layers } from '../layers.ts';
import { restoreDocumentFromSnapshot } from '../page-snapshot.ts';
import { recountEntry } from '../undo-budget.ts';
import { halvesOf, isMovedOn, joinedBy, standsInAnother, wasPartedFrom, wordsLeftIn } from './moved-words.ts';
import { showAttribute, showInner, showOuter, showStyle } from './replay-change.ts';
import {
  type ChildEntry,
  markupIn,
  putChild,
  putRestBack,
  putRestOf,
  putWordsBack,
  takeChild,
  takeDeleted,
  takeInserted,
  takesCellOfOthers,
} from './replay-child.ts';
import { joinAgain, joinAsTheyAre, splitAgain, standsWhole } from './replay-join.ts';
import { turnLines } from './turned-lines.ts';
import { noteTakenBack, redoTypingRuns, takeBackTypingRuns } from './typing-runs.ts';
import { differenceIn, elementOf, type Side, sides } from './wanted-side.ts';

/** Answers whether the page changed. `generation` is that of the step which the entry belongs to. */
export function replayEntry(entry: UndoEntry, side: Side, generation = entry.__rg): boolean {
  const othersWrote = generation !== undefined && generation < remoteGeneration();
  switch (entry.type) {
    case 'textEdit':
      return (othersWrote && showParted(entry, side)) || showOuter(entry, side, othersWrote);
    case 'elementReplace':
      return showOuter(entry, side, othersWrote);
    case 'formatChange':
    case 'elementReorder':
      return showInner(entry, side, othersWrote);
    case 'styleChange':
      return showStyle(entry, side, othersWrote);
    case 'attributeChange':
      return showAttribute(entry, side, othersWrote);
    case 'elementDelete':
      if (side === 'after') return othersWrote ? takeDeleted(entry) : takeChild(entry);
      if (othersWrote && standsInAnother(entry)) return false;
      return putChild(entry, othersWrote) || (othersWrote && putRestOf(entry));
    case 'elementInsert':
      if (side === 'after') return putChild(entry, othersWrote) || putWordsBack(entry);
      return othersWrote ? takeInserted(entry) : takeChild(entry);
    case 'composite':
      if (othersWrote && takesCellOfOthers(entry.operations, side)) return false;
      if (!othersWrote && side === 'before') noteTakenBack(entry);
      return (
        (othersWrote ? turnLines(entry.operations, side) : null) ??
        (othersWrote ? (side === 'before' ? takeBackTypingRuns(entry) : redoTypingRuns(entry)) : null) ??
        showAll(entry.operations, side, generation)
      );
    case 'aiEdit':
      return showAiEdit(entry, side, generation);
    case 'sheetCells':
      return layers.replaySheetCells(entry, side);
    case 'motionStudio': {
      const [wanted, written] = sides(side, entry.inverse, entry.forward);
      return layers.applyMotionOps(wanted, othersWrote ? written : []);
    }
    case 'deckRecolour':
      return showColours(entry, side);
    case 'docDesign':
      return showDesign(entry, side, othersWrote);
    case 'pageDesign':
      postToHost('history:page-design', { stepId: entry.stepId, side });
      return true;
  }
}

/** Others have parted the paragraph, perhaps in the middle of the person's words: these stand in both halves. */
function showParted(entry: TextEditEntry, side: Side): boolean {
  if (side === 'after') return redoTypingRuns(entry) ?? false;
  const next = elementOf(entry)?.nextElementSibling;
  const id = next && elementIdOf(next);
  const isParted = id && wasPartedFrom(id, entry.elementId ?? '', entry.newOuterHTML);
  return (isParted && takeBackTypingRuns(entry)) || false;
}

/** Members are taken back last to first: each was made on the page that the one before it had left. */
function showAll(operations: readonly UndoEntry[], side: Side, generation: number | undefined): boolean {
  const settled = new Set<UndoEntry>();
  /** Null when the operation is no part of a move. */
  const takeMoved = (operation: UndoEntry) => {
    const place = placeMovedTo(operation, operations, side);
    if (!place) return null;
    const isTaken = takeAlong(operation as ChildEntry, place);
    // Others have taken it away since, or the place where it belongs.
    if (!isTaken) settled.add(place);
    return isTaken;
  };
  if (side === 'after') {
    const othersWrote = generation !== undefined && generation < remoteGeneration();
    return operations
      .map((operation) => {
        const joined = othersWrote ? joinedBy(operation, operations) : null;
        if (joined && joinAsTheyAre(operation as TextEditEntry, joined)) {
          settled.add(joined);
          return true;
        }
        return takeMoved(operation) ?? (!settled.has(operation) && replayEntry(operation, side, generation));
      })
      .includes(true);
  }
  return operations
    .toReversed()
    .map((operation) => {
      const isTaken = takeMoved(operation);
      if (isTaken !== null) return isTaken;
      if (generation === undefined || generation >= remoteGeneration())
        return replayEntry(operation, side, generation);
      const joined = joinedBy(operation, operations);
      const isMoved = joined !== null && isMovedOn(operation, joined);
      if (joined && (isMoved || splitAgain(operation as TextEditEntry, joined))) {
        settled.add(joined);
        return !isMoved;
      }
      // The paragraph would bring back what can't be taken out of the other one.
      if (joined && !standsWhole(operation as TextEditEntry, joined)) {
        settled.add(joined);
        return false;
      }
      if (operation.type === 'elementDelete' && !settled.has(operation)) {
        const left = wordsLeftIn(operation, operations);
        if (left.size) return putRestBack(operation, left);
      }
      const halves = halvesOf(operation, operations);
      if (halves) for (const half of halves.operations) settled.add(half);
      return halves ? joinAgain(halves) : !settled.has(operation) && replayEntry(operation, side, generation);
    })
    .includes(true);
}

/** A step that takes an element out and puts it in elsewhere has moved it. Answers the half that puts it in now. */
function placeMovedTo(taking: UndoEntry, operations: readonly UndoEntry[], side: Side): ChildEntry | null {
  const [from, to] = sides(side, 'elementDelete', 'elementInsert').toReversed();
  if (taking.type !== from) return null;
  const id = idOfMarkup(markupIn(taking as ChildEntry));
  const isPlace = (other: UndoEntry): other is ChildEntry =>
    other.type === to && idOfMarkup(markupIn(other as ChildEntry)) === id;
  return (id && operations.find(isPlace)) || null;
}

/** Takes a moved element off the page, to be put in at its other place as it is now, with all that others wrote in it. */
function takeAlong(taking: ChildEntry, place: ChildEntry): boolean {
  const [written, wanted] = [taking, place].map((entry) => stripTransientEditorChrome(markupIn(entry)));
  if (!elementOf(place) || !takeChild(taking)) return false;
  const now = markupIn(taking);
  const markup = written === wanted ? now : (differenceIn(now, written!, wanted!, true) ?? now);
  if (place.type === 'elementDelete') place.deletedOuterHTML = markup;
  else place.insertedOuterHTML = markup;
  recountEntry(place);
  return true;
}

/** An AI edit is a list of changed elements, or the whole page before and after it. */
function showAiEdit(entry: AiEditEntry, side: Side, generation: number | undefined): boolean {
  const { fullSnapshotBefore: before, fullSnapshotAfter: after } = entry;
  if (before === undefined || after === undefined) return showAll(stepsOf(entry), side, generation);
  const [wanted, written] = sides(side, before, after);
  const othersWrote = generation !== undefined && generation < remoteGeneration();
  const now = stripTransientEditorChrome(document.documentElement.outerHTML);
  const page = differenceIn(now, written, wanted, othersWrote);
  if (page === null || page === now) return false;
  restoreDocumentFromSnapshot(page);
  sendUntold('body');
  return true;
}

function showDesign({ before, after, look }: DocDesignEntry, side: Side, othersWrote: boolean): boolean {
  const [design, written] = sides(side, before, after);
  // Others have chosen another one since.
  if (othersWrote && (wornDocDesign(document)?.slug ?? '') !== (written?.slug ?? '')) return false;
  if (!documents.applyDocDesign(document, design)) return false;
  sendContentChanged('body', { machine: true, docDesign: design });
  documents.schedulePagination();
  const root = document.querySelector('[data-lx-doc]');
  const [elementId, previousValue] = [root && elementIdOf(root), root?.getAttribute(DOC_LOOK_ATTR) ?? null];
  if (design || !elementId || previousValue === look) return true;
  // Without a design it has the look again that it had.
  const place = { elementId, attribute: DOC_LOOK_ATTR, cssSelector: '', domPath: [] };
  const timestamp = Date.now();
  showAttribute(
    { type: 'attributeChange', timestamp, ...place, previousValue, newValue: look },
    'after',
    false,
  );
  return true;
}

function showColours(entry: DeckRecolourEntry, side: Side): boolean {
  if (!layers.swapRecolourPlaces(entry.places, side)) return false;
  const deck = canvas.resolveDeckShell()?.root ?? document.body;
  sendContentChanged(buildCssSelector(deck), {
    machine: true,
    recolour: side === 'before' ? null : entry.rot,
    recolourId: entry.journalId,
  });
  return true;
}
