// How far travels what is made: it is published, answered, and its answers are read.
import {
  type Collection,
  FLYWHEEL_STAGES,
  type Flywheel,
  type FlywheelDay,
  type FlywheelKey,
  type FlywheelStage,
  type FunnelRate,
  type Submissions,
} from '#shared/service/admin/analytics/platform-depth.ts';
import type { CollectedAnswer, Publishing } from '../../history/product-events.ts';
import { percentOf } from '../measures/actions.ts';
import { byDay, peopleOf } from '../measures/counted.ts';
import { generationsIn } from '../measures/generations.ts';
import { answersSince, isPublished, publishedIn, type Seen, seenIn } from '../measures/published.ts';
import type { Question } from '../measures/question.ts';

/** What has happened in the range. */
interface Steps {
  generated: { at: number; person: string | null }[];
  published: Publishing[];
  /** Those that came in the range. */
  answers: CollectedAnswer[];
  tests: CollectedAnswer[];
  /** Those that were looked at in the range, whenever they came. */
  viewed: Seen[];
  read: Seen[];
}

export function flywheelFunnel(question: Question): Flywheel {
  const { days, since, window } = question;
  // Read from the very beginning, because an old answer may have been looked at within the range.
  // `answers` and `tests` are cut to the range below, and `seenIn` goes by the time of the look
  // instead.
  const all = answersSince(question, 0);
  const real = all.filter(({ isTest }) => !isTest);
  const steps: Steps = {
    generated: generationsIn(question),
    published: publishedIn(question),
    answers: real.filter(({ at }) => at >= since),
    tests: all.filter(({ at, isTest }) => isTest && at >= since),
    viewed: seenIn(question, real, 'viewedAt'),
    read: seenIn(question, real, 'readAt'),
  };
  return {
    stages: stagesOf(steps),
    windowDays: days,
    since: window.since,
    degraded: [],
    submissions: submissionsOf(steps),
    series: seriesOf(question, steps),
    rates: ratesOf(question, steps),
    collection: collectionOf(question, real),
  };
}

function stagesOf({ generated, published, answers, viewed, read }: Steps): FlywheelStage[] {
  // The conversion compares people, not events: with makers a, b, c, d and publishers a, b, e it
  // is 2 of 4, as e made nothing in the range. It is null if either set is missing, so only
  // `published` and `aggregates_read` have one.
  const stage = (
    key: FlywheelKey,
    events: readonly unknown[],
    users: Set<string> | null,
    before: Set<string> | null,
  ): FlywheelStage => ({
    key,
    label: FLYWHEEL_STAGES[key],
    count: events.length,
    distinctUsers: users?.size ?? null,
    stepConversionPct: users && before && percentOf(users.intersection(before).size, before.size),
  });
  // The order of the names must follow that of the array. The cast only tells the compiler that
  // there are three sets.
  const [makers, publishers, viewers] = [generated, published, viewed].map(peopleOf) as [
    Set<string>,
    Set<string>,
    Set<string>,
  ];
  return [
    stage('generated', generated, makers, null),
    stage('published', published, publishers, makers),
    // Who answers needn't say who they are.
    stage('submitted', answers, null, publishers),
    stage('responses_viewed', viewed, viewers, null),
    stage('aggregates_read', read, peopleOf(read), viewers),
  ];
}

function submissionsOf({ answers, tests }: Steps): Submissions {
  // Three answers on two pages give 2.
  const distinct = (of: readonly CollectedAnswer[], key: 'page' | 'workspace'): number =>
    new Set(of.map((answer) => answer[key])).size;
  return {
    real: answers.length,
    test: tests.length,
    realPages: distinct(answers, 'page'),
    testPages: distinct(tests, 'page'),
    realWorkspaces: distinct(answers, 'workspace'),
    realWithSubmitter: answers.filter(({ by }) => by !== 'guest').length,
  };
}

/**
 * One row for each day. The people of a day are counted afresh, so somebody who is there on two
 * days is in both rows, and the column adds up to more than `distinctUsers` of the stage.
 */
function seriesOf(question: Question, steps: Steps): FlywheelDay[] {
  // Both lists have to keep the same order, or the figures end up under the wrong names.
  const [generated, published, real, test, viewed, read] = [
    steps.generated,
    steps.published,
    steps.answers,
    steps.tests,
    steps.viewed,
    steps.read,
  ].map((events) => byDay<{ at: number; person: string | null }>(question, events));
  // The days of `generated` lead, and the other lists are read at the same index. This needs
  // `byDay` to give the same days in the same order for every list, also for days without events.
  return generated!.map(({ day, events }, index) => {
    const on = (days: typeof generated) => days![index]!.events;
    return {
      date: day,
      generated: events.length,
      generatedUsers: peopleOf(events).size,
      published: on(published).length,
      publishedUsers: peopleOf(on(published)).size,
      submissionsReal: on(real).length,
      submissionsTest: on(test).length,
      responsesViewed: on(viewed).length,
      responsesViewedUsers: peopleOf(on(viewed)).size,
      aggregateReads: on(read).length,
      aggregateReadUsers: peopleOf(on(read)).size,
    };
  });
}

/** Those that can be had, each of its own unit. */
function ratesOf({ until }: Question, { generated, published, answers, viewed, read }: Steps): FunnelRate[] {
  const [makers, viewers] = [peopleOf(generated), peopleOf(viewed)];
  const answered = new Set(answers.map(({ page }) => page));
  // Only answers that came in the range, unlike the stage, which also counts looks at older ones.
  // With 10 new answers of which 4 were looked at, and 6 looks at old ones, the stage shows 10 and
  // this rate 4 of 10.
  const seen = answers.filter(({ viewedAt }) => viewedAt !== null && viewedAt <= until).length;
  // The units change from people to pages to answers and back, so the rates can't be multiplied
  // into one for the whole way.
  const rate = (from: FlywheelKey, to: FlywheelKey, unit: string, part: number, whole: number): FunnelRate => ({
    from,
    to,
    unit,
    numerator: part,
    denominator: whole,
    pct: percentOf(part, whole),
  });
  // Both the publishing and the answer must fall in the range. A page published earlier isn't in
  // the base, even if it was answered now.
  const collecting = published.filter(({ id }) => answered.has(id)).length;
  return [
    rate('generated', 'published', 'people', peopleOf(published).intersection(makers).size, makers.size),
    {
      ...rate('published', 'submitted', 'pages', collecting, published.length),
      note: 'the youngest pages have had little time',
    },
    rate('submitted', 'responses_viewed', 'answers', seen, answers.length),
    rate(
      'responses_viewed',
      'aggregates_read',
      'people',
      peopleOf(read).intersection(viewers).size,
      viewers.size,
    ),
  ];
}

/** Since there have been pages. */
function collectionOf({ history, isCounted }: Question, answers: readonly CollectedAnswer[]): Collection {
  // Ignores the range on both sides: the pages are read from the beginning, and the caller must
  // pass the real answers of all time, not `steps.answers`. A page that has only test answers
  // counts as published but not as collecting.
  const pages = history.publishings(0).filter((page) => isPublished(page) && isCounted(page));
  const answered = new Set(answers.map(({ page }) => page));
  const collecting = pages.filter(({ id }) => answered.has(id)).length;
  return {
    lifetime: true,
    publishedPages: pages.length,
    pagesWithAtLeastOneRealSubmission: collecting,
    pct: percentOf(collecting, pages.length),
  };
}
