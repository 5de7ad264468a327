// A page as PDF.
import { type ExportOptions, withLocalExportWindow } from '../window/export-window.ts';
import { settleLoadedPage } from '../window/settle.ts';

export function exportLocalPdf(url: string, html: string, options: ExportOptions): Promise<Uint8Array> {
  return withLocalExportWindow(url, 'pdf', { ...options, html }, async (surface, { log }) => {
    await settleLoadedPage(surface, { paginated: true }, log);
    return surface.toPdf({ background: true, margins: { top: 10, right: 10, bottom: 10, left: 10 } });
  });
}
