/**
 * The insert caret: a blinking bar between the blocks of a free page, where the browser has no caret. It shows where the
 * next thing goes, and whoever types there begins a new paragraph. Documents and slides have carets of their own.
 */

import { commandLetter } from '#shared/frame/command-letter.ts';
import { authoredChildren } from '#shared/page/dom/authored-tree.ts';
import { sendContentChanged } from '../../core/frame/content-report.ts';
import {
  __EDITOR_MODE_DETECT__,
  __EDITOR_READONLY,
  waitsForTouchEditing,
} from '../../core/frame/frame-state.ts';
import { chromeElement, chromeStyle, elementOf, isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { undoManager } from '../../core/history/undo-history.ts';
import { findInteractiveElement } from '../../core/hygiene/interactive-elements.ts';
import { getOrAssignElementId } from '../../core/identity/element-ids.ts';
import { buildCssSelector } from '../../core/identity/element-selectors.ts';
import { takeKeyboardHere } from '../../core/input/write-at.ts';
import { playOwns } from '../../core/locks/play-objects.ts';
import { multiSelectedElements } from '../../core/multi-selection/selected-elements.ts';
import { canvas } from '../../core/neighbours/canvas.ts';
import { pushElementInsert } from '../../core/operations/record-edit.ts';
import { selectedElement } from '../../core/selection/selected-element.ts';
import { editingElement } from '../session/editing-state.ts';
import { caretContextFor, isBlank } from '../session/text-hosts.ts';
import { startTextEditing } from '../session/text-session.ts';
import { caretAtBlockStart } from './block-edges.ts';
import { INSERT_BLOCK_SEL, nearestInsertBlock } from './insert-blocks.ts';

/** A place before or behind a block. */
export interface InsertGap {
  ref: Element;
  after: boolean;
}

/** Where the caret stands. */
export let insertCaretRange: Range | null = null;
export let insertCaretGap: InsertGap | null = null;

export function installInsertCaret(): void {
  document.addEventListener(
    'mousedown',
    (event) => !isOverlayElement(event.target) && clearInsertCaret(),
    true,
  );
  document.addEventListener('click', (event) => setTimeout(standWhereClicked, 0, event), true);
  document.addEventListener('keydown', onKey, true);
  document.addEventListener('selectionchange', () => editingElement && clearInsertCaret());
  document.addEventListener('scroll', repositionInsertCaret, { capture: true, passive: true });
  addEventListener('resize', repositionInsertCaret);
}

/** Puts the caret into the gap at a point of the window, else into the text there, else behind the element's block. */
export function setInsertCaret(x: number, y: number, target?: Element | null): void {
  insertCaretGap = gapInsertTarget(x, y);
  insertCaretRange = insertCaretGap ? rangeOf(insertCaretGap) : textRangeAt(x, y);
  if (!insertCaretRange && target && !isOverlayElement(target)) {
    const block = nearestInsertBlock(target);
    insertCaretGap = block && { ref: block, after: true };
    insertCaretRange = insertCaretGap && rangeOf(insertCaretGap);
  }
  if (!insertCaretRange && isEmptyPage()) {
    insertCaretRange = document.createRange();
    insertCaretRange.setStart(document.body, 0);
  }
  if (!insertCaretRange) {
    clearInsertCaret();
    return;
  }
  if (!insertCaretEl?.isConnected) insertCaretEl = drawBar();
  repositionInsertCaret();
  // The frame keeps the keyboard, and no element of the page has it.
  takeKeyboardHere();
  (document.activeElement as HTMLElement | null)?.blur();
}

export function clearInsertCaret(): void {
  insertCaretRange = null;
  insertCaretGap = null;
  if (insertCaretEl) insertCaretEl.style.display = 'none';
}

/** Moves the bar to its place, or hides it while that can't be seen. */
export function repositionInsertCaret(): void {
  if (!insertCaretRange || !insertCaretEl) return;
  const { style } = insertCaretEl;
  const box = placeOnScreen();
  const isSeen = box && box.bottom >= 0 && box.top <= innerHeight && box.right >= 0 && box.left <= innerWidth;
  style.display = isSeen ? 'block' : 'none';
  if (!isSeen) return;
  style.left = `${box.left}px`;
  style.top = `${box.height ? box.top : box.top - 2}px`;
  style.height = `${Math.min(40, Math.max(16, box.height || 18))}px`;
}

/** The gap between two blocks at a point. Null inside a block, and where a single block stands. */
export function gapInsertTarget(x: number, y: number): InsertGap | null {
  const top = document.elementFromPoint(x, y);
  if (!top || isOverlayElement(top)) return null;
  const around = nearestInsertBlock(top) ?? (top === document.documentElement ? document.body : top);
  const blocks = authoredChildren(around)
    .filter((el) => el.localName !== 'script')
    .map((ref) => ({ ref, box: ref.getBoundingClientRect() }));
  if (blocks.length < 2 || blocks.some(({ box }) => holds(box, x, y))) return null;
  const far = ({ left, top, width, height }: DOMRect) => Math.hypot(left + width / 2 - x, top + height / 2 - y);
  const [nearest] = blocks.filter(({ box }) => box.width || box.height).sort((a, b) => far(a.box) - far(b.box));
  if (!nearest) return null;
  const { ref, box } = nearest;
  return { ref, after: x > box.right || (x >= box.left && y > box.bottom) };
}

/** A new paragraph at the caret, open for typing. Null while something else is being written in. */
export function createTextElementAtInsertCaret(): HTMLElement | null {
  if (editingElement || !(insertCaretRange || insertCaretGap)) return null;
  const line = document.createElement('p');
  line.setAttribute('style', BLENDS_IN);
  line.append(document.createElement('br'));
  if (!insertAtInsertCaret(line)) return null;
  const parent = line.parentElement;
  if (!parent) {
    line.remove();
    return null;
  }
  getOrAssignElementId(line);
  pushElementInsert(parent, authoredChildren(parent).indexOf(line), line.outerHTML);
  const insertion = undoManager.undoStack.at(-1);
  startTextEditing(line);
  sendContentChanged(buildCssSelector(parent), { elements: [line] });
  line.addEventListener('blur', () => setTimeout(takeBackEmpty, 0, line, insertion), { once: true });
  return line;
}

/** For a command that makes something of a line: where nobody writes and nothing is selected, a new one is meant. */
export function openAtInsertCaret(): void {
  if (!selectedElement && !multiSelectedElements.length) createTextElementAtInsertCaret();
}

/** Answers false when the caret stands nowhere. A block goes beside the text in which the caret stands. */
export function insertAtInsertCaret(el: Element): boolean {
  const gap = gapAtCaret();
  const isFirst = !gap && insertCaretRange !== null && isEmptyPage();
  clearInsertCaret();
  if (isFirst) document.body.prepend(el);
  if (!gap) return isFirst;
  let { ref } = gap;
  while (ref.parentElement?.matches(KEEPS_TO_ITSELF)) ref = ref.parentElement;
  const place = edgeOfWords(ref, gap.after);
  if (gap.after) place.after(el);
  else place.before(el);
  return true;
}

/** Scripts, the program's own among them, are nothing that one sees. */
function isEmptyPage(): boolean {
  const { body } = document;
  return (
    authoredChildren(body).every((el) => el.matches('script, style, link, template')) &&
    [...body.childNodes].every((node) => !(node instanceof Text) || isBlank(node))
  );
}

/** An element among loose words is a part of their line: nothing goes between them, but before or behind all of it. */
function edgeOfWords(el: Element, after: boolean): ChildNode {
  const isInLine = (node: ChildNode | null): node is ChildNode =>
    node !== null && !isOverlayElement(node) && !(node instanceof Element && node.matches(INSERT_BLOCK_SEL));
  if (!isInLine(el)) return el;
  let [first, last]: ChildNode[] = [el, el];
  while (isInLine(first!.previousSibling)) first = first!.previousSibling;
  while (isInLine(last!.nextSibling)) last = last!.nextSibling;
  let hasWords = false;
  for (let node: ChildNode | null = first!; node; node = node === last ? null : node.nextSibling)
    hasWords ||= node instanceof Text && !isBlank(node);
  if (!hasWords) return el;
  return after ? last! : first!;
}

/** Nothing but their own rows can stand in these. */
const KEEPS_TO_ITSELF = 'ul, ol, dl, table, thead, tbody, tfoot, tr';

/** The margin that browsers give a page. */
const EDGE_PX = 8;

const BLENDS_IN =
  'margin: 0.5em 0; padding: 0; min-height: 1.2em; color: inherit; font-family: inherit; font-size: inherit; line-height: inherit;';

let insertCaretEl: HTMLElement | null = null;

function gapAtCaret(): InsertGap | null {
  if (insertCaretGap) return insertCaretGap.ref.isConnected ? insertCaretGap : null;
  const range = insertCaretRange;
  const ref = range?.startContainer.isConnected ? nearestInsertBlock(range.startContainer) : null;
  return ref && range ? { ref, after: !caretAtBlockStart(range, ref) } : null;
}

function rangeOf({ ref, after }: InsertGap): Range | null {
  if (!document.body.contains(ref) || ref === document.body) return null;
  const range = document.createRange();
  if (after) range.setStartAfter(ref);
  else range.setStartBefore(ref);
  range.collapse(true);
  return range;
}

/** Beside a text the browser answers the text; what is meant there is the place beside it. */
function textRangeAt(x: number, y: number): Range | null {
  const place = document.caretPositionFromPoint(x, y);
  if (!place || isOverlayElement(place.offsetNode)) return null;
  const block = nearestInsertBlock(place.offsetNode);
  const box = block?.getBoundingClientRect();
  if (block && box && !holds(box, x, y)) {
    insertCaretGap = { ref: block, after: y > box.bottom || (y >= box.top && x > box.right) };
    return rangeOf(insertCaretGap);
  }
  const range = document.createRange();
  range.setStart(place.offsetNode, place.offset);
  return range;
}

function holds({ left, right, top, bottom }: DOMRect, x: number, y: number): boolean {
  return x >= left && x <= right && y >= top && y <= bottom;
}

/** A gap has no height of its own: the bar stands in the middle between the two blocks. */
function placeOnScreen(): DOMRect | null {
  const range = insertCaretRange!;
  const gap = insertCaretGap;
  if (!gap) {
    const box = range.getBoundingClientRect();
    if (box.width || box.height) return box;
    const block = nearestInsertBlock(range.startContainer);
    return block?.getBoundingClientRect() ?? (isEmptyPage() ? new DOMRect(EDGE_PX, EDGE_PX, 2, 18) : null);
  }
  if (!gap.ref.isConnected) return null;
  const box = gap.ref.getBoundingClientRect();
  const beside = (
    gap.after ? gap.ref.nextElementSibling : gap.ref.previousElementSibling
  )?.getBoundingClientRect();
  const isInRow = beside && beside.height > 0 && beside.top < box.bottom && beside.bottom > box.top;
  const isRtl = getComputedStyle(gap.ref.parentElement!).direction === 'rtl';
  if (isInRow) {
    const [first, second] = box.left < beside.left ? [box, beside] : [beside, box];
    return new DOMRect((first.right + second.left) / 2 - 1, box.top, 2, box.height);
  }
  const edge = gap.after ? box.bottom : box.top;
  const other = beside?.height ? (gap.after ? beside.top : beside.bottom) : edge + (gap.after ? 18 : -18);
  return new DOMRect(isRtl ? box.right - 2 : box.left, (edge + other) / 2 - 9, 2, 18);
}

function drawBar(): HTMLElement {
  chromeStyle(
    'qz-caret-kf',
    'insert-caret-kf',
    '@keyframes qz-caret-blink { 0%, 49.9% { opacity: 1 } 50%, 100% { opacity: 0.15 } }',
  );
  const bar = chromeElement('div', 'insert-caret');
  bar.style.cssText =
    'all: initial; position: fixed; z-index: 2147483640; width: calc(2px * var(--lx-ui-zoom, 1)); border-radius: 1px;' +
    'background: #0f766e; box-shadow: 0 0 0 1px rgba(15, 118, 110, 0.25); pointer-events: none;' +
    'animation: qz-caret-blink 1s step-end infinite;';
  document.body.append(bar);
  return bar;
}

/** A click that took nothing up points at a place. */
function standWhereClicked(event: MouseEvent): void {
  const target = elementOf(event.target);
  if (!__EDITOR_MODE_DETECT__ || __EDITOR_READONLY || waitsForTouchEditing() || event.detail === 0) return;
  if (!target?.isConnected || isOverlayElement(target) || playOwns(event)) return;
  if (editingElement || selectedElement || multiSelectedElements.length || findInteractiveElement(target))
    return;
  if (canvas.contractProfileFor(target) || caretContextFor(target) || getSelection()?.isCollapsed === false)
    return;
  setInsertCaret(event.clientX, event.clientY, target);
}

/** The letter itself is typed by the browser, which asks only after this who has the keyboard. */
function onKey(event: KeyboardEvent): void {
  if (!insertCaretRange || editingElement || event.defaultPrevented) return;
  // What was selected since is what the keys are for.
  if (event.key === 'Escape' || selectedElement?.isConnected || multiSelectedElements.length) {
    clearInsertCaret();
    return;
  }
  const isCommand = (event.ctrlKey || event.metaKey) && !event.getModifierState('AltGraph');
  const pastes = isCommand && commandLetter(event) === 'v';
  const writes = !isCommand && (event.key.length === 1 || event.key === 'Enter' || event.key === 'Process');
  if (document.activeElement !== document.body || !(writes || pastes)) return;
  if (createTextElementAtInsertCaret() && event.key === 'Enter') event.preventDefault();
}

/** A paragraph in which nothing was written never was. */
function takeBackEmpty(line: HTMLElement, insertion: unknown): void {
  if (editingElement === line || !isBlank(line) || undoManager.undoStack.at(-1) !== insertion) return;
  undoManager.undo();
  undoManager.redoStack.pop();
}
