// Who begins with the teammate, how far they come, and on which days they use it.
import { adThatBrought, campaignNamed, TEAMMATE_SINCE } from '../campaigns.ts';
import { chancesOf, pick } from '../chance-of.ts';
import { DAY_MS, type Day, dayAt, eventDays, inOrder } from '../event-days.ts';
import type { HistoryPerson } from '../events.ts';
import { peopleUntil } from '../history-people.ts';
import { doerOf } from '../product/doer.ts';
import { versionAt } from '../product/releases.ts';
import { TEAMMATE_STEPS, type TeammateDay, type TeammateStart, type TeammateStep } from '../teammate-events.ts';

/**
 * The people's own history gives each day's beginnings with the teammate and each day's use of it,
 * with chances drawn by person, or by date and person. A start is worked out whole, with steps
 * that may lie days ahead. The daily use then goes back over the starts of sixty days and holds
 * their step times against its own day. The share tables stand below the functions that read them,
 * so neither export can be asked while the module still loads.
 */
const MINUTE_MS = 60_000;
/** So many days after their account the others begin with it. */
const LATER = [6, 24, 70] as const;
const USED_DAYS = 60;

/**
 * Those whom a campaign for the teammate brought begin a minute after signing up, or at the day's
 * last millisecond if that minute would pass midnight. Those without a campaign may begin 6, 24 or
 * 70 days later. Whoever came by a campaign for something else is in neither list.
 */
export const teammateStarts = eventDays<TeammateStart>((day) => {
  if (day.from < TEAMMATE_SINCE) return [];
  const brought = signedUpOn(day.from)
    .filter(({ campaign }) => campaignNamed(campaign)?.product === 'teammate')
    .map((person) => start(person, Math.min(person.signedUpAt + MINUTE_MS, day.from + DAY_MS - 1)));
  const later = LATER.flatMap((days) =>
    signedUpOn(day.from - days * DAY_MS).flatMap((person) => {
      // The seed leaves out the day, so a person draws the same first number on all three looks
      // back and fits at most one delay. The null share matches none of them.
      const chance = chancesOf('begins later', person.id);
      const isNow = !person.campaign && pick(LATER_SHARES, chance()) === days;
      return isNow ? start(person, Math.floor(day.from + chance() * DAY_MS)) : [];
    }),
  );
  return inOrder([...brought, ...later]);
});

function start({ id, campaign, signedUpAt, keenness }: HistoryPerson, at: number): TeammateStart {
  const next = chancesOf('teammate', id);
  const by = campaignNamed(campaign);
  const ad = by && adThatBrought(id, by);
  const platform = pick(PLATFORMS, next());
  const steps = Object.fromEntries(TEAMMATE_STEPS.map((step) => [step, null])) as Record<
    TeammateStep,
    number | null
  >;
  let time = at;
  for (const step of TEAMMATE_STEPS) {
    const share = step === 'answered_right' && ad ? (RIGHT[ad.key] ?? REACHED[step]) : REACHED[step];
    // Both are drawn even when the step isn't reached, and the time moves on for a skipped step
    // too.
    const [does, part] = [next() < share, next()];
    // From 1 to 701 minutes, crowded towards the short end: a part of 0.5 gives 1 + 0.0625 * 700 =
    // 44.75 minutes.
    time += Math.floor((1 + part ** 4 * 700) * MINUTE_MS);
    // Who has come by a colleague's computer needs no program of their own.
    if (!does && step === 'downloaded' && next() < 0.06) continue;
    // The first miss ends the way, and all later steps stay null.
    if (!does) break;
    steps[step] = time;
  }
  const isWrong = steps.answered !== null && steps.answered_right === null && next() < 0.15;
  // The draws follow the order of these fields, and a mac takes none for its arch. Moving a field
  // that draws changes what the others get.
  return {
    id: `start-${id}`,
    at,
    ...doerOf(id),
    isNewAccount: at - signedUpAt < DAY_MS,
    surface: pick(SURFACES, next()),
    campaign,
    ad: ad?.key ?? null,
    message: ad?.message || null,
    platform,
    arch: platform === 'mac' || next() < 0.08 ? 'arm64' : 'x64',
    version: versionAt(at, 0),
    updates: next() < 0.05 ? null : platform !== 'linux' || keenness > 0.5,
    steps,
    reportedWrongAt: isWrong ? steps.answered! + 5 * MINUTE_MS : null,
  };
}

/** Who has a computer in it comes back to it, the less the longer ago it is. */
export const teammateDays = eventDays<TeammateDay>((day) =>
  inOrder(
    Array.from({ length: USED_DAYS }, (_, ago) => {
      const began = dayAt(day.from - ago * DAY_MS);
      return teammateStarts.on(began).flatMap(({ person, steps, platform }): TeammateDay[] => {
        // Without a search, use counts from the connection; with neither, the person has no days.
        const since = steps.searched ?? steps.connected;
        const next = chancesOf('teammate day', day.date, person);
        const comes = steps.answered_right ? 0.5 : 0.16;
        if (!since || since >= day.from + DAY_MS) return [];
        const isFirst = since >= day.from;
        // The first day of use always counts. Later the chance falls with the days since they
        // began: after 28 of them, 0.5 has become about 0.18, and 0.16 about 0.06.
        if (!isFirst && next() > comes * Math.exp(-ago / 28)) return [];
        const device = next() < 0.7 ? platform : pick(OTHER_DEVICES, next());
        const isPhone = device === 'iphone' || device === 'android';
        const few = (share: number, most: number) => (next() < share ? 1 + Math.floor(next() * most) : 0);
        return [
          {
            at: isFirst ? since : Math.floor(day.from + next() * DAY_MS),
            ...doerOf(person),
            device,
            searches: steps.searched ? 1 + Math.floor(next() * 6) : 0,
            photoSearches: few(isPhone ? 0.4 : 0.12, 4),
            summon: isPhone ? 0 : few(0.3, 5),
            shareSends: isPhone ? few(0.28, 3) : 0,
            widgetTaps: isPhone ? few(0.22, 5) : 0,
            drawerInserts: isPhone ? 0 : few(0.16, 3),
            drawerCards: isPhone ? 0 : few(0.2, 6),
          },
        ];
      });
    }).flat(),
  ),
);

function signedUpOn(from: Day['from']): HistoryPerson[] {
  return peopleUntil(from + DAY_MS - 1).filter(
    ({ signedUpAt, kind }) => signedUpAt >= from && kind !== 'guest',
  );
}

const LATER_SHARES = [
  [6, 22],
  [24, 14],
  [70, 9],
  [null, 55],
] as const;
/** Of those who have come so far. */
const REACHED: Record<TeammateStep, number> = {
  downloaded: 0.83,
  installed: 0.86,
  connected: 0.91,
  allowed: 0.72,
  searched: 0.9,
  answered: 0.88,
  answered_right: 0.78,
};
/** What an ad promises decides whether they find what they came for. */
const RIGHT: Record<string, number> = { 'find-photo': 0.97, 'find-desk': 0.42 };
const PLATFORMS = [
  ['windows', 52],
  ['mac', 40],
  ['linux', 8],
] as const;
const OTHER_DEVICES = [
  ['iphone', 44],
  ['android', 38],
  ['browser', 18],
] as const;
const SURFACES = [
  ['page', 66],
  ['app', 21],
  ['phone', 13],
] as const;
