// The words in which a sign-in is told, from the moment its screen opens until the person is in.

export type AuthMode = 'signin' | 'signup';

export const AUTH_FLOW_STEPS = [
  'shown',
  'method',
  'submitted',
  'error',
  'verify_shown',
  'email_changed',
  'verified',
  'account_created',
  'completed',
  'closed',
] as const;
export type AuthStep = (typeof AUTH_FLOW_STEPS)[number];

/** What can go wrong on the way. */
export type AuthError =
  | 'missing_fields'
  | 'invalid_email'
  | 'invalid_phone'
  | 'invalid_credentials'
  | 'email_taken'
  | 'rate_limited'
  | 'server'
  | 'invalid_code'
  | 'oauth_failed'
  | 'network'
  | 'other';

export const AUTH_FLOW_ATTEMPT_PATTERN = /^[\w-]{8,40}$/;
export const AUTH_FLOW_SURFACES = ['page', 'modal', 'continue'] as const;
export const AUTH_FLOW_MODES: readonly AuthMode[] = ['signin', 'signup'];

/** By which door people come to sign in. */
export type AuthEntry =
  | 'reset_link'
  | 'invite_link'
  | 'shared_link'
  | 'feed_run'
  | 'signup_page'
  | 'login_page'
  | 'create_link'
  | 'app_gate'
  | 'other';
/** Entries of guests who keep their work begin with "save". */
export const AUTH_FLOW_ENTRIES: readonly string[] = [
  ...['reset_link', 'invite_link', 'shared_link', 'feed_run', 'signup_page', 'login_page'],
  ...['create_link', 'app_gate', 'other', 'save'],
];

/** The kind of page that they were on. */
export type PageClass =
  | 'home'
  | 'feed'
  | 'pricing'
  | 'signup'
  | 'login'
  | 'invite'
  | 'published'
  | 'preview'
  | 'editor'
  | 'app'
  | 'other';
