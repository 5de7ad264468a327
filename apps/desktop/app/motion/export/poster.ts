// The still picture of an explainer. The service may need a moment to draw it.
import { useEffect, useState } from 'react';
import { createLogger } from '../../core/log/logger.ts';
import { apiBase } from '../../core/service/api-address.ts';
import { credentialHeaders } from '../../core/service/api-client.ts';

const MOST_RETRIES = 6;
const LONGEST_WAIT = 30;
/**
 * Added at random, so that stills asked for together don't all ask again at the same instant.
 */
const SPREAD_MS = 700;

const log = createLogger('motion-export');

/** An address in this window; null while there is none. */
export function useExplainerPoster(filePath: string | null, shape = 'landscape'): string | null {
  const [poster, setPoster] = useState<string | null>(null);
  useEffect(() => {
    if (!filePath) return;
    const stop = new AbortController();
    let own: string | null = null;
    void readPoster(filePath, shape, stop.signal).then((bytes) => {
      // Without the check for an abort, a late answer would make an object URL after the cleanup
      // had run, and nothing would revoke it.
      if (!bytes || stop.signal.aborted) return;
      own = URL.createObjectURL(bytes);
      setPoster(own);
    });
    return () => {
      stop.abort();
      // The old still goes at once, because its URL is revoked next and it belongs to the former
      // path or shape.
      setPoster(null);
      if (own) URL.revokeObjectURL(own);
    };
  }, [filePath, shape]);
  return poster;
}

/**
 * Gives null for a refusal, a failure or an abort alike, so callers need no catch.
 */
export async function readPoster(
  filePath: string,
  shape: string,
  signal: AbortSignal,
  pause = waitFor,
): Promise<Blob | null> {
  const query = new URLSearchParams({ path: filePath, ...(shape === 'portrait' && { shape }) });
  try {
    for (let retries = 0; ; retries++) {
      const address = `${apiBase()}/motion/poster?${query}`;
      const answer = await fetch(address, { headers: credentialHeaders(), credentials: 'include', signal });
      if (answer.ok) return await answer.blob();
      const later = Number(answer.headers.get('Retry-After'));
      // A missing Retry-After becomes 0 and one written as a date becomes NaN; both count as a
      // refusal and aren't asked again.
      const isBusy = (answer.status === 503 || answer.status === 429) && Number.isFinite(later) && later > 0;
      if (!isBusy || retries >= MOST_RETRIES) return null;
      await pause(Math.min(LONGEST_WAIT, later) * 1000 + Math.random() * SPREAD_MS, signal);
      if (signal.aborted) return null;
    }
  } catch (error) {
    if (!signal.aborted) log.warn('poster failed', String(error).slice(0, 120));
    return null;
  }
}

/**
 * An abort resolves the wait early instead of rejecting it, so the caller has to look at the
 * signal afterwards.
 */
function waitFor(ms: number, signal: AbortSignal): Promise<void> {
  return new Promise((resolve) => {
    const timer = setTimeout(resolve, ms);
    signal.addEventListener('abort', () => {
      clearTimeout(timer);
      resolve();
    });
  });
}
