// How the program reaches people: by ads, by mails, and on their own computers.
import { adOf, adThatBrought, type Campaign, campaignNamed, campaignsOn } from '../campaigns.ts';
import { chancesOf, pick } from '../chance-of.ts';
import { DAY_MS, type Day, dayAt, eventDays, inOrder } from '../event-days.ts';
import type { HistoryPerson } from '../events.ts';
import { peopleUntil } from '../history-people.ts';
import type { Doer, Download, Landing, SentMail } from '../product-events.ts';
import { surfaceOf } from '../visits.ts';
import { doerOf } from './doer.ts';

/**
 * Makes three daily series that don't depend on each other: landings from ads, mails sent, and
 * downloads. Landings and downloads each join people with an account, whose times follow from when
 * they signed up, to strangers who are made up for the day. Mails go to accounts alone, a set
 * number of days after signing up. signedUpOn finds the people of one day for landings and mails,
 * while landing and download build a single event for both groups.
 */
const MINUTE_MS = 60_000;
const HOUR_MS = 60 * MINUTE_MS;
/** Whoever hasn't taken the program for computers by then never does. */
const LATEST_DAYS = 90;

/** Whoever has an account by an ad has landed some minutes before; all others have left. */
export const landings = eventDays<Landing>((day) => {
  // People who came without a known campaign give no landing.
  const came = signedUpOn(day).flatMap((person) => {
    const campaign = campaignNamed(person.campaign);
    if (!campaign) return [];
    const before = chancesOf('landing', person.id)() * 25 * MINUTE_MS;
    // Kept within the day: whoever signed up at ten past midnight and landed twenty minutes before
    // is put at midnight, since this list is for that day's events.
    const at = Math.max(day.from, Math.floor(person.signedUpAt - before));
    const landed = landing(`landing-${person.id}`, campaign, at);
    const ad = adThatBrought(person.id, campaign).key;
    // The order matters: landing fills in a stranger with a drawn ad, and the later fields replace
    // that with the person, the ad that brought them and their sign-up.
    return { ...landed, ...doerOf(person.id), ad, signedUpAt: person.signedUpAt };
  });
  // Between 0.7 and 1.3 times the campaign's usual number. With a leaving of 200 that is 140 to
  // 259.
  const left = campaignsOn(day).flatMap((campaign) => {
    const next = chancesOf('leaving', day.date, campaign.key);
    return Array.from({ length: Math.floor(campaign.leaving * (0.7 + next() * 0.6)) }, (_, index) =>
      landing(`landing-${day.date}-${campaign.key}-${index}`, campaign, Math.floor(day.from + next() * DAY_MS)),
    );
  });
  return inOrder([...came, ...left]);
});

/**
 * Describes a stranger who hasn't signed up. Its draws are keyed by the id of the landing, so they
 * don't disturb the series of the caller.
 */
function landing(id: string, campaign: Campaign, at: number): Landing {
  const next = chancesOf('lands', id);
  const by = pick(WHO, next());
  // Where a chance fails, false is spread, which adds nothing: isBot and sharesAddress are then
  // missing, not false. A cost is set for guests alone.
  return {
    id,
    at,
    person: null,
    by,
    country: pick(COUNTRIES, next()),
    source: campaign.source,
    campaign: campaign.key,
    ad: adOf(campaign, next()).key,
    page: campaign.product === 'teammate' ? 'teammate' : 'feed',
    device: next() < 0.68 ? 'mobile' : 'desktop',
    language: pick(LANGUAGES, next()),
    cents: by === 'guest' ? Math.round(campaign.cents * (0.7 + next() * 0.6)) : 0,
    hasMade: campaign.product === 'app' && next() < 0.31,
    signedUpAt: null,
    ...(next() < 0.03 && { isBot: true as const }),
    ...(next() < (by === 'guest' ? 0.02 : 0.25) && { sharesAddress: true as const }),
  };
}

/**
 * Each mail looks back to the people who signed up exactly that many days before, so that on any
 * day every mail has its own group. Those without an address and test accounts get none.
 */
export const mails = eventDays<SentMail>((day) =>
  inOrder(
    MAILS.flatMap(({ key, after, opened, clicked }) =>
      signedUpOn(dayAt(day.from - after * DAY_MS))
        .filter(({ email, kind }) => email && kind !== 'test')
        .map(({ id, signedUpAt }): SentMail => {
          const next = chancesOf('mail', key, id);
          // Between seven and nine hours after the day begins. It is drawn for the welcome mail
          // too, which doesn't use it, so the later draws keep their places.
          const morning = Math.floor(day.from + (7 + next() * 2) * HOUR_MS);
          // The welcome mail follows the sign-up by a minute, but is held to the last millisecond
          // of the day for those who sign up just before midnight.
          const at = after === 0 ? Math.min(signedUpAt + MINUTE_MS, day.from + DAY_MS - 1) : morning;
          // The cube makes most openings early: a draw of 0.5 gives an eighth of two days, which
          // is six hours.
          const openedAt = next() < opened ? Math.floor(at + next() ** 3 * 2 * DAY_MS) : null;
          // A click needs an opening, and coming back needs a click. Unsubscribing needs just the
          // opening. Where a step is missing, its follower is null and takes no draw.
          const clickedAt = openedAt && next() < clicked ? openedAt + Math.floor(next() * 5 * MINUTE_MS) : null;
          const returnedAt = clickedAt && next() < 0.8 ? clickedAt + MINUTE_MS : null;
          const unsubscribedAt = openedAt && next() < 0.012 ? openedAt + MINUTE_MS : null;
          const times = { openedAt, clickedAt, returnedAt, unsubscribedAt };
          return { id: `mail-${key}-${id}`, at, ...doerOf(id), key, ...times };
        }),
    ),
  ),
);

/** By whoever uses it, most of them when they are new, and by people who only look at it. */
export const downloads = eventDays<Download>((day) => {
  const next = chancesOf('downloads', day.date);
  const known = peopleUntil(day.from + DAY_MS - 1).flatMap(({ id, signedUpAt }) => {
    // Passes over whoever can't have a download today: the moment drawn below lies less than
    // LATEST_DAYS after signing up.
    if (signedUpAt < day.from - LATEST_DAYS * DAY_MS || surfaceOf(id) !== 'desktop') return [];
    // Keyed by the person alone, so each day works out the same moment and just one day matches:
    // one download for each person. The fifth power puts most in the first days, as a draw of 0.5
    // gives about 2.8 of the 90.
    const at = signedUpAt + Math.floor(chancesOf('downloads', id)() ** 5 * LATEST_DAYS * DAY_MS);
    return dayAt(at).date === day.date ? download(`download-${id}`, at, doerOf(id), 0.94) : [];
  });
  // From 5 to 12 a day. Half of them go on to install, against 94 in 100 of those with an account.
  const others = Array.from({ length: 5 + Math.floor(next() * 8) }, (_, index) => {
    const by = { person: null, by: 'guest' as const, country: pick(COUNTRIES, next()) };
    return download(`download-${day.date}-${index}`, Math.floor(day.from + next() * DAY_MS), by, 0.5);
  });
  return inOrder([...known, ...others]);
});

/**
 * Whoever installs does so 2 to 42 minutes after the download; for the others it stays null.
 */
function download(id: string, at: number, by: Doer, installs: number): Download {
  const next = chancesOf('download', id);
  const installedAt = next() < installs ? at + Math.floor((2 + next() * 40) * MINUTE_MS) : null;
  return { id, at, ...by, platform: pick(PLATFORMS, next()), installedAt };
}

/**
 * The last millisecond is the upper bound, and the filter sets the lower one.
 */
function signedUpOn({ from }: Day): HistoryPerson[] {
  return peopleUntil(from + DAY_MS - 1).filter(({ signedUpAt }) => signedUpAt >= from);
}

/** So many days after signing up. */
const MAILS = [
  { key: 'welcome', after: 0, opened: 0.61, clicked: 0.34 },
  { key: 'first_page', after: 1, opened: 0.44, clicked: 0.22 },
  { key: 'share_it', after: 4, opened: 0.33, clicked: 0.12 },
  { key: 'ideas', after: 10, opened: 0.27, clicked: 0.1 },
  { key: 'monthly', after: 30, opened: 0.19, clicked: 0.05 },
  { key: 'monthly', after: 60, opened: 0.16, clicked: 0.04 },
] as const;
/**
 * Stands for strangers. For people with an account, doerOf replaces it.
 */
const WHO = [
  ['guest', 96],
  ['dogfood', 3],
  ['test', 1],
] as const;
const COUNTRIES = [
  ['US', 30],
  ['GB', 16],
  ['IN', 14],
  ['DE', 13],
  ['BR', 11],
  ['FR', 8],
  [null, 8],
] as const;
const LANGUAGES = [
  ['en', 64],
  ['de', 12],
  ['pt', 11],
  ['fr', 8],
  ['hi', 5],
] as const;
/**
 * The word here is 'mac', where sessions have 'macos'.
 */
const PLATFORMS = [
  ['windows', 55],
  ['mac', 36],
  ['linux', 9],
] as const;
