// What becomes of visitors of the public feed, by the campaign that they came with.
import type { CampaignCell, FeedCounts, FeedFunnel } from '#shared/service/admin/analytics/feed-funnel.ts';
import type { Landing } from '../../history/product-events.ts';
import { byCountry, tally } from '../measures/counted.ts';
import { landingsIn } from '../measures/landings.ts';
import type { Question } from '../measures/question.ts';
import { signUpsIn } from '../measures/sign-ups.ts';
import { hasSignedUp, patternsIn } from './patterns.ts';

/** Campaigns have been kept with accounts since then. */
const ATTRIBUTED_SINCE = Date.UTC(2026, 1, 2);
/** Before, a landing and a sign-up soon after it were taken for one visit. */
const SESSION_MS = 10 * 60_000;

/**
 * The rows of campaigns come from all countries, but their counts from the chosen one. A campaign
 * with 40 landings elsewhere and none here keeps its row, with zeros and no `lastAt`, and its
 * countries still show the 40.
 */
export function feedFunnel(question: Question): FeedFunnel {
  const landings = landingsIn(question, 'feed');
  const anywhere = Map.groupBy(landingsIn(question.anywhere, 'feed'), campaignOf);
  const chosen = Map.groupBy(landings, campaignOf);
  // Binds `until`, so that totals, campaigns and countries leave out the same later sign-ups.
  const count = (those: readonly Landing[]): FeedCounts => countsOf(those, question.until);
  return {
    window: question.window,
    totals: count(landings),
    patterns: patternsIn(question, landings),
    coverage: coverageOf(question),
    campaigns: [...anywhere]
      .map(([campaign, all]) => {
        const those = chosen.get(campaign) ?? [];
        // The last of the list is taken for the latest, which holds only while the landings come
        // in order of time.
        const last = those.at(-1);
        return {
          campaign,
          ...count(those),
          lastAt: last ? new Date(last.at).toISOString() : null,
          countries: byCountry(all, count).sort(mostLandings) as CampaignCell[],
        };
      })
      .sort(mostLandings),
    segments: {
      device: segment(landings, ({ device }) => device),
      source: segment(landings, ({ source }) => source),
      language: segment(landings, ({ language }) => language),
    },
  };
}

/**
 * Landings without a campaign share the empty key and so make one row of their own.
 */
const campaignOf = ({ campaign }: Landing): string => campaign ?? '';

/**
 * One landing can be both a run and a sign-up, so the figures overlap and don't add up to
 * `landings`.
 */
function countsOf(landings: readonly Landing[], now: number): FeedCounts {
  return {
    landings: landings.length,
    runs: landings.filter(({ hasMade }) => hasMade).length,
    signups: landings.filter((one) => hasSignedUp(one, now)).length,
  };
}

const mostLandings = (a: FeedCounts, b: FeedCounts): number => b.landings - a.landings;

const segment = (landings: readonly Landing[], keyOf: (landing: Landing) => string) =>
  tally(landings, keyOf).map(([key, sessions]) => ({ key, sessions }));

/** Of all sign-ups, how many are known to have come by a campaign. */
function coverageOf(question: Question): FeedFunnel['coverage'] {
  const { history, since } = question;
  const signUps = signUpsIn(question);
  const campaigns = new Map(history.people.map(({ id, campaign }) => [id, campaign]));
  // Reads ten minutes further back than the range, since a sign-up at its start may belong to a
  // landing before it. Landing 5 minutes before `since` and signing up 2 minutes after it makes 7
  // minutes, which is within the limit.
  const soon = new Set(
    history
      .landings(since - SESSION_MS)
      .flatMap(({ person, at, signedUpAt }) => (signedUpAt && signedUpAt - at <= SESSION_MS ? [person] : [])),
  );
  // An empty campaign counts as none, and so does one of an account that began before campaigns
  // were kept.
  const isAttributed = ({ person, at }: (typeof signUps)[number]): boolean =>
    person !== null && at >= ATTRIBUTED_SINCE && Boolean(campaigns.get(person));
  // A sign-up may be in both of the narrower counts or in neither, so they can't be added up.
  return {
    signupsTotal: signUps.length,
    signupsAttributed: signUps.filter(isAttributed).length,
    signupsSessionJoined: signUps.filter(({ person }) => person !== null && soon.has(person)).length,
    attributedSince: new Date(ATTRIBUTED_SINCE).toISOString(),
  };
}
