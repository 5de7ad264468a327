/** Which formats apply where the caret is. The frame sends it on "formatting-state"; the bars show it. */
import type { BorderSpec } from '../documents/tool-commands.ts';

export interface FormattingState {
  bold: boolean;
  italic: boolean;
  underline: boolean;
  strikethrough: boolean;
  subscript: boolean;
  superscript: boolean;
  fontName: string;
  fontSize: string;
  foreColor: string;
  backColor: string;
  justifyLeft: boolean;
  justifyCenter: boolean;
  justifyRight: boolean;
  justifyFull: boolean;
  /** Only while a document tab or a slide text box is being written in. */
  doc?: DocCaretFormat;
  /** The text block at the caret, in a page of any kind. */
  paragraph?: ParagraphFacts;
  paintFormat: PaintFormatState;
  /** CSS selector of the element being edited. */
  editing?: string;
  caret?: CaretLook;
}

/** Computed styles where the caret is, as the browser writes them. */
export interface CaretLook {
  fontSize: string;
  fontFamily: string;
  color: string;
  fontWeight: string;
  fontStyle: string;
  textAlign: string;
}

/** The format painter: "once" paints the next selection, "keep" every one until it is switched off. */
export interface PaintFormatState {
  mode: 'off' | 'once' | 'keep';
}

export interface ParagraphFacts {
  /** It is a row of a numbered list. */
  isNumbered: boolean;
  border: BorderSpec;
  look: ElementLook;
}

/** An element's ground and border, and the colour behind the words in it, as the browser computes them. */
export interface ElementLook {
  highlight: string;
  backgroundColor: string;
  borderColor: string;
  borderWidth: string;
  borderRadius: string;
}

export type ListKind = 'check' | 'ol' | 'ul';
export type BlockAlign = 'left' | 'center' | 'right' | 'justify';
export type FirstLineKind = 'none' | 'first' | 'hanging';

/** The paragraph at the caret. Sizes are in points. */
export interface DocCaretFormat extends ParagraphLook, ParagraphExtras {
  /** Only in a grid cell. */
  cell?: CellFormat;
}

export interface ParagraphLook {
  /** "title", "subtitle" or the block's tag name in lower case. */
  block: string;
  list: ListKind | null;
  fontFamily: string;
  fontSizePt: number;
  align: BlockAlign;
  /** A document line spacing ("1", "1.15", "1.5", "2"), or another line height as a number. */
  lineSpacing: string;
  spaceBeforePt: number;
  spaceAfterPt: number;
  firstLine: FirstLineKind;
  /** "#" and six hexadecimal digits. */
  color: string;
  /** The same form, or empty without a highlight. */
  highlight: string;
}

export interface ParagraphExtras {
  keepNext: boolean;
  keepLines: boolean;
  indentLeftPt: number;
  indentRightPt: number;
  firstLinePt: number;
  border: string;
  bullet: string;
  listFormat: string;
  columns: { count: number; gap: string; rule: boolean } | null;
}

/** The table around a grid cell, and how much of it is selected. */
export interface CellFormat {
  selector: string;
  rows: number;
  cols: number;
  merged: boolean;
  selected: number;
  header: boolean;
  borderWidth: number;
  borderColor: string;
  /** -1 when the table sets no padding. */
  padPt: number;
}
