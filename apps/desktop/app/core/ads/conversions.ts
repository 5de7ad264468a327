// Tells the ad platforms what came of a visit: that somebody signed up, made something, bought something or came back.
// Each report goes out once, only as far as the person allows it, and says nothing about them.
import { gpcOptsOutNow, hasDeclinedAnalytics, mayReportAdEvents } from '../consent/cookies.ts';
import { storedTexts } from '../host/device-storage.ts';
import { createLogger } from '../log/logger.ts';
import { pause } from '../pause.ts';
import { actionFor, isMetaEventOn, whenLabelsKnown } from './conversion-labels.ts';

export interface Order {
  orderId: string;
  value: number;
  currency: string;
}

export interface ReturningUser {
  id: string;
  isGuest?: boolean;
  /** A date as the service writes it. */
  createdAt?: string | number | null;
}

/** To the Google tag. The caller's fields win over the ones that are set up. Answers whether it was sent. */
export function reportConversion(key: string, fields: Record<string, unknown> = {}): boolean {
  if (hasDeclinedAnalytics() || gpcOptsOutNow()) return false;
  const action = actionFor(key);
  if (!action) {
    log.debug('[site-pixel] conversion not configured — skipping', { key });
    return false;
  }
  if (typeof window.gtag !== 'function') {
    log.debug('[site-pixel] gtag absent (no consent, or blocked) — skipping', { key });
    return false;
  }
  try {
    window.gtag('event', 'conversion', {
      send_to: action.sendTo,
      ...(typeof action.value === 'number' ? { value: action.value } : {}),
      ...(action.currency ? { currency: action.currency } : {}),
      ...fields,
    });
    log.debug('[site-pixel] conversion sent', { key });
    return true;
  } catch (error) {
    log.warn('[site-pixel] conversion failed', { key, err: shortly(error) });
    return false;
  }
}

/** To the Meta pixel. Answers whether it was sent. */
export function sendMeta(
  method: 'track' | 'trackCustom',
  name: string,
  fields?: Record<string, unknown>,
  options?: Record<string, unknown>,
): boolean {
  if (!mayReportAdEvents()) return false;
  if (typeof window.fbq !== 'function') {
    log.debug('[site-pixel] fbq absent — skipping', { name });
    return false;
  }
  try {
    if (options) window.fbq(method, name, fields ?? {}, options);
    else if (fields) window.fbq(method, name, fields);
    else window.fbq(method, name);
    log.debug('[site-pixel] meta event sent', { name });
    return true;
  } catch (error) {
    log.warn('[site-pixel] meta event failed', { name, err: shortly(error) });
    return false;
  }
}

/** A new account. Once a page; answers whether it has gone out, so that a caller may try again later. */
export function reportSignupConversion(): boolean {
  if (isSignupReported) {
    log.debug('[site-pixel] signup conversion already reported — skipping');
    return true;
  }
  const isSentToGoogle = reportConversion('googleAdsSignup');
  isSignupReported = reportMetaSignup() || isSentToGoogle;
  return isSignupReported;
}

export function reportMetaSignup(): boolean {
  if (!mayReportAdEvents()) return false;
  if (typeof window.fbq !== 'function') {
    log.debug('[site-pixel] fbq absent (no consent, or blocked) — skipping CompleteRegistration');
    return false;
  }
  try {
    window.fbq('track', 'CompleteRegistration');
    log.debug('[site-pixel] meta CompleteRegistration sent');
    return true;
  } catch (error) {
    log.warn('[site-pixel] meta conversion failed', { err: shortly(error) });
    return false;
  }
}

/** The new account's address is confirmed, or needed no confirming. Once a page; answers as above. */
export function reportSignupConfirmed(): boolean {
  if (isConfirmationReported) return true;
  const isSentToGoogle = reportConversion('googleAdsSignupConfirmed');
  isConfirmationReported = sendIfOn('SignupConfirmed') || isSentToGoogle;
  return isConfirmationReported;
}

/** Somebody lets the AI make something. Once a page. */
export function reportGenerationRun(): void {
  if (isRunReported || !mayReportAdEvents()) return;
  if (typeof window.fbq !== 'function') {
    log.debug('[site-pixel] fbq absent — skipping RunGeneration');
    return;
  }
  try {
    window.fbq('trackCustom', 'RunGeneration');
    isRunReported = true;
    log.debug('[site-pixel] meta RunGeneration sent');
  } catch (error) {
    log.warn('[site-pixel] RunGeneration failed', { err: shortly(error) });
  }
}

/** Once for each order, on whatever page. Answers whether any platform was told. */
export async function reportPurchase({ orderId, value, currency }: Partial<Order>): Promise<boolean> {
  if (!orderId || typeof value !== 'number' || !(value > 0) || !currency) return false;
  return reportOnce(`purchase:${orderId}`, async () => {
    const id = await opaqueOrderId(orderId);
    const paid = { value, currency: currency.toUpperCase() };
    const isSentToGoogle = reportConversion('googleAdsPurchase', {
      ...paid,
      ...(id ? { transaction_id: id } : {}),
    });
    const isSentToMeta =
      isMetaEventOn('Purchase') && sendMeta('track', 'Purchase', paid, id ? { eventID: id } : undefined);
    return isSentToGoogle || isSentToMeta;
  });
}

/** Once for each person who comes back in the second week of their account. Answers as above. */
export async function reportSecondWeekReturn(user: Partial<ReturningUser>, now = Date.now()): Promise<boolean> {
  if (!user.id || user.isGuest || !inSecondWeek(user.createdAt, now)) return false;
  return reportOnce(`week2:${user.id}`, async () => {
    await pause(0);
    const isSentToGoogle = reportConversion('googleAdsWeek2Return');
    return sendIfOn('ReturnedWeekTwo') || isSentToGoogle;
  });
}

/** Stands for an order where others can read it. Nothing where the browser has no digests. */
export async function opaqueOrderId(orderId: string): Promise<string | undefined> {
  try {
    const digest = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(`lx-order:${orderId}`));
    return [...new Uint8Array(digest, 0, 12)].map((byte) => byte.toString(16).padStart(2, '0')).join('');
  } catch {
    return undefined;
  }
}

const REPORTED_KEY = 'lx_ads_reported';
const MOST_REMEMBERED = 50;
const WEEK_MS = 7 * 24 * 3600 * 1000;

const log = createLogger('site-pixel');

let isSignupReported = false;
let isConfirmationReported = false;
let isRunReported = false;
const inProgress = new Set<string>();

async function reportOnce(key: string, send: () => Promise<boolean>): Promise<boolean> {
  if (inProgress.has(key) || storedTexts(REPORTED_KEY).includes(key)) return false;
  inProgress.add(key);
  try {
    await whenLabelsKnown();
    const isSent = await send();
    if (isSent) rememberReported(key);
    return isSent;
  } finally {
    inProgress.delete(key);
  }
}

function sendIfOn(name: string): boolean {
  return isMetaEventOn(name) && sendMeta('trackCustom', name);
}

function rememberReported(key: string): void {
  try {
    localStorage.setItem(
      REPORTED_KEY,
      JSON.stringify([...storedTexts(REPORTED_KEY), key].slice(-MOST_REMEMBERED)),
    );
  } catch {
    // It may go out once more on another page.
  }
}

function inSecondWeek(createdAt: ReturningUser['createdAt'], now: number): boolean {
  const age = now - new Date(createdAt ?? Number.NaN).getTime();
  return age >= WEEK_MS && age < 2 * WEEK_MS;
}

function shortly(error: unknown): string {
  return String((error as Error)?.message ?? error).slice(0, 80);
}
