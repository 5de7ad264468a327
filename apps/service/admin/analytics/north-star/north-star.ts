// The steps by which somebody comes to live with the program, for the accounts that began on each release. Each step is judged by
// what people did within the same time, so that older releases aren't better for their age.
import type { Deploy, NorthStar, StepCount } from '#shared/service/admin/analytics/north-star.ts';
import { DAY_MS } from '../../history/event-days.ts';
import { generationsSince } from '../measures/generations.ts';
import { answersSince, isPublished } from '../measures/published.ts';
import type { Question } from '../measures/question.ts';
import { type Beginning, dayNumber, daysThere } from '../measures/returns.ts';
import { newcomersSince } from '../measures/sign-ups.ts';

/** As far as the past reaches back. */
const MOST_DEPLOYS = 12;
/**
 * `minAgeDays` is used twice in `countOf`: an account must be at least this old to be judged, and
 * the step must have been taken within as many days of its beginning. An account 20 days old that
 * first shared on day 9 is eligible for `shared` but hasn't reached it.
 */
const STEPS = [
  { key: 'made', minAgeDays: 1 },
  { key: 'returned_to_it', minAgeDays: 3 },
  { key: 'shared', minAgeDays: 7 },
  { key: 'answered', minAgeDays: 14 },
] as const;
type Step = (typeof STEPS)[number]['key'];

/**
 * Different UTC days, the one of the sign-up not among them.
 */
const BACK_DAYS = 3;
const BACK_WITHIN_DAYS = 14;

/**
 * Relies on `releases` being sorted with the oldest first: the slice keeps the latest, each
 * release ends where the next one begins, and the final `reverse` puts the newest on top.
 */
export function northStar(question: Question): NorthStar {
  const releases = question.history.releases.slice(-MOST_DEPLOYS);
  // Without any release there is nothing to read back to, and `deploys` comes out empty.
  const since = releases[0]?.at ?? question.until;
  const signUps = newcomersSince(question, since);
  const reached = stepsReached(question, since);
  const there = daysThere(question, since);
  const deploys = releases.map(({ name, at }, index): Deploy => {
    // An account that begins at the very moment of a release belongs to that release, not to the
    // one before. The latest release has no end.
    const next = releases[index + 1]?.at ?? Number.POSITIVE_INFINITY;
    const own = signUps.filter((one) => one.at >= at && one.at < next);
    const old = own.filter((one) => isOld(one, BACK_WITHIN_DAYS));
    const cameBack = old.filter(({ person, at }) => {
      const days = there.get(person) ?? new Set();
      const first = dayNumber(at);
      // With a sign-up on day 100, days 101 to 113 count. Day 114 can't: an account that is just
      // 14 times 24 hours old is still in the middle of it, while day 113 is over for everyone in
      // `old`.
      return [...days].filter((day) => day > first && day < first + BACK_WITHIN_DAYS).length >= BACK_DAYS;
    });
    return {
      version: name,
      firstAt: new Date(own[0]?.at ?? at).toISOString(),
      signups: own.length,
      steps: Object.fromEntries(STEPS.map(({ key, minAgeDays }) => [key, countOf(own, key, minAgeDays)])),
      back3: cameBack.length,
      back3Base: old.length,
    };
  });
  return { steps: STEPS.map((step) => ({ ...step })), deploys: deploys.reverse() };

  function isOld({ at }: Beginning, days: number): boolean {
    return at + days * DAY_MS <= question.until;
  }

  function countOf(signUps: readonly Beginning[], step: Step, days: number): StepCount {
    // What nobody tells of them is no step that they haven't taken.
    const isTold = ({ person }: Beginning): boolean => step === 'made' || !question.history.untold.has(person);
    const old = signUps.filter((one) => isOld(one, days) && isTold(one));
    // Who never took the step has no entry, and Infinity is within no limit.
    const didIt = old.filter(({ person, at }) => (reached[step].get(person) ?? Infinity) <= at + days * DAY_MS);
    return { eligible: old.length, reached: didIt.length };
  }
}

/** When each person first took each step. */
function stepsReached(question: Question, since: number): Record<Step, ReadonlyMap<string, number>> {
  const { history, until } = question;
  // A generation counts from its end, not its start: one that was started within the first day and
  // completed after it misses `made`.
  const made = generationsSince(question, since)
    .filter(({ status }) => status === 'COMPLETED')
    .map(({ person, endedAt }) => ({ person, at: endedAt }));
  const firstMade = firstOf(made);
  // The edit must fall on a later UTC day than the first completed generation, so 23:50 and 00:10
  // are enough. For somebody without such a generation the session is compared with its own day,
  // which is never later, and drops out.
  const edits = history
    .sessions(since)
    .filter(
      ({ person, at, editedMs }) => editedMs > 0 && dayNumber(at) > dayNumber(firstMade.get(person) ?? at),
    );
  // Neither these nor the shares are filtered by who counts. That does no harm, as `countOf` looks
  // up only people from the sign-ups, who are filtered already.
  const published = history.publishings(since).filter(isPublished);
  const shares = history.shares(since);
  const answers = [
    ...shares.map(({ person, answeredAt }) => ({ person, at: answeredAt })),
    ...answersSince(question, since)
      .filter(({ isTest }) => !isTest)
      .map(({ owner, at }) => ({ person: owner, at })),
  ];
  return {
    made: firstMade,
    returned_to_it: firstOf(edits),
    shared: firstOf([...shares, ...published]),
    answered: firstOf(answers),
  };

  // The events may come in any order, since the earliest time wins. Those without a person or a
  // time are passed over, such as a share that nobody has answered.
  function firstOf(events: readonly { person: string | null; at: number | null }[]): Map<string, number> {
    const first = new Map<string, number>();
    for (const { person, at } of events) {
      if (person === null || at === null || at > until) continue;
      first.set(person, Math.min(at, first.get(person) ?? at));
    }
    return first;
  }
}
