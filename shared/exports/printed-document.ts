// What a document has in the margins of its pages, on the way from the page to the style sheet of its print.

/** On each tab of a document that is printed: its number, from 0. */
export const SHEET_ATTR = 'data-lxp-sheet';
/** Stand in a margin's text for the number of the page and of all pages. */
export const PAGE_SIGN = '\uE000';
export const PAGES_SIGN = '\uE001';
/** Stands there for each of its pictures. */
export const PICTURE_SIGN = '\uE002';

export interface DocPages {
  tabs: DocTabPages[];
  /** The screen shows it in pages, too. */
  isPaged: boolean;
  /** The paper's colour; empty when it has none. */
  paper: string;
  /** How high the art over the first page is, in pixels; 0 without any. */
  coverHeight: number;
  /** Something in the text tells on which page something else stands. */
  tellsPages: boolean;
}

export interface DocTabPages {
  parts: MarginPart[];
  /** Its pages count from 1 again. */
  restarts: boolean;
  /** As `docPageLabel` takes it. */
  format: string | null;
  /** Its first page has no footer. */
  firstIsBare: boolean;
  /** How much higher than the document's the margins are in which its header and footer stand, in pixels. */
  more: { top: number; bottom: number };
}

export interface MarginPart {
  side: 'top' | 'bottom';
  at: 'left' | 'center' | 'right';
  text: string;
  css: string;
  /** Data addresses, drawn with two pixels for each of the page's. */
  pictures: string[];
}
