/** Gives the words of several cells a look, as one. What only some of them have, all of them get. */
import {
  isInlineFormat,
  selectionAllHas,
  toggleInlineFormat,
  withSelectionPreserved,
} from '../../editing/blocks/inline-format.ts';
import { normalizeDocInlineTags, normalizeFormattingCruft } from '../../editing/blocks/inline-tags.ts';
import type { RangeEnds } from '../../editing/blocks/range-nodes.ts';
import { SPAN_FORMATS, type SpanFormat, styleRange } from '../../editing/blocks/range-styling.ts';
import { formatWhole, WIDE_SELECTION } from '../../editing/blocks/wide-format.ts';

/** Answers whether any cell's markup changed. */
export function formatCells(cells: readonly HTMLTableCellElement[], command: string, value?: string): boolean {
  // Blank cells are left out: they would count as lacking the format, and a toggle could then
  // never switch it off.
  const filled = cells.filter((cell) => (cell.textContent ?? '').trim() !== '');
  const table = filled[0]?.closest('table');
  if (!table) return false;
  const before = filled.map((cell) => cell.innerHTML);
  const wasEditable = table.getAttribute('contenteditable');
  // The browser only formats what can be written in.
  table.setAttribute('contenteditable', 'true');
  try {
    withSelectionPreserved(() => formatEach(filled, table, command, value));
  } finally {
    if (wasEditable === null) table.removeAttribute('contenteditable');
    else table.setAttribute('contenteditable', wasEditable);
  }
  // Compared before the tidying below, so a command that did nothing leaves the table's markup
  // untouched.
  if (filled.every((cell, at) => cell.innerHTML === before[at])) return false;
  normalizeFormattingCruft(table);
  normalizeDocInlineTags(table);
  return true;
}

function formatEach(
  cells: readonly HTMLTableCellElement[],
  table: HTMLTableElement,
  command: string,
  value?: string,
): void {
  if (isInlineFormat(command)) {
    const lacks = (cell: Element) => !selectionAllHas(contentsOf(cell), command, table);
    // One cell without the format is enough to switch it on. With one of three cells bold, two are
    // missing it, and only these are toggled, as a toggle would turn the bold one off.
    const missing = cells.filter(lacks);
    const isOn = missing.length > 0;
    const isWide = cells.length >= WIDE_SELECTION;
    if (isWide) formatWhole(command, isOn ? missing : cells, isOn);
    // A title can be bold by itself.
    const left = isWide ? cells.filter((cell) => lacks(cell) === isOn) : isOn ? missing : cells;
    // After the wide pass these are just the cells it didn't bring to the wanted state: still
    // lacking the format when it goes on, still having it when it goes off. The selection has to
    // be set first, because the toggle works on what is selected.
    for (const cell of left) {
      getSelection()?.selectAllChildren(cell);
      toggleInlineFormat(document, command, table);
    }
    return;
  }
  if (command === 'removeFormat' && cells.length >= WIDE_SELECTION) {
    formatWhole(command, cells, false);
    return;
  }
  if (command !== 'removeFormat' && !value) return;
  // Each further range would slow down every later change of the page.
  const contents = document.createRange();
  for (const cell of cells) {
    // This range is moved from cell to cell and never joins the selection. Only `execCommand`
    // needs a real selection, so the other branch sets one.
    contents.selectNodeContents(cell);
    if (command in SPAN_FORMATS) styleRange(contents, command as SpanFormat, value!);
    else {
      getSelection()?.selectAllChildren(cell);
      document.execCommand(command, false, value);
    }
  }
}

function contentsOf(cell: Element): RangeEnds {
  // Offsets in an element count its child nodes, so this spans everything in the cell.
  return { startContainer: cell, startOffset: 0, endContainer: cell, endOffset: cell.childNodes.length };
}
