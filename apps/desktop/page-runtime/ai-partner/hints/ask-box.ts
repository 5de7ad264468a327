/** A field in the place of an empty line: what the person types there is for Vyr to write. */
import { h, tkButton } from '../../core/tool-kit/tool-elements.ts';
import { openToolPopover, type ToolPopover } from '../../core/tool-kit/tool-popover.ts';
import { tr } from '../../core/tool-kit/tool-strings.ts';
import { tkCss } from '../../core/tool-kit/tool-styles.ts';
import { linePlace } from '../ghost/line-place.ts';
import { ensureCss } from '../ghost/look.ts';

export interface AskBoxCalls {
  /** Asks for room under the line down to a point of the window; null when it is no longer needed. */
  room(bottom: number | null): void;
  /** With what was typed by then. */
  onCancel(text: string): void;
  onSend(text: string): void;
}

export function isAskBoxOpen(): boolean {
  return box?.isOpen() === true;
}

/**
 * Holds one box at a time. Each way of closing it ends in onClose, which gives the room back and
 * then calls either onSend or onCancel, never both.
 */
export function openAskBox(line: HTMLElement, words: string, calls: AskBoxCalls): void {
  // The older box has to go before the new popover is stored, because its onClose sets `box` to
  // null and would wipe out the new one.
  box?.close();
  ensureCss();
  // Stays empty until submit() fills it; onClose tells by it whether the text is sent or
  // cancelled.
  let asked = '';
  const field = h('textarea', 'lxk-acask-field');
  field.rows = 1;
  field.value = words;
  field.placeholder = tr('toolDialogs.autocomplete.ask');
  field.setAttribute('aria-label', field.placeholder);
  field.enterKeyHint = 'send';
  const popover = openToolPopover({
    className: 'lxk-acask',
    overlay: 'ac-ask',
    role: 'dialog',
    ariaLabel: tr('toolDialogs.autocomplete.send'),
    keepCaret: false,
    closeOnEscape: true,
    closeOnOutsidePress: true,
    place(el) {
      if (!line.isConnected) return null;
      const at = linePlace(line);
      const room = innerWidth - 2 * EDGE;
      const width = Math.min(room, Math.max(NARROWEST, Math.min(WIDEST, at.right - at.left)));
      tkCss(el, { width: `${width}px` });
      const left = at.rtl ? at.right - width : at.left;
      return {
        left: Math.max(EDGE, Math.min(left, innerWidth - width - EDGE)),
        top: at.top - LIFT,
        origin: '0 0',
      };
    },
    onClose() {
      // Cleared before the calls, so that isAskBoxOpen() already says no while they run.
      box = null;
      calls.room(null);
      if (asked) calls.onSend(asked);
      else calls.onCancel(field.value.trim());
    },
  });
  box = popover;
  // Runs once at the start and at each input. The box is placed before it is measured, so the room
  // follows its present bottom edge.
  const settle = () => {
    popover.place();
    send.disabled = !field.value.trim();
    if (popover.isOpen()) calls.room(popover.el.getBoundingClientRect().bottom + GAP);
  };
  // `asked` must be set before close(), as onClose reads it. With nothing but spaces the box stays
  // open.
  const submit = () => {
    asked = field.value.trim();
    if (asked) popover.close();
  };
  const send = tkButton({ kind: 'primary', label: tr('toolDialogs.autocomplete.send'), onClick: submit });
  field.addEventListener('input', settle);
  field.addEventListener('keydown', (event) => {
    // Shift+Enter makes a new line, and an Enter during composition belongs to the input method.
    if (event.key !== 'Enter' || event.shiftKey || event.isComposing) return;
    event.preventDefault();
    submit();
  });
  const row = h('div', 'lxk-acask-row');
  row.append(field, send);
  popover.el.append(row);
  settle();
  field.focus({ preventScroll: true });
  // Whoever wants something else types over it.
  field.select();
}

const EDGE = 8;
const GAP = 8;
const LIFT = 5;
const NARROWEST = 300;
const WIDEST = 620;

let box: ToolPopover | null = null;
