// A report as it stands on the screen, as a PDF file: without what is there to be pressed.
import { saveDownload } from '../../core/host/save-download.ts';
import { renderPageExport } from '../../exports/render-export.ts';
import { captureElementHtml } from '../../exports/text/element-capture.ts';

const CONTROLS = '.rk-right, .gr-bar, .ds-pager, .ds-sort, .rk-section h2 svg';

export async function saveAsPdf(
  report: Element,
  { title, filePath }: { title: string; filePath: string },
): Promise<void> {
  const html = await captureElementHtml(printed(report, title), { title });
  const { blob } = await renderPageExport({ html, fileName: title, filePath, format: 'pdf' });
  saveDownload(blob, `${title}.pdf`);
}

export function printed(report: Element, title: string): Element {
  const copy = report.cloneNode(true) as Element;
  for (const control of copy.querySelectorAll(CONTROLS)) control.remove();
  // More to the side is no matter on paper.
  for (const wide of copy.querySelectorAll('[data-more]')) wide.removeAttribute('data-more');
  // A head that is repeated on each sheet shows words, and no buttons.
  for (const button of copy.querySelectorAll('th > button')) button.replaceWith(...button.childNodes);
  copy.prepend(Object.assign(document.createElement('h1'), { textContent: title }));
  return copy;
}
