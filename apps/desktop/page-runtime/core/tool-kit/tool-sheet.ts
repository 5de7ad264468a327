/** A dialog in the middle of the frame: a title, a body, and a row of buttons. */
import { keyOf } from '#shared/frame/key-of.ts';
import { defaultFocus, leaveKeyboardToText, makeDialogModal, staggerParts } from './tool-dialog.ts';
import { h, leaveAndRemove, tkButton, tkRoot } from './tool-elements.ts';

export interface ToolSheet {
  /** The backdrop's kind among the runtime's elements. */
  overlay: string;
  title: string;
  /** What the button that closes it is called. */
  closeLabel: string;
  body: readonly Node[];
  foot?: readonly Node[];
  onClose?(): void;
}

export interface OpenToolSheet {
  el: HTMLElement;
  close(): void;
}

/** Escape, the cross and a press beside it close it. The keyboard is the sheet's own until then. */
export function openToolSheet({
  overlay,
  title,
  closeLabel,
  body,
  foot = [],
  onClose,
}: ToolSheet): OpenToolSheet {
  const backdrop = tkRoot('lxk-scrim', overlay);
  const el = h('div', 'lxk-sheet');
  const head = h('div', 'lxk-head');
  const name = h('div', 'lxk-sheet-title', title);
  name.style.flex = '1';
  head.append(name, tkButton({ kind: 'icon', icon: 'close', ariaLabel: closeLabel, onClick: () => close() }));
  const middle = h('div', 'lxk-body');
  middle.append(...body);
  const end = h('div', 'lxk-foot');
  end.append(...foot);
  el.append(head, middle, ...(foot.length ? [end] : []));
  backdrop.append(el);
  document.body.append(backdrop);

  const listening = new AbortController();
  const { activeElement: before } = document;
  const wasWriting = before instanceof HTMLElement && before.isContentEditable;
  const giveFocusBack = makeDialogModal(backdrop, el, title);
  const close = () => {
    if (listening.signal.aborted) return;
    listening.abort();
    leaveAndRemove(backdrop);
    // The text knows its caret; a button that was reached by key gets the keyboard itself.
    if (wasWriting) leaveKeyboardToText(backdrop);
    giveFocusBack();
    leaveKeyboardToText(backdrop);
    onClose?.();
  };
  backdrop.addEventListener('mousedown', (event) => {
    if (event.target !== backdrop) return;
    // The keyboard stays in the sheet, also when it was opened by two presses of three.
    event.preventDefault();
    if (event.detail < 3) close();
  });
  // On the window, so that the key reaches nothing of the page or of the editor.
  const byEscape = (event: KeyboardEvent) => {
    if (keyOf(event) !== 'Escape') return;
    event.preventDefault();
    event.stopImmediatePropagation();
    close();
  };
  addEventListener('keydown', byEscape, { capture: true, signal: listening.signal });
  staggerParts(head, middle, end);
  defaultFocus(el).focus({ preventScroll: true });
  return { el, close };
}
