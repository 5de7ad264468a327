// Print options as people write them, turned into those of the desktop host.
import { lengthToInches } from '#shared/documents/page-setup.ts';
import type { PdfOptions } from '../../../platform/host.ts';
import { PAPER_INCHES } from './paper.ts';

export interface PdfPrintOptions {
  /** A paper's name; without one that there is, `width` and `height` count. */
  format?: string;
  width?: string;
  height?: string;
  margin?: { top?: string; right?: string; bottom?: string; left?: string };
  landscape?: boolean;
  printBackground?: boolean;
  preferCSSPageSize?: boolean;
  /** 0.1 to 2. */
  scale?: number;
  displayHeaderFooter?: boolean;
  headerTemplate?: string;
  footerTemplate?: string;
}

/** All in inches. */
export function pdfPaperInches({ format, width, height, margin }: PdfPrintOptions) {
  // Names are matched in lower case, so `Legal` finds `legal`; a missing format becomes an empty
  // name, which the table doesn't have.
  const name = format?.toLowerCase() ?? '';
  // Only the table's own keys count. A plain lookup of `constructor` would find what every object
  // inherits, and the width would then be read from a function.
  const paper = Object.hasOwn(PAPER_INCHES, name) ? PAPER_INCHES[name] : undefined;
  // A missing length and one that can't be read end alike, in the default. A length of zero is
  // kept, because `??` replaces only null and undefined.
  const inches = (length: string | undefined, otherwise: number) => lengthToInches(length ?? '') ?? otherwise;
  return {
    width: paper?.w ?? inches(width, 8.5),
    height: paper?.h ?? inches(height, 11),
    marginTop: inches(margin?.top, 0),
    marginRight: inches(margin?.right, 0),
    marginBottom: inches(margin?.bottom, 0),
    marginLeft: inches(margin?.left, 0),
  };
}

/**
 * Brings the options into one shape with lengths in inches; `hostPdfOptions` builds on it and
 * changes the units. Switches that nobody set stay undefined here, so this step chooses no
 * defaults for them.
 */
export function shellPdfOptions(options: PdfPrintOptions) {
  const { landscape, printBackground, preferCSSPageSize, scale } = options;
  const paper = pdfPaperInches(options);
  return {
    landscape,
    printBackground,
    preferCSSPageSize,
    scale,
    pageSize: { width: paper.width, height: paper.height },
    margins: {
      top: paper.marginTop,
      right: paper.marginRight,
      bottom: paper.marginBottom,
      left: paper.marginLeft,
    },
    displayHeaderFooter: options.displayHeaderFooter === true,
    headerTemplate: options.headerTemplate ?? '',
    footerTemplate: options.footerTemplate ?? '',
  };
}

/** The host counts in millimetres. */
export function hostPdfOptions(options: PdfPrintOptions): PdfOptions {
  const shell = shellPdfOptions(options);
  const mm = (inches: number) => inches * 25.4;
  const { top, right, bottom, left } = shell.margins;
  // Header and footer are added only when they were asked for; otherwise both keys are absent, not
  // empty. Letter paper arrives here as 8.5 × 11 inches and leaves as 215.9 × 279.4 millimetres.
  return {
    landscape: shell.landscape,
    background: shell.printBackground,
    pageSizeFromStyles: shell.preferCSSPageSize,
    scale: shell.scale,
    page: { width: mm(shell.pageSize.width), height: mm(shell.pageSize.height) },
    margins: { top: mm(top), right: mm(right), bottom: mm(bottom), left: mm(left) },
    ...(shell.displayHeaderFooter && { header: shell.headerTemplate, footer: shell.footerTemplate }),
  };
}

/** The scale at which content of this width fits between the margins; it never enlarges. */
export function fitToWidth(contentWidthPx: number, printableWidth: number): number {
  const isWidth = (width: number) => Number.isFinite(width) && width > 0;
  // Widths that are zero, negative or not finite can't give a ratio, so they leave the scale at 1,
  // as does content that already fits.
  if (!isWidth(contentWidthPx) || !isWidth(printableWidth) || contentWidthPx <= printableWidth) return 1;
  // Three decimals are kept: 720 / 1100 = 0.6545 becomes 0.655. The floor of 0.1 wins for very
  // wide content: 720 / 10,000 would be 0.072.
  return Math.max(0.1, Math.round((printableWidth / contentWidthPx) * 1000) / 1000);
}
