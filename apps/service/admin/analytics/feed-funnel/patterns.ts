// What the figures of the feed show, in words: the campaign that brings the most accounts, the one whose people don't come back,
// and whether making something leads to an account. What has too few people behind it isn't said.
import type { FeedFunnel } from '#shared/service/admin/analytics/feed-funnel.ts';
import { DAY_MS } from '../../history/event-days.ts';
import type { Landing } from '../../history/product-events.ts';
import type { Question } from '../measures/question.ts';
import { type Beginning, cameBack, daysThere } from '../measures/returns.ts';

/**
 * Compares groups of visitors and puts clear differences into words. `patternsIn` asks three
 * judges in a fixed order and drops those that answer null. Each judge reduces its groups to a
 * `Part`, and `rateOf`, `isClearly` and `inWords` then work on these. Two judge sign-ups from the
 * landings handed in, while the one about leaving reads its own, from before the range.
 */
type Pattern = FeedFunnel['patterns'][number];

/**
 * Both sides of a comparison need this many, the campaign as well as the others.
 */
const MIN_LANDINGS = 30;
const MIN_RETURN_BASE = 20;
/** So many times as much is worth saying. */
const CLEARLY = 1.5;
/**
 * First and last day after signing up on which a return counts. The last also sets how far back
 * `leavingCampaign` reads.
 */
const WEEK = [1, 7] as const;

interface Part {
  part: number;
  whole: number;
}

/**
 * Shared with the counts of the funnel, so that words and figures agree on who has signed up by
 * `now`.
 */
export const hasSignedUp = ({ signedUpAt }: Landing, now: number): boolean =>
  signedUpAt !== null && signedUpAt <= now;

export function patternsIn(question: Question, landings: readonly Landing[]): Pattern[] {
  return [bestCampaign(question, landings), leavingCampaign(question), makers(question, landings)].filter(
    (pattern) => pattern !== null,
  );
}

function bestCampaign({ until }: Question, landings: readonly Landing[]): Pattern | null {
  const compared = [...Map.groupBy(landings, ({ campaign }) => campaign)].flatMap(([campaign, own]) => {
    // Visitors without a campaign belong to the others here, though they can't be the best
    // campaign themselves.
    const others = landings.filter((one) => one.campaign !== campaign);
    if (!campaign || own.length < MIN_LANDINGS || others.length < MIN_LANDINGS) return [];
    return { campaign, own: signedUp(own, until), others: signedUp(others, until) };
  });
  // Only the first is tested against the others. If it isn't clearly ahead, no second one is
  // tried.
  const best = compared.sort((a, b) => rateOf(b.own) - rateOf(a.own))[0];
  if (!best || !isClearly(best.own, best.others)) return null;
  return {
    kind: 'best_campaign',
    severity: 'good',
    headline: `“${best.campaign}” brings the most accounts`,
    detail: `${inWords(best.own)} visitors signed up; of the others, ${inWords(best.others)}.`,
  };
}

/** Judged are those whose first week has ended in the range. */
function leavingCampaign(question: Question): Pattern | null {
  const { history, since, isCounted } = question;
  // Eight days before the range: who signed up then has the seventh day after it end just as the
  // range begins.
  const earlier = since - (WEEK[1] + 1) * DAY_MS;
  const days = daysThere(question, earlier);
  const began = history
    .landings(earlier)
    .flatMap((one): (Beginning & { campaign: string | null })[] =>
      one.page === 'feed' && one.person && one.signedUpAt && isCounted(one)
        ? [{ person: one.person, at: one.signedUpAt, campaign: one.campaign }]
        : [],
    );
  const back = (those: readonly Beginning[]): Part => {
    const { eligible, returned } = cameBack(question, those, days, WEEK);
    return { part: returned, whole: eligible };
  };
  const compared = [...Map.groupBy(began, ({ campaign }) => campaign)].flatMap(([campaign, own]) => {
    const others = began.filter((one) => one.campaign !== campaign);
    return { campaign, own: back(own), others: back(others) };
  });
  // The lowest rate comes first. The minimum applies to those who can be judged already, not to
  // all who signed up.
  const worst = compared
    .filter(({ own, others }) => Math.min(own.whole, others.whole) >= MIN_RETURN_BASE)
    .sort((a, b) => rateOf(a.own) - rateOf(b.own))[0];
  // The order is turned round, as the others have to be clearly better. With 10 of 50 against 40
  // of 100, 0.4 is more than 0.2 × 1.5 = 0.3, so it is said.
  if (!worst || !isClearly(worst.others, worst.own)) return null;
  return {
    kind: 'leaving_campaign',
    severity: 'bad',
    headline: `Those whom “${worst.campaign}” brings don’t come back`,
    detail: `Within a week of signing up, ${inWords(worst.own)} came again; of the others, ${inWords(worst.others)}.`,
  };
}

function makers({ until }: Question, landings: readonly Landing[]): Pattern | null {
  // Object keys are strings, so the flag is written out as "true" or "false". A side without
  // landings is missing from the result and falls back to an empty list.
  const { true: made = [], false: looked = [] } = Object.groupBy(landings, ({ hasMade }) => `${hasMade}`);
  if (Math.min(made.length, looked.length) < MIN_LANDINGS) return null;
  const [own, others] = [signedUp(made, until), signedUp(looked, until)];
  // Unlike the other two judges, this one also speaks when the difference is small, but then as a
  // note.
  const isBetter = isClearly(own, others);
  return {
    kind: 'makers',
    severity: isBetter ? 'good' : 'note',
    headline: isBetter
      ? 'Who makes something signs up'
      : 'Making something doesn’t lead to an account by itself',
    detail: `${inWords(own)} visitors who made something signed up; of those who only looked, ${inWords(others)}.`,
  };
}

function signedUp(landings: readonly Landing[], now: number): Part {
  return { part: landings.filter((one) => hasSignedUp(one, now)).length, whole: landings.length };
}

/**
 * An empty group has the rate 0, which keeps NaN out of the sorting and comparing.
 */
const rateOf = ({ part, whole }: Part): number => (whole > 0 ? part / whole : 0);
/**
 * When `less` has a rate of 0, any rate above 0 is clearly more, and two zeros are not.
 */
const isClearly = (more: Part, less: Part): boolean => rateOf(more) > rateOf(less) * CLEARLY;
const inWords = ({ part, whole }: Part): string =>
  `${part.toLocaleString('en-US')} of ${whole.toLocaleString('en-US')} (${whole > 0 ? Math.round((part * 100) / whole) : 0}%)`;
