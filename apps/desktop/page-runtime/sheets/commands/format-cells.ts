/** Gives the words of several cells a look, as one. What only some of them have, all of them get. */
import {
  isInlineFormat,
  selectionAllHas,
  toggleInlineFormat,
  withSelectionPreserved,
} from '../../editing/blocks/inline-format.ts';
import { normalizeDocInlineTags, normalizeFormattingCruft } from '../../editing/blocks/inline-tags.ts';
import { SPAN_FORMATS, type SpanFormat, styleRange } from '../../editing/blocks/range-styling.ts';

/** Answers whether any cell's markup changed. */
export function formatCells(cells: readonly HTMLTableCellElement[], command: string, value?: string): boolean {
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
  const contentsOf = (cell: Element) => {
    const range = document.createRange();
    range.selectNodeContents(cell);
    return range;
  };
  if (isInlineFormat(command)) {
    const missing = cells.filter((cell) => !selectionAllHas(contentsOf(cell), command, table));
    for (const cell of missing.length ? missing : cells) {
      getSelection()?.selectAllChildren(cell);
      toggleInlineFormat(document, command, table);
    }
    return;
  }
  if (command !== 'removeFormat' && !value) return;
  for (const cell of cells) {
    if (command in SPAN_FORMATS) styleRange(contentsOf(cell), command as SpanFormat, value!);
    else {
      getSelection()?.selectAllChildren(cell);
      document.execCommand(command, false, value);
    }
  }
}
