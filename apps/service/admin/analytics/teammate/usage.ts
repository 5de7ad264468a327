// How the teammate is found, set up and used.
import type { PlaceRow, TeammateUsage } from '#shared/service/admin/analytics/teammate-usage.ts';
import { TEAMMATE_SINCE } from '../../history/campaigns.ts';
import type { TeammateDay, TeammateStart, TeammateStep } from '../../history/teammate-events.ts';
import { markPathOf } from '../../received/sender.ts';
import { median, peopleOf } from '../measures/counted.ts';
import { countryOf, type Question } from '../measures/question.ts';
import { dateOf, WEEK_MS } from '../measures/weeks.ts';
import { healthOf } from './health.ts';
import { biggestDropOf, climbed } from './ladder.ts';
import { daysUsed, hasReached } from './newcomers.ts';
import { hasEnded } from './pilot.ts';
import { clicksIn, hiddenIn, isSeen, visitsIn } from './site-visits.ts';
import { retentionOf, shareThere } from './weekly.ts';

/**
 * Puts together the sheet on how people come to the teammate and what they do with it.
 * `teammateUsage` filters the starts of the range once and shares them between headline,
 * activation and setup. The parts that look at another span, such as the last week or the time
 * before the range, fetch from the history themselves and apply `isSeen` again. Visits, health and
 * retention come from the neighbouring modules under the same question.
 */
const MINUTE_MS = 60_000;

/**
 * The request is needed for its address alone: `markPathOf` is resolved against it to make a whole
 * link.
 */
export function teammateUsage(question: Question, _: URLSearchParams, request: Request): TeammateUsage {
  const { history, world, since, until, window } = question;
  const starts = history.teammateStarts(since).filter((start) => isSeen(question, start));
  const recorded = dateOf(TEAMMATE_SINCE);
  return {
    window,
    people: question.people,
    headline: headlineOf(question, starts),
    places: placesOf(question.anywhere),
    activation: {
      visits: { visitors: visitsIn(question).length, downloadPeople: clicksIn(question).length },
      ...activationOf(starts, until),
    },
    setup: setupOf(starts, until),
    engagement: { outcomes: outcomesOf(question) },
    retention: retentionOf(question),
    basis: 'any',
    health: healthOf(question),
    devices: devicesOf(history.teammateDays(since).filter((day) => isSeen(question, day))),
    hidden: { ...hiddenIn(question), markLink: new URL(markPathOf(world), request.url).href },
    growth: { recorded: { visitors: recorded, downloads: recorded } },
  };
}

function headlineOf(question: Question, starts: readonly TeammateStart[]): TeammateUsage['headline'] {
  const { history, previousSince, since, until } = question;
  // The same question moved to the span before, so `visitsIn` applies the same people and country
  // to both numbers.
  const before = { ...question, since: previousSince, until: since };
  // The history is asked only for a beginning, so the end has to be cut here; otherwise the starts
  // of the present range would count in both spans.
  const startedBefore = history
    .teammateStarts(previousSince)
    .filter((start) => start.at < since && isSeen(question, start));
  // Only those who had the right file by `until` give a wait. Someone who needed 900,000 ms adds
  // 15 minutes; the others don't weigh on the median.
  const waits = starts.flatMap(({ at, steps: { answered_right: right } }) =>
    right !== null && right <= until ? (right - at) / MINUTE_MS : [],
  );
  // Goes back a week from `until`, however long the range is.
  const lastWeek = history.teammateDays(until - WEEK_MS).filter((day) => isSeen(question, day));
  return {
    visitors: { now: visitsIn(question).length, before: visitsIn(before).length },
    started: { now: starts.length, before: startedBefore.length },
    active7d: peopleOf(lastWeek).size,
    minutesToFile: median(waits),
  };
}

function placesOf(question: Question): PlaceRow[] {
  const { history, since, until } = question;
  const visitors = Map.groupBy(visitsIn(question), countryOf);
  const clicks = Map.groupBy(clicksIn(question), countryOf);
  // Whoever had their first week back in this range has begun up to two weeks before.
  const earlier = history.teammateStarts(since - 2 * WEEK_MS).filter((start) => isSeen(question, start));
  const starts = Map.groupBy(earlier, countryOf);
  // Reaches as far back as `earlier`, so that the days of use of those who began before the range
  // are known too.
  const used = daysUsed(question, since - 2 * WEEK_MS);
  const lastWeek = history.teammateDays(until - WEEK_MS).filter((day) => isSeen(question, day));
  const active = Map.groupBy(lastWeek, countryOf);
  // The countries of `clicks` needn't be added: a click belongs to a start that is seen, and
  // `starts` holds these from even earlier.
  const countries = new Set([...visitors.keys(), ...starts.keys(), ...active.keys()]);
  return [...countries].map((country) => {
    const began = starts.get(country) ?? [];
    const days = active.get(country) ?? [];
    // `began` also holds the two weeks before, which are there for `week1` only; sign-ups are
    // counted from `since`.
    const inRange = began.filter(({ at }) => at >= since);
    const { share, of } = shareThere(began, used, 1, until);
    // Somebody who uses a Windows computer and an iPhone counts twice in `devices7d` and once in
    // `active7d`. `week1` is null, not zero, where there is nobody to judge.
    return {
      country,
      visitors: visitors.get(country)?.length ?? 0,
      downloads: clicks.get(country)?.length ?? 0,
      started: inRange.length,
      devices7d: new Set(days.map(({ person, device }) => `${person} ${device}`)).size,
      active7d: peopleOf(days).size,
      week1: of > 0 ? share : null,
      week1Of: of,
      accounts: inRange.length,
    };
  });
}

/** People skip steps: each is counted by itself. */
const ACTIVATION: readonly [TeammateStep, string, string][] = [
  ['installed', 'Opened the program', 'On a computer of their own.'],
  ['connected', 'Connected a computer', 'It is theirs, and can be asked from elsewhere.'],
  ['answered', 'Got an answer', 'Somebody’s computer, or their own, offered a file.'],
  ['answered_right', 'Got the right file', 'They took it, and didn’t say that it was wrong.'],
];

function activationOf(
  starts: readonly TeammateStart[],
  until: number,
): Pick<TeammateUsage['activation'], 'steps' | 'biggestDrop'> {
  const first = { key: 'started', label: 'Signed up for it', note: 'With a new account or one that they had.' };
  const steps: TeammateUsage['activation']['steps'] = [
    { ...first, people: starts.length, dropped: 0, outside: 0 },
  ];
  // With 6 who installed and 7 who connected, 2 of them without installing, `outside` is 2 and
  // `dropped` is 0, since the difference would be negative. Both lists are filtered from `starts`,
  // so the set can compare the objects themselves.
  let before = starts;
  for (const [key, label, note] of ACTIVATION) {
    const there = starts.filter((start) => hasReached(start, key, until));
    const known = new Set(before);
    const outside = there.filter((start) => !known.has(start)).length;
    const dropped = Math.max(0, before.length - there.length);
    steps.push({ key, label, note, people: there.length, dropped, outside });
    before = there;
  }
  return { steps, biggestDrop: biggestDropOf(steps) };
}

const SETUP: readonly [TeammateStep, string][] = [
  ['installed', 'Program opened'],
  ['connected', 'Connected to an account'],
  ['allowed', 'Allowed to look into a folder'],
];

/**
 * Unlike the activation, this is a ladder: each step counts only those who took the ones before.
 * It starts from people who have installed, so nobody drops at the first step.
 */
function setupOf(starts: readonly TeammateStart[], until: number): TeammateUsage['setup'] {
  const steps = climbed(
    starts.filter((start) => hasReached(start, 'installed', until)),
    SETUP.map(([key, label]) => ({ key, label, has: (start) => hasReached(start, key, until) })),
  );
  // If 8 installed, 6 of them connected and 3 of these allowed a folder, the last step has a
  // `rateOfFirst` of 3 / 8 = 0.375 and 3 dropped.
  const first = steps[0]!.people;
  return {
    setup: steps.map(({ key, label, people, dropped }) => ({
      key,
      label,
      computers: people,
      rateOfFirst: first > 0 ? people / first : 0,
      dropped,
    })),
    setupDrop: biggestDropOf(steps),
  };
}

function outcomesOf(question: Question): TeammateUsage['engagement']['outcomes'] {
  const outcomes = { sent: 0, declined: 0, expired: 0, open: 0, cancelled: 0 };
  for (const ask of question.history.asks(question.since)) {
    if (!isSeen(question, ask)) continue;
    // The outcome counts only once the ask has ended by `until`. One that hasn't, or that has no
    // outcome, falls to `open`.
    outcomes[(hasEnded(ask, question.until) && ask.outcome) || 'open'] += 1;
  }
  return outcomes;
}

const DEVICES: Record<TeammateDay['device'], string> = {
  windows: 'Windows',
  mac: 'Mac',
  linux: 'Linux',
  iphone: 'iPhone',
  android: 'Android phone',
  browser: 'Browser',
};
/**
 * Each name is a number on a `TeammateDay` and also the key of its sum in the row, so it has to be
 * the same in both.
 */
const EXTRAS = ['photoSearches', 'summon', 'shareSends', 'widgetTaps', 'drawerInserts', 'drawerCards'] as const;

function devicesOf(days: readonly TeammateDay[]): TeammateUsage['devices'] {
  return [...Map.groupBy(days, ({ device }) => device)]
    .map(([key, those]) => {
      const sums = EXTRAS.map((extra) => [extra, those.reduce((sum, day) => sum + day[extra], 0)]);
      // Counted within one device: whoever uses two is in both rows, and the rows can add up to
      // more than there are people.
      const people = peopleOf(those).size;
      return {
        key,
        label: DEVICES[key],
        people,
        ...(Object.fromEntries(sums) as Record<(typeof EXTRAS)[number], number>),
      };
    })
    .sort((a, b) => b.people - a.people);
}
