// Whether somebody who comes to the sign-in screen probably has an account, and what brought a new person from the feed.
import { authEntryFromLocation, isCreateIntentUrl } from '../../core/sign-in/entry.ts';
import { PENDING_PROMPT_KEY, PENDING_SITE_KEY } from '../../create/onboarding/feed-stash.ts';

export type AuthTab = 'login' | 'signup';
export type FeedSignupIntent = 'feed-clone' | 'feed-ai-prompt' | 'feed-template' | 'feed-rewrite';

export interface Arrival {
  /** People can only log in here. */
  loginOnly?: boolean;
  pathname: string;
  search: string;
  /** The screen stands in the app, at an address that needs an account. */
  inApp?: boolean;
  /** Somebody with an account has been here before. */
  hadAccount?: boolean;
}

export function initialAuthTab({ loginOnly, pathname, search, inApp, hadAccount }: Arrival): AuthTab {
  if (loginOnly) return 'login';
  if (pathname === '/signup') return 'signup';
  if (hadAccount) return 'login';
  if (inApp || (pathname.startsWith('/app') && isCreateIntentUrl(search))) return 'signup';
  return isSharedLinkNewcomer(pathname, search) ? 'signup' : 'login';
}

export function detectFeedSignupIntent(search = location.search): FeedSignupIntent | undefined {
  if (isHeld(PENDING_SITE_KEY)) return 'feed-clone';
  if (isHeld(PENDING_PROMPT_KEY)) return 'feed-ai-prompt';
  const onboarding = new URLSearchParams(search).get('onboarding')?.toLowerCase() ?? '';
  return Object.hasOwn(INTENTS, onboarding) ? INTENTS[onboarding] : undefined;
}

const INTENTS: Record<string, FeedSignupIntent> = {
  'clone-site': 'feed-clone',
  'ai-prompt': 'feed-ai-prompt',
  templates: 'feed-template',
  rewrite: 'feed-rewrite',
  'rewrite-site': 'feed-rewrite',
};

/** Somebody sent them the link of a page. It may have become the way on of a sign-in. */
function isSharedLinkNewcomer(pathname: string, search: string): boolean {
  const next = new URLSearchParams(search).get('next')?.split('?')[0] ?? '';
  return [pathname, next].some((path) => authEntryFromLocation(path, '') === 'shared_link');
}

function isHeld(key: string): boolean {
  try {
    return Boolean(sessionStorage.getItem(key));
  } catch {
    return false;
  }
}
