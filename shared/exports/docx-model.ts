// A page as the DOCX writer reads it: paragraphs and tables of formatted runs, captured from the laid-out page. It comes
// from a page that can hold anything, so whoever reads it checks what it gets.

export interface DocxModel {
  title: string;
  lang: string;
  blocks: DocxBlock[];
  /** The PNG pictures of what can't be written as text, by the reference in their runs. */
  rasters: Map<string, Uint8Array>;
}

/** What the walk through the page answers. `rasterRefs` are to be pictured, in this order. */
export interface DocxWalk extends Omit<DocxModel, 'rasters'> {
  rasterRefs: string[];
}

export type DocxBlock = DocxParagraph | DocxTable;

export interface DocxParagraph {
  kind: 'paragraph';
  runs: DocxRun[];
  align?: 'left' | 'center' | 'right' | 'justify';
  /** In twentieths of a point. */
  indent?: { start?: number; end?: number; firstLine?: number; hanging?: number };
  /** 1 to 6. */
  heading?: number;
  quote?: boolean;
  code?: boolean;
  list?: DocxListPosition;
  equation?: { mathml: string; number?: string };
  pageBreakBefore?: boolean;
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

export interface DocxTable {
  kind: 'table';
  rows: { cells: DocxCell[] }[];
  /** Rebuilds things that stand side by side on the page. */
  layout?: 'cards';
}

export interface DocxCell {
  /** Empty in "cards" tables. */
  runs: DocxRun[];
  header?: boolean;
  colSpan: number;
  rowSpan?: number;
  /** 1 to 100. */
  widthPct?: number;
  blocks?: DocxBlock[];
  spacer?: boolean;
  /** Six hexadecimal digits. */
  fill?: string;
  align?: DocxParagraph['align'];
}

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
  link?: string;
  imageRef?: string;
  /** In CSS pixels. */
  imageW?: number;
  imageH?: number;
  alt?: string;
  math?: { mathml: string; tex?: string };
}
