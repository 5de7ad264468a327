// Brings a finished film from whoever has made it to the person's downloads, or to whom they share it with.
import { saveDownload } from '../../core/host/save-download.ts';
import { createLogger } from '../../core/log/logger.ts';
import { apiUrl } from '../../core/service/api-address.ts';
import { credentialHeaders } from '../../core/service/api-client.ts';
import { captionsUrl } from './export-view.ts';

const log = createLogger('motion-export');
const MESSENGER_BYTES = 16_000_000;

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
  const answer = await fetch(apiUrl(address), { headers: credentialHeaders(), credentials: 'include' });
  if (!answer.ok) throw new DownloadError(answer.status);
  return { blob: await answer.blob(), fileName: nameIn(answer.headers.get('Content-Disposition')) };
}

export async function downloadExport(address: string): Promise<{ fileName: string; bytes: number }> {
  const { blob, fileName } = await fetchExport(address);
  saveDownload(blob, fileName);
  log.info('downloaded', { bytes: blob.size });
  return { fileName, bytes: blob.size };
}

/** What is said in the film, as a file of its own, named after the film. */
export async function downloadCaptions(address: string, format = 'srt'): Promise<{ fileName: string }> {
  const captions = captionsUrl(address, format);
  if (!captions) throw new DownloadError(404);
  const { blob, fileName } = await fetchExport(captions);
  const name = `${fileName.replace(/\.[a-z0-9]+$/i, '')}.${format}`;
  saveDownload(blob, name);
  return { fileName: name };
}

/** In its folder, by the system's own program. Fails when nothing opens. */
export async function revealDownload(filePath: string): Promise<void> {
  await window.veskarune.invoke('shell:showDownload', filePath);
}

export function canShareFiles(): boolean {
  if (typeof navigator === 'undefined' || typeof navigator.canShare !== 'function') return false;
  return navigator.canShare({ files: [new File([], 'video.mp4', { type: 'video/mp4' })] });
}

/** Fails with an "AbortError" when the person closes the sheet of their device. */
export async function shareExport(address: string, title: string): Promise<void> {
  const { blob, fileName } = await fetchExport(address);
  await navigator.share({ files: [new File([blob], fileName, { type: 'video/mp4' })], title });
}

/** The usual messengers take it as it is. */
export function fitsMessenger(bytes: number): boolean {
  return bytes > 0 && bytes <= MESSENGER_BYTES;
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
