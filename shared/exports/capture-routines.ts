// The routines that run in the page of an export window, called by name from the program's own process. They are built
// as one script from `page-runtime/exports`; arguments and answers are JSON. A page can have changed anything around
// them, so what they answer is a stranger's.
import type { Composition, DeckMotion, PageBox } from './deck/composition.ts';
import type { DocxWalk } from './docx-model.ts';
import type { DocPages } from './printed-document.ts';

/** Below "/static/". */
export const CAPTURE_SCRIPT = 'export-capture.js';
/** Where the page has the routines. */
export const CAPTURE_GLOBAL = 'lxExportCapture';

export interface CaptureRoutines {
  /** Whether the page shows nothing new by itself once it has its files. */
  isStill(): boolean;
  /** Loads and shows what waits to be scrolled to. */
  settleMedia(): Promise<void>;
  settleMathInPage(): Promise<void>;
  settleForPrintInPage(args: PrintSettleArgs): SettleReport;
  fontsReady(): Promise<void>;
  elementRect(selector: string): ElementRect | null;
  /** The addresses of the fonts that stand in the page's styles. */
  writtenFonts(): string[];

  pageDesignsItsOwnPrint(pattern: string): boolean;
  applyBreakHintsInPage(args: {
    usableHeightPx: number;
    maxFraction: number;
    selector: string;
  }): BreakHintReport;
  /** These two are for documents that the screen shows in pages. Its columns are parted before anything else is changed. */
  partColumns(): void;
  breakAsOnScreen(args: { pageHeight: number; kept: string }): void;
  /** The width of the page's content, with what sticks out. */
  contentWidth(): number;
  missingPictures(): number;
  /** The colour behind everything; empty when there is none. */
  pageGround(): string;
  /** After `layOutSlides`: slides that grew take no more room than their sheet has. */
  shrinkForPaper(): void;
  /** In sheets. */
  alignNumbers(): void;
  leaveOutEmptyEdges(): void;
  /** Makes a document's tabs ready for print rules, with this much room between the margins. */
  readDocPages(args: DocRoom): DocPages;
  /** Where the art over the first page stands, as wide as the window. */
  showCover(): ElementRect | null;
  /** Puts links to all that page numbers are told of. Answers the ids of the tabs, and of what stands behind them. */
  linkPlaces(): string[];
  /** Writes the numbers by those ids, and takes the links away. */
  writePageNumbers(labels: Record<string, string>): void;

  /** Makes each slide as large as its sheet. Answers how many there are; other pages are made ready to be cut. */
  layOutSlides(args: { width: number; height: number }): number;
  extractComposition(args: { maxTexts: number }): Composition;
  collectDeckMotion(args: { container: string; txAttr: string }): DeckMotion;
  boxesApart(): BoxApart[];
  /** Hides the lifted texts (or shows only them), for the pictures behind them. */
  showForPicture(args: PictureView): void;
  /** Whatever follows the reader stays where it is, before the page is scrolled. */
  holdBars(): void;
  /** Answers how far the page is scrolled then. */
  scrollDownTo(y: number): number;

  extractDocxModel(args: DocxWalkArgs): DocxWalk;
}

/** In pixels. */
export interface DocRoom {
  width: number;
  height: number;
  margin: number;
}

export interface PrintSettleArgs {
  expandSelector: string;
  tabPanelSelector: string;
  stripSelector: string;
  unpin: boolean;
}

export interface SettleReport {
  stripped?: number;
  finished?: number;
  expanded?: number;
  unclipped?: number;
  unpinned?: number;
  forced?: number;
}

export interface ElementRect {
  x: number;
  y: number;
  width: number;
  height: number;
}

export interface BreakHintReport {
  pinned: number;
  released: number;
  keptWithHeading: number;
}

/** A box of a deck that has a picture of its own. */
export interface BoxApart extends PageBox {
  k: number;
  layer: number;
  /** It holds nothing but lifted words. */
  isBlank: boolean;
}

/** What a picture of the page shows: everything but lifted texts and moving boxes, or a single moving box without its texts. */
export type PictureView = 'all' | 'behind' | { box: number };

export interface DocxWalkArgs {
  rasterTags: string[];
  rasterSelectors: string[];
  refAttr: string;
  composeAffordances: boolean;
  composeVisuals?: boolean;
  cardRows: boolean;
  contentWidthIn: number;
}
