/** Tells the shell which formats apply where the caret is, so that its bars show them. It only reads. */
import { paintedColor } from '#shared/exports/dom/painted-color.ts';
import type {
  CaretLook,
  CellFormat,
  DocCaretFormat,
  FormattingState,
  PaintFormatState,
  ParagraphFacts,
} from '#shared/frame/formatting-state.ts';
import { DOC_DEFAULTS } from '#shared/page/format/document-values.ts';
import { postToHost } from '../../core/frame/host-link.ts';
import { elementOf, isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { tellSelector } from '../../core/identity/told-selectors.ts';
import { canvas } from '../../core/neighbours/canvas.ts';
import { sheets } from '../../core/neighbours/sheets.ts';
import { firstBlockForCommand, TEXT_BLOCKS } from '../blocks/chosen-blocks.ts';
import { browserState, type InlineFormat, selectionAllHas } from '../blocks/inline-format.ts';
import { readBorder } from '../paragraphs/paragraph-border.ts';
import { highlightAt, readDocCaretFormat, readParaExtras } from '../paragraphs/paragraph-readout.ts';
import { editingElement } from '../session/editing-state.ts';
import { isCaretTextHost } from '../session/text-hosts.ts';

/** The state of the format painter; the painter keeps it up to date. */
export const paintFormat: PaintFormatState = { mode: 'off' };

export function queryFormattingState(): void {
  reportedAt = getSelection()?.isCollapsed ? elementOf(selectionStart()) : null;
  const wide = wideSelection();
  const shows = (format: InlineFormat, command: string = format) =>
    wide ? selectionAllHas(wide, format, document.body) === true : browserState(document, command);
  const state: FormattingState = {
    bold: shows('bold'),
    italic: shows('italic'),
    underline: shows('underline'),
    strikethrough: shows('strikethrough', 'strikeThrough'),
    subscript: !wide && browserState(document, 'subscript'),
    superscript: !wide && browserState(document, 'superscript'),
    fontName: wide ? '' : browserValue('fontName'),
    fontSize: wide ? '' : browserValue('fontSize'),
    foreColor: wide ? '' : browserValue('foreColor'),
    backColor: wide ? '' : browserValue('backColor'),
    justifyLeft: !wide && browserState(document, 'justifyLeft'),
    justifyCenter: !wide && browserState(document, 'justifyCenter'),
    justifyRight: !wide && browserState(document, 'justifyRight'),
    justifyFull: !wide && browserState(document, 'justifyFull'),
    paintFormat: { ...paintFormat },
    ...caretReport(),
  };
  const doc = docCaretFormat();
  if (doc) state.doc = doc;
  const paragraph = paragraphAtCaret();
  if (paragraph) state.paragraph = paragraph;
  postToHost('formatting-state', state);
}

/**
 * Reports again once the caret has come to rest in other text. Typing on in the same words changes no format, and asking
 * the browser for one makes it lay the page out.
 */
export function installFormattingReport(): void {
  document.addEventListener('selectionchange', () => {
    if (editingElement) reportFormatsSoon();
  });
}

/** The same for who has just formatted a whole book: it is shown first, and looked through afterwards, once. */
export function reportFormatsSoon(): void {
  clearTimeout(resting);
  resting = setTimeout(() => {
    const selection = getSelection();
    const isCaret = selection?.isCollapsed ?? false;
    const words = elementOf(selection?.anchorNode ?? null);
    // Who reads a comment, or answers it, has left the caret's words as they are.
    if (!editingElement || (isCaret && words === reportedAt) || isOverlayElement(words)) return;
    queryFormattingState();
  }, CARET_RESTS_MS);
}

let resting: ReturnType<typeof setTimeout> | undefined;

/** The element whose words the last report was about; null when it was about a selection. */
let reportedAt: Element | null = null;

const CARET_RESTS_MS = 120;

/** The paragraph at the caret, while a document tab or a slide's text box is being written in. */
export function docCaretFormat(): DocCaretFormat | undefined {
  if (!editingElement || !isCaretTextHost(editingElement)) return undefined;
  try {
    const block = firstBlockForCommand();
    if (!block) return undefined;
    const at = elementOf(selectionStart());
    const spacing =
      block.closest('[data-lx-doc]')?.getAttribute('data-lx-line-spacing') ?? DOC_DEFAULTS.lineSpacing;
    const format = readDocCaretFormat(block, at && block.contains(at) ? at : block, spacing) as DocCaretFormat;
    try {
      Object.assign(format, readParaExtras(block));
    } catch (error) {
      console.warn('[doc-format] extras read failed', String(error).slice(0, 120));
    }
    const cell = sheets.gridCellOf(block);
    return cell ? { ...format, cell: cellFormat(cell) } : format;
  } catch (error) {
    console.warn('[doc-format] caret read failed', error);
    return undefined;
  }
}

function paragraphAtCaret(): ParagraphFacts | undefined {
  const at = elementOf(selectionStart());
  if (!editingElement?.contains(at)) return undefined;
  const block = at?.closest<HTMLElement>(TEXT_BLOCKS);
  if (!at || !block) return undefined;
  const { backgroundColor, borderColor, borderWidth, borderRadius } = getComputedStyle(block);
  return {
    isNumbered: block.closest('li')?.parentElement?.localName === 'ol',
    border: readBorder(block),
    look: { highlight: highlightAt(at, block), backgroundColor, borderColor, borderWidth, borderRadius },
  };
}

/** What is being edited, and the computed look where the caret is. Empty when nothing is being edited. */
export function caretReport(): Partial<Pick<FormattingState, 'editing' | 'caret'>> {
  const editing = editingElement;
  if (!editing) return {};
  try {
    if (selectorOf?.element !== editing) selectorOf = { element: editing, selector: tellSelector(editing) };
    const at = elementOf(selectionStart());
    const styled = at && editing.contains(at) ? at : (canvas.boxTextHost(editing) ?? editing);
    const { fontSize, fontFamily, color, fontWeight, fontStyle, textAlign } = getComputedStyle(styled);
    const size = canvas.sizeOnSlide(styled, fontSize);
    const ink = paintedColor(color);
    const caret: CaretLook = { fontSize: size, fontFamily, color: ink, fontWeight, fontStyle, textAlign };
    return { editing: selectorOf.selector, caret };
  } catch (error) {
    console.warn('[format-state] caret read failed', error);
    return {};
  }
}

let selectorOf: { element: Element; selector: string } | null = null;

function selectionStart(): Node | null {
  const selection = getSelection();
  return selection?.rangeCount ? selection.getRangeAt(0).startContainer : null;
}

/** The browser takes seconds to say what a whole book is like; beyond this many letters we look ourselves. */
const WIDE_LETTERS = 20_000;

function wideSelection(): Range | null {
  const selection = getSelection();
  if (!selection?.rangeCount || selection.isCollapsed) return null;
  const range = selection.getRangeAt(0);
  return range.toString().length > WIDE_LETTERS ? range : null;
}

function browserValue(command: string): string {
  try {
    return document.queryCommandValue(command) || '';
  } catch {
    return '';
  }
}

function cellFormat(cell: HTMLTableCellElement): CellFormat {
  const table = cell.closest('table');
  const width = tableProperty(table, '--lx-table-border-width');
  return {
    selector: tellSelector(cell),
    rows: table?.rows.length ?? 0,
    cols: table?.rows[0]?.cells.length ?? 0,
    merged: cell.colSpan > 1 || cell.rowSpan > 1,
    selected: selectedCells(table),
    header: Boolean(table?.tHead?.rows.length),
    borderWidth: width ? Number.parseFloat(width) || 0 : 1,
    borderColor: tableProperty(table, '--lx-table-border-color'),
    padPt: Number.parseFloat(tableProperty(table, '--lx-table-pad')) || -1,
  };
}

function tableProperty(table: HTMLElement | null, name: string): string {
  return table?.style.getPropertyValue(name).trim() ?? '';
}

/** Cells that the selection touches; a caret stands in one. */
function selectedCells(table: HTMLTableElement | null): number {
  const selection = getSelection();
  if (!table || !selection?.rangeCount || selection.isCollapsed) return 1;
  const range = selection.getRangeAt(0);
  return Math.max(1, [...table.querySelectorAll('td, th')].filter((cell) => range.intersectsNode(cell)).length);
}
