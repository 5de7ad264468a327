// The figures of the teammate's sheets add up, whichever way people are put together.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { People } from '../../../accounts/people.ts';
import type { World } from '../../../serving/area.ts';
import { DAY_MS } from '../../history/event-days.ts';
import { questionOf } from '../measures/question.ts';
import { teammateAds } from '../teammate/ads.ts';
import { teammateFunnel } from '../teammate/funnel.ts';
import { pilotTeams } from '../teammate/pilot.ts';
import { changeNote, noteIn } from '../teammate/pilot-notes.ts';
import { teammateUsage } from '../teammate/usage.ts';
import { teammateWeek2 } from '../teammate/week2.ts';

/**
 * Checks that the teammate's funnel, advertisements, usage, second week and pilot teams add up and
 * agree with each other. Most tests put a question to one shared world at a fixed `now`; the one
 * about clicks swaps in made-up landings and starts. Notes on teams are written through that world
 * and read back through new ones on the same folder. The last test needs no world, as it tries the
 * reading of a note alone.
 */
const folder = mkdtempSync(join(tmpdir(), 'lx-teammate-figures-'));
/**
 * Each call gives a world with nothing in memory yet, but on the same folder, so it sees just what
 * was written there.
 */
const newWorld = () =>
  ({
    people: new People(join(folder, 'people.json')),
    workspaces: [],
    options: { folder },
  }) as unknown as World;
const world = newWorld();
afterAll(() => rmSync(folder, { recursive: true }));

const now = Date.UTC(2026, 10, 17, 12);
const none = new URLSearchParams();
const request = new Request('http://127.0.0.1:4000/api/v1/sys-admin/analytics/teammate-usage');
const sum = <One>(some: readonly One[], of: (one: One) => number): number =>
  some.reduce((all, one) => all + of(one), 0);

test.each([
  [7, 'real', null],
  [90, 'real', null],
  [90, 'everyone', null],
  [90, 'real', 'BR'],
] as const)('%i days, %s, country %s', (days, people, country) => {
  const question = questionOf(world, { days, people, country, now });
  const { funnel, byMessage, signups } = teammateFunnel(question, none);
  const [first, ...later] = funnel.steps;
  expect(first!.people).toBe(signups.total);
  expect(sum(byMessage, ({ signedUp }) => signedUp)).toBe(signups.total);
  expect(sum(Object.values(signups.surfaces), (count) => count)).toBe(signups.total);
  // `later` starts at the second step while its index starts at 0, so `funnel.steps[index]` is the
  // step before. `people` is the count of this step here, not the parameter of the test.
  for (const [index, { people, base, rateOfPrev, dropped, pending }] of later.entries()) {
    // Whoever was at the step before has gone on, dropped out, or may still go on.
    expect(people + dropped + pending).toBe(funnel.steps[index]!.people);
    // Nobody is no share of nobody.
    expect(rateOfPrev === null).toBe(base === 0);
  }

  for (const ad of teammateAds(question).ads) {
    expect(ad.signups).toBeLessThanOrEqual(ad.landings);
    expect(ad.qualified).toBeLessThanOrEqual(ad.signups);
  }

  const usage = teammateUsage(question, none, request);
  // The places include other countries even when the question names one, so they are narrowed
  // before summing.
  const places = country ? usage.places.filter((place) => place.country === country) : usage.places;
  expect(sum(places, ({ visitors }) => visitors)).toBe(usage.activation.visits.visitors);
  expect(sum(places, ({ downloads }) => downloads)).toBe(usage.activation.visits.downloadPeople);
  expect(sum(places, ({ started }) => started)).toBe(usage.activation.steps[0]!.people);
  // The usage sheet and the funnel are held to the same number of starts for real people; for
  // everyone this isn't claimed.
  if (people === 'real') expect(usage.activation.steps[0]!.people).toBe(signups.total);

  // Those signed in are split in three: measured, still pending, and not measurable.
  for (const { signedIn, of, pending, unmeasured } of teammateWeek2(question).cohorts)
    expect(of + pending + unmeasured).toBe(signedIn);
});

test('clicks on an ad cost nothing until those who clicked have had their two days', () => {
  const question = questionOf(world, { days: 7, now });
  const about = { by: 'user', country: null, campaign: 'spring', ad: 'files', page: 'teammate', isBot: false };
  const ago = (days: number) => now - days * DAY_MS;
  // Five clicks at 100 cents each, two of them older than two days.
  const landings = [5, 4, 1, 1, 1].map((days) => ({ ...about, at: ago(days), cents: 100 }));
  const starts = [5, 1].map((days) => {
    return { ...about, person: `p${days}`, at: ago(days), steps: { answered: ago(days) + 60_000 } };
  });
  const history = { ...question.history, landings: () => landings, teammateStarts: () => starts };
  const { ads } = teammateAds({ ...question, history: history as unknown as typeof question.history });
  // All clicks and both qualified people are listed, but the price takes the older ones: 200 cents
  // for the clicks of 5 and 4 days ago, by the one person from 5 days ago, is 200. Taking all
  // would give 500 by 2, which is 250.
  expect(ads).toMatchObject([{ landings: 5, signups: 2, qualified: 2, perQualifiedCents: 200 }]);
});

test('what is hidden from the real people is what everyone adds', () => {
  const usageOf = (people: 'real' | 'everyone') =>
    teammateUsage(questionOf(world, { days: 90, people, now }), none, request);
  const [real, everyone] = [usageOf('real'), usageOf('everyone')];
  const visitors = ({ activation }: typeof real) => activation.visits.visitors;
  expect(real.hidden.visits.total).toBeGreaterThan(0);
  // What the sheet for real people says it hides has to be exactly the difference to the sheet for
  // everyone.
  expect(visitors(everyone) - visitors(real)).toBe(real.hidden.visits.total);
  expect(everyone.headline.started.now - real.headline.started.now).toBe(real.hidden.accounts.total);
  // The link starts with the origin and path prefix of the request that was passed in.
  expect(real.hidden.markLink).toMatch(/^http:\/\/127\.0\.0\.1:4000\/api\/v1\/mark\/\w{32}$/);
});

test('the flow is that of all teams together, and a note moves a team into the pilot for good', () => {
  // Asks through a new world each time, so a note counts only if it has reached the folder.
  const answer = () => pilotTeams(questionOf(newWorld(), { days: 30, now }));
  const { teams, flow, overview } = pilotTeams(questionOf(world, { days: 30, now }));
  expect(sum(teams, (team) => team.flow.asked)).toBe(flow.all.asked);
  expect(teams.filter(({ pilot }) => pilot)).toHaveLength(overview.pilot.teams);

  const { history } = questionOf(world, { days: 30, now });
  const other = history.teams.find(({ isPilot }) => !isPilot)!;
  changeNote(world, other, { pilot: true });
  // The second note names the payment alone and must leave the pilot set by the first.
  changeNote(world, other, { payment: 'paid' });
  expect(answer().overview.pilot.teams).toBe(overview.pilot.teams + 1);
  expect(answer().teams.find(({ workspaceId }) => workspaceId === other.id)).toMatchObject({
    pilot: true,
    payment: 'paid',
  });
});

// False and null are values and are kept, while an unknown key is dropped. One bad value spoils
// the whole note, as with `pilot: 1`, and a note with nothing in it is null. `constructor` is a
// name that plain objects inherit, so looking it up in one without care would find something.
test.each([
  [{ pilot: false }, { pilot: false }],
  [{ payment: null }, { payment: null }],
  [{ payment: 'no', id: 'x' }, { payment: 'no' }],
  [{}, null],
  [{ pilot: 'yes' }, null],
  [{ payment: 'constructor' }, null],
  [{ pilot: 1, payment: 'no' }, null],
])('a note in %j', (sent, note) => expect(noteIn(sent)).toEqual(note));
