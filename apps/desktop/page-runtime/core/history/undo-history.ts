/**
 * The undo history of the page in this frame: what was done last is taken back first, and can be done again until
 * the person does something new. It holds a number of steps and a number of characters; beyond either the oldest go.
 *
 * A step as the person asks for it (`performUndo`, `performRedo`) closes what is being typed first, so that the newest
 * change is the one taken back; afterwards the caret is where the change is, and the shell hears what it was.
 */
import type { UndoState } from '#shared/frame/frame-channels.ts';
import type { CompositeEntry, UndoEntry } from '#shared/page/edit-operation.ts';
import { isByVyr } from '../ai-edits/ai-edit-entry.ts';
import { remoteGeneration } from '../collaboration/report-stamp.ts';
import { onHostMessage, postToHost } from '../frame/host-link.ts';
import { cancelDrags } from '../hover/gesture-phase.ts';
import { countIdentifiedElements, liveElementsByIds } from '../identity/live-elements.ts';
import { sheets } from '../neighbours/sheets.ts';
import { textEditing } from '../neighbours/text-editing.ts';
import { asOneChange } from '../operations/emit-operation.ts';
import { awaitedPageCame, awaitPage, forgetWaitingSteps, waitsForPage } from './awaited-page.ts';
import { installCarriedSteps, OVERTAKEN } from './carried-steps.ts';
import { endTypingNow, isTyping, joinCutTyping, watchTypingPauses } from './cut-typing.ts';
import {
  captureHistoryCaret,
  type LiveSelection,
  liveDocSelection,
  restoreHistoryCaret,
} from './history-caret.ts';
import { showHistoryChange, showOvertakenStep } from './history-notice.ts';
import { layers } from './layers.ts';
import { watchRemovals } from './removed-place.ts';
import { replayEntry } from './replay/replay-entry.ts';
import { joinTypingRuns, noteTypingRun } from './replay/typing-runs.ts';
import type { Side } from './replay/wanted-side.ts';
import { holdStageOfStep } from './step-stage.ts';
import { overBudget, UNDO_BUDGET_CHARS, UNDO_MAX_STEPS, UNDO_MIN_KEEP } from './undo-budget.ts';
import { captureWrittenPlace, reopenWrittenPlace, type WrittenPlace } from './written-place.ts';
import {
  elementInHand,
  inHandBehind,
  keepWrittenSelection,
  leaveLastStep,
  settleLastStep,
  watchWrittenSelection,
  writtenLine,
  writtenSelection,
} from './written-selection.ts';

export class UndoManager {
  /** Oldest first; the last entry is undone next. */
  undoStack: UndoEntry[] = [];
  /** The last entry is redone next. */
  redoStack: UndoEntry[] = [];
  maxSize = UNDO_MAX_STEPS;
  /** How many undos were made in a row. */
  undoChain = 0;
  #gathered: UndoEntry[] | null = null;

  /** Records the entry as one undo step. It posts nothing to the shell but the state of the history. */
  push(entry: UndoEntry): void {
    if (this.#gathered) {
      this.#gathered.push(entry);
      restartTypingAfter(entry);
      return;
    }
    restartTypingAfter(this.#keep(entry));
  }

  #keep(entry: UndoEntry): UndoEntry {
    entry.__rg = remoteGeneration();
    const step = withFollowers(entry);
    if (isTyping(step)) noteTypingRun(step);
    const joined = joinCutTyping(this.undoStack.at(-1), step);
    if (!isByVyr(step)) keepWrittenSelection(joined ?? step, joined && this.undoStack.at(-1)!);
    if (joined) joinTypingRuns(joined, this.undoStack.pop()!, step);
    this.undoStack.push(joined ?? step);
    if (this.undoStack.length > this.maxSize) this.undoStack.shift();
    this.undoStack.splice(0, overBudget(this.undoStack, UNDO_BUDGET_CHARS, UNDO_MIN_KEEP));
    if (step.type === 'aiEdit') this.evictHeavyEntries();
    this.#leaveRedo(step);
    if (!isByVyr(step)) forgetWaitingSteps();
    this.undoChain = 0;
    this.broadcast('push', step.type);
    return step;
  }

  /**
   * Whoever does something new is done with what they took back. What Vyr does comes by itself: theirs stays, to be done again beside
   * it. Only whoever took back Vyr's own work, and has it done anew, doesn't want the first again.
   */
  #leaveRedo(step: UndoEntry): void {
    if (!isByVyr(step) || this.redoStack.some(isByVyr)) this.redoStack = [];
    for (const undone of this.redoStack) undone.__rg = OVERTAKEN;
  }

  /** Whatever is recorded while the change runs is one step. */
  together<T>(label: string, change: () => T): T {
    if (this.#gathered) return change();
    const gathered: UndoEntry[] = [];
    this.#gathered = gathered;
    try {
      return change();
    } finally {
      this.#gathered = null;
      const operations = gathered.flatMap((entry) => (entry.type === 'composite' ? entry.operations : [entry]));
      if (gathered.length === 1) this.#keep(gathered[0]!);
      else if (gathered.length) this.#keep({ type: 'composite', timestamp: Date.now(), label, operations });
    }
  }

  /** Takes the newest step back. Answers whether the page changed. */
  undo(): boolean {
    const entry = this.undoStack.pop();
    if (!entry) return false;
    const changed = shown(entry, 'before');
    this.redoStack.push(entry);
    this.undoChain++;
    this.broadcast('undo', entry.type);
    return changed;
  }

  /** Does the step again that was taken back last. Answers whether the page changed. */
  redo(): boolean {
    const entry = this.redoStack.pop();
    if (!entry) {
      console.debug('[UndoManager] redo: stack empty, nothing to redo');
      return false;
    }
    const { changed, done } = this.applyForward(entry);
    this.undoStack.push(done);
    this.undoChain = 0;
    this.broadcast('redo', entry.type);
    return changed;
  }

  /** Shows the side after an entry, and answers the entry that takes it back. */
  applyForward(entry: UndoEntry): { changed: boolean; done: UndoEntry } {
    return { changed: shown(entry, 'after'), done: entry };
  }

  /**
   * Whole pages are heavy: only the newest few stay. An older one goes with everything below it, because a history
   * with a hole in it leads to pages that never were.
   */
  evictHeavyEntries(): void {
    const heavy = this.undoStack.flatMap((entry, at) => (isWholePage(entry) ? [at] : []));
    const newestToGo = heavy.at(-1 - WHOLE_PAGES_KEPT);
    if (newestToGo !== undefined) this.undoStack.splice(0, newestToGo + 1);
  }

  /** Tells the shell what happened to the history, for its counters. */
  broadcast(lastOp: 'push' | 'undo' | 'redo', opType: string): void {
    const elementsOnPage = countIdentifiedElements();
    postToHost('undo-state', { lastOp, opType, undoDepth: this.undoChain, elementsOnPage } as UndoState);
  }
}

export const undoManager = new UndoManager();

export function installUndoHistory(): void {
  watchRemovals();
  watchTypingPauses();
  watchWrittenSelection();
  // Typing is a step only when the person pauses.
  document.addEventListener('input', forgetWaitingSteps, true);
  onHostMessage('toolbar:undo', performUndo);
  onHostMessage('toolbar:redo', performRedo);
  onHostMessage('history:page-designed', (step) =>
    undoManager.push({ type: 'pageDesign', timestamp: Date.now(), ...step }),
  );
  installCarriedSteps(() => undoManager.undoStack);
  onHostMessage('history:page-shown', ({ hasChanged }) => {
    awaitedPageCame();
    if (!hasChanged) showOvertakenStep();
  });
}

export function performUndo(): void {
  if (waitsForPage(performUndo)) return;
  // What was done last is what the hand is doing.
  if (cancelDrags()) return;
  if (layers.takeInnerStep('undo')) return;
  layers.noteEditorUndo();
  const left = closeTyping();
  const { undoStack } = undoManager;
  console.debug('[undo] performUndo called. Stack size:', undoStack.length, 'top:', undoStack.at(-1)?.type);
  takeStep('undo', left);
}

export function performRedo(): void {
  if (waitsForPage(performRedo)) return;
  if (cancelDrags()) return;
  if (layers.takeInnerStep('redo')) return;
  takeStep('redo', closeTyping());
}

/** Runs after every undo and redo, before the caret is put back: the page has changed under what is shown over it. */
export function afterHistoryStep(follow: () => void): void {
  followers.push(follow);
}

/** Finds further operations that belong to the same step as an entry. */
export type UndoFollowers = (entry: UndoEntry) => UndoEntry[];

/** Answers how to leave. */
export function addUndoFollowers(find: UndoFollowers): () => void {
  undoFollowers.add(find);
  return () => void undoFollowers.delete(find);
}

const followers: (() => void)[] = [];
const undoFollowers = new Set<UndoFollowers>();
const WHOLE_PAGES_KEPT = 5;

function withFollowers(entry: UndoEntry): UndoEntry {
  const followers = entry.type === 'aiEdit' ? [] : [...undoFollowers].flatMap((find) => find(entry));
  if (!followers.length) return entry;
  if (entry.type === 'composite') {
    entry.operations.push(...followers);
    return entry;
  }
  const step: CompositeEntry & Pick<UndoEntry, '__rg'> = {
    type: 'composite',
    timestamp: Date.now(),
    ...('label' in entry && typeof entry.label === 'string' ? { label: entry.label } : {}),
    operations: [entry, ...followers],
    __rg: entry.__rg,
  };
  return step;
}

/**
 * A step that fails half-way still counts as taken: the next one must not try it again. What couldn't be taken back, because others have
 * changed it, is still there, and isn't done a second time.
 */
function shown(entry: UndoEntry, side: Side): boolean {
  if (untouched.delete(entry)) return false;
  try {
    const changed = asOneChange(() => replayEntry(entry, side), true);
    if (!changed && isOvertaken(entry)) untouched.add(entry);
    return changed;
  } catch (error) {
    console.error('[UndoManager] a step could not be replayed:', String(error).slice(0, 200));
    return false;
  }
}

/** Steps that have changed nothing when they were taken back or done again last. */
const untouched = new WeakSet<UndoEntry>();

/** Others have changed the page since. */
function isOvertaken({ __rg: generation }: UndoEntry): boolean {
  return generation !== undefined && generation < remoteGeneration();
}

function isWholePage(entry: UndoEntry): boolean {
  return entry.type === 'aiEdit' && typeof entry.fullSnapshotBefore === 'string';
}

/**
 * A change inside the text that is being typed in now has a step of its own. Typing starts anew after it, or the next
 * typing step would hold the same change again.
 */
function restartTypingAfter(entry: UndoEntry): void {
  const editing = textEditing.editingElement();
  if (!editing || !textEditing.isCaretTextHost(editing) || layers.isSheetTab(editing)) return;
  if (!changesTypedText(entry, editing)) return;
  try {
    (editing as { __veskaruneCheckpointCancel?: () => void }).__veskaruneCheckpointCancel?.();
    layers.restartTypingStep();
  } catch {
    // The next typing step then also holds this change.
  }
}

function changesTypedText(entry: UndoEntry, editing: Element): boolean {
  if (entry.type === 'formatChange') return entry.previousInnerHTML !== entry.newInnerHTML;
  if (entry.type !== 'elementReplace' || entry.previousOuterHTML === entry.newOuterHTML) return false;
  const el = entry.elementId ? liveElementsByIds([entry.elementId])[0] : undefined;
  return el !== undefined && el !== editing && editing.contains(el) && !el.closest('table');
}

interface LeftPlace {
  selection: LiveSelection | null;
  written: WrittenPlace | null;
  /** The id of an element that was selected as a whole. */
  inHand: string | null;
  wasInCell: boolean;
}

/** Answers where the person was, because closing can lose it. */
function closeTyping(): LeftPlace {
  const selection = liveDocSelection();
  const inHand = elementInHand();
  endTypingNow();
  settleLastStep();
  try {
    layers.flushSheetEntry();
  } catch {
    // The step then takes back what was committed before.
  }
  const editing = textEditing.editingElement();
  const isClosed = editing !== null && !layers.isSheetTab(editing);
  const written = isClosed ? captureWrittenPlace() : null;
  const wasInCell = isClosed && sheets.sheetEntryCell(editing) === editing;
  if (isClosed) textEditing.stopTextEditing();
  leaveLastStep();
  layers.joinColumnParts(document);
  return { selection, written, inHand, wasInCell };
}

function takeStep(dir: 'undo' | 'redo', { selection, written, inHand, wasInCell }: LeftPlace): void {
  const entry = (dir === 'undo' ? undoManager.undoStack : undoManager.redoStack).at(-1);
  const caret = captureHistoryCaret(entry, selection);
  const showPart = holdStageOfStep(entry);
  if (entry?.type === 'pageDesign') awaitPage();
  const changed = dir === 'undo' ? undoManager.undo() : undoManager.redo();
  const isElsewhere = changed && showPart();
  for (const follow of followers) follow();
  const side = dir === 'undo' ? 'before' : 'after';
  const known = entry ? writtenSelection(entry, side) : null;
  restoreHistoryCaret(caret, known);
  // Whoever had left the text, and had nothing else in hand, has lost no place by an undo.
  const mayWrite = dir === 'redo' || written !== null || inHand !== null;
  reopenWrittenPlace(
    isElsewhere ? null : written,
    known,
    entry && mayWrite ? writtenLine(entry, side) : null,
    dir === 'redo' && entry ? inHandBehind(entry) : inHand,
  );
  // Only a step that changes cells leads into one of them.
  if (wasInCell) sheets.typeOnInCell();
  if (entry && changed) showHistoryChange(entry, dir);
  else if (entry && isOvertaken(entry)) showOvertakenStep();
}
