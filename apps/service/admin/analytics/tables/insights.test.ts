// Insights add up, mails go out at the campaign's pace, and answers are those of the pages' owners.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { People } from '../../../accounts/people.ts';
import { Outbox } from '../../../outbox/outbox.ts';
import type { Call, World } from '../../../serving/area.ts';
import { DAY_MS } from '../../history/event-days.ts';
import { adAttribution } from '../ad-attribution/ad-attribution.ts';
import { growthOverview } from '../growth/growth-overview.ts';
import { growthAccounting } from '../insights/growth-accounting.ts';
import { headline } from '../insights/headline.ts';
import { campaignRoutes } from '../lifecycle-email/campaign-routes.ts';
import { lifecycleStats } from '../lifecycle-email/lifecycle-stats.ts';
import { Winback } from '../lifecycle-email/winback.ts';
import { questionOf } from '../measures/question.ts';
import { funnelOf } from '../published-sites/published-sites.ts';

/**
 * Checks that the weekly insights, advertisements, mails and publishing steps add up, and that the
 * win-back campaign keeps its pace and refuses bad settings. The figures are asked with
 * `questionOf` at a fixed `now`, while the campaign is driven through Winback and through its
 * routes. All tests share one world, folder and outbox. Their order matters: the campaign that one
 * test starts is what the next looks for among all mails, and the outbox must still be empty when
 * the routes are tried.
 */
const folder = mkdtempSync(join(tmpdir(), 'lx-insights-'));
const people = new People(join(folder, 'people.json'));
const outbox = new Outbox(() => {});
const world = { people, outbox, workspaces: [], options: { folder } } as unknown as World;
afterAll(() => rmSync(folder, { recursive: true }));

/** A Tuesday. */
const now = Date.UTC(2026, 10, 17, 12);

test('whoever was there one week is retained or churned the next', () => {
  const question = questionOf(world, { days: 30, now });
  const { weeks } = growthAccounting(question).growthAccounting;
  // `slice(1)` drops the first week but `entries` counts from 0, so `weeks[index]` is the week
  // before the one in hand.
  for (const [index, { retained, churned }] of weeks.slice(1).entries()) {
    const before = weeks[index]!;
    // Those present in a week are its new, retained and resurrected people. Its churned ones were
    // absent, so they are left out.
    expect(retained + churned).toBe(before.new + before.retained + before.resurrected);
  }
  // The 17th is a Tuesday and its week began on Monday the 16th; the last week listed is the full
  // one before.
  expect(weeks.at(-1)!.weekStart).toBe('2026-11-09');

  const trends = new Map(headline(question).tiles.map(({ key, trend }) => [key, trend]));
  // The trend has one entry more at each end than `weeks`, so both ends are cut off before the two
  // are compared.
  expect(
    trends
      .get('stayed')!
      .slice(1, -1)
      .map(({ returned }) => returned),
  ).toEqual(weeks.map(({ retained }) => retained));
  const { eligible, returned } = trends.get('paid')!.at(-1)!;
  expect((returned / eligible) * 100).toBeCloseTo(growthOverview(question).conversion.pct!, 9);
});

test('the shortest range also says whose people make something', () => {
  const week = (until: number) => adAttribution(questionOf(world, { days: 7, now: until })).sources;
  const signUps = week(now - 7 * DAY_MS).map(({ source, signups }) => [source, signups]);
  // In the newest seven days, those eligible are the ones who signed up in the seven days before.
  const judged = week(now).filter(({ activated }) => activated.eligible > 0);
  expect(judged.length).toBeGreaterThan(2);
  // Sources without sign-ups are taken out, as `judged` has none with 0 eligible. As maps, the two
  // sides may differ in order.
  expect(new Map(judged.map(({ source, activated }) => [source, activated.eligible]))).toEqual(
    new Map(signUps.filter(([, count]) => count !== 0) as [string, number][]),
  );
});

test('the campaign keeps its pace, also when it is paused, and is known after a restart', () => {
  const campaign = new Winback(world);
  const { audience } = campaign.state(now).funnel;
  expect(audience).toBeGreaterThan(100);
  // Turns sending on at 0, 2000 and 4000 ms and off in between. With one mail a day, starting
  // again must not send another, so the count stays at 1.
  for (const at of [0, 1000, 2000, 3000, 4000])
    campaign.change({ sending: at % 2000 === 0, perDay: 1 }, now + at);
  expect(campaign.state(now + 9000).funnel.sent).toBe(1);
  campaign.change({ perDay: 100 }, now + 2 * DAY_MS);
  const later = now + 3 * DAY_MS;
  // A fresh Winback stands for a restart: it has to find the settings and `startedAt` that the
  // other instance left.
  const state = new Winback(world).state(later);
  expect(state).toMatchObject({ sending: true, perDay: 100, startedAt: new Date(now).toISOString() });
  // Two days at one mail a day give two or three, and one day at 100 gives about 100 more. The
  // audience must exceed 100, or it would cut this short.
  expect(state.funnel.sent).toBeGreaterThan(95);
  expect(state.funnel.sent).toBeLessThan(105);
  // After 400 days the pace allows far more than there are people, so the count stops at the
  // audience.
  expect(new Winback(world).state(now + 400 * DAY_MS).funnel.sent).toBe(audience);
});

test('what the campaign has sent is among all mails', () => {
  const { mails } = lifecycleStats(questionOf(world, { days: 7, now: now + 3 * DAY_MS }));
  const { funnel } = new Winback(world).state(now + 3 * DAY_MS);
  expect(mails.find(({ key }) => key === 'winback_vyr_mode')).toMatchObject({
    sent: funnel.sent,
    opened: funnel.opened,
  });
});

test('whoever comes back by two mails is one person', () => {
  const { mails, peopleBack } = lifecycleStats(questionOf(world, { days: 90, now }));
  const returned = mails.reduce((sum, mail) => sum + mail.returned, 0);
  // Somebody who came back by two mails adds 2 to `returned` and 1 to `peopleBack`, so the people
  // are fewer than the returns, yet more than half of them.
  expect(peopleBack).toBeGreaterThan(returned / 2);
  expect(peopleBack).toBeLessThan(returned);
});

test('only a whole pace is taken, and a test goes to whoever asks for it', async () => {
  const routes = campaignRoutes(world);
  const ask = async (name: keyof typeof routes, body: object = {}, campaign = 'winback_vyr_mode') => {
    // Calls the handler without a server, with just these three members. `param` gives the
    // campaign whatever name it is asked for.
    const call = { person: people.find('id', 'ada'), param: () => campaign, json: async () => body };
    return (await routes[name].answer(call as unknown as Call)) as Response & { sent?: boolean };
  };
  const sending = 'PUT /sys-admin/lifecycle-email/campaigns/:campaign/sending';
  // Too small, too large, not whole, a number as text, and a `sending` that is no boolean: each is
  // refused with 400.
  for (const body of [{ perDay: 0 }, { perDay: 10_001 }, { perDay: 2.5 }, { perDay: '9' }, { sending: 1 }])
    expect((await ask(sending, body)).status).toBe(400);
  expect((await ask(sending, { sending: true }, 'another')).status).toBe(404);
  // The mails that the campaign counted as sent in the tests above have put nothing into this
  // outbox.
  expect(outbox.sent).toEqual([]);
  expect(await ask('POST /sys-admin/lifecycle-email/campaigns/:campaign/test')).toEqual({ sent: true });
  expect(outbox.sent.map(({ to }) => to)).toEqual([people.find('id', 'ada')!.email]);
});

test('each step of publishing has those who have come as far', () => {
  const attempts = ['opened', 'checked', 'checked', 'published'].map((reached) => ({ reached }));
  // `reached` counts those who came to a step or further: nobody stopped at `named`, but three
  // went past it. `leftHere` counts those who stopped there, and is 0 for `published`, the end of
  // the way.
  expect(funnelOf(attempts)).toEqual([
    { key: 'opened', reached: 4, leftHere: 1 },
    { key: 'named', reached: 3, leftHere: 0 },
    { key: 'checked', reached: 3, leftHere: 2 },
    { key: 'published', reached: 1, leftHere: 0 },
  ]);
});
