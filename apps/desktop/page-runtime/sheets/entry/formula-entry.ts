/**
 * Typing a formula into a cell. Functions and ranges are offered, the ranges that it names are outlined, its result shows
 * beside it, and a press on other cells writes them into it. In the bar, cells are pressed and outlined in the same way.
 */
import {
  type FormulaSuggestion,
  suggestForCell,
  suggestFunctions,
  suggestRanges,
} from '#shared/sheets/formula/suggestions.ts';
import { GRID_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { dropEmptyStyle } from '../../core/operations/clean-markup.ts';
import { typing } from '../../editing/session/live-typing.ts';
import { rangeAtTextOffset, textOffsetAt } from '../../editing/session/text-offsets.ts';
import { textHolder } from '../cells/dom-io.ts';
import { previewFormula, rangeBetween, referencedCellGroups } from '../cells/ranges.ts';
import { addressMapOf } from '../cells/table-views.ts';
import { documentCellAt } from '../selection/document-blocks.ts';
import { sheetCellAt } from '../selection/grid-selection.ts';
import { formulaEditCell, setFormulaEditCell } from '../selection/selection-state.ts';
import {
  clearReferencedRanges,
  hideResultPreview,
  paintReferencedRanges,
  placeResultPreview,
  showResultPreview,
} from './decorations.ts';
import {
  isFormulaBarFocused,
  refreshFormulaBar,
  typedInBar,
  typeInBar,
  whenBarIsTypedIn,
} from './formula-bar.ts';
import { caretToEnd, whenEntryEnds } from './sheet-entry.ts';
import { hideSuggestions, placeSuggestions, showSuggestions } from './suggestion-list.ts';
import { noteTyped } from './told-entry.ts';

export function installFormulaEntry(): void {
  whenEntryEnds(endFormulaHelp);
  whenBarIsTypedIn(outlineBar);
  // What is typed behind a pressed cell isn't part of it.
  document.addEventListener(
    'input',
    ({ target }) => target === formulaInBar()?.input && (formulaRefSpan = null),
  );
  document.addEventListener('scroll', () => formulaEditCell && requestAnimationFrame(followCell), {
    capture: true,
    passive: true,
  });
}

/** The formula that is being typed in the bar, and its cell. */
export function formulaInBar(): ReturnType<typeof typedInBar> {
  const bar = isFormulaBarFocused() ? typedInBar() : null;
  return bar?.input.value.trimStart().startsWith('=') ? bar : null;
}

let isBarOutlined = false;

function outlineBar(): void {
  const bar = formulaInBar();
  const table = bar?.cell.closest('table');
  if (table) paintReferencedRanges(referencedCellGroups(table, bar!.input.value.trim()));
  // The next formula has no pressed cell yet.
  else if (isBarOutlined) endFormulaHelp();
  isBarOutlined = table != null;
}

/** What stands beside the cell goes along when the page is scrolled. */
function followCell(): void {
  if (!formulaEditCell?.isConnected) return;
  const anchor = formulaEditCell.getBoundingClientRect();
  placeSuggestions(anchor);
  placeResultPreview(anchor);
}

/** The formula is done with, or given up. */
export function endFormulaHelp(): void {
  formulaRefSpan = null;
  hideSuggestions();
  clearReferencedRanges();
  hideResultPreview();
}

/** What is typed goes into its cell meanwhile, and the person types on: the next press still takes the place of the last one. */
export function keepingPressed(tell: () => void): void {
  const pressed = formulaRefSpan;
  tell();
  if (formulaEditCell || formulaInBar()) formulaRefSpan = pressed;
}

/** After each change of the cell's text. */
export function refreshGridSuggestions(cell: HTMLTableCellElement): void {
  formulaRefSpan = null;
  const typed = (cell.textContent ?? '').trim();
  setFormulaEditCell(typed.startsWith('=') ? cell : null);
  refreshFormulaDecorations(cell);
  const table = cell.closest('table');
  const place = table && addressMapOf(table).anchor.get(cell);
  if (!typed.startsWith('=') || !place) {
    hideSuggestions();
    return;
  }
  const { at } = addressMapOf(table);
  /** Only read when something is offered from it. */
  const model = () => ({ text: at.map((slots) => slots.map((each) => each?.textContent?.trim() ?? '')) });
  const inCall = /\(([^()]*)$/.exec(typed)?.[1];
  const partial = inCall !== undefined && !/[:,;]/.test(inCall) ? inCall.trim().toUpperCase() : null;
  let items: FormulaSuggestion[];
  if (typed === '=') {
    items = suggestForCell(model(), place.row, place.col).map(({ formula, label }) => ({
      insert: formula,
      label: formula,
      help: label,
    }));
  } else {
    items =
      partial === null
        ? []
        : suggestRanges(model(), place.row, place.col).filter(({ insert }) => insert.startsWith(partial));
    // A function may stand in another one.
    if (!items.length && !WHOLE_REFERENCE.test(typed)) items = suggestFunctions(nameAtEnd(typed));
  }
  showSuggestions(cell.getBoundingClientRect(), items, ({ insert }) => {
    textHolder(cell).textContent = withTaken(typed, insert, partial ?? '');
    typing?.take();
    noteTyped();
    caretToEnd(cell);
    refreshGridSuggestions(cell);
    refreshFormulaBar(cell);
  });
}

export function refreshFormulaDecorations(cell: HTMLTableCellElement): void {
  const table = cell.closest('table');
  const formula = (cell.textContent ?? '').trim();
  if (!table || !formula.startsWith('=')) {
    clearReferencedRanges();
    hideResultPreview();
    return;
  }
  paintReferencedRanges(referencedCellGroups(table, formula));
  const result = formula.length > 1 ? previewFormula(table, cell, formula) : '';
  // Half a formula is no error yet.
  if (result && !result.startsWith('#')) showResultPreview(cell.getBoundingClientRect(), result);
  else hideResultPreview();
}

/**
 * A press on another cell of the table while a formula is typed. With Shift, it widens the reference that was just pressed.
 * Answers whether it was taken.
 */
export function beginFormulaRangeDrag(event: MouseEvent, target: HTMLTableCellElement): boolean {
  const host = formulaAskingFor(target);
  const table = host?.closest('table');
  if (!host || !table) return false;
  event.preventDefault();
  event.stopPropagation();
  const inBar = formulaInBar() !== null;
  const thaw = inBar ? () => {} : freezeGridGeometry(table);
  const widens = event.shiftKey && formulaRefSpan !== null && formulaRefSpan === spanAtCaret(host);
  const first = widens && firstPressed?.isConnected ? firstPressed : target;
  firstPressed = first;
  let over = target;
  const write = () => writeReference(host, first, over);
  write();
  hideSuggestions();
  const end = new AbortController();
  const { signal } = end;
  document.addEventListener(
    'pointermove',
    ({ clientX, clientY }) => {
      const under = document.elementFromPoint(clientX, clientY);
      const cell = sheetCellAt(under) ?? documentCellAt(under);
      if (!cell || cell === over || cell === host || cell.closest('table') !== table) return;
      over = cell;
      write();
    },
    { signal, capture: true },
  );
  const finish = () => {
    end.abort();
    thaw();
    if (!inBar) refreshFormulaDecorations(host);
  };
  for (const type of ['pointerup', 'pointercancel', 'blur']) addEventListener(type, finish, { signal });
  return true;
}

/** A finger that taps a cell means the same; drawn over cells, it scrolls. */
export function takeTappedReference(target: HTMLTableCellElement): boolean {
  const host = formulaAskingFor(target);
  if (!host) return false;
  firstPressed = target;
  writeReference(host, target, target);
  hideSuggestions();
  return true;
}

/** The cell whose formula is being typed, when that one can take a reference to this cell. */
function formulaAskingFor(target: HTMLTableCellElement): HTMLTableCellElement | null {
  const host = formulaInBar()?.cell ?? formulaEditCell;
  const table = host?.closest('table');
  if (!host || !table || target === host || target.closest('table') !== table) return null;
  return takesReference(host) ? host : null;
}

function writeReference(
  host: HTMLTableCellElement,
  first: HTMLTableCellElement,
  last: HTMLTableCellElement,
): void {
  const range = rangeBetween(first, last);
  if (range) insertRangeIntoFormula(host, range);
  if (formulaInBar()) return;
  refreshFormulaDecorations(host);
  refreshFormulaBar(host);
}

/**
 * Whether a reference can stand at the caret. Behind a whole value, or before the "=", a press leaves the cell as it would
 * any other; and so it does when a formula was only opened to be read, or corrected in the bar up to its end.
 */
function takesReference(host: HTMLElement): boolean {
  const { text, caret } = writtenIn(host);
  // Also one that has been told since: half a formula is no more than begun.
  if (/[=(,;:+\-*/^<>]\s*$/.test(text.slice(0, caret))) return true;
  const isDone = formulaInBar() !== null || text === host.getAttribute(GRID_ATTRS.formula);
  if (!formulaRefSpan && caret === text.length && isDone) return false;
  const { start, end } = refSpanToReplace(text, caret);
  return start < end && text.slice(0, start).includes('=');
}

/** What a pressed cell takes the place of: the reference that was written last, the one at the caret, or nothing. */
export function refSpanToReplace(text: string, caret: number): { start: number; end: number } {
  if (formulaRefSpan) {
    const { start, end } = formulaRefSpan;
    if (start <= caret && caret <= end && /^[a-z\d$:]+$/i.test(text.slice(start, end))) return formulaRefSpan;
  }
  for (const { 0: token, index } of text.matchAll(REFERENCE)) {
    const end = index + token.length;
    if (caret < index || caret > end) continue;
    const colon = token.indexOf(':');
    if (colon < 0) return { start: index, end };
    return caret <= index + colon ? { start: index, end: index + colon } : { start: index + colon + 1, end };
  }
  return { start: caret, end: caret };
}

function spanAtCaret(host: HTMLElement): { start: number; end: number } {
  const { text, caret } = writtenIn(host);
  return refSpanToReplace(text, caret);
}

/** The formula of a cell as it is being typed, there or in the bar. */
function writtenIn(host: HTMLElement): { text: string; caret: number } {
  const input = formulaInBar()?.input;
  if (input) return { text: input.value, caret: input.selectionEnd ?? input.value.length };
  return { text: host.textContent ?? '', caret: caretOffsetIn(host) };
}

export function insertRangeIntoFormula(host: HTMLElement, reference: string): void {
  const { text } = writtenIn(host);
  const span = spanAtCaret(host);
  const formula = text.slice(0, span.start) + reference + text.slice(span.end);
  formulaRefSpan = { start: span.start, end: span.start + reference.length };
  if (formulaInBar()) {
    typeInBar(formula, formulaRefSpan.end);
    return;
  }
  textHolder(host).textContent = formula;
  typing?.take();
  noteTyped();
  const caret = rangeAtTextOffset(host, formulaRefSpan.end);
  if (caret)
    getSelection()?.setBaseAndExtent(
      caret.startContainer,
      caret.startOffset,
      caret.startContainer,
      caret.startOffset,
    );
}

export function caretOffsetIn(host: HTMLElement): number {
  const selection = getSelection();
  const anchor = selection?.rangeCount ? selection.getRangeAt(0) : null;
  const offset = anchor ? textOffsetAt(host, anchor.startContainer, anchor.startOffset) : null;
  return offset ?? (host.textContent ?? '').length;
}

/** While the formula grows, the columns stay where the pointer is. Answers the way back. */
export function freezeGridGeometry(table: HTMLTableElement): () => void {
  const cells = [...(table.rows[0]?.cells ?? [])];
  const before = cells.map((cell) => cell.style.width);
  const widths = cells.map((cell) => cell.getBoundingClientRect().width);
  const layout = table.style.tableLayout;
  for (const [at, cell] of cells.entries()) cell.style.width = `${widths[at]}px`;
  table.style.tableLayout = 'fixed';
  return () => {
    for (const [at, cell] of cells.entries()) cell.style.width = before[at]!;
    table.style.tableLayout = layout;
    for (const el of [table, ...cells]) dropEmptyStyle(el);
  };
}

const REFERENCE = /\$?[a-z]{1,3}\$?\d+(?::\$?[a-z]{1,3}\$?\d+)?/gi;
/** "=G1" is as good as typed, and no beginning of LOG10. */
const WHOLE_REFERENCE = /(?:^|[^a-z])\$?[a-z]{1,3}\$?\d+$/i;

let formulaRefSpan: { start: number; end: number } | null = null;
/** Where that reference begins. */
let firstPressed: HTMLTableCellElement | null = null;

function nameAtEnd(typed: string): string {
  return /[a-z][a-z\d.]*$/i.exec(typed)?.[0] ?? '';
}

function withTaken(typed: string, insert: string, partial: string): string {
  if (insert.startsWith('=')) return insert;
  if (/^[A-Z]+\d+(?::[A-Z]+\d+)?$/.test(insert))
    return `${typed.slice(0, typed.length - partial.length)}${insert})`;
  return typed.slice(0, typed.length - nameAtEnd(typed).length) + insert;
}
