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

/** In the language, direction and colours that the window has now. */
function page(css: string, body: string): string {
  const { lang, dir, dataset } = document.documentElement;
  const theme = dataset.theme === 'dark' || dataset.theme === 'light' ? ` data-theme="${dataset.theme}"` : '';
  return (
    `<!doctype html><html lang="${lang.replace(/[^\w-]/g, '')}" dir="${dir === 'rtl' ? 'rtl' : 'ltr'}"${theme}>` +
    `<head><meta charset="utf8">${SRCDOC_BASE}<style>${css}</style></head><body>${body}</body></html>`
  );
}
