/**
 * A newer version of the open page arrives from the shell, mostly because a collaborator wrote in it. It takes the
 * place of what is shown without a reload; what the person is typing, the caret and the selection stay.
 */
import type { FrameDocMeta } from '#shared/frame/report-stamp.ts';
import { authoredChildren, authoredParent } from '#shared/page/dom/authored-tree.ts';
import { elementsHolding } from '#shared/page/dom/id-marks.ts';
import { readParsedHtml } from '#shared/page/dom/parsed-html.ts';
import type { EditOp } from '#shared/page/edit-operation.ts';
import { ENTERING_ATTR } from '#shared/page/editor-marks.ts';
import { ELEMENT_ID_ATTRS } from '#shared/page/element-id.ts';
import { SHEET_HEAD_ATTR } from '#shared/sheets/grid-attrs.ts';
import { SHEET_PADCOL_ATTR } from '#shared/sheets/pad-marks.ts';
import { sendUntold } from '../frame/content-report.ts';
import { drawsItself } from '../frame/drawing-scripts.ts';
import { onHostMessage, postToHost } from '../frame/host-link.ts';
import { isTypingNow, noteCutTyping } from '../history/cut-typing.ts';
import { layers } from '../history/layers.ts';
import { keepingStage, ON_STAGE_ATTR } from '../history/page-snapshot.ts';
import { noteMovedBlocks } from '../history/replay/moved-words.ts';
import { undoManager } from '../history/undo-history.ts';
import { buildCssSelector } from '../identity/element-selectors.ts';
import { liveElementsByIds } from '../identity/live-elements.ts';
import { writeAt } from '../input/write-at.ts';
import { multiSelectedElements } from '../multi-selection/selected-elements.ts';
import { canvas } from '../neighbours/canvas.ts';
import { documents } from '../neighbours/documents.ts';
import { sheets } from '../neighbours/sheets.ts';
import { textEditing } from '../neighbours/text-editing.ts';
import { emitOperation, tellOperation } from '../operations/emit-operation.ts';
import { putInner } from '../operations/put-inner.ts';
import { elementInsertOp } from '../operations/record-edit.ts';
import { selectedElement } from '../selection/selected-element.ts';
import { reattachSelectionAfterSwap, replaceBody, selectionKeyOf, swapBodyAround } from './body-swap.ts';
import { besideComposing, changesComposed, installComposing } from './composing.ts';
import { installDeletedPlaces, noteDeletedPlace, typingPlace } from './deleted-place.ts';
import { BODY, elementKeyFns } from './element-keys.ts';
import { goHomeWithThem, goOnBesideThem, hasLostCaret, wordsAround } from './joined-typing.ts';
import {
  captureTyping,
  cleanInner,
  type KeptTyping,
  keepTyping,
  nameNewParagraphs,
  noteTypingStart,
  reinstateTyping,
} from './kept-typing.ts';
import { carryLeftTyping, type LeftTyping } from './left-typing.ts';
import { differingBlocks, mergeDrawing, mergeTyping } from './merge-typing.ts';
import { mergeWritten } from './merge-written.ts';
import { captureOrphan, reportReturned, returnOrphan } from './orphaned-typing.ts';
import { type ChangedPlace, changedPlaces, forgetOwnChanges, noteChangedElement } from './own-changes.ts';
import { withOneValueEach } from './own-values.ts';
import { followHead, noteAuthoredHead } from './page-head.ts';
import type { KnownInner } from './partly-reported.ts';
import {
  frameStanding,
  noteCellsApplied,
  noteDocumentApplied,
  noteReportedAgain,
  showAppliedSeq,
  unheardElements,
} from './report-stamp.ts';
import { forgetHeard } from './unheard-operations.ts';
import { VersionBefore } from './version-before.ts';
import { noteWordAhead, wordsBehindCaret } from './word-ahead.ts';

/** Listens for what the shell says about the content of the page. */
export function installNewContent(): void {
  installComposing();
  installDeletedPlaces();
  onHostMessage('set-content', (html, meta) =>
    besideComposing(
      () => applyNewContent(html, meta),
      () => changesComposed(html, meta?.toBefore),
      meta?.isFromFile,
    ),
  );
  showAppliedSeq();
  onHostMessage('apply-remote-operation', (op, meta) => besideComposing(() => applyRemoteOperation(op, meta)));
  onHostMessage('page:read', (ids) => besideComposing(() => tellPage(ids)));
  if (document.readyState === 'loading') document.addEventListener('DOMContentLoaded', noteAuthoredHead);
  else noteAuthoredHead();
}

/** Shows this version of the page. Words that it lacks, because they were typed meanwhile, are reported again. */
export function applyNewContent(html: string, meta: FrameDocMeta): void {
  if (typeof html !== 'string' || !html.trim()) return;
  const selected = selectedElement && selectionKeyOf(selectedElement);
  const multiSelected = multiSelectedElements.map(selectionKeyOf);
  const arrivals = new MutationObserver(() => {});
  arrivals.observe(document.body, { childList: true, characterData: true, subtree: true });
  const newest = undoManager.undoStack.at(-1);
  const editing = textEditing.editingElement();
  const wasTyping = editing !== null;
  // Whoever writes a formula may be looking at another sheet.
  const wasSeen = wasTyping && (!editing.closest(PART) || editing.closest(`[${ON_STAGE_ATTR}]`) !== null);
  const behindCaret = wasTyping ? wordsBehindCaret() : null;
  const place = typingPlace();
  layers.besideTyping(() => {
    const typed = undoManager.undoStack.at(-1);
    if (typed && typed !== newest) noteCutTyping(typed);
    layers.joinColumnParts(document);
    const followRow = sheets.holdRowOfEntry();
    takeIn(html, meta);
    followRow();
    sheets.bringBackUnheard(meta?.ack);
  });
  const changes = arrivals.takeRecords();
  const added = changes.flatMap(({ addedNodes }) => [...addedNodes]);
  arrivals.disconnect();
  noteMovedBlocks(changes);
  // What the person was typing in is gone. The next key must not write in what has taken its place.
  const isOver = wasTyping && !textEditing.editingElement();
  noteDeletedPlace(place, changes);
  noteWordAhead(isOver ? null : behindCaret);
  if (wasSeen) stayWithWords();
  reattachSelectionAfterSwap(selected && isOver ? { ...selected, path: [] } : selected, multiSelected);
  enliven(added.filter((node) => node instanceof Element && node.isConnected) as Element[]);
}

/** Others have taken away the tab in which the person is typing, and it has come back with their words: another one is shown by now. */
function stayWithWords(): void {
  const editing = textEditing.editingElement();
  if (!editing?.isConnected || !canvas.stagePartOf(editing)) return;
  // What can't be seen can't have the keyboard.
  const selection = document.getSelection();
  const place = selection?.rangeCount ? selection.getRangeAt(0).cloneRange() : null;
  writeAt(editing, place && editing.contains(place.startContainer) ? place : null);
}

const PART = '[data-lx-doc-tab], [data-lx-sheet-tab], [data-lumivex-slide]';

/** A collaborator's sheet cells come at once; every other change comes with the next version of the page. */
export function applyRemoteOperation(op: EditOp, meta?: FrameDocMeta): void {
  if (op?.type !== 'sheetCells' || typeof op.tableId !== 'string') return;
  const table = elementsHolding(document, op.tableId)[0];
  if (table) sheets.applyRemoteSheetCells(table, op, meta?.ack);
  if (!meta) return;
  noteCellsApplied(meta.seq);
  postToHost('frame:took-cells', frameStanding());
}

const { keyOf, find } = elementKeyFns(ELEMENT_ID_ATTRS);

function takeIn(html: string, meta: FrameDocMeta): void {
  const editing = textEditing.editingElement();
  const words = wordsAround(editing);
  forgetHeard(meta?.ack);
  const before = meta?.toBefore ? new VersionBefore(html, meta.toBefore, meta.kept, find) : null;
  const { orphan, hasTyped } =
    before && drawsItself()
      ? takeInWritten(html, meta, before, editing)
      : takeInAll(html, meta, before, editing);
  if (!editing) return;
  if (editing.isConnected && !hasLostCaret(editing, words)) {
    goHomeWithThem(editing);
    return;
  }
  if (orphan && returnOrphan(orphan, find)) {
    noteTypingStart(editing);
    reportReturned(editing);
    return;
  }
  layers.forgetEditing();
  goOnBesideThem(words, hasTyped);
}

/** Where scripts draw, only what is new is shown. */
function takeInWritten(html: string, meta: FrameDocMeta, before: VersionBefore, editing: HTMLElement | null) {
  const told = readParsedHtml(html, (incoming) => {
    const told = mergeWritten(editing, before, incoming);
    followHead(incoming);
    return told;
  });
  before.release();
  forgetOwnChanges();
  noteDocumentApplied(meta.seq, null);
  for (const op of told) tellOperation(op);
  return { orphan: null, hasTyped: told.length > 0 };
}

function takeInAll(
  html: string,
  meta: FrameDocMeta,
  before: VersionBefore | null,
  editing: HTMLElement | null,
) {
  const { kept, orphan, left } = readParsedHtml(html, (incoming) => {
    const { kept, left } = before
      ? mergeOwnChanges(changesIn(editing, incoming), editing, before, isInWord(editing, meta))
      : {
          left: carryLeftTyping(editing, incoming, keyOf, find, meta),
          kept: captureTyping(editing, incoming, keyOf, find, meta),
        };
    // A sheet puts the whole row or column back: a cell alone would move those behind it.
    const orphan = kept || isSheetCell(editing) ? null : captureOrphan(editing, keyOf, meta);
    before?.release();
    keepingStage(() => {
      if (!kept || !swapBodyAround(kept, incoming, find)) replaceBody(incoming);
    });
    followHead(incoming);
    return { kept, orphan, left };
  });
  forgetOwnChanges();
  const hasTyped = reinstateTyping(kept, find);
  noteDocumentApplied(meta?.seq, kept && { el: kept.el, inner: kept.remoteInner });
  if (hasTyped) reportUnsent(kept!);
  for (const typed of left) reportLeft(typed);
  return { orphan, hasTyped };
}

/** Of a word whose last letters the shell hasn't heard, these alone would stay when an earlier version comes back. */
function isInWord(editing: HTMLElement | null, { isFromFile, ack }: FrameDocMeta): boolean {
  return isTypingNow() || (isFromFile === true && editing !== null && unheardElements(ack).includes(editing));
}

/** Puts everything that the person has changed since the version before into the newer one. */
function mergeOwnChanges(
  places: readonly ChangedPlace[],
  editing: HTMLElement | null,
  before: VersionBefore,
  isWriting: boolean,
): { kept: KeptTyping | null; left: LeftTyping[] } {
  let kept: KeptTyping | null = null;
  const left: LeftTyping[] = [];
  for (const place of places) {
    const { el, key, counterpart } = place;
    const was = before.innerOf(counterpart, key);
    if (el.contains(editing)) {
      kept = keepTyping(place, was, isWriting);
      continue;
    }
    const remoteInner = cleanInner(counterpart);
    const merge = el.matches('[data-lx-draw]') ? mergeDrawing : mergeExactly;
    const merged = was && merge(...withOneValueEach(place, [was.inner, cleanInner(el), remoteInner]), was.kept);
    if (merged === null || merged === remoteInner) continue;
    putInner(counterpart, merged);
    nameNewParagraphs(counterpart, merged);
    left.push({ key, remoteInner });
  }
  return { kept, left };
}

function changesIn(editing: HTMLElement | null, incoming: Document): ChangedPlace[] {
  return changedPlaces(isLeftOut(editing, incoming) ? null : editing, incoming, keyOf, find);
}

/**
 * A spare cell is in no version yet: it stays where it is, with what is typed in it, when a row comes there. One whose column others
 * have deleted comes back with that.
 */
function isLeftOut(editing: HTMLElement | null, incoming: Document): boolean {
  if (!editing || !isSheetCell(editing)) return false;
  const [key, rowKey] = [keyOf(editing), keyOf(editing.parentElement!)];
  if (!key || find(incoming, key)) return !key;
  const row = rowKey && find(incoming, rowKey);
  // In a long sheet, only this window has given the cell an id.
  return row ? savedCells(row) < savedCells(editing.parentElement!) : false;
}

function savedCells(row: Element): number {
  return row.querySelectorAll(`:scope > :is(td, th):not([${SHEET_PADCOL_ATTR}], [${SHEET_HEAD_ATTR}])`).length;
}

function isSheetCell(editing: HTMLElement | null): boolean {
  return editing !== null && sheets.sheetEntryCell(editing) === editing;
}

const mergeExactly = (was: string, mine: string, theirs: string, kept?: KnownInner['kept']) =>
  mergeTyping(was, mine, theirs, true, false, kept);

/**
 * The shell learns what was typed in the element and is not in the version that it sent. What is being typed into a sheet's cell
 * it hears whole, at the end.
 */
function reportUnsent({ el, remoteInner }: KeptTyping): void {
  if (el.hasAttribute(ENTERING_ATTR)) return;
  noteChangedElement(el);
  const elements = differingBlocks(el, remoteInner);
  sendUntold(buildCssSelector(el), elements ?? undefined);
}

function reportLeft({ key, remoteInner }: LeftTyping): void {
  const el = key === BODY ? document.body : find(document, key);
  if (!el) return;
  noteChangedElement(el);
  sendUntold(buildCssSelector(el), el === document.body ? undefined : [el]);
  noteReportedAgain(el, remoteInner);
}

/** The shell wants elements that it doesn't know. Where scripts draw, it names them: whoever has written in them has made them their own. */
function tellPage(ids?: readonly string[]): void {
  // It must not seem to have taken words from this report that it left out.
  textEditing.tellTyped();
  if (!ids) sendUntold('body');
  for (const el of liveElementsByIds(ids)) {
    const parent = authoredParent(el);
    if (parent) emitOperation(elementInsertOp(parent, authoredChildren(parent).indexOf(el), ''));
  }
}

/** Scripts do not run in what was put in: embeds, cards, slides and sheets are brought to life by their owners. */
function enliven(added: readonly Element[]): void {
  const { __veskaruneHydrateCards: hydrateCards } = window as { __veskaruneHydrateCards?: unknown };
  const steps = [
    () => {
      for (const el of added) documents.hydrateEmbedsIn(el);
    },
    () => added.length && typeof hydrateCards === 'function' && hydrateCards(),
    () => canvas.refreshDeckShell(),
    () => canvas.keepDrawingOpen(),
    () => layers.repairSheets(true),
    () => sheets.settleResults(),
    () => layers.refreshSheetChartsSoon(),
    () => documents.armDocumentWritingSurface(true),
    () => documents.schedulePagination(),
  ];
  for (const step of steps) {
    try {
      step();
    } catch (error) {
      console.warn('[set-content] a part of the new page did not start:', String(error).slice(0, 120));
    }
  }
}
