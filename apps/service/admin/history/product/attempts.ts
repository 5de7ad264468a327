// How people have come in. Each account has begun with an attempt of its own; around these are those who gave up, and those who
// sign in again.
import type { AuthStep } from '#shared/telemetry/auth-flow.ts';
import { chancesOf, pick } from '../chance-of.ts';
import { DAY_MS, eventDays, inOrder } from '../event-days.ts';
import type { Visit } from '../events.ts';
import { peopleUntil, personNamed } from '../history-people.ts';
import type { SignInAttempt } from '../product-events.ts';
import { sessions } from './sessions.ts';

/** So many give up for each one who signs up. */
const GIVE_UP = 0.9;
/** So many visits begin with signing in. */
const SIGN_IN_AGAIN = 0.11;

/**
 * Each account that began this day brings one finished sign-up, and each of those may bring one
 * attempt that was given up, so a day without sign-ups has neither. Signing in again hangs on the
 * day's sessions instead.
 */
export const attempts = eventDays<SignInAttempt>((day) => {
  const { date, from } = day;
  // Only the lower bound is tested here; the upper one is the last millisecond of the day, which
  // is handed to `peopleUntil`.
  const isNew = ({ signedUpAt }: { signedUpAt: number }) => signedUpAt >= from;
  const signups = peopleUntil(from + DAY_MS - 1).filter((person) => isNew(person) && person.kind !== 'guest');
  const finished = signups.map(({ id, signedUpAt }) => attempt(`signup-${id}`, id, signedUpAt, 'signup', true));
  const next = chancesOf('gave up', date);
  const givenUp = signups.flatMap(({ id }, index) => {
    // At most one is left for each sign-up: a draw up to 0.9 makes one, a higher one makes none.
    if (next() > GIVE_UP) return [];
    const at = Math.floor(from + next() * DAY_MS);
    // The new person's id only lends its kind, country and campaign. The name is taken off again,
    // since whoever gave up has no account.
    return { ...attempt(`left-${date}-${index}`, id, at, 'signup', false), person: null };
  });
  const again = sessions.on(day).flatMap(({ id, person, at, source, surface }) => {
    const chance = chancesOf('signs in', id);
    const { kind, signedUpAt } = personNamed(person);
    // A session that starts at the very moment of signing up is already told by the finished
    // sign-up, and guests have nothing to sign in to.
    if (kind === 'guest' || signedUpAt === at || chance() > SIGN_IN_AGAIN) return [];
    const one = attempt(`signin-${id}`, person, at, 'signin', chance() < 0.87, surface);
    // The session's own source replaces the one drawn in `attempt`, so that both tell the same
    // story.
    return { ...one, source };
  });
  return inOrder([...finished, ...givenUp, ...again]);
});

function attempt(
  id: string,
  person: string,
  at: number,
  mode: SignInAttempt['mode'],
  isCompleted: boolean,
  on: Visit['surface'] = 'web',
): SignInAttempt {
  const { kind, country, source, campaign } = personNamed(person);
  // The draws are used up in the order of the code below, so one put in between changes all that
  // follow for the same id.
  const next = chancesOf('attempt', id);
  // Whoever completes has always chosen a method; of the others, 55 in 100 have.
  const method = isCompleted || next() < 0.55 ? pick(METHODS, next()) : 'none';
  const isMobile = on === 'mobile' || next() < 0.3;
  const errors = next() < (isCompleted ? 0.12 : 0.5) ? [pick(ERRORS[mode], next())] : [];
  const inapp = campaign && isMobile ? pick(IN_APPS, next()) : 'none';
  // Cubing keeps most attempts short: a draw of 0.5 starts 9 + 0.125 × 220 = 36.5 seconds before
  // the end. A campaign goes before an ad as the source.
  return {
    id,
    person,
    by: kind,
    country,
    at,
    startedAt: at - Math.floor((9 + next() ** 3 * 220) * 1000),
    mode,
    isCompleted,
    steps: stepsOf(mode, method, isCompleted, errors.length > 0),
    errors,
    entry: pick(ENTRIES[mode], next()),
    source: campaign ? 'campaign' : source === 'ad' ? 'ads' : pick(SOURCES, next()),
    surface: pick(SURFACES, next()),
    method,
    device: isMobile ? 'mobile' : 'desktop',
    os: isMobile ? (next() < 0.5 ? 'ios' : 'android') : next() < 0.63 ? 'windows' : 'macos',
    inapp,
    from: pick(FROM, next()),
    autofill: method === 'email' ? (next() < 0.42 ? 'yes' : 'no') : 'unknown',
  };
}

function stepsOf(mode: string, method: string, isCompleted: boolean, hasFailed: boolean): AuthStep[] {
  if (method === 'none') return ['shown', 'closed'];
  const steps: AuthStep[] = ['shown', 'method', 'submitted'];
  // An error doesn't end the attempt: a sign-up can go on from here to "account_created" and be
  // completed.
  if (hasFailed) steps.push('error');
  if (!isCompleted) return [...steps, 'closed'];
  if (mode === 'signup') steps.push('account_created', 'verify_shown', 'verified');
  return [...steps, 'completed'];
}

/**
 * The second number is a weight; those of each table add up to 100. The tables stand below
 * `attempts`, so no day can be worked out before the module has loaded.
 */
const METHODS = [
  ['email', 52],
  ['google', 31],
  ['apple', 8],
  ['phone', 6],
  ['facebook', 3],
] as const;
/**
 * By mode, since a taken address only stops a sign-up and wrong credentials only a sign-in.
 */
const ERRORS = {
  signup: [
    ['email_taken', 38],
    ['invalid_code', 30],
    ['network', 12],
    ['invalid_phone', 8],
    ['server', 7],
    ['rate_limited', 5],
  ],
  signin: [
    ['invalid_credentials', 66],
    ['invalid_code', 16],
    ['network', 9],
    ['rate_limited', 5],
    ['server', 4],
  ],
} as const;
const ENTRIES = {
  signup: [
    ['signup_page', 34],
    ['feed_run', 27],
    ['save', 15],
    ['invite_link', 12],
    ['shared_link', 7],
    ['create_link', 5],
  ],
  signin: [
    ['login_page', 47],
    ['app_gate', 35],
    ['shared_link', 9],
    ['reset_link', 5],
    ['other', 4],
  ],
} as const;
const SOURCES = [
  ['direct', 38],
  ['search', 28],
  ['social', 14],
  ['referral', 11],
  ['email', 6],
  ['unknown', 3],
] as const;
const SURFACES = [
  ['page', 63],
  ['modal', 29],
  ['continue', 8],
] as const;
const IN_APPS = [
  ['none', 55],
  ['instagram', 20],
  ['facebook', 15],
  ['tiktok', 10],
] as const;
const FROM = [
  ['home', 31],
  ['feed', 22],
  ['direct', 18],
  ['pricing', 8],
  ['published', 8],
  ['app', 6],
  ['invite', 4],
  ['other', 3],
] as const;
