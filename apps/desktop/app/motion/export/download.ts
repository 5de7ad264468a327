// Brings a finished film from whoever has made it to the person's downloads.
import { saveDownload } from '../../core/host/save-download.ts';
import { createLogger } from '../../core/log/logger.ts';
import { credentialHeaders } from '../../core/service/api-client.ts';

const log = createLogger('motion-export');

export class DownloadError extends Error {
  override name = 'DownloadError';
  readonly status: number;

  constructor(status: number) {
    super(`download failed: ${status}`);
    this.status = status;
  }
}

/** Fails with a `DownloadError`, or as `fetch` does. */
export async function fetchExport(address: string): Promise<{ blob: Blob; fileName: string }> {
  const answer = await fetch(address, { headers: credentialHeaders(), credentials: 'include' });
  if (!answer.ok) throw new DownloadError(answer.status);
  return { blob: await answer.blob(), fileName: nameIn(answer.headers.get('Content-Disposition')) };
}

export async function downloadExport(address: string): Promise<{ fileName: string; bytes: number }> {
  const { blob, fileName } = await fetchExport(address);
  saveDownload(blob, fileName);
  log.info('downloaded', { bytes: blob.size });
  return { fileName, bytes: blob.size };
}

function nameIn(disposition: string | null): string {
  const name =
    /filename\*=UTF-8''([^;]+)/i.exec(disposition ?? '')?.[1] ??
    /filename="?([^";]+)/i.exec(disposition ?? '')?.[1] ??
    'explainer.mp4';
  try {
    return decodeURIComponent(name);
  } catch {
    return name;
  }
}
