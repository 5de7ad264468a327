// Opening the cookie question again, from a link or an address, and the room that it takes on the page. The banner
// itself is a screen of the public pages.
import { sendWindowEvent } from '../window-events.ts';

/** Asks the banner to open. */
export const OPEN_COOKIE_CHOICES_EVENT = 'lumivex:open-cookie-choices';

/** An address that ends so asks for the choices. */
export const COOKIE_CHOICES_HASH = '#cookie-choices';

/** The page was loaded with such an address. */
export const COOKIE_CHOICES_REQUESTED_AT_LOAD: boolean =
  typeof location !== 'undefined' && location.hash === COOKIE_CHOICES_HASH;

/** The custom property in which the banner says how much of the page's foot it covers. */
export const CONSENT_BANNER_INSET_VAR = '--lx-consent-inset';

export function openCookieChoices(): void {
  sendWindowEvent(OPEN_COOKIE_CHOICES_EVENT);
}

/** While it is up, the page's root carries an attribute for styles that make room. */
export function setConsentBannerUp(isUp: boolean): void {
  document.documentElement.toggleAttribute('data-consent-banner', isUp);
  if (!isUp) document.documentElement.style.removeProperty(CONSENT_BANNER_INSET_VAR);
}
