// A report as a file. It is made of people's words, so the page that is printed loads nothing.
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { CAPTURE_SCRIPT } from '#shared/exports/capture-routines.ts';
import type { AnalysisRun } from '#shared/responses/analysis-runs.ts';
import { mdToHtml, reportSections, withoutFindings } from '#shared/responses/report-markdown.ts';
import { LOCAL_APP_HOST } from '#shared/shell/local-hosts.ts';
import { escapeHtml } from '#shared/text/escape-html.ts';
import { reportPdf } from '../../../desktop/main/data/reports/report-pdf.ts';
import { exportLocalDocx } from '../../../desktop/main/exports/docx/export-docx.ts';
import type { HiddenPages } from '../../../desktop/platform/windows/hidden-pages.ts';

export interface ReportFileOptions {
  hiddenPages: HiddenPages;
  /** The folder of the scripts that are run in pages. */
  staticRoot: string;
  format: 'pdf' | 'docx';
  /** Below the report: its number, its date and what made it. */
  foot: string[];
}

/**
 * Builds one HTML page from the report and has it printed in a hidden page, or turned into a Word
 * document. Both formats thus share the same markup and styles.
 */
export async function reportFile(
  title: string,
  { markdown = '', files = [] }: AnalysisRun,
  { hiddenPages, staticRoot, format, foot }: ReportFileOptions,
): Promise<Uint8Array> {
  // A growth run brings files and a general one markdown; `stateOf` leaves out the other, hence
  // the defaults. With neither, the body is made from empty text.
  const body = files.length > 0 ? reportSections(files) : mdToHtml(withoutFindings(markdown));
  // Parts that are missing leave no stray dot: `['12', '', 'May']` becomes "12 · May". They come
  // from the address of the request, so they are escaped, as the title is below.
  const last = foot.filter(Boolean).map(escapeHtml).join(' · ');
  const html = `<!doctype html>
<html lang="en"><head><meta charset="utf-8"><title>${escapeHtml(title)}</title><style>${CSS}</style></head>
<body><main>${body}</main><footer><p>${last}</p></footer></body></html>`;
  // Bound, because `open` is passed on as a bare function and would lose its `this`.
  const openHiddenPage = hiddenPages.open.bind(hiddenPages);
  if (format === 'pdf') return reportPdf(openHiddenPage, html);
  // Unlike the PDF, this needs the capture script from `staticRoot`, and it is given up after a
  // minute.
  return exportLocalDocx(`http://${LOCAL_APP_HOST}/report.html`, {
    openHiddenPage,
    html,
    fallbackTitle: title,
    // Whatever the page asks for, there is nothing to give it.
    answer: async () => null,
    layoutSource: await readFile(join(staticRoot, CAPTURE_SCRIPT), 'utf8'),
    signal: AbortSignal.timeout(60_000),
  });
}

/**
 * It may stand below `reportFile`, which reads it only when called, once the module has loaded.
 * The fonts are named and not fetched, in keeping with a page that loads nothing.
 */
const CSS = `
@page{size:A4;margin:16mm}
body{margin:0;font:11pt/1.5 "Inter","Helvetica Neue",Arial,"Liberation Sans",sans-serif;color:#1b1d21}
h1{margin:0 0 4mm;font-size:21pt;line-height:1.2}
h2{margin:7mm 0 2mm;font-size:14pt}
:is(h1,h2,h3){break-after:avoid}
p,ul,ol{margin:0 0 3mm}
a{color:#095a55}
table{width:100%;margin:0 0 4mm;border-collapse:collapse}
th,td{padding:1.5mm 2mm;border-bottom:.2mm solid #d9dce1;text-align:start;vertical-align:top}
tr{break-inside:avoid}
pre{white-space:pre-wrap}
.lx-rep{break-before:page}
.lx-name{color:#5f6570;font-size:9pt}
.good{color:#22703f}.weak{color:#b3291f}
footer{margin-top:8mm;color:#5f6570;font-size:9pt}`;
