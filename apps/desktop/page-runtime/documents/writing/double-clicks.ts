/** Double clicks that mean something else than a word: a formula, the edge of a sheet, the empty part of a slide. */
import { __EDITOR_MODE_DETECT__, deckShellOn } from '../../core/frame/frame-state.ts';
import { elementOf } from '../../core/frame/runtime-chrome.ts';
import { sheets } from '../../core/neighbours/sheets.ts';
import { editingElement } from '../../editing/session/editing-state.ts';
import { EQUATION, openEquation } from './opened-equation.ts';

export function openDoubleClicked(event: MouseEvent): void {
  const equation = __EDITOR_MODE_DETECT__ ? elementOf(event.target)?.closest(EQUATION) : null;
  if (!equation) {
    try {
      sheets.gridDoubleClick(event);
    } catch {
      // The double click is the browser's.
    }
    return;
  }
  event.preventDefault();
  event.stopPropagation();
  getSelection()?.removeAllRanges();
  openEquation(equation);
}

/** Where a slide's text is empty, the browser selects its white space, which then looks chosen. */
export function dropEmptySelection(): void {
  const host = editingElement;
  if (!__EDITOR_MODE_DETECT__ || !deckShellOn || !host?.closest('[data-lumivex-slide]')) return;
  setTimeout(() => {
    const selection = getSelection();
    if (editingElement !== host || !selection?.rangeCount || selection.isCollapsed) return;
    const isInHost = host.contains(selection.getRangeAt(0).startContainer);
    if (isInHost && !/[^\s\u200B]/.test(selection.toString())) selection.collapseToStart();
  });
}
