/** Where somebody writes. When Vyr has changed the whole page, it begins afresh, and they go on there. */
import { DOC_TAB_ATTR, ON_STAGE_ATTR } from '#shared/documents/document-markup.ts';
import type { WritingPlace } from '#shared/frame/frame-channels.ts';
import { ENTERING_ATTR } from '#shared/page/editor-marks.ts';
import { computeMinimalEdit } from '#shared/text/text-merge.ts';
import { onHostMessage, postToHost } from '../../core/frame/host-link.ts';
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { lineAt, TEXT_BLOCK } from '../../core/history/history-caret.ts';
import { getElementId } from '../../core/identity/element-ids.ts';
import { sheets } from '../../core/neighbours/sheets.ts';
import { showTab } from '../../documents/tab-operations.ts';
import { revealInserted } from '../../editing/caret/landing-caret.ts';
import { rangeAtTextOffset } from '../../editing/session/text-offsets.ts';
import { grids } from '../../editing/tables/grid-neighbour.ts';
import { editAtRange } from './caret-back.ts';

export function installWritingPlace(): void {
  onHostMessage('page:where-written', () => postToHost('page:writing-at', writingPlace()));
  onHostMessage('page:write-on', writeOn);
}

function writingPlace(): WritingPlace | null {
  const { focusNode, focusOffset = 0 } = getSelection() ?? {};
  const line = focusNode ? lineAt(document.body, focusNode, focusOffset) : null;
  if (!line) return null;
  const isBegun = line.el.hasAttribute(ENTERING_ATTR);
  return { id: getElementId(line.el) ?? '', words: line.text, at: line.at, ...(isBegun && { isBegun }) };
}

/** Without the line, the caret stays where the page has put it. */
function writeOn(place: WritingPlace): void {
  const line = lineNow(place);
  if (!line) return;
  const tab = line.closest<HTMLElement>(`[${DOC_TAB_ATTR}]`);
  if (tab && !tab.hasAttribute(ON_STAGE_ATTR)) showTab(tab);
  if (!line.checkVisibility()) return;
  const cell = sheets.sheetEntryCell(line);
  if (cell) {
    grids.goToSheetCell(cell);
    // It is selected, as it was: what is typed takes the place of what it holds.
    if (!place.isBegun) return;
    grids.beginSheetEntry(cell, place.words);
  }
  const caret = rangeAtTextOffset(line, offsetNow(place, line.textContent));
  if (caret && editAtRange(caret)) revealInserted(line);
}

function lineNow({ id, words }: WritingPlace): Element | undefined {
  const lines = [...document.querySelectorAll(TEXT_BLOCK)];
  // The number before a row of a sheet is none of its figures.
  const alike = lines.filter((line) => line.textContent === words && !isOverlayElement(line));
  const hasId = (line: Element) => id !== '' && getElementId(line) === id;
  const own = lines.find(hasId);
  // Its figure may be a new one, and the old one stand in another cell by chance.
  if (own && sheets.sheetEntryCell(own)) return own;
  return alike.find(hasId) ?? (alike.length === 1 ? alike[0] : own);
}

/** Behind what has taken the place of the words around it. */
function offsetNow({ words, at }: WritingPlace, now: string): number {
  const change = computeMinimalEdit(words, now);
  if (!change || at <= change.index) return at;
  const behind = at - change.index - change.deleteCount;
  return change.index + change.insert.length + Math.max(behind, 0);
}
