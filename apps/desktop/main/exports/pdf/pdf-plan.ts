// The paper that a page is printed on, told from its text alone, before it is loaded. A document has its own; a deck gets
// sheets that hold one slide each; everything else is printed on A4.
import { DOC_PAGE_INCHES, type DocPageSetup, readDocPageSetup } from '#shared/documents/page-setup.ts';
import { A4, A4_LONG_SIDE_IN, type Paper, PX_PER_IN, printableArea } from './paper.ts';

export interface PdfPlan {
  /** Null unless the page is a document. */
  docSetup: DocPageSetup | null;
  /** On every side. */
  marginIn: number;
  /** Null unless the page is a deck. */
  deckPaper: Paper | null;
  /** Upright; null for A4. */
  paper: Paper | null;
  docLandscape: boolean;
  /** The margin below, when a code stands in it. */
  qrBottomMarginIn: number | null;
  /** The room for content, in pixels. */
  printable(isLandscape: boolean): { width: number; height: number };
}

export const PDF_MARGIN_IN = 0.4;
export const PRESENTATION_MARKER_RE =
  /\sdata-lx-visual\s*=\s*["']\s*presentation@|\sdata-lumivex-(?:presentation|slide)(?=[\s=>])/i;

/** Rounding must not push a slide's last line onto a second sheet. */
const SLACK_IN = 0.02;
const LEAST_TEXT_IN = 1;

export function planPdf(
  html: string,
  { qrBottomMarginIn = null }: { qrBottomMarginIn?: number | null } = {},
): PdfPlan {
  const docSetup = readDocPageSetup(html);
  const docPaper = docSetup && DOC_PAGE_INCHES[docSetup.size];
  const marginIn = docPaper ? heldMargin(docSetup!.marginIn, docPaper) : PDF_MARGIN_IN;
  const slide = A4_LONG_SIDE_IN - 2 * marginIn;
  const isDeck = !docSetup && PRESENTATION_MARKER_RE.test(html);
  const deckPaper = isDeck
    ? { w: A4_LONG_SIDE_IN, h: (slide * 9) / 16 + marginIn + (qrBottomMarginIn ?? marginIn) + SLACK_IN }
    : null;
  return {
    docSetup,
    marginIn,
    deckPaper,
    paper: docPaper ?? deckPaper,
    docLandscape: docSetup?.orientation === 'landscape',
    qrBottomMarginIn,
    printable: (isLandscape) =>
      deckPaper
        ? { width: Math.round(slide * PX_PER_IN), height: Math.round(((slide * 9) / 16) * PX_PER_IN) }
        : printableArea(docPaper ?? A4, marginIn, isLandscape),
  };
}

/** However wide somebody makes the margins, an inch of text remains between them. */
function heldMargin(marginIn: number, { w, h }: Paper): number {
  return Math.max(0, Math.min(marginIn, (Math.min(w, h) - LEAST_TEXT_IN) / 2));
}
