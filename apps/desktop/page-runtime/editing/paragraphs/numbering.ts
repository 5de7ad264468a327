/** Numbered lists that begin anew at a row, or go on from the numbered list before them. */
import { removeElementIds } from '#shared/page/dom/id-marks.ts';
import { besideIt } from '../../core/frame/runtime-chrome.ts';
import { beginAnew, goOnFrom } from '../lists/numbers-going-on.ts';
import type { DocToolHost } from './document-editor.ts';

const FORMAT = 'data-lx-list-format';

/** Gives the row with the caret this number. The rows before it stay in a list of their own. */
export function restartNumbering(host: DocToolHost, number: number): boolean {
  const row = rowAtCaret(host);
  const list = row?.parentElement;
  const holder = list?.parentElement;
  if (!row || !list || !holder) return false;
  const before = holder.outerHTML;
  let begun = list;
  if (besideIt(row, 'previousElementSibling')) {
    begun = list.cloneNode(false) as HTMLElement;
    begun.removeAttribute('id');
    removeElementIds(begun);
    for (const name of begun.getAttributeNames()) {
      if (/^data-(qz-|veskarune)/.test(name)) begun.removeAttribute(name);
    }
    begun.append(...[...list.children].slice([...list.children].indexOf(row)));
    list.after(begun);
  }
  beginAnew(begun, list, number);
  getSelection()?.collapse(row, 0);
  host.commit([{ el: holder, before }], 'Restart numbering');
  return true;
}

/** Numbers the caret's list on from the one before it, in the same kind of numbers. */
export function continueNumbering(host: DocToolHost): boolean {
  const list = rowAtCaret(host)?.parentElement;
  let previous = list?.previousElementSibling;
  while (previous && previous.localName !== 'ol') previous = previous.previousElementSibling;
  if (!list || !previous) return false;
  const before = list.outerHTML;
  goOnFrom(list, previous);
  const format = previous.getAttribute(FORMAT);
  if (format) list.setAttribute(FORMAT, format);
  else list.removeAttribute(FORMAT);
  host.commit([{ el: list, before }], 'Continue numbering');
  return true;
}

/** The row of a numbered list in which the selection starts. */
function rowAtCaret(host: DocToolHost): HTMLElement | null {
  const selection = getSelection();
  const start = selection?.rangeCount ? selection.getRangeAt(0).startContainer : null;
  const row = host.blockOf(start)?.closest<HTMLElement>('li');
  return row?.parentElement?.localName === 'ol' ? row : null;
}
