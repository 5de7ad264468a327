// The addresses that reach people from outside the app: the ways in, and the links of invitations, shares and requests.
// Each has a screen that stands alone in the window, for people with and without an account.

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
  | 'gitHubCallback';

/** Null for an address inside the app. */
export function outerScreenOf(pathname: string): OuterScreen | null {
  const [, first = '', ...rest] = pathname.replace(/\/+$/, '').split('/');
  if (Object.hasOwn(PAGES, first)) return rest.length === 0 ? PAGES[first]! : null;
  return Object.hasOwn(LINKS, first) ? LINKS[first]! : null;
}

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
};

/** A code follows. One that lost it has the same screen, which says so. */
const LINKS: Record<string, OuterScreen> = {
  join: 'join',
  'join-link': 'joinLink',
  s: 'shareLink',
  a: 'pickName',
  'access-request': 'accessRequest',
  'folder-delivery': 'folderDelivery',
  github: 'gitHubCallback',
};
