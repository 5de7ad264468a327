// The person's answer about cookies, and what follows from it. Every question here is answered at once: while nobody
// knows yet, nothing is sent.
import { createLogger } from '../log/logger.ts';
import { COOKIE_CONSENT_EVENT, sendWindowEvent } from '../window-events.ts';
import { applyLoadedTagConsent, updateAdConsent } from './ad-tags.ts';
import { gpcOptsOut, settledRegion } from './region.ts';

export type CookieChoice = 'all' | 'necessary';

export interface ConsentRecord {
  /** What was asked when the answer was given. */
  v: number;
  choice: CookieChoice;
  /** Milliseconds since 1970, 0 when unknown. */
  ts: number;
}

/** Names the entry in local storage and the cookie. */
export const CONSENT_KEY = 'lx_cookie_consent';
/** Grows when the question changes so much that it must be asked again. */
export const CONSENT_VERSION = 1;
export const CONSENT_COOKIE_DAYS = 365;

/** Keeps the answer, applies it and announces it. */
export function recordConsent(choice: CookieChoice): ConsentRecord {
  const record: ConsentRecord = { v: CONSENT_VERSION, choice, ts: Date.now() };
  const text = JSON.stringify(record);
  try {
    localStorage.setItem(CONSENT_KEY, text);
  } catch {
    // The cookie holds it too.
  }
  setCookie(CONSENT_KEY, text);
  answered = record;
  const isGranted = choice === 'all' && !gpcOptsOutNow();
  updateAdConsent(isGranted);
  applyLoadedTagConsent(isGranted);
  log.debug('[cookie-consent] recorded', { choice, v: record.v });
  sendWindowEvent(COOKIE_CONSENT_EVENT, { choice });
  return record;
}

/** Analytics may be sent now. */
export function hasAnalyticsConsent(): boolean {
  const answer = storedAnswer();
  if (answer) return answer.choice === 'all';
  if (gpcOptsOutNow()) return false;
  return isAllowedByNotice || settledRegion()?.requiresConsent === false;
}

/** The person has still to be asked before analytics. */
export function needsConsentPrompt(): boolean {
  return !storedAnswer() && !isAllowedByNotice && settledRegion()?.requiresConsent !== false;
}

export function hasDeclinedAnalytics(): boolean {
  return storedAnswer()?.choice === 'necessary';
}

/** Ad platforms may be told now what came of the visit. */
export function mayReportAdEvents(): boolean {
  return hasAnalyticsConsent() && !gpcOptsOutNow();
}

/** The browser says for its person: do not sell or share my data. */
export function gpcOptsOutNow(): boolean {
  const region = settledRegion();
  const says = typeof navigator === 'undefined' ? undefined : (navigator as { globalPrivacyControl?: unknown });
  return says?.globalPrivacyControl === true || (region !== null && gpcOptsOut(region));
}

/** In the phone program a notice at its start stands for the banner, where the region allows that. */
export function setAppAnalyticsByNotice(isAllowed: boolean): void {
  isAllowedByNotice = isAllowed;
}

/** Nothing for a text that is no answer. */
export function parseRecord(text: string | null | undefined): ConsentRecord | undefined {
  try {
    const { v, choice, ts } = JSON.parse(text ?? '') as Partial<ConsentRecord>;
    if (typeof v !== 'number' || (choice !== 'all' && choice !== 'necessary')) return undefined;
    return { v, choice, ts: typeof ts === 'number' ? ts : 0 };
  } catch {
    return undefined;
  }
}

export function setCookie(name: string, value: string): void {
  try {
    const expires = new Date(Date.now() + CONSENT_COOKIE_DAYS * 24 * 3600 * 1000).toUTCString();
    const secure = location.protocol === 'https:' ? '; Secure' : '';
    // biome-ignore lint/suspicious/noDocumentCookie: the one way that every browser has.
    document.cookie = `${name}=${encodeURIComponent(value)}; expires=${expires}; path=/; SameSite=Lax${secure}`;
  } catch {
    // Without cookies, local storage holds the answer.
  }
}

const log = createLogger('consent');

/** Holds the answer of this page where neither storage nor cookies can. */
let answered: ConsentRecord | undefined;
let isAllowedByNotice = false;

/** An answer to an older question counts as none. */
function storedAnswer(): ConsentRecord | undefined {
  const record = parseRecord(storedText()) ?? parseRecord(cookieText()) ?? answered;
  return record && record.v >= CONSENT_VERSION ? record : undefined;
}

function storedText(): string | null {
  try {
    return localStorage.getItem(CONSENT_KEY);
  } catch {
    return null;
  }
}

function cookieText(): string | null {
  try {
    const value = new RegExp(`(?:^|; *)${CONSENT_KEY}=([^;]*)`).exec(document.cookie)?.[1];
    return value ? decodeURIComponent(value) : null;
  } catch {
    return null;
  }
}
