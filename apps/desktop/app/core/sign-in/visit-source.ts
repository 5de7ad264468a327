// What brought a visitor here: an advertisement, a search, a friend's link.
import { branding } from '../account/branding.ts';
import { arrivalAddress } from '../address/arrival-address.ts';

export type VisitSource =
  'ads' | 'campaign' | 'social' | 'direct' | 'internal' | 'email' | 'search' | 'referral';

const PAID_MEDIUM = /^(?:cpc|cpm|cpv|ppc|paid.*|display|banner|retargeting)$/i;
const WEBMAIL_HOSTS =
  /^(?:com\.google\.android\.gm|com\.microsoft\.office\.outlook|(?:(?:e\.|web)?mail|outlook|navigator\.(?:gmx|web))\..+)$/;
const SOCIAL_HOSTS = new Set(['t.co', 'lnkd.in', 'youtu.be', 'fb.me', 'x.com', 'threads.net', 'bsky.app']);
const SOCIAL =
  /(?:^|\.)(?:facebook|instagram|linkedin|twitter|tiktok|reddit|pinterest|youtube|whatsapp|telegram|zalo|quora|discord)\.[a-z.]+$/;
/** The searches alone, also Google's app: a link may stand in a document, a class or a blog of the same firm, too. */
const SEARCH =
  /^(?:(?:images|news|scholar)\.)?google\.[a-z.]+$|^com\.google\.android\.googlequicksearchbox$|^(?:(?:[a-z]{1,2}|search|images)\.)*(?:bing|duckduckgo|yahoo|baidu|yandex|ecosia|startpage|qwant|naver|brave)\.[a-z.]+$/;

let source: VisitSource | undefined;

/** Worked out at the first question; it holds for the page's life. */
export function visitSource(): VisitSource {
  source ??= sourceOfThisVisit();
  return source;
}

/** What a sign-up tells of where the visit came from; null for somebody who came by themselves. */
export function readAcquisition(): { source: VisitSource } | null {
  const source = visitSource();
  return source === 'direct' || source === 'internal' ? null : { source };
}

/** By the address that the visit began with, and the one that it came from. Either may be unreadable. */
export function authSourceClass(landing: string, referrer: string, ownOrigin?: string): VisitSource {
  const query = URL.canParse(landing) ? new URL(landing).searchParams : new URLSearchParams();
  const has = (...names: string[]): boolean => names.some((name) => query.get(name));
  if (has('gclid', 'gbraid', 'wbraid') || PAID_MEDIUM.test(query.get('utm_medium') ?? '')) return 'ads';
  if (has('utm_source', 'utm_medium', 'utm_campaign')) return 'campaign';
  if (has('fbclid')) return 'social';

  if (!URL.canParse(referrer) || new URL(referrer).origin === ownOrigin) return 'direct';
  const host = new URL(referrer).hostname.toLowerCase().replace(/^www\./, '');
  if (!host) return 'direct';
  if (isOwnHost(host)) return 'internal';
  if (WEBMAIL_HOSTS.test(host)) return 'email';
  if (SOCIAL_HOSTS.has(host) || SOCIAL.test(host)) return 'social';
  return SEARCH.test(host) ? 'search' : 'referral';
}

/** The service's own domain and everything below it. */
function isOwnHost(host: string): boolean {
  const domain = branding().domain.toLowerCase().replace(/:\d+$/, '');
  return domain !== '' && (host === domain || host.endsWith(`.${domain}`));
}

function sourceOfThisVisit(): VisitSource {
  try {
    return authSourceClass(arrivalAddress(), document.referrer, location.origin);
  } catch {
    return 'direct';
  }
}
