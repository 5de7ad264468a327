// Whether the place where the visitor is asks for an answer before anything is counted. The service knows; the shell
// asks it once a page, and takes no answer for the strictest one.
import { useSyncExternalStore } from 'react';
import { createLogger } from '../log/logger.ts';

export interface ConsentRegion {
  country: string | null;
  /** Analytics and ad storage wait for the person's answer. */
  requiresConsent: boolean;
  /** The browser sends a Global Privacy Control signal. */
  gpc?: boolean;
}

export const REGION_TIMEOUT_MS = 4000;

/** Every caller shares the one answer. Never fails. */
export function resolveConsentRegion(): Promise<ConsentRegion> {
  asked ??= lookUp().then((region) => {
    settled = region;
    for (const hear of hearers) hear();
    return region;
  });
  return asked;
}

/** The answer, once it is there. */
export function settledRegion(): ConsentRegion | null {
  return settled;
}

/** Null until the service has answered. */
export function useConsentRegion(): ConsentRegion | null {
  return useSyncExternalStore(subscribe, settledRegion, settledRegion);
}

export function gpcOptsOut(region: ConsentRegion): boolean {
  return region.gpc === true;
}

/** In the United States, people are offered privacy choices where others are asked about cookies. */
export function usesUsPrivacyChoices(region: ConsentRegion | null = settled): boolean {
  return region?.country?.toUpperCase() === 'US';
}

const log = createLogger('consent');

const UNKNOWN_REGION: ConsentRegion = { country: null, requiresConsent: true };

let asked: Promise<ConsentRegion> | undefined;
let settled: ConsentRegion | null = null;
const hearers = new Set<() => void>();

async function lookUp(): Promise<ConsentRegion> {
  const stop = new AbortController();
  const timer = setTimeout(() => stop.abort(new Error('timed out')), REGION_TIMEOUT_MS);
  try {
    const response = await fetch('/api/v1/consent-policy', {
      headers: { Accept: 'application/json' },
      cache: 'no-store',
      signal: stop.signal,
    });
    if (!response.ok) throw new Error(`status ${response.status}`);
    const { country, requiresConsent, gpc } = ((await response.json()) ?? {}) as Record<string, unknown>;
    if (typeof requiresConsent !== 'boolean') throw new Error('malformed');
    return { country: typeof country === 'string' ? country : null, requiresConsent, gpc: gpc === true };
  } catch (error) {
    log.warn('[consent-region] could not resolve — requiring consent', {
      err: String((error as Error).message).slice(0, 80),
    });
    return UNKNOWN_REGION;
  } finally {
    clearTimeout(timer);
  }
}

function subscribe(hear: () => void): () => void {
  hearers.add(hear);
  return () => hearers.delete(hear);
}
