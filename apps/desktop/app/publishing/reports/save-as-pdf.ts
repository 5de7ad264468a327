// A report as it stands on the screen, as a PDF file.
import { saveDownload } from '../../core/host/save-download.ts';
import { renderPageExport } from '../../exports/render-export.ts';
import { captureElementHtml } from '../../exports/text/element-capture.ts';

export async function saveAsPdf(
  report: Element,
  { title, filePath }: { title: string; filePath: string },
): Promise<void> {
  const html = await captureElementHtml(report, { title });
  const { blob } = await renderPageExport({ html, fileName: title, filePath, format: 'pdf' });
  saveDownload(blob, `${title}.pdf`);
}
