/**
 * The way back to the text, after a bar, a menu or a dialog of the shell had the keyboard. Nobody has to ask for it: when the
 * frame gets the keyboard and nothing in it takes the keys, the person goes on writing where they were. The shell's message
 * only says that it was given on purpose; something may have opened since, and has it then.
 */
import { DRAW_EDIT_ATTR } from '#shared/page/editor-marks.ts';
import { __EDITOR_MODE_DETECT__, __IS_TOUCH, waitsForTouchEditing } from '../../core/frame/frame-state.ts';
import { onHostMessage } from '../../core/frame/host-link.ts';
import { elementOf, isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { isPressed, textAwaitingKeyboard, writeAt } from '../../core/input/write-at.ts';
import { documents } from '../../core/neighbours/documents.ts';
import { selectedElement } from '../../core/selection/selected-element.ts';
import { editingElement, savedCaretRange, savedRange } from '../session/editing-state.ts';
import { DOC_TAB } from '../session/text-hosts.ts';
import { startTextEditing } from '../session/text-session.ts';
import { ensureDocumentCaret } from './document-caret.ts';

/** For a shell of the frame's own origin, which needs no message. */
type CaretReturn = { __lxReturnCaretFromInsertMenu?: () => void };

export function installCaretReturn(): void {
  let isGiven = false;
  document.addEventListener('blur', rememberLeft, true);
  // Who presses elsewhere in the page has left the text for good.
  document.addEventListener(
    'pointerdown',
    ({ target }) => {
      if (!isOverlayElement(elementOf(target))) left = null;
    },
    true,
  );
  // Whoever presses in a page that has just opened may do so while the shell is about to give it the keyboard.
  addEventListener('blur', ({ target }) => {
    if (target === window) left ??= leftByPress;
  });
  addEventListener('focus', () => {
    // A press says itself where the person goes on, and on a touch screen the keys would come up over the page.
    if (!isPressed && (isGiven || !__IS_TOUCH)) returnCaret(isGiven);
    isGiven = false;
  });
  onHostMessage('doc:caret-return', () => {
    if (document.hasFocus()) returnCaret(true);
    // The keyboard may still be on its way.
    else isGiven = true;
  });
  // Whoever looks at the page as its readers see it, or presents it, hasn't chosen anything else.
  onHostMessage('selection:clear', () => {
    if (left) left.selected = null;
  });
  // On a phone, whoever ends the editing only reads from then on. The text closes meanwhile.
  onHostMessage('mobile-editing:set', ({ engaged }) => {
    if (!engaged) queueMicrotask(() => (left = null));
  });
  (window as CaretReturn).__lxReturnCaretFromInsertMenu = () => returnCaret(true);
}

/** The text that was being written in takes the keys, unless something else in the page does. `isGiven`: the shell has closed something. */
export function returnCaret(isGiven = false): void {
  if (!__EDITOR_MODE_DETECT__) return;
  try {
    const { activeElement } = document;
    if (activeElement && activeElement !== document.body && document.hasFocus()) return;
    // An open drawing takes the keys without holding them, and says itself where writing goes on.
    if (document.querySelector(`[${DRAW_EDIT_ATTR}]`)) return;
    const opened = textAwaitingKeyboard();
    writeAt(opened);
    if (opened && opened === document.activeElement) return;
    // On a phone, the keys would come up over what somebody only reads.
    if (isGiven && !left && waitsForTouchEditing()) return;
    if (!editingElement) documents.armDocumentWritingSurface();
    if (!editingElement) reopenLeft();
    if (editingElement) takeKeyboard(editingElement);
  } catch (error) {
    console.warn('[doc-insert-menu] caret not restored', String(error).slice(0, 120));
  }
}

/** Gives the open text the keyboard, with the caret or the selection as it was. */
export function takeKeyboard(host: HTMLElement): void {
  const selection = getSelection();
  // A tool in the frame may have had the selection in a field of its own.
  const places = [selection?.rangeCount ? selection.getRangeAt(0) : null, savedRange, savedCaretRange];
  const kept = places.find((range) => range && host.contains(range.startContainer))?.cloneRange();
  // Without a caret, the browser would have one write in the header of every page.
  if (!kept && host.matches(DOC_TAB)) ensureDocumentCaret();
  writeAt(host);
  if (!kept || !selection || isAt(selection, kept)) return;
  selection.removeAllRanges();
  selection.addRange(kept);
}

interface Left {
  text: HTMLElement;
  caret: Range;
  selected: Element | null;
}

/** A paragraph of a free page closes when the keyboard leaves it, and a command of the shell may close any other text. */
let left: Left | null = null;
/** Left during a press: for another place of the page, unless the whole frame loses the keyboard at the same moment. */
let leftByPress: Left | null = null;

function rememberLeft({ target, relatedTarget }: FocusEvent): void {
  if (target !== editingElement || !(target instanceof HTMLElement)) return;
  const selection = getSelection();
  const isInText = selection?.rangeCount && target.contains(selection.anchorNode);
  const place =
    isInText && !relatedTarget
      ? { text: target, caret: selection.getRangeAt(0).cloneRange(), selected: selectedElement }
      : null;
  left = isPressed ? null : place;
  leftByPress = isPressed ? place : null;
  setTimeout(() => {
    leftByPress = null;
  });
}

/** Unless something else was selected or shown since. */
function reopenLeft(): void {
  const place = left;
  left = null;
  if (!place?.text.checkVisibility()) return;
  if (selectedElement !== place.text && selectedElement !== place.selected) return;
  startTextEditing(place.text, { quiet: true, keepCaret: true });
  const { startContainer, startOffset, endContainer, endOffset } = place.caret;
  getSelection()?.setBaseAndExtent(startContainer, startOffset, endContainer, endOffset);
}

/** Setting a selection again, even to the same place, forgets a format that was just chosen at a bare caret. */
function isAt(selection: Selection, kept: Range): boolean {
  if (!selection.rangeCount) return false;
  const now = selection.getRangeAt(0);
  return (
    now.startContainer === kept.startContainer &&
    now.startOffset === kept.startOffset &&
    now.endContainer === kept.endContainer &&
    now.endOffset === kept.endOffset
  );
}
