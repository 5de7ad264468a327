// The addresses that reach people from outside the app: the public pages, the ways in, and the links of invitations,
// shares and requests. Each has a screen that stands alone in the window, for people with and without an account.
import { isCreateIntentUrl } from '../core/sign-in/entry.ts';
import {
  isSearchHomePath,
  SESSION_PARAM,
  SETTINGS_PARAMS,
  WS_VIEW_PARAMS,
} from '../drive/places/nav-search.ts';

export type OuterScreen =
  /** Signing in, signing up and choosing a new password. */
  | 'auth'
  | 'verifyEmail'
  | 'continue'
  | 'oauthReturn'
  | 'cliAuth'
  | 'invite'
  | 'shareInvite'
  | 'join'
  | 'joinLink'
  | 'shareLink'
  | 'pickName'
  | 'accessRequest'
  | 'folderDelivery'
  /** GitHub's sign-in leads there. */
  | 'gitHubCallback'
  /** Where partners apply and work. */
  | 'affiliate'
  | 'ambassador'
  | 'contractor'
  /** For the staff: two tools, and the admin console. */
  | 'kelvora'
  | 'corvane'
  | 'admin'
  | PublicPage;

/** They present the program, and help with it. */
const PUBLIC_PAGES = [
  ...(['feed', 'demos', 'about', 'guides', 'updates', 'desktop'] as const),
  ...(['privacy', 'terms', 'tutorials', 'support', 'supportBugs'] as const),
];

export type PublicPage = (typeof PUBLIC_PAGES)[number];

/** These ask nobody anything, so the workspace on this computer shows them, too. */
export const SHOWN_EVERYWHERE: ReadonlySet<OuterScreen> = new Set(['guides', 'privacy', 'terms', 'tutorials']);

/** Null for an address inside the app. */
export function outerScreenOf(pathname: string, search = ''): OuterScreen | null {
  const [, first = '', ...rest] = pathname.replace(/\/+$/, '').split('/');
  if (!first) return isPublicHome(search) ? 'feed' : null;
  if (first === 'support' && rest[0] === 'bugs') return 'supportBugs';
  if (first === 'internal') return toolAt(rest);
  if (Object.hasOwn(PAGES, first)) return rest.length === 0 ? PAGES[first]! : null;
  return Object.hasOwn(LINKS, first) ? LINKS[first]! : null;
}

/** These have no door but their address. */
function toolAt([name, ...below]: string[]): OuterScreen | null {
  if (name === 'kelvora') return 'kelvora';
  return name === 'corvane' && below.length === 0 ? 'corvane' : null;
}

export function isPublicPage(screen: OuterScreen): screen is PublicPage {
  return (PUBLIC_PAGES as readonly OuterScreen[]).includes(screen);
}

/** "/" is it, unless the query is meant for the app, which opens there as it does at "/app". */
function isPublicHome(search: string): boolean {
  const query = new URLSearchParams(search);
  return (
    isSearchHomePath('/', search) && !isCreateIntentUrl(search) && !READ_BY_APP.some((name) => query.has(name))
  );
}

const READ_BY_APP = [
  ...[...SETTINGS_PARAMS, ...WS_VIEW_PARAMS, SESSION_PARAM],
  ...['create', 'workflow', 'emailVerified', 'pickDesign'],
];

const PAGES: Record<string, OuterScreen> = {
  login: 'auth',
  signup: 'auth',
  'reset-password': 'auth',
  'verify-email': 'verifyEmail',
  continue: 'continue',
  'oauth-return': 'oauthReturn',
  'cli-auth': 'cliAuth',
  invite: 'invite',
  'share-invite': 'shareInvite',
  about: 'about',
  guides: 'guides',
  updates: 'updates',
  desktop: 'desktop',
  privacy: 'privacy',
  terms: 'terms',
};

/** More may follow: a code (one that lost it has the same screen, which says so), a page, a tutorial or a ticket. */
const LINKS: Record<string, OuterScreen> = {
  join: 'join',
  'join-link': 'joinLink',
  s: 'shareLink',
  a: 'pickName',
  'access-request': 'accessRequest',
  'folder-delivery': 'folderDelivery',
  github: 'gitHubCallback',
  feed: 'feed',
  demos: 'demos',
  tutorials: 'tutorials',
  support: 'support',
  affiliate: 'affiliate',
  ambassador: 'ambassador',
  contractor: 'contractor',
  'sys-admin': 'admin',
};
