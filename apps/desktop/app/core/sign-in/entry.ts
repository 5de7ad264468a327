// By which door people come to sign in, and what kind of page they were on, in the words that the sign-in funnel knows.
import type { AuthEntry, PageClass } from '#shared/telemetry/auth-flow.ts';
import { isFeedRunHeld } from './held-work.ts';

/** What an account brings, as the keys of its texts. */
export const SIGNUP_BENEFITS = [
  'signupConvert.benefitKeep',
  'signupConvert.benefitShare',
  'signupConvert.benefitVyr',
];

const APP = /^\/app(?:\/|$)/;

export function authEntryFromLocation(
  pathname: string,
  search: string,
  { heldFeedRun = isFeedRunHeld() }: { heldFeedRun?: boolean } = {},
): AuthEntry {
  const next = new URLSearchParams(search).get('next') ?? '';
  if (pathname === '/reset-password') return 'reset_link';
  if (pathname.startsWith('/invite') || next.startsWith('/invite')) return 'invite_link';
  if (/^\/app\/[^/]+\/+[^/]/.test(pathname)) return 'shared_link';
  if (pathname === '/signup') return heldFeedRun ? 'feed_run' : 'signup_page';
  if (pathname === '/login') return 'login_page';
  if (APP.test(pathname)) return isCreateIntentUrl(search) ? 'create_link' : 'app_gate';
  return 'other';
}

/** Does the query ask to make something? */
export function isCreateIntentUrl(search: string): boolean {
  const params = new URLSearchParams(search);
  const asks = ['create', 'onboarding', 'remix', 'p', 'prompt', 'p_id', 'p_enc'].some((name) =>
    params.get(name),
  );
  return asks || params.get('view') === 'create';
}

export function pageClass(pathname: string, search: string): PageClass {
  const begins = (...starts: string[]): boolean => starts.some((start) => pathname.startsWith(start));
  if (pathname === '' || pathname === '/') return 'home';
  if (begins('/feed')) return 'feed';
  if (begins('/pricing')) return 'pricing';
  if (pathname === '/signup') return 'signup';
  if (pathname === '/login') return 'login';
  if (begins('/invite', '/join')) return 'invite';
  if (begins('/demos')) return 'published';
  if (!APP.test(pathname)) return 'other';
  if (['preview', 'fullscreen'].includes(new URLSearchParams(search).get('mode') ?? '')) return 'preview';
  return /\.html?$/i.test(pathname) ? 'editor' : 'app';
}

/** Where the person was before. A "modal" stands over the page that they are still on. */
export function authFromClass(
  surface: string,
  { origin, pathname, search }: Pick<Location, 'origin' | 'pathname' | 'search'>,
  referrer: string,
): PageClass | 'direct' {
  if (surface === 'modal') return pageClass(pathname, search);
  if (!referrer) return 'direct';
  if (!URL.canParse(referrer)) return 'other';
  const before = new URL(referrer);
  if (before.origin === origin) return pageClass(before.pathname, before.search);
  return before.host.includes('.sites.') ? 'published' : 'other';
}
