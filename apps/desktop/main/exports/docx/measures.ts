// The sheet of a written document. What isn't a document of its own goes on letter paper with an inch of margin.
import { DOC_PAGE_INCHES, readDocPageSetup } from '#shared/documents/page-setup.ts';

/** The text on that paper, in CSS pixels and in twentieths of a point. */
export const DOCX_CONTENT_WIDTH_PX = 624;
export const DOCX_TEXT_WIDTH_TWIPS = 9360;
export const DOCX_PAGE_BG = 'FFFFFF';

/** In inches. */
export interface DocxPaper {
  width: number;
  height: number;
  margin: number;
}

export const DEFAULT_PAPER: DocxPaper = { width: 8.5, height: 11, margin: 1 };

/** Undefined for what isn't a document. */
export function docxPaper(html: string): DocxPaper | undefined {
  const setup = readDocPageSetup(html);
  if (!setup) return undefined;
  const { w, h } = DOC_PAGE_INCHES[setup.size];
  const [width, height] = setup.orientation === 'landscape' ? [h, w] : [w, h];
  const most = (Math.min(width, height) - 1) / 2;
  return { width, height, margin: Math.min(Math.max(0, setup.marginIn), most) };
}

export function textWidthIn({ width, margin }: DocxPaper): number {
  return width - 2 * margin;
}

export function twipsIn(inches: number): number {
  return Math.round(inches * 1440);
}
