// Reads a settled page as a document: its words from the page itself, and a picture of each thing that has none.
import { CANVAS_H_PX } from '#shared/exports/deck/slide-size.ts';
import type { DocxModel, DocxRun } from '#shared/exports/docx-model.ts';
import { type ExportLog, errLine } from '../window/export-log.ts';
import type { ExportSurface } from '../window/export-window.ts';
import { changeRuns } from './each-run.ts';
import { DEFAULT_PAPER, type DocxPaper, textWidthIn } from './measures.ts';
import { readDocxWalk } from './read-answer.ts';

export const DOCX_LAYOUT_WIDTH_PX = 1024;
export const DOCX_REF_ATTR = 'data-lx-docx-ref';
export const DOCX_RASTER_TAGS = [
  'img',
  'svg',
  'canvas',
  'video',
  'iframe',
  'object',
  'embed',
  'meter',
  'progress',
];
/** Drawings and their shapes, the line that is signed on, and formulas of which only the look is known. */
export const DOCX_RASTER_SELECTORS = [
  '[data-lx-draw]',
  '[data-lx-shape]',
  '[data-lx-line]',
  '[data-lx-signature-mark]',
  '.katex-display',
  '.katex',
  'mjx-container',
  '.MathJax',
];
export const MAX_DOCX_RASTERS = 300;
export const DOCX_RASTER_TIMEOUT_MS = 5000;
/** All pictures together. What isn't taken by then is missing, and the rest of the document is there. */
const ALL_RASTERS_MS = 60_000;

/** `paper` is that of a document, and `lost` hears how many pictures it lacks. */
export async function captureDocx(
  surface: ExportSurface,
  log: ExportLog,
  { paper, lost }: { paper?: DocxPaper; lost?: (pictures: number) => void } = {},
): Promise<DocxModel> {
  const sheet = paper ? Math.ceil(paper.width * 96) + SHEET_AROUND_PX : 0;
  await surface.setViewport(Math.max(DOCX_LAYOUT_WIDTH_PX, sheet), CANVAS_H_PX);
  await surface.wait(120);
  const { rasterRefs, ...model } = readDocxWalk(
    await surface.evaluate('extractDocxModel', {
      rasterTags: DOCX_RASTER_TAGS,
      rasterSelectors: DOCX_RASTER_SELECTORS,
      refAttr: DOCX_REF_ATTR,
      composeAffordances: true,
      cardRows: true,
      contentWidthIn: textWidthIn(paper ?? DEFAULT_PAPER),
    }),
  );
  if (rasterRefs.length) await surface.addStyle(ONLY_OWN_WORDS).catch(() => {});
  const rasters = new Map<string, Uint8Array>();
  const until = Date.now() + ALL_RASTERS_MS;
  for (const ref of rasterRefs.slice(0, MAX_DOCX_RASTERS)) {
    if (Date.now() > until) break;
    const picture = await shootRef(
      surface,
      `[${DOCX_REF_ATTR}="${ref}"]`,
      log,
      ref.startsWith('photo') ? 1.5 : 2,
    );
    if (picture) rasters.set(ref, picture);
  }
  if (rasters.size < rasterRefs.length) lost?.(rasterRefs.length - rasters.size);
  if (log.isLevelEnabled('debug'))
    log.debug(
      `[page-export] docx: ${model.blocks.length} block(s), ${rasters.size}/${rasterRefs.length} picture(s)`,
    );
  const blocks = paper ? model.blocks : changeRuns(model.blocks, smallerDisplay);
  return { ...model, blocks, rasters };
}

/** Headings that are made for a whole window are too large for a sheet of paper. */
function smallerDisplay(run: DocxRun): DocxRun {
  const { sizeHalfPt = 0 } = run;
  if (sizeHalfPt <= LARGE_HALF_PT) return run;
  const size = LARGE_HALF_PT + (sizeHalfPt - LARGE_HALF_PT) * 0.35;
  return { ...run, sizeHalfPt: Math.min(MOST_HALF_PT, Math.round(size)) };
}

const LARGE_HALF_PT = 44;
const MOST_HALF_PT = 112;

/**
 * Words that lie over a picture are written beside it, and would be there twice. Between letters of their true widths and heights, it would
 * stand between two pixels, with the paper in its edges.
 */
const ONLY_OWN_WORDS = `
[data-lx-doc-tab] { text-rendering: auto !important; }
* { -webkit-text-fill-color: transparent !important; text-shadow: none !important; }
[${DOCX_REF_ATTR}], [${DOCX_REF_ATTR}] * { -webkit-text-fill-color: currentcolor !important; }`;

/** A sheet on the screen has this much room beside it. */
const SHEET_AROUND_PX = 48;

/** Undefined for what isn't there, is hardly there, or is larger than any paper. */
export async function shootRef(
  surface: ExportSurface,
  selector: string,
  log: ExportLog,
  scale = 2,
): Promise<Uint8Array | undefined> {
  try {
    const box = await surface.evaluate('elementRect', selector);
    if (!box || box.width < 2 || box.height < 2 || box.width > 4000 || box.height > 8000) return undefined;
    return await surface.screenshotElement(selector, { timeoutMs: DOCX_RASTER_TIMEOUT_MS, scale });
  } catch (error) {
    if (log.isLevelEnabled('debug'))
      log.debug(errLine(error, `[page-export] docx raster failed ${selector.slice(0, 60)}`));
    return undefined;
  }
}
