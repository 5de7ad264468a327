// What the words of the sign-in funnel are called.
import type { AuthDimension } from '#shared/service/admin/analytics/sign-in-flow.ts';
import type { AuthError, AuthMode, AuthStep } from '#shared/telemetry/auth-flow.ts';
import { countryName } from '../../countries/names.ts';
import { DEVICES, SOURCES } from '../feed-funnel/words.ts';
import { labelFor } from '../sheet/labels.ts';

/**
 * Any string is accepted as a key here, so a key without words is no type error. The tables typed
 * by AuthMode, AuthDimension, AuthError or AuthStep are stricter and stop compiling when a member
 * of their union has no entry.
 */
type Labels = Readonly<Record<string, string>>;

/**
 * ModeTab reads this without a fallback, so each mode needs both texts. finishedVerb stands right
 * after a percentage and has to read on from it, as in “40% got in”.
 */
export const MODE_COPY: Readonly<Record<AuthMode, { tab: string; finishedVerb: string }>> = {
  signup: { tab: 'Signing up', finishedVerb: 'got an account' },
  signin: { tab: 'Signing in', finishedVerb: 'got in' },
};

/**
 * Serves twice in groups.tsx, as the text of an option and as the heading of the first column, so
 * the wording has to work in both places.
 */
export const DIMENSION_LABEL: Readonly<Record<AuthDimension, string>> = {
  source: 'What brought them',
  entry: 'Where they began',
  method: 'Method',
  country: 'Country',
  device: 'Device',
  surface: 'Kind of screen',
  inapp: 'Browser inside an app',
  os: 'System',
  from: 'Page before',
  autofill: 'Filled in by the browser',
};

/**
 * One wording for groupLabel and TOTALS_LABEL, so that a missing value reads the same in the
 * tables and in the lists.
 */
export const UNKNOWN = 'Not recorded';

/**
 * internal comes after the spread, so this wording wins should SOURCES have the same key.
 */
export const SOURCE_LABEL: Labels = { ...SOURCES, internal: 'Another page of ours' };

export const ENTRY_LABEL: Labels = {
  reset_link: 'A link for a new password',
  invite_link: 'An invitation',
  shared_link: 'A shared link',
  feed_run: 'Trying a page of the feed',
  signup_page: 'The page for signing up',
  login_page: 'The page for signing in',
  create_link: 'A link that makes something',
  app_gate: 'The app, when it needs an account',
  save: 'Keeping what a guest has made',
  other: 'Somewhere else',
};

/**
 * Has no entry for “none”, because Totals uses this table too. The words for a method that was not
 * chosen are added in BY_DIMENSION.
 */
export const METHOD_LABEL: Labels = {
  email: 'Email',
  phone: 'Phone number',
  google: 'Google',
  facebook: 'Facebook',
  apple: 'Apple',
};

export const DEVICE_LABEL: Labels = DEVICES;

export const SURFACE_LABEL: Labels = {
  page: 'A page of its own',
  modal: 'A dialog over a page',
  continue: 'Carried on in another browser',
};

export const INAPP_LABEL: Labels = {
  none: 'No, a browser of its own',
  webview: 'An app without a name',
  instagram: 'Instagram',
  messenger: 'Messenger',
  facebook: 'Facebook',
  tiktok: 'TikTok',
  linkedin: 'LinkedIn',
  line: 'LINE',
  wechat: 'WeChat',
  zalo: 'Zalo',
  telegram: 'Telegram',
  snapchat: 'Snapchat',
  pinterest: 'Pinterest',
  twitter: 'Twitter',
  google: 'The Google app',
};

export const OS_LABEL: Labels = {
  windows: 'Windows',
  macos: 'macOS',
  linux: 'Linux',
  chromeos: 'ChromeOS',
  ios: 'iOS',
  android: 'Android',
  other: 'Another system',
};

export const FROM_LABEL: Labels = {
  home: 'The home page',
  feed: 'The feed',
  pricing: 'Prices',
  signup: 'The page for signing up',
  login: 'The page for signing in',
  invite: 'An invitation',
  published: 'A published page',
  preview: 'A preview',
  editor: 'A page in the editor',
  app: 'The app',
  other: 'Another page',
  direct: 'None',
};

export const AUTOFILL_LABEL: Labels = { yes: 'Yes', no: 'No, typed' };

const ERROR_LABEL: Readonly<Record<AuthError, string>> = {
  missing_fields: 'Something left empty',
  invalid_email: 'Not an email address',
  oauth_failed: 'Not let in by Google, Facebook or Apple',
  network: 'No connection',
  invalid_credentials: 'Wrong password or address',
  email_taken: 'The address has an account',
  rate_limited: 'Too many tries',
  server: 'A fault of the service',
  invalid_code: 'Wrong code',
  invalid_phone: 'Not a phone number',
  other: 'Something else',
};

/**
 * Shares one flat table with ERROR_LABEL in TOTALS_LABEL and is spread after it. A key used in
 * both would silently take the words from here, so the two sets of keys must stay apart.
 */
const STOPPED_LABEL: Readonly<Record<Exclude<AuthStep, 'completed' | 'closed'>, string>> = {
  shown: 'At the first look',
  method: 'With a method chosen',
  submitted: 'After sending the form',
  error: 'After an error',
  verify_shown: 'At the code from the email',
  email_changed: 'After changing the address',
  verified: 'With the code accepted',
  account_created: 'Right after getting the account',
};

/** Errors, and the steps at which people stop. */
export const TOTALS_LABEL: Labels = { ...ERROR_LABEL, ...STOPPED_LABEL, unknown: UNKNOWN };

/**
 * Partial, because groupLabel answers for country before it looks here and reads source from
 * SOURCE_LABEL. The compiler therefore doesn't ask for an entry when a dimension is added.
 */
const BY_DIMENSION: Partial<Record<AuthDimension, Labels>> = {
  entry: ENTRY_LABEL,
  method: { ...METHOD_LABEL, none: 'Didn’t choose one' },
  device: DEVICE_LABEL,
  surface: SURFACE_LABEL,
  inapp: INAPP_LABEL,
  os: OS_LABEL,
  from: FROM_LABEL,
  autofill: AUTOFILL_LABEL,
};

/**
 * The same key can mean different things, so the dimension picks the table: “none” is “Didn’t
 * choose one” under method and “No, a browser of its own” under inapp.
 */
export function groupLabel(dimension: AuthDimension, key: string): string {
  // Comes first so that “unknown” reads the same in every dimension and is never passed to
  // countryName as if it were a country.
  if (key === 'unknown') return UNKNOWN;
  if (dimension === 'country') return countryName(key);
  // Whatever has no table in BY_DIMENSION is read with the words for sources. Of today's
  // dimensions that reach this line, that is source alone.
  return labelFor(BY_DIMENSION[dimension] ?? SOURCE_LABEL, key);
}
