// Tells the ad platforms' scripts on this page what the person allows them.
import { createLogger } from '../log/logger.ts';

declare global {
  interface Window {
    /** The Google tag. Its script reads the calls from `dataLayer`, also those made before it came. */
    gtag?: (...call: unknown[]) => void;
    dataLayer?: unknown[];
    /** The Meta pixel. */
    fbq?: (...call: unknown[]) => void;
  }
}

export type TagConsent = Record<
  'ad_storage' | 'ad_user_data' | 'ad_personalization' | 'analytics_storage',
  'granted' | 'denied'
>;

export function tagConsent(isGranted: boolean): TagConsent {
  const state = isGranted ? 'granted' : 'denied';
  return { ad_storage: state, ad_user_data: state, ad_personalization: state, analytics_storage: state };
}

/** Does nothing on a page without the Google tag. */
export function updateAdConsent(isGranted: boolean): void {
  if (typeof window === 'undefined' || typeof window.gtag !== 'function') return;
  try {
    window.gtag('set', 'ads_data_redaction', !isGranted);
    window.gtag('consent', 'update', tagConsent(isGranted));
    log.debug('[cookie-consent] ad consent synced', { state: isGranted ? 'granted' : 'denied' });
  } catch {
    // Nothing of an ad platform may stop the page.
  }
}

/** For pixels that have run before the person answered. */
export function applyLoadedTagConsent(isGranted: boolean): void {
  try {
    window.fbq?.('consent', isGranted ? 'grant' : 'revoke');
  } catch {
    // As above.
  }
}

const log = createLogger('consent');
