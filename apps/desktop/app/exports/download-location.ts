// Where the desktop program has put a download, for whoever wants to name the folder.
import { isElectron } from '../core/host/host.ts';
import { createLogger } from '../core/log/logger.ts';

export interface DownloadLocation {
  fileName: string;
  filePath: string;
  folderName: string;
}

const log = createLogger('export');

/** Begin to wait before the download begins. Null in a browser, and when no report comes; it never fails. */
export function waitForDownloadLocation(timeoutMs = 5000): Promise<DownloadLocation | null> {
  const bridge = isElectron() ? window.veskarune : undefined;
  if (typeof bridge?.onMenuEvent !== 'function') return Promise.resolve(null);
  return new Promise((resolve) => {
    let unsubscribe: (() => void) | undefined;
    let isOver = false;
    const end = (location: DownloadLocation | null): void => {
      if (isOver) return;
      isOver = true;
      clearTimeout(timer);
      stop();
      resolve(location);
    };
    const stop = (): void => {
      try {
        unsubscribe?.();
      } catch {}
    };
    const timer = setTimeout(() => {
      log.debug('no download-location report — falling back to a location-less toast');
      end(null);
    }, timeoutMs);
    try {
      unsubscribe = bridge.onMenuEvent('download:completed', (report) => end(locationIn(report)));
      if (isOver) stop();
    } catch (error) {
      log.warn('download-location listener failed', error);
      end(null);
    }
  });
}

function locationIn(report: unknown): DownloadLocation | null {
  const { filePath, fileName } = (report ?? {}) as Partial<DownloadLocation>;
  if (!filePath) return null;
  const segments = filePath.split(/[\\/]/);
  return { filePath, fileName: fileName || (segments.at(-1) ?? ''), folderName: segments.at(-2) ?? '' };
}
