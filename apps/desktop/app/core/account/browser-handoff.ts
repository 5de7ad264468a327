// Another app's built-in browser forgets who was signed in and keeps the person from their passwords. This moves them,
// with a guest's work, into the phone's own browser.
import { createLogger } from '../log/logger.ts';
import { pause } from '../pause.ts';
import { sendWindowEvent } from '../window-events.ts';
import { flushBeforeHandoff } from './before-handoff.ts';

export interface InAppBrowser {
  /** The app that the page was opened in, "webview" for one without a name, null for a real browser. */
  app: string | null;
  os: 'ios' | 'android' | 'other';
}

export type HandoffBrowser = 'chrome' | 'safari';
/** "stayed": nothing happened; "failed": there was no code for a guest's work. */
export type HandoffResult = 'left' | 'stayed' | 'failed';

export interface HandoffRequest {
  browser: HandoffBrowser;
  isGuest: boolean;
  apiBase: string;
  authToken?: string | null;
  /** The path to go on at. */
  next: string;
  /** The terms were accepted on this screen. */
  terms?: boolean;
  attemptQuery?: string;
}

declare global {
  interface Window {
    /** Whoever tests the page takes the link in place of a browser. */
    __LX_HANDOFF_SINK__?(link: string): void;
  }
}

/** The person is about to leave for another browser. */
export const HANDOFF_STARTED_EVENT = 'lx:handoff-started';
const SWITCH_TAKES_MS = 1500;

const STAMPS: readonly (readonly [app: string, stamp: RegExp])[] = [
  ['instagram', /Instagram/],
  ['messenger', /FBAN\/Messenger|FB_IAB\/(?:MESSENGER|Orca)|Orca-Android/],
  ['facebook', /FBAN|FBAV|FB_IAB/],
  ['tiktok', /musical_ly|BytedanceWebview|TikTok/i],
  ['linkedin', /LinkedInApp/],
  ['line', /\bLine\//],
  ['wechat', /MicroMessenger/],
  ['zalo', /Zalo/i],
  ['telegram', /Telegram/],
  ['snapchat', /Snapchat/],
  ['pinterest', /Pinterest/],
  ['twitter', /Twitter/],
  ['google', /\bGSA\//],
];
const ANDROID_HANDOFF_APPS = new Set([
  'instagram',
  'messenger',
  'facebook',
  'tiktok',
  'linkedin',
  'line',
  'zalo',
]);
const IOS_HANDOFF_APPS = new Set([...ANDROID_HANDOFF_APPS, 'snapchat', 'pinterest', 'twitter', 'google']);

const log = createLogger('handoff');

/** `standalone`: the page was opened from the home screen. */
export function detectInAppBrowser(userAgent: string, standalone = false): InAppBrowser {
  const os = /iPhone|iPad|iPod/.test(userAgent) ? 'ios' : /Android/.test(userAgent) ? 'android' : 'other';
  // Our own phone program is no stranger's browser.
  if (/LumivexApp\/\d/.test(userAgent)) return { app: null, os };
  const named = STAMPS.find(([, stamp]) => stamp.test(userAgent))?.[0];
  const isWebView =
    os === 'android'
      ? /; *wv\)/.test(userAgent)
      : os === 'ios' && !standalone && /AppleWebKit/.test(userAgent) && !/Safari\//.test(userAgent);
  return { app: named ?? (isWebView ? 'webview' : null), os };
}

/** This page runs inside another app's own browser. */
export function inAppBrowserHere(): boolean {
  return detectInAppBrowser(navigator.userAgent, matchMedia('(display-mode: standalone)').matches).app !== null;
}

/** Null where nobody can be moved. */
export function handoffBrowserFor(userAgent: string): HandoffBrowser | null {
  const { app, os } = detectInAppBrowser(userAgent);
  if (!app) return null;
  if (os === 'android') return ANDROID_HANDOFF_APPS.has(app) ? 'chrome' : null;
  const device = /\((?:iPhone|iPad|iPod)[^)]*\)/.exec(userAgent)?.[0] ?? '';
  const version = /OS (\d+)[_.]/.exec(device) ?? /iOS (\d+)[_.]/.exec(userAgent);
  return os === 'ios' && IOS_HANDOFF_APPS.has(app) && Number(version?.[1]) >= 17 ? 'safari' : null;
}

/** The address that opens a web address in that browser. */
export function handoffLink(browser: HandoffBrowser, httpsUrl: string): string {
  const { host, pathname, search, protocol } = new URL(httpsUrl);
  const place = host + pathname + search;
  if (browser === 'safari') return `x-safari-https://${place}`;
  const scheme = protocol === 'http:' ? 'http' : 'https';
  const fallback = encodeURIComponent(httpsUrl);
  return `intent://${place}#Intent;scheme=${scheme};package=com.android.chrome;S.browser_fallback_url=${fallback};end`;
}

export async function continueInBrowser(request: HandoffRequest): Promise<HandoffResult> {
  const code = request.isGuest ? await codeForGuest(request) : undefined;
  if (code === null) return 'failed';
  const link = handoffLink(request.browser, continueUrl(request, code));
  sendWindowEvent(HANDOFF_STARTED_EVENT);
  if (window.__LX_HANDOFF_SINK__) {
    window.__LX_HANDOFF_SINK__(link);
    return 'left';
  }
  return (await hasLeftFor(link)) ? 'left' : 'stayed';
}

async function codeForGuest({ apiBase, authToken, next }: HandoffRequest): Promise<string | null> {
  await flushBeforeHandoff().catch((error) =>
    log.warn('[handoff] save before leaving failed — continuing', error),
  );
  try {
    const response = await fetch(`${apiBase}/auth/handoff`, {
      method: 'POST',
      credentials: 'include',
      headers: {
        'Content-Type': 'application/json',
        ...(authToken && { Authorization: `Bearer ${authToken}` }),
      },
      body: JSON.stringify({ next }),
    });
    const code = response.ok ? (await response.json())?.code : null;
    if (typeof code === 'string' && code) return code;
    log.warn('[handoff] no code', response.status);
  } catch (error) {
    log.warn('[handoff] mint failed', error);
  }
  return null;
}

/** The page in the other browser reads these parameters. */
function continueUrl({ next, terms, attemptQuery }: HandoffRequest, code: string | undefined): string {
  const query = new URLSearchParams({ ...(code && { h: code }), next, ...(terms && { terms: '1' }) });
  return `${location.origin}/continue?${query}${attemptQuery ? `&${attemptQuery}` : ''}`;
}

async function hasLeftFor(link: string): Promise<boolean> {
  const stop = new AbortController();
  let hasLeft = false;
  const note = () => {
    hasLeft ||= document.visibilityState === 'hidden' || !document.hasFocus();
  };
  document.addEventListener('visibilitychange', note, { signal: stop.signal });
  for (const name of ['blur', 'pagehide']) {
    window.addEventListener(name, () => (hasLeft = true), { signal: stop.signal });
  }
  try {
    location.assign(link);
  } catch (error) {
    log.warn('[handoff] the switch threw', error);
  }
  await pause(SWITCH_TAKES_MS);
  stop.abort();
  return hasLeft;
}
