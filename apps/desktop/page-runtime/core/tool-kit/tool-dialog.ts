/** Dialogs of tools: one that is modal has the keyboard to itself and gives it back when it goes. */
import { keyOf } from '#shared/frame/key-of.ts';
import { postToHost } from '../frame/host-link.ts';
import { prefersReducedMotion } from '../frame/reduced-motion.ts';
import { tellWhileOpen } from '../input/typing-signs.ts';
import { textEditing } from '../neighbours/text-editing.ts';
import { tkRoot } from './tool-elements.ts';
import { tkCss } from './tool-styles.ts';

/** On a dialog that has the keyboard to itself. */
export const MODAL_ATTR = 'data-qz-is-modal';

/** Whether a dialog is open now; Escape is for it then. One that is on its way out does not count. */
export function toolDialogOpen(): boolean {
  return document.querySelector(`[${MODAL_ATTR}="1"]:not([data-lxk-leaving], [data-lxk-leaving] *)`) !== null;
}

/** Keeps Tab inside the dialog for as long as its backdrop is on the page. Answers how to end that. */
export function makeDialogModal(backdrop: Element, dialog: HTMLElement, name: string): () => void {
  const trigger = document.activeElement;
  tellWhileOpen(backdrop, tellOfDialog);
  if (dialog.getAttribute(MODAL_ATTR) !== '1') {
    dialog.setAttribute(MODAL_ATTR, '1');
    dialog.setAttribute('role', 'dialog');
    dialog.setAttribute('aria-modal', 'true');
    if (!dialog.hasAttribute('aria-label') && !dialog.hasAttribute('aria-labelledby')) {
      dialog.setAttribute('aria-label', name);
    }
    if (!dialog.hasAttribute('tabindex')) dialog.tabIndex = -1;
  }
  tellOfDialog();
  const keepTab = (event: KeyboardEvent) => {
    if (event.key !== 'Tab' || !backdrop.isConnected) return;
    event.preventDefault();
    const all = dialogFocusables(dialog);
    const at = all.indexOf(document.activeElement as HTMLElement);
    const next = event.shiftKey ? (at <= 0 ? all.length - 1 : at - 1) : (at + 1) % all.length;
    (all[next] ?? dialog).focus();
  };
  document.addEventListener('keydown', keepTab, true);
  let ended = false;
  return () => {
    if (ended) return;
    ended = true;
    document.removeEventListener('keydown', keepTab, true);
    tellOfDialog();
    const focused = document.activeElement;
    const isFree = !focused || focused === document.body || dialog.contains(focused);
    if (isFree && trigger?.isConnected) (trigger as HTMLElement).focus?.({ preventScroll: true });
  };
}

/** What the shell floats over the page leaves a dialog free. */
function tellOfDialog(): void {
  const isOpen = toolDialogOpen();
  if (isOpen !== toldOpen) postToHost('page:dialog', isOpen);
  toldOpen = isOpen;
}

let toldOpen = false;

/** A tool that had the keyboard closes: the text in which the person was writing takes it again. */
export function leaveKeyboardToText(tool: Element): void {
  const focused = document.activeElement;
  if (!document.hasFocus() || !focused) return;
  if (tool.contains(focused)) (focused as HTMLElement).blur();
  textEditing.returnCaret();
}

/**
 * A field has gone while somebody was writing in it. With the keyboard at the page itself, their next letter would open the selected
 * text. So it rests, until they press somewhere, or go back to the text with Escape.
 */
export function keepKeyboardFromText(): void {
  const rest = tkRoot('', 'keyboard-rest');
  rest.tabIndex = -1;
  tkCss(rest, { position: 'fixed', top: '0', outline: 'none' });
  rest.addEventListener('focusout', () => rest.remove(), { once: true });
  rest.addEventListener('keydown', (event) => {
    if (!event.ctrlKey && !event.metaKey && !event.altKey) event.stopPropagation();
    if (keyOf(event) === 'Escape') leaveKeyboardToText(rest);
  });
  document.body.append(rest);
  rest.focus({ preventScroll: true });
}

/** What Tab may reach in a dialog, in document order. */
export function dialogFocusables(dialog: Element): HTMLElement[] {
  return [...dialog.querySelectorAll<HTMLElement>(FOCUSABLE)].filter((el) => {
    if (el.hasAttribute('disabled') || el.getAttribute('aria-hidden') === 'true') return false;
    const { width, height } = el.getBoundingClientRect();
    return width > 0 || height > 0 || el === document.activeElement;
  });
}

/** What has the focus first: the first field, else the first button below the title, else the dialog. */
export function defaultFocus(sheet: HTMLElement): HTMLElement {
  return (
    sheet.querySelector<HTMLElement>(FIRST_FIELD) ??
    sheet.querySelector<HTMLElement>(':is(.lxk-body, .lxk-foot) button:enabled') ??
    sheet
  );
}

/** The parts of a dialog come in one after the other, from the ninth on together. */
export function staggerParts(head: Element, body: Element, foot: Element): void {
  const parts = [head, ...body.children, ...(foot.childElementCount ? [foot] : [])];
  if (prefersReducedMotion()) return;
  parts.forEach((part, i) => {
    part.setAttribute('data-lxk-rise', '');
    tkCss(part, { '--lxk-i': Math.min(i, 8) });
  });
}

const FOCUSABLE = 'button, [href], input, select, textarea, [tabindex]:not([tabindex="-1"])';
const FIRST_FIELD =
  '[data-autofocus], input:enabled:not([type="checkbox"], [type="radio"], [type="hidden"]), textarea:enabled, select:enabled';
