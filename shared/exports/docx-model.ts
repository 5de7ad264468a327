// A page as the DOCX writer reads it: paragraphs and tables of formatted runs, captured from the laid-out page. It comes
// from a page that can hold anything, so whoever reads it checks what it gets.

export interface DocxModel {
  title: string;
  lang: string;
  /** The paper's own colour, and the words that stand across every sheet. */
  paperColor?: string;
  watermark?: string;
  blocks: DocxBlock[];
  /** The PNG pictures of what can't be written as text, by the reference in their runs. */
  rasters: Map<string, Uint8Array>;
}

/** What the walk through the page answers. `rasterRefs` are to be pictured, in this order. */
export interface DocxWalk extends Omit<DocxModel, 'rasters'> {
  rasterRefs: string[];
}

export type DocxBlock = DocxParagraph | DocxTable | DocxSection;

export interface DocxParagraph {
  kind: 'paragraph';
  runs: DocxRun[];
  align?: 'left' | 'center' | 'right' | 'justify';
  /** In twentieths of a point. */
  indent?: { start?: number; end?: number; firstLine?: number; hanging?: number };
  rtl?: boolean;
  /** In twentieths of a point. */
  space?: { before: number; after: number };
  /** The distance of lines, as a share of the letters' size. */
  line?: number;
  /** 1 to 6. */
  heading?: number;
  name?: 'title' | 'subtitle' | 'caption';
  quote?: boolean;
  code?: boolean;
  /** A line across the page. */
  rule?: boolean;
  /** An entry of the contents, with its level from 1. */
  contents?: number;
  list?: DocxListPosition;
  equation?: { mathml: string; number?: string };
  pageBreakBefore?: boolean;
  columnBreakBefore?: boolean;
  /** The ids by which links lead here. */
  anchors?: string[];
  /** The colour of the box that it stands in. */
  fill?: string;
  /** The line around it, or along one of its sides. */
  border?: DocxBorder;
}

export interface DocxBorder {
  /** "ends" has one above and one below. */
  sides: 'box' | 'ends' | 'top' | 'right' | 'bottom' | 'left';
  color?: string;
  /** In eighths of a point. */
  size: number;
}

/** What follows has heads, page numbers or columns of its own. */
export interface DocxSection {
  kind: 'section';
  newPage?: boolean;
  /** None goes on with those of the section before. */
  heads?: { header: DocxBlock[]; footer: DocxBlock[]; footerFromSecondPage?: boolean };
  pageNumbers?: { restart?: boolean; format?: string };
  /** They begin anew on each page, or go on. */
  lineNumbers?: 'page' | 'continuous';
  /** The gap is in twentieths of a point. */
  columns?: { count: number; gap: number; rule?: boolean };
}

export interface DocxListPosition {
  ordered: boolean;
  /** 0 to 4. */
  level: number;
  /** Tells one list from the next, so that each counts from its own start. */
  id?: number;
  start?: number;
  format?: string;
  /** In a check list. */
  checked?: boolean;
}

/** How much further each level of a list stands in, in twentieths of a point. */
export const LIST_STEP = 400;

export interface DocxTable {
  kind: 'table';
  rows: { cells: DocxCell[] }[];
  /** Rebuilds things that stand side by side on the page. */
  layout?: 'cards';
  /** The first cell of a row is the one on the right. */
  rtl?: boolean;
  /** The colour of the lines between cells; without it there are none. */
  lines?: string;
}

export interface DocxCell {
  /** Empty in "cards" tables, and where a cell holds more than a line of words. */
  runs: DocxRun[];
  header?: boolean;
  colSpan: number;
  rowSpan?: number;
  /** 1 to 100. */
  widthPct?: number;
  blocks?: DocxBlock[];
  spacer?: boolean;
  fill?: string;
  /** The colour of its edge. */
  line?: string;
  /** Of its runs, as that of a paragraph. */
  lineHeight?: number;
  align?: DocxParagraph['align'];
}

/** Colours are as the page computes them until the file is written, then six hexadecimal digits. */
export interface DocxRun {
  /** Exactly "\n" is a line break. */
  text: string;
  bold?: boolean;
  italics?: boolean;
  underline?: boolean;
  strike?: boolean;
  superScript?: boolean;
  subScript?: boolean;
  sizeHalfPt?: number;
  color?: string;
  /** The colour behind the text, where the text has one of its own. */
  shade?: string;
  /** As the page computes it; the writer makes one name of it. */
  fontStack?: string;
  font?: string;
  code?: boolean;
  /** An address, or "#" and the id of a place in the document. */
  link?: string;
  imageRef?: string;
  /** In CSS pixels. */
  imageW?: number;
  imageH?: number;
  alt?: string;
  /** The picture goes from edge to edge of the sheet, at its top. */
  bleed?: boolean;
  /** The words flow around the picture, which stands on this side. */
  float?: 'left' | 'right';
  /**
   * A number that follows the pages (this one's, that of the last, or that of the link's place), that counts the captions of a kind, or that is
   * the one of such a caption: then the link of both is the same. `text` is the last known.
   */
  field?: 'page' | 'pages' | 'page-of' | 'figure' | 'table' | 'number-of';
  /** The footnote that has its mark here. */
  note?: DocxBlock[];
  math?: { mathml: string; tex?: string };
}
