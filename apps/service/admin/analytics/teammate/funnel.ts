// How far those come who sign up for the teammate, and which words in an advertisement bring those who come far.
import type { TeammateFunnel } from '#shared/service/admin/analytics/teammate-funnel.ts';
import type { TeammateStart, TeammateStep } from '../../history/teammate-events.ts';
import { inRange, tally } from '../measures/counted.ts';
import type { Question } from '../measures/question.ts';
import { biggestDropOf, climbed, type Rung, shareOf } from './ladder.ts';
import { daysInWeek, daysUsed, hasReached, isWeekOver } from './newcomers.ts';

/**
 * Follows the sign-ups of the range up a ladder of steps and compares the messages that brought
 * them. `teammateFunnel` narrows the starts to one campaign if the query names one, and the
 * figures after that rest on this narrowed list. `rungsOf` supplies the tests for each step, which
 * serve both the strict ladder and the count of each step by itself.
 */
const NO_MESSAGE = '(no message)';

/** What people search for on their own computers isn't told. */
const STEPS: readonly [TeammateStep, string][] = [
  ['downloaded', 'Downloaded the program'],
  ['installed', 'Opened it on their computer'],
  ['connected', 'Connected the computer'],
  ['allowed', 'Let it look into a folder'],
  ['answered', 'Got an answer'],
  ['answered_right', 'Got the right file'],
];

export function teammateFunnel(question: Question, query: URLSearchParams): TeammateFunnel {
  const { history, until, window } = question;
  const everybody = inRange(question, history.teammateStarts);
  // Taken from everybody, before the filter, so that the other campaigns can still be chosen once
  // one is. `key || []` drops the empty key, under which the starts without a campaign are
  // tallied.
  const campaigns = tally(everybody, (start) => start.campaign ?? '').flatMap(([key]) => key || []);
  // An empty `campaign` in the query means the same as none: everybody.
  const campaign = query.get('campaign') || null;
  const starts = campaign === null ? everybody : everybody.filter((start) => start.campaign === campaign);
  const rungs = rungsOf(question);
  // Whoever connected without a recorded `installed` is lost here at `installed` and in the steps
  // after it, but still counts for `connected` in `reachedAtAll`.
  const steps = climbed(starts, rungs);
  const reported = starts.filter(({ reportedWrongAt }) => reportedWrongAt !== null && reportedWrongAt <= until);
  const answered = starts.filter((start) => hasReached(start, 'answered', until)).length;
  return {
    window,
    funnel: {
      steps,
      reachedAtAll: Object.fromEntries(
        rungs.map(({ key, has, isJudged }) => [
          key,
          starts.filter((one) => (isJudged?.(one) ?? true) && has(one)).length,
        ]),
      ),
    },
    biggestDrop: biggestDropOf(steps),
    campaign,
    campaigns,
    byMessage: messagesOf(starts, until),
    wrong: {
      reports: reported.length,
      reporters: reported.length,
      rate: answered > 0 ? reported.length / answered : null,
    },
    signups: {
      total: starts.length,
      newAccounts: starts.filter(({ isNewAccount }) => isNewAccount).length,
      surfaces: Object.fromEntries(tally(starts, ({ surface }) => surface)),
    },
  };
}

function rungsOf(question: Question): Rung<TeammateStart>[] {
  const { since, until } = question;
  const days = daysUsed(question, since);
  return [
    { key: 'signed_up', label: 'Signed up', has: () => true },
    ...STEPS.map(([key, label]) => ({
      key,
      label,
      has: (start: TeammateStart) => hasReached(start, key, until),
    })),
    {
      key: 'week2',
      label: 'Came back in week 2',
      has: (start) => daysInWeek(days, start, 1) > 0,
      // Somebody who began on day 100 is looked for on days 107 to 113 and judged once day 113 is
      // over. Until then they are pending; without this they would count as dropped.
      isJudged: (start) => isWeekOver(start, 1, until),
    },
  ];
}

function messagesOf(starts: readonly TeammateStart[], until: number): TeammateFunnel['byMessage'] {
  return [...Map.groupBy(starts, ({ message }) => message ?? NO_MESSAGE)]
    .map(([label, those]) => {
      // Asks only for the last step, so somebody who skipped one on the way counts here though the
      // ladder leaves them out.
      const right = those.filter((start) => hasReached(start, 'answered_right', until)).length;
      return {
        label,
        signedUp: those.length,
        steps: { answered_right: right },
        rightRate: shareOf(right, those.length),
      };
    })
    .sort((a, b) => b.signedUp - a.signedUp);
}
