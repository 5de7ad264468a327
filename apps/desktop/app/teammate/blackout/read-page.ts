// Reads the lines of one page of a PDF, printed and typed into its form, and says when that isn't all there is on it.
import type { PDFDocumentProxy, PDFPageProxy } from 'pdfjs-dist';
import {
  MAX_ITEMS,
  type Measure,
  type PageLine,
  type PdfTextItem,
  readPageLines,
} from '#shared/asks/blackout/page-lines.ts';
import { createLogger } from '../../core/log/logger.ts';
import { annotationLines, LONGEST_VALUE, type PdfAnnotation, textsIn } from './annotation-lines.ts';
import { exactMeasurer, fontWidths } from './glyph-widths.ts';
import { measurer } from './measurer.ts';
import { turnBack, turnUpright } from './turned-page.ts';

/** Something on the page couldn't be read, or only a picture of its words is there: somebody must look at it. */
export type Unread = 'partly' | 'picture';

export interface ReadPage {
  lines: PageLine[];
  unread: Unread | undefined;
  /** The same lines, with the exact place of each character. It takes a while, so it is for pages that need it. */
  placed(): Promise<PageLine[]>;
}

const log = createLogger('blackout');

export async function readPage(pdf: PDFDocumentProxy, page: PDFPageProxy): Promise<ReadPage> {
  const { rotate: turn, pageNumber: n } = page;
  const { items, styles } = await page.getTextContent();
  const texts = items.filter((item) => 'str' in item).map((item) => turnUpright(item as PdfTextItem, turn));
  const printed = (measure: Measure | undefined): PageLine[] =>
    readPageLines(n, texts, measure).map((line) => ({
      ...line,
      boxes: line.boxes.map((box) => box && turnBack(box, turn)),
    }));
  const measure = measurer(styles);
  const lines = printed(measure);
  const text = lines.map((line) => line.text).join('\n');
  const typed = await typedLines(page);
  const isWhole = texts.length <= MAX_ITEMS && isLegible(text) && typed.isWhole;
  return {
    lines: [...lines, ...typed.lines],
    unread: (await isPictured(page, text)) ? 'picture' : isWhole ? undefined : 'partly',
    async placed() {
      const again = await pdf.getPage(n);
      const widths = await fontWidths(again);
      again.cleanup();
      return [...printed(exactMeasurer(widths, measure)), ...typed.lines];
    },
  };
}

async function typedLines(page: PDFPageProxy): Promise<{ lines: PageLine[]; isWhole: boolean }> {
  try {
    const annotations: PdfAnnotation[] = await page.getAnnotations({ intent: 'display' });
    return {
      lines: annotationLines(page.pageNumber, annotations),
      isWhole: annotations.flatMap(textsIn).every((text) => text.length <= LONGEST_VALUE),
    };
  } catch (error) {
    log.warn('annotations unreadable', { page: page.pageNumber, error: (error as Error).name });
    return { lines: [], isWhole: false };
  }
}

/** Some fonts don't tell which letters they draw. */
function isLegible(text: string): boolean {
  const strange = text.match(/[\ufffd\ue000-\uf8ff\0-\x08]/g)?.length ?? 0;
  return strange * 10 <= text.length;
}

/** What a scanned page has as text: nothing, or the name of the program that scanned it. */
const LITTLE_TEXT = 120;

async function isPictured(page: PDFPageProxy, text: string): Promise<boolean> {
  const letters = text.replace(/[^\p{L}\p{N}]/gu, '').length;
  if (letters > LITTLE_TEXT) return false;
  const { OPS } = await import('pdfjs-dist');
  const pictures = [OPS.paintImageXObject, OPS.paintInlineImageXObject, OPS.paintImageMaskXObject];
  // Without any text, also lines and curves may be letters.
  const signs = letters === 0 ? [...pictures, OPS.constructPath] : pictures;
  const { fnArray } = await page.getOperatorList();
  return fnArray.some((drawn) => signs.includes(drawn));
}
