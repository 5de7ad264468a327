// Sends what this folder measures. Measuring never disturbs what is measured.
import { track } from '../analytics/track.ts';
import { createLogger } from '../log/logger.ts';

/** `failure` is the line that says so when it can't be sent. */
export function report(
  event: string,
  failure: string,
  properties: () => Record<string, unknown>,
  pageId?: string | null,
): void {
  try {
    track(event, { surface: 'app', properties: properties(), ...(pageId ? { pageId } : {}) });
  } catch (error) {
    log.warn(failure, error);
  }
}

const log = createLogger('engagement');
