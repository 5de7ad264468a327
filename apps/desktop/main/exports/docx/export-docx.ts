// A page as a Word file.
import { EXPORT_TAG } from '../window/export-log.ts';
import { type ExportOptions, withLocalExportWindow } from '../window/export-window.ts';
import { settleLoadedPage } from '../window/settle.ts';
import { captureDocx } from './capture.ts';
import { docxPaper } from './measures.ts';
import { qrPicture } from './qr-picture.ts';
import { writeDocx } from './write-docx.ts';

/**
 * Loads the page in an export window, lets it settle, captures it as a model and writes that as a
 * Word file. The order matters, since the capture measures and photographs the page as it stands.
 */
export function exportLocalDocx(url: string, options: ExportOptions): Promise<Uint8Array> {
  const began = performance.now();
  const { html, fallbackTitle, qrUrl, leftOut } = options;
  return withLocalExportWindow(url, 'document', options, async (surface, handle) => {
    const { log, line } = handle;
    await settleLoadedPage(surface, { paginated: true }, log);
    // Undefined for a page that isn't a document; the capture then falls back to letter paper and
    // reduces very large headings.
    const paper = docxPaper(html);
    const model = await captureDocx(surface, log, {
      ...(paper && { paper }),
      // Called only when at least one picture is missing, and before the file is written.
      lost: (pictures) => leftOut?.({ pictures }),
    });
    // Script errors are only logged, and the export goes on.
    const errors = handle.scriptErrors();
    if (errors > 0) line(`${EXPORT_TAG} the page's script threw ${errors}x — what it draws may be blank`);
    const fonts = await handle.fonts();
    const docx = await writeDocx(model, {
      fonts,
      badge: false,
      log,
      ...(paper && { paper }),
      ...(fallbackTitle && { fallbackTitle }),
      ...(qrUrl && { qrImage: qrPicture(qrUrl) }),
    });
    line(
      `${EXPORT_TAG} document: ${model.blocks.length} block(s), ${model.rasters.size} picture(s), ` +
        `${fonts.files.length} font file(s) from the render, ${docx.length} bytes, ` +
        `${Math.round(performance.now() - began)}ms`,
    );
    return docx;
  });
}
