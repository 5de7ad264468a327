/** Which document a tool is about while the person writes in it: its root, the tab that is shown, and the caret. */
import { elementOf } from '../../core/frame/runtime-chrome.ts';
import { editingElement, savedCaretRange, savedRange } from './editing-state.ts';
import { DOC_TAB } from './text-hosts.ts';

export function currentTab(): HTMLElement | null {
  return (
    editingElement?.closest<HTMLElement>(DOC_TAB) ??
    document.querySelector<HTMLElement>(`${DOC_TAB}[data-lxp-on-stage]`) ??
    document.querySelector<HTMLElement>(DOC_TAB)
  );
}

export function documentRoot(): HTMLElement | null {
  return currentTab()?.closest<HTMLElement>('[data-lx-doc]') ?? document.querySelector('[data-lx-doc]');
}

/** The selection in the current tab, or the last one there when the keyboard is in the shell. */
export function caretInTab(): Range | null {
  const selection = getSelection();
  const tab = currentTab();
  const live = selection?.rangeCount ? selection.getRangeAt(0) : null;
  const places = [live, savedRange, savedCaretRange];
  return places.find((range) => range && tab?.contains(elementOf(range.startContainer))) ?? null;
}
