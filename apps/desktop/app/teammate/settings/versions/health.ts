// Which web app and which phone programs the service has now.
import { useEffect, useState } from 'react';
import type { PhoneRelease } from '#shared/service/health.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { noteWebBuild } from './web-build.ts';

/**
 * `phones` has both platforms or is null, but either release may lack some of its fields.
 */
export interface HealthReading {
  version: string | null;
  phones: { ios: Partial<PhoneRelease>; android: Partial<PhoneRelease> } | null;
}

const RECHECK_MS = 10 * 60_000;
const log = createLogger('teammate');

/** Null when it can't be read. */
export async function readHealth(): Promise<HealthReading | null> {
  try {
    const answer = await fetch('/api/v1/health', { credentials: 'same-origin', cache: 'no-store' });
    // `Object()` turns null or undefined into an empty object, so an answer without `tiravel`
    // gives null `phones` instead of throwing. A body that isn't JSON does throw, and ends in the
    // catch.
    const { version, tiravel } = Object(await answer.json());
    const { ios, android } = Object(Object(tiravel).phones);
    const known = typeof version === 'string' ? version : null;
    // Noted before the reading is returned, so whoever draws from a reading already finds the
    // loaded build.
    if (known) noteWebBuild(known);
    return { version: known, phones: ios && android ? { ios, android } : null };
  } catch (error) {
    const message = String((error as Error).message).slice(0, 80);
    log.warn('[tiravel-version] health unreadable', { message });
    return null;
  }
}

/** Null until it was read once. It is read again while somebody looks at the page, though not too often. */
export function useHealth(): HealthReading | null {
  const [reading, setReading] = useState<HealthReading | null>(null);
  useEffect(() => {
    let isShown = true;
    let readAt = 0;
    const read = async (): Promise<void> => {
      // Set before the answer is there, so a focus and a visibility change that come together
      // start one read. A failed read counts too, and the next waits its time.
      readAt = Date.now();
      const next = await readHealth();
      // A failed read leaves the last good reading in place, and one that ends after the unmount
      // sets nothing.
      if (isShown && next) setReading(next);
    };
    const readIfOld = (): void => {
      const isOld = Date.now() - readAt > RECHECK_MS;
      if (document.visibilityState === 'visible' && isOld) void read();
    };
    void read();
    const timer = setInterval(readIfOld, RECHECK_MS);
    document.addEventListener('visibilitychange', readIfOld);
    window.addEventListener('focus', readIfOld);
    return () => {
      isShown = false;
      clearInterval(timer);
      document.removeEventListener('visibilitychange', readIfOld);
      window.removeEventListener('focus', readIfOld);
    };
  }, []);
  return reading;
}
