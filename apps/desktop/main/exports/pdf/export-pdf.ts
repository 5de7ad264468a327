// A page as PDF: on the paper that it is planned for, with everything that it keeps folded laid open.
import { FORM_GROUP_CLASS } from '#shared/documents/form-markup.ts';
import type { DocPages } from '#shared/exports/printed-document.ts';
import { PAGE_SIGN, PAGES_SIGN } from '#shared/exports/printed-document.ts';
import { pageKindOfHtml } from '#shared/page/format/page-kind.ts';
import { EXPORT_TAG, type ExportLog } from '../window/export-log.ts';
import { type ExportOptions, type ExportSurface, withLocalExportWindow } from '../window/export-window.ts';
import { settleLoadedPage } from '../window/settle.ts';
import { pagesOfPlaces } from './page-places.ts';
import {
  deckPageRules,
  documentPageRules,
  otherPageRules,
  pageLabels,
  QR_BOTTOM_MARGIN_IN,
  type TabPages,
} from './page-rules.ts';
import { A4, PX_PER_IN } from './paper.ts';
import { type PdfPlan, planPdf } from './pdf-plan.ts';
import { fitToWidth, hostPdfOptions, type PdfPrintOptions } from './print-options.ts';

/**
 * Plans the paper from the HTML before a window opens, because the size of the window follows from
 * it. With a code to print, the plan is told to keep room at the bottom.
 */
export function exportLocalPdf(url: string, html: string, options: ExportOptions): Promise<Uint8Array> {
  const began = performance.now();
  const { qrUrl } = options;
  const plan = planPdf(html, qrUrl ? { qrBottomMarginIn: QR_BOTTOM_MARGIN_IN } : {});
  const window = { ...options, html, viewport: plan.printable(plan.docLandscape) };
  return withLocalExportWindow(url, 'pdf', window, async (surface, { log, line, scriptErrors }) => {
    // The width has to be right before the page settles, since text, pictures and scripts arrange
    // themselves by it.
    if (plan.docSetup) await showOnDesk(surface, plan);
    await settleLoadedPage(surface, { paginated: true }, log);
    const errors = scriptErrors();
    if (errors > 0) line(`${EXPORT_TAG} the page's script threw ${errors}x — what it draws may be blank`);
    // A count that fails is taken as 0: it serves a message, and must not cost the PDF.
    const pictures = await surface.evaluate('missingPictures').catch(() => 0);
    if (pictures > 0) options.leftOut?.({ pictures });
    const pdf = await printSettledPdf(surface, html, plan, { log, qrUrl });
    const paper = plan.paper ? `${plan.paper.w}×${plan.paper.h}in` : 'A4';
    line(`${EXPORT_TAG} pdf: ${paper}, ${pdf.length} bytes, ${Math.round(performance.now() - began)}ms`);
    return pdf;
  });
}

/**
 * The page must have settled before. The plan decides the way: a document first, then a deck, and
 * what is neither is printed as any other page, where sheets get treatment of their own.
 */
export function printSettledPdf(
  surface: ExportSurface,
  html: string,
  plan: PdfPlan,
  { log, qrUrl }: { log: ExportLog; qrUrl?: string },
): Promise<Uint8Array> {
  if (plan.docSetup) return printDocument(surface, plan, log, qrUrl);
  if (plan.deckPaper) return printDeck(surface, plan, qrUrl);
  return printOther(surface, plan, log, { qrUrl, isSheet: pageKindOfHtml(html) === 'sheet' });
}

/** What its style sheet says about the paper holds. */
const BY_RULES: PdfPrintOptions = { preferCSSPageSize: true, printBackground: true };

async function printDeck(surface: ExportSurface, plan: PdfPlan, qrUrl?: string): Promise<Uint8Array> {
  // Slides are as wide as the paper between its margins, and 16 to 9. On paper of 10in with
  // margins of 0.5in, a slide is 9in by about 5.06in.
  const width = (plan.deckPaper!.w - 2 * plan.marginIn) * PX_PER_IN;
  await surface.evaluate('layOutSlides', { width, height: (width * 9) / 16 });
  await surface.evaluate('shrinkForPaper');
  await surface.addStyle(deckPageRules(plan, qrUrl));
  return surface.toPdf(hostPdfOptions(BY_RULES));
}

// Documents

/** In a narrower window, a document looks as it does on a phone. */
const DESK_PX = 721;

/** What is as wide as the window is as wide as the paper. */
function showOnDesk(surface: ExportSurface, plan: PdfPlan): Promise<void> {
  const { w, h } = plan.paper!;
  // `w` and `h` are those of the upright paper, so sideways the height gives the width.
  const width = Math.round((plan.docLandscape ? h : w) * PX_PER_IN);
  return surface.setViewport(Math.max(DESK_PX, width), plan.printable(plan.docLandscape).height);
}

const KEPT_WHOLE = 'figure, img, svg, canvas, video, tr, [data-lx-equation="block"], [data-lx-object]';
const MOST_OF_A_PAGE = 0.5;

/**
 * The order matters. Columns are parted before the pages are read, breaks are set before the
 * counting print, which has to end its pages where the last one does, and the rules for heads and
 * feet come once the counts are known.
 */
async function printDocument(
  surface: ExportSurface,
  plan: PdfPlan,
  log: ExportLog,
  qrUrl?: string,
): Promise<Uint8Array> {
  const room = plan.printable(plan.docLandscape);
  await surface.evaluate('partColumns');
  const pages = await surface.evaluate('readDocPages', { ...room, margin: plan.marginIn * PX_PER_IN });
  const cover = pages.coverHeight > 0 ? await coverOf(surface, plan, log) : undefined;
  const kept = `${KEPT_WHOLE}, form, .${FORM_GROUP_CLASS}`;
  // One height serves the whole document, so the tab whose heads and feet need the most extra room
  // decides: with 20 and 50 pixels, 50 are taken off. It needs at least one tab, as the maximum of
  // nothing is -Infinity.
  const forHeads = Math.max(...pages.tabs.map(({ more }) => more.top + more.bottom));
  if (pages.isPaged) await surface.evaluate('breakAsOnScreen', { pageHeight: room.height - forHeads, kept });
  else await hintBreaks(surface, room.height, kept);
  // Counting costs a whole extra print, so it is done only when something printed depends on it.
  const counted = needsCount(pages) ? await countPages(surface, plan, pages, cover) : null;
  await surface.addStyle(documentPageRules(plan, pages, counted, { qrUrl, cover }));
  return surface.toPdf(hostPdfOptions(BY_RULES));
}

/** Whether something that is printed depends on how many pages there are. */
function needsCount({ tabs, tellsPages }: DocPages): boolean {
  const says = (sign: string) => tabs.some(({ parts }) => parts.some(({ text }) => text.includes(sign)));
  // Within a single tab, page numbers alone need no count. With several, it must be known on which
  // page each begins, also to leave its first page bare.
  const isManifold = tabs.length > 1 && (says(PAGE_SIGN) || tabs.some(({ firstIsBare }) => firstIsBare));
  return tellsPages || says(PAGES_SIGN) || isManifold;
}

/** Prints once to see where the pages end, and writes what the text says about them. */
async function countPages(
  surface: ExportSurface,
  plan: PdfPlan,
  pages: DocPages,
  cover?: Cover,
): Promise<TabPages[]> {
  // The heads and feet lose their words, which aren't known yet, but the tabs keep their other
  // values, such as the extra room. So the pages can end where they will in the last print.
  const bare = { ...pages, tabs: pages.tabs.map((tab) => ({ ...tab, parts: [] })) };
  const ids = await surface.evaluate('linkPlaces');
  await surface.addStyle(documentPageRules(plan, bare, null, { cover }));
  const places = pagesOfPlaces(await surface.toPdf(hostPdfOptions(BY_RULES)));
  // The ids mark where each tab begins, and the last one where the text ends. A mark that isn't
  // found in the PDF counts as on page 1.
  const starts = ids.map((id) => places.get(id) ?? 1);
  // Starts of 1, 4 and 6 give a tab of 3 pages from page 1 and one of 2 from page 4. Tabs that
  // begin on the same page still count 1 each.
  const counted = starts
    .slice(0, -1)
    .map((first, at) => ({ first, count: Math.max(1, starts[at + 1]! - first) }));
  const label = pageLabels(pages, counted);
  // Puts the label of its page at every place found, so that contents and references are right in
  // the print that follows.
  await surface.evaluate(
    'writePageNumbers',
    Object.fromEntries([...places].map(([id, page]) => [id, label(page)])),
  );
  return counted;
}

interface Cover {
  src: string;
  height: number;
}

/** The art over the first page reaches the edges of the paper, where no text is printed: it becomes the sheet's ground. */
async function coverOf(surface: ExportSurface, plan: PdfPlan, log: ExportLog): Promise<Cover | undefined> {
  const { w, h } = plan.paper!;
  // Here the window is exactly as wide as the paper, without the least width of a desk, so that
  // the picture fits the sheet from edge to edge.
  const width = Math.round((plan.docLandscape ? h : w) * PX_PER_IN);
  try {
    await surface.setViewport(width, plan.printable(plan.docLandscape).height);
    const box = await surface.evaluate('showCover');
    if (!box) return undefined;
    // Twice the pixels, as paper shows more detail than the screen.
    const picture = await surface.screenshotClip(box, { scale: 2, type: 'jpeg' });
    return { src: `data:image/jpeg;base64,${Buffer.from(picture).toString('base64')}`, height: box.height };
  } catch (error) {
    log.warn(`the cover is missing: ${error instanceof Error ? error.message : error}`);
    // A cover that fails is left out, and the document is printed without it.
    return undefined;
  } finally {
    // Runs on every way out, also without a cover: the breaks that follow are measured in this
    // window.
    await showOnDesk(surface, plan);
  }
}

// Other pages

const DESIGNED = String.raw`(?:^|[\s;{])(?:page-)?break-(?:before|after|inside)\s*:`;
const KEPT_WHOLE_ELSEWHERE = `${KEPT_WHOLE}, table, li, pre, blockquote, [class*="card" i]`;
/** A table that is this much wider than upright paper lies on its side. */
const WIDE = 1.1;

async function printOther(
  surface: ExportSurface,
  plan: PdfPlan,
  log: ExportLog,
  { qrUrl, isSheet }: { qrUrl?: string; isSheet: boolean },
): Promise<Uint8Array> {
  // The rules that sheets bring along are ours, and say nothing about their width.
  const isDesigned = !isSheet && (await surface.evaluate('pageDesignsItsOwnPrint', DESIGNED));
  // A page that designs its own print keeps its ground, its scale and its breaks.
  const ground = isDesigned ? '' : await surface.evaluate('pageGround');
  const rules = otherPageRules(ground, qrUrl);
  if (rules) await surface.addStyle(rules);
  if (isSheet) await surface.evaluate('alignNumbers');
  if (isSheet) await surface.evaluate('leaveOutEmptyEdges');
  // Measured after the empty edges of a sheet are gone, because they would make it wider and its
  // print smaller.
  const width = await surface.evaluate('contentWidth');
  // With 700 pixels of room upright, a sheet of 750 is made smaller, and one of 800 is turned, as
  // the limit is 770.
  const landscape = isSheet && width > plan.printable(false).width * WIDE;
  const room = plan.printable(landscape);
  const scale = isDesigned ? 1 : fitToWidth(width, room.width);
  // The page is measured before it is scaled: at a scale of 0.5, a sheet with room for 1000 pixels
  // holds 2000 of them.
  if (!isDesigned) await hintBreaks(surface, room.height / scale, KEPT_WHOLE_ELSEWHERE);
  if (log.isLevelEnabled('debug')) log.debug(`pdf: content ${width}px, scale ${scale}, designed ${isDesigned}`);
  const margin = `${plan.marginIn}in`;
  return surface.toPdf(
    hostPdfOptions({
      landscape,
      scale,
      printBackground: true,
      preferCSSPageSize: isDesigned,
      width: `${A4.w}in`,
      height: `${A4.h}in`,
      margin: { top: margin, right: margin, bottom: margin, left: margin },
    }),
  );
}

/**
 * Serves other pages and documents without pages, which have no breaks on the screen to follow.
 * The height is in pixels of the page as it is laid out, not as it is printed.
 */
async function hintBreaks(surface: ExportSurface, usableHeightPx: number, selector: string): Promise<void> {
  await surface.evaluate('applyBreakHintsInPage', { usableHeightPx, maxFraction: MOST_OF_A_PAGE, selector });
}
