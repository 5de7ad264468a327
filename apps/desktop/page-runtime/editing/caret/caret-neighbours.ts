/**
 * What stands right beside the caret in a document: a footnote mark, an object, the margin of the paper. A press or a key
 * that would run into it does what the person means.
 */
import { VISUAL_CONTRACT_ATTR } from '#shared/page/format/visual-contracts.ts';
import { __EDITOR_MODE_DETECT__, docShellOn } from '../../core/frame/frame-state.ts';
import { besideIt, elementOf } from '../../core/frame/runtime-chrome.ts';
import { selectElementForEdit } from '../../core/selection/element-selection.ts';
import { selectedElement } from '../../core/selection/selected-element.ts';
import { suggestingAs } from '../review/suggestions.ts';
import { editingElement } from '../session/editing-state.ts';
import { caretContextFor, DOC_TAB, isCaretTextHost } from '../session/text-hosts.ts';
import { typedByRuntime } from '../session/text-session.ts';
import { applyToolbarAction } from '../toolbar/dispatcher.ts';
import { caretAtBlockEnd, caretAtBlockStart } from './block-edges.ts';

const FOOTNOTE_MARK = 'sup[data-lx-fn]';
const BLOCK_OBJECT = '[data-lx-object]';
const PRESENT = 'p, h1, h2, h3, h4, h5, h6, li, td, th, blockquote, figure, pre, hr';
const CARET_BLOCKS = 'p, h1, h2, h3, h4, h5, h6, li, blockquote, pre';

export function installCaretNeighbours(): void {
  document.addEventListener('mouseup', (event) => {
    if (__EDITOR_MODE_DETECT__ && docShellOn && event.button === 0)
      setTimeout(stepPastFootnoteMark, 0, event.clientX);
  });
  document.addEventListener('click', takeWhole, true);
  // Ahead of whoever takes down what this input changed.
  document.addEventListener(
    'input',
    (event) => {
      if (__EDITOR_MODE_DETECT__ && docShellOn && (event as InputEvent).inputType === 'insertParagraph')
        easeSpaceAbove();
    },
    true,
  );
}

/** A press on the margin around the text being edited leaves the caret where it is. */
export function isCaretDocumentMat(target: Element): boolean {
  if (!editingElement || !caretContextFor(editingElement) || editingElement.contains(target)) return false;
  const root = editingElement.closest(`[${VISUAL_CONTRACT_ATTR}]`);
  return target === document.body || target === document.documentElement || (root?.contains(target) ?? false);
}

/** The block with the caret, when the element is a whole text host; else the element. */
export function presenceElementFor(el: Element): Element {
  if (!isCaretTextHost(el)) return el;
  const selection = getSelection();
  const block = selection?.rangeCount
    ? elementOf(selection.getRangeAt(0).startContainer)?.closest(PRESENT)
    : null;
  return block && el.contains(block) ? block : el;
}

/** The footnote mark that Backspace or Delete would take. */
export function footnoteMarkAtCaret(key: string): Element | null {
  const caret = bareCaret();
  if (!caret) return null;
  const back = key === 'Backspace';
  const { startContainer: node, startOffset: offset } = caret;
  let next: Node | null;
  if (node instanceof Text) {
    if (offset !== (back ? 0 : node.length)) return null;
    next = back ? node.previousSibling : node.nextSibling;
  } else {
    next = node.childNodes[back ? offset - 1 : offset] ?? null;
  }
  while (next instanceof Text && !next.data.replaceAll('\u200B', ''))
    next = back ? next.previousSibling : next.nextSibling;
  return next instanceof Element && next.matches(FOOTNOTE_MARK) ? next : null;
}

/** The object that stands before or behind the caret's block, when the caret is at that end of it. */
export function objectBesideCaret(host: Element, key: string): HTMLElement | null {
  const caret = bareCaret();
  const block = caret && elementOf(caret.startContainer)?.closest(CARET_BLOCKS);
  if (!caret || !block || block === host || !host.contains(block) || block.closest(BLOCK_OBJECT)) return null;
  const back = key === 'Backspace';
  if (!(back ? caretAtBlockStart(caret, block) : caretAtBlockEnd(caret, block))) return null;
  const isRow = block.localName === 'li';
  if (isRow && siblingOf(block, back)) return null;
  const beside = siblingOf(isRow ? block.parentElement! : block, back);
  return beside && host.contains(beside) && beside.matches(BLOCK_OBJECT) ? (beside as HTMLElement) : null;
}

/**
 * Backspace and Delete take a footnote mark whole, and select an object, so that the next press deletes it. Neither can be
 * struck: who only suggests steps past the one, and leaves the other.
 */
export function caretNeighbourKey(event: KeyboardEvent, host: HTMLElement): boolean {
  const { key } = event;
  if ((key !== 'Backspace' && key !== 'Delete') || event.ctrlKey || event.metaKey || event.altKey) return false;
  const mark = footnoteMarkAtCaret(key);
  if (mark && suggestsIn(host)) {
    const past = document.createRange();
    past.selectNode(mark);
    past.collapse(key === 'Backspace');
    getSelection()?.collapse(past.startContainer, past.startOffset);
    return true;
  }
  if (mark) {
    mark.remove();
    typedByRuntime(host, key === 'Backspace' ? 'deleteContentBackward' : 'deleteContentForward');
    return true;
  }
  const object = objectBesideCaret(host, key);
  if (object) selectOrDelete(object, event.repeat);
  return object !== null;
}

/** The first press shows what the second one deletes. A key that is held down is one press. */
export function selectOrDelete(object: Element, isHeld: boolean): void {
  if (object !== selectedElement) selectElementForEdit(object);
  else if (!isHeld && !suggestsIn(object)) applyToolbarAction({ command: 'deleteSingleElement' });
}

/** What is deleted there is only marked. */
export function suggestsIn(el: Element): boolean {
  return suggestingAs !== null && el.closest(DOC_TAB) !== null;
}

/**
 * A click on a picture or a formula selects it as a letter. The browser would leave the caret where it was, or put it
 * inside, where no key does anything.
 */
function takeWhole(event: MouseEvent): void {
  const thing = elementOf(event.target)?.closest('img, [data-lx-equation]');
  const selection = getSelection();
  if (!thing || event.shiftKey || !isCaretTextHost(editingElement) || !editingElement?.contains(thing)) return;
  if (!selection || !thing.parentElement?.isContentEditable) return;
  const index = [...thing.parentElement.childNodes].indexOf(thing);
  selection.setBaseAndExtent(thing.parentElement, index, thing.parentElement, index + 1);
}

/** A click on the right half of a footnote's number means the place behind it. */
function stepPastFootnoteMark(x: number): void {
  const mark = footnoteMarkAtCaret('Delete');
  if (!mark) return;
  const { left, width } = mark.getBoundingClientRect();
  if (x < left + width / 2) return;
  const behind = document.createRange();
  behind.setStartAfter(mark);
  getSelection()?.collapse(behind.startContainer, behind.startOffset);
}

/**
 * The browser leaves a no-break space where it splits a line behind a space. Joined again, the words could not part at
 * the end of a line. Several in a row were meant.
 */
function easeSpaceAbove(): void {
  const block = elementOf(getSelection()?.anchorNode)?.closest('p, h1, h2, h3, h4, h5, h6, li, blockquote');
  const above = block?.previousElementSibling;
  if (!above?.closest(DOC_TAB)) return;
  const texts = document.createTreeWalker(above, NodeFilter.SHOW_TEXT);
  let last = new Text();
  while (texts.nextNode()) if ((texts.currentNode as Text).length) last = texts.currentNode as Text;
  if (/\S\u00A0$/.test(last.data)) last.replaceData(last.length - 1, 1, ' ');
}

function bareCaret(): Range | null {
  const selection = getSelection();
  return selection?.rangeCount === 1 && selection.isCollapsed ? selection.getRangeAt(0) : null;
}

function siblingOf(el: Element, back: boolean): Element | null {
  return besideIt(el, back ? 'previousElementSibling' : 'nextElementSibling');
}
