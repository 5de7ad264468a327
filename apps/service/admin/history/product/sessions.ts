// What is known of the windows in which people have visited the program, and of what they have used there.
import { chancesOf, pick } from '../chance-of.ts';
import { eventDays } from '../event-days.ts';
import type { Visit } from '../events.ts';
import { personNamed } from '../history-people.ts';
import type { Session } from '../product-events.ts';
import { visits } from '../visits.ts';
import { doerOf } from './doer.ts';
import { versionAt } from './releases.ts';

/**
 * Turns each visit of a day into a session by adding who it was, the window it took place in, and
 * what was used there. The window is drawn by person and surface, so it stays the same from visit
 * to visit, while all else is drawn by visit. The other series build on the result: features
 * decides which sessions publish, share or comment, and editedMs which of them meet offers.
 */
export const sessions = eventDays<Session>((day) => visits.on(day).map(sessionOf));

/** A person keeps their devices, and most come by themselves after the first time. */
export function windowOf(person: string, surface: Visit['surface']): Pick<Session, (typeof WINDOW)[number]> {
  const next = chancesOf('window', person, surface);
  // Just the mobile surface has a choice of device; every other one counts as a desktop.
  const device = surface === 'mobile' ? pick(MOBILE, next()) : 'desktop';
  const os = pick(device === 'desktop' ? COMPUTERS : PHONES, next());
  // The order of the tests matters: the desktop surface is always chrome, whatever the system, and
  // then ios is always safari. The pick is for what remains.
  const browser = surface === 'desktop' ? 'chrome' : os === 'ios' ? 'safari' : pick(BROWSERS, next());
  const { country } = personNamed(person);
  // One in five keeps to English whatever the country. Countries that aren't in the table, or
  // aren't known, end there too.
  const language = (next() < 0.2 ? null : LANGUAGES[country ?? '']) ?? 'en';
  return { device, os, browser, language };
}
/**
 * Used for its type alone: it names the fields of a Session that windowOf gives back.
 */
const WINDOW = ['device', 'os', 'browser', 'language'] as const;

function sessionOf(visit: Visit): Session {
  const { id, person, at, endedAt, surface } = visit;
  const { source, campaign, signedUpAt } = personNamed(person);
  const next = chancesOf('session', id);
  const isFirst = at === signedUpAt;
  // The first visit is the one that begins at the very moment of signing up, and it takes its
  // source from the person. Each source a person can have must be in SOURCES, as the lookup is
  // taken to succeed.
  const came = isFirst ? (campaign ? 'campaign' : SOURCES[source]!) : pick(LATER, next());
  // Each feature has its own draw, so a visit may use several or none.
  const features = FEATURES.filter(([, share]) => next() < share).map(([feature]) => feature);
  const edits = features.includes('editor') || features.includes('comments');
  // A desktop window may have been open for up to 12 days and so run an older version. Elsewhere
  // it is up to 5, mostly far less: a draw of 0.5 gives 0.3 days. Editing takes 20 to 80 in 100 of
  // the visit, so two to eight minutes of ten, and is 0 without the editor or comments.
  return {
    ...visit,
    ...doerOf(person),
    ...windowOf(person, surface),
    source: came,
    referrer: REFERRERS[came]?.[Math.floor(next() * 2)] ?? '',
    version: versionAt(at, surface === 'desktop' ? next() * 12 : next() ** 4 * 5),
    features,
    editedMs: edits ? Math.floor((endedAt - at) * (0.2 + next() * 0.6)) : 0,
  };
}

/** In the words of the sign-in funnel. */
const SOURCES: Record<string, string> = {
  search: 'search',
  friend: 'social',
  'published page': 'referral',
  ad: 'ads',
  invitation: 'email',
  direct: 'direct',
};
const LATER = [
  ['direct', 62],
  ['internal', 16],
  ['email', 9],
  ['search', 8],
  ['referral', 5],
] as const;
/**
 * The index is 0 or 1, so each list needs two entries, and a third would not be picked. Sources
 * that aren't here have an empty referrer.
 */
const REFERRERS: Record<string, readonly string[]> = {
  search: ['search.example', 'find.example'],
  social: ['chatter.example', 'pinwall.example'],
  ads: ['search.example', 'chatter.example'],
  campaign: ['chatter.example', 'search.example'],
  referral: ['sites.lumivex.test', 'blog.example'],
};

const MOBILE = [
  ['mobile', 86],
  ['tablet', 14],
] as const;
const COMPUTERS = [
  ['windows', 58],
  ['macos', 33],
  ['linux', 9],
] as const;
const PHONES = [
  ['ios', 48],
  ['android', 52],
] as const;
const BROWSERS = [
  ['chrome', 66],
  ['firefox', 13],
  ['edge', 12],
  ['safari', 9],
] as const;
const LANGUAGES: Record<string, string> = {
  DE: 'de',
  FR: 'fr',
  BR: 'pt',
  IT: 'it',
  ES: 'es',
  NL: 'nl',
  JP: 'ja',
  PL: 'pl',
  SE: 'sv',
};

/** How many visits use each. */
const FEATURES = [
  ['editor', 0.62],
  ['create', 0.55],
  ['drive', 0.48],
  ['chat', 0.34],
  ['sharing', 0.17],
  ['exports', 0.14],
  ['publishing', 0.11],
  ['comments', 0.1],
  ['sheets', 0.09],
  ['responses', 0.07],
  ['versions', 0.05],
  ['explainers', 0.04],
] as const;
