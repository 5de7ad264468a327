// Makes a page into a file and puts it with the person's downloads. A failure passes through, and nothing is downloaded.
import type { LeftOut } from '#shared/exports/export-route.ts';
import { saveDownload } from '../core/host/save-download.ts';
import { createLogger } from '../core/log/logger.ts';
import { type PageExportRequest, renderPageExport } from './render-export.ts';

const log = createLogger('export');

export async function downloadPageExport(
  request: PageExportRequest,
): Promise<{ fileName: string; bytes: number; leftOut: LeftOut }> {
  const { blob, fileName, local, leftOut } = await renderPageExport(request);
  saveDownload(blob, fileName);
  log.info('export downloaded', { fileName, bytes: blob.size, local });
  return { fileName, bytes: blob.size, leftOut };
}
