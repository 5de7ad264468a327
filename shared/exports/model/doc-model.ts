// A document as the writers of other formats read it: chapters of blocks whose words are runs with marks.
import { docPageLabel } from '../../documents/page-label.ts';

export interface DocModel {
  title: string;
  lang: string;
  /** What the document is written for; without it, letter paper with an inch of margin. */
  paper?: DocModelPaper;
  /** A document's tabs, or one for all. */
  chapters: { title: string; blocks: DocBlock[] }[];
}

/** In inches. */
export interface DocModelPaper {
  width: number;
  height: number;
  margin: number;
}

export const USUAL_PAPER: Readonly<DocModelPaper> = { width: 8.5, height: 11, margin: 1 };

export type DocBlock =
  | { kind: 'heading'; level: number; title: boolean; inlines: DocInline[] }
  | { kind: 'para'; inlines: DocInline[]; align?: DocAlign; subtitle: boolean }
  | { kind: 'quote'; inlines: DocInline[] }
  | { kind: 'code'; text: string }
  | { kind: 'rule' }
  /** What follows begins a page. */
  | { kind: 'page' }
  | { kind: 'math'; math: DocEquation }
  | { kind: 'picture'; picture: DocPicture; caption: DocInline[] }
  | DocList
  | {
      kind: 'table';
      rows: { header: boolean; cells: DocInline[][] }[] /** Its first column is the right one. */;
      rtl?: true;
    };

export type DocAlign = 'left' | 'center' | 'right' | 'justify';

export interface DocList {
  kind: 'list';
  ordered: boolean;
  check: boolean;
  start: number;
  /** Of its numbers, where they aren't figures. */
  format?: DocListFormat;
  items: DocListItem[];
}

export type DocListFormat = 'lower-alpha' | 'upper-alpha' | 'lower-roman' | 'upper-roman';

/** The number of an item as its list writes it: "b". */
export function listNumber(number: number, format?: DocListFormat): string {
  if (!format) return String(number);
  const label = docPageLabel(number, format.endsWith('roman') ? 'roman' : 'alpha');
  return format.startsWith('upper') ? label.toUpperCase() : label;
}

export interface DocListItem {
  inlines: DocInline[];
  /** In a check list. */
  checked?: boolean;
  children: DocList[];
}

export type DocInline = DocText | { br: true } | { img: DocPicture } | { math: DocEquation };

export interface DocMarks {
  b?: true;
  i?: true;
  u?: true;
  s?: true;
  sup?: true;
  sub?: true;
  code?: true;
  /** An address in the web, or of a mailbox. */
  href?: string;
}

export interface DocText extends DocMarks {
  text: string;
}

export interface DocPicture {
  src: string;
  alt: string;
  width?: number;
  height?: number;
}

export interface DocEquation {
  /** A document of its own, with its namespace. */
  mathml: string;
  tex: string;
  /** On one line, for where formulas can't be drawn. */
  linear: string;
  display: boolean;
}

export interface FetchedPicture {
  bytes: Uint8Array;
  type: string;
}

/** By the address that the page has for each. */
export type FetchedPictures = ReadonlyMap<string, FetchedPicture>;

/** Every picture in document order, also those that come twice. */
export function picturesOf({ chapters }: DocModel): DocPicture[] {
  return chapters.flatMap(({ blocks }) => blocks.flatMap(inBlock));
}

/** The words alone; pictures and formulas say nothing. */
export function plainOf(inlines: readonly DocInline[]): string {
  return inlines.map((run) => ('text' in run ? run.text : 'br' in run ? '\n' : '')).join('');
}

function inBlock(block: DocBlock): DocPicture[] {
  if (block.kind === 'picture') return [block.picture, ...inRuns(block.caption)];
  if (block.kind === 'list') return block.items.flatMap(inItem);
  if (block.kind === 'table') return block.rows.flatMap(({ cells }) => cells.flatMap(inRuns));
  return 'inlines' in block ? inRuns(block.inlines) : [];
}

function inItem({ inlines, children }: DocListItem): DocPicture[] {
  return [...inRuns(inlines), ...children.flatMap((list) => list.items.flatMap(inItem))];
}

function inRuns(inlines: readonly DocInline[]): DocPicture[] {
  return inlines.flatMap((run) => ('img' in run ? run.img : []));
}
