// The documents in which reports are shown. They stand in a frame of their own, which runs and loads nothing, and look as the
// program does around them.
import type { ReportFile } from '#shared/responses/analysis-runs.ts';
import { mdToHtml, reportSections, withoutFindings } from '#shared/responses/report-markdown.ts';
import look from '../../core/kit/look.css?inline';
import reportCss from './report.css?inline';
import setCss from './report-set.css?inline';

/** Links within a report lead to its own sections. */
export const SRCDOC_BASE =
  `<meta http-equiv="Content-Security-Policy" content="default-src 'none'; style-src 'unsafe-inline'">` +
  '<base href="about:srcdoc">';
export const DOC_CSS = look + reportCss;
export const SET_CSS = setCss;

export function buildReportDoc(markdown: string): string {
  return page(DOC_CSS, mdToHtml(withoutFindings(markdown)));
}

export function buildSetDoc(files: readonly ReportFile[]): string {
  return page(DOC_CSS + SET_CSS, reportSections(files));
}

/** In the colours that the window has now. Its words read their own way, whatever language they are in. */
function page(css: string, body: string): string {
  const { theme } = document.documentElement.dataset;
  const colours = theme === 'dark' || theme === 'light' ? ` data-theme="${theme}"` : '';
  return (
    `<!doctype html><html${colours}>` +
    `<head><meta charset="utf8">${SRCDOC_BASE}<style>${css}</style></head><body dir="auto">${body}</body></html>`
  );
}
