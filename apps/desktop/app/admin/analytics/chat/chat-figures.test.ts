/*
 * Checks the figures about chat against one made-up answer of the service, of which a test changes
 * just the parts it needs. The sentence is compared as whole text; funnel, tiles, rows and series
 * by the values they carry. The cases sit on the edges: 3% more or fewer people, a range that
 * starts a day too early, counts that don't add up, nobody to measure, and uses named like members
 * of Object.prototype.
 */
import { expect, test } from 'vitest';
import type { ChatStats } from '#shared/service/admin/analytics/chat.ts';
import { intentRows, lede, madeFunnel, returnRows, scorecard, turnMix, weeklySeries } from './chat-figures.ts';

/**
 * The rate of nobody has to be null and shown as a dash, not as 0%.
 */
const NOBODY = { eligible: 0, returned: 0 };
/**
 * 29 of 200 is 14.5%, so the expected 15% also shows that a half is rounded up.
 */
const RETURNS = { d1: { eligible: 200, returned: 29 }, d7: NOBODY, d30: NOBODY };

function stats(change: object = {}): ChatStats {
  const answer: ChatStats = {
    window: { days: 30, since: '2026-11-01T00:00:00Z', until: '2026-11-30T12:00:00Z' },
    feature: { enabled: true },
    headline: {
      current: { chatters: 103, turns: 400, costUsd: 12.5 },
      previous: { chatters: 100 },
      backToChat7: { eligible: 50, returned: 12 },
      chatters: { last7d: 40 },
      stickiness: null,
    },
    returns: { chat: RETURNS, nonChat: { ...RETURNS, d1: { eligible: 200, returned: 9 } } },
    usage: {
      turns: 400,
      answers: 10,
      failed: 4,
      withPage: 5,
      withFile: 3,
      withPicture: 4,
      funnel: { chatted: 103, gotSomething: 60, opened: 30, saved: 9 },
    },
    uses: { intents: [], weekly: [], firstUses: [], surfaces: [], attachments: [] },
    daily: [
      { day: '2026-11-01', chatters: 3, turns: 10 },
      { day: '2026-11-02', chatters: 1, turns: 0 },
    ],
    hourly: [],
    byCountry: [],
    burn: { costUsd: 12.5 },
  };
  // A shallow merge: a part given in `change` replaces that whole part, so callers spread the old
  // `uses` or `headline` into theirs.
  return { ...answer, ...change };
}

/**
 * `turns` follows `now`, so 0 people also means 0 messages. lede needs both before it says that
 * nobody chatted.
 */
const headline = (now: number, before: number, more = {}) => ({
  headline: {
    ...stats().headline,
    current: { chatters: now, turns: now, costUsd: 1 },
    previous: { chatters: before },
    backToChat7: NOBODY,
    ...more,
  },
});

test.each([
  [headline(103, 100), '103 people chatted in the last 30 days, up from 100. Chat cost $1.00.'],
  [headline(102, 100), '102 people chatted in the last 30 days, about as many as before. Chat cost $1.00.'],
  [headline(97, 100), '97 people chatted in the last 30 days, down from 100. Chat cost $1.00.'],
  [
    headline(1, 0, { projectedMonthUsd: 40, backToChat7: { eligible: 4, returned: 1 } }),
    "1 person chatted in the last 30 days. 25% of new chatters came back to chat within a week. Chat cost $1.00 — $40.00 a month at this week's rate.",
  ],
  [headline(0, 9), 'Nobody has chatted in the last 30 days.'],
  [
    { ...headline(0, 9), feature: { enabled: false } },
    'Chat is off here, and nobody chatted in the last 30 days.',
  ],
])('%#: the sentence says who chats, and whether they are more', (change, text) => {
  expect(lede(stats(change))).toBe(text);
});

test('opening is a step only where it was counted all along', () => {
  // Starts one day before OPENS_COUNTED_SINCE.
  const before = stats({ window: { days: 90, since: '2026-01-04T00:00:00Z', until: '2026-04-03T00:00:00Z' } });
  expect(madeFunnel(stats())).toMatchObject({ steps: { length: 4 }, openedAside: null });
  expect(madeFunnel(before)).toMatchObject({ steps: { length: 3 }, openedAside: 30 });
  const kept = (answer: ChatStats) => scorecard(answer).find(({ key }) => key === 'value')!.value;
  // 30 of 103 opened something and 9 saved something. Where opens count, the larger of the two is
  // the figure; otherwise it is the saved alone.
  expect([kept(stats()), kept(before)]).toEqual(['29%', '9%']);
});

test('parts that are more than the whole leave nothing, and nobody is no zero', () => {
  // Plain words would be 10 − 4 − 5 − 3 = −2 and files 3 − 4 = −1; both become 0.
  expect(turnMix(stats()).map(({ value }) => value)).toEqual([0, 0, 4, 5, 4]);
  expect(returnRows(stats()).map(({ chat, gap }) => [chat.pct, gap])).toEqual([
    ['15%', 10],
    [null, null],
    [null, null],
  ]);
  const tiles = Object.fromEntries(scorecard(stats()).map(({ key, value }) => [key, value]));
  // 10 messages over 3 + 1 chatter days make 2.5, and $12.50 over 400 messages is $0.03125.
  expect(tiles).toMatchObject({ activation: '—', depth: '2.5', habit: '—', build: '—', unit: '$0.031' });
});

test('what is used least is one series, whatever it is called', () => {
  // The last two names can be read from any plain object, so a careless lookup would find
  // something inherited in place of a label or a count.
  const keys = ['write', 'rewrite', 'explain', 'ideas', 'help', 'constructor', '__proto__'];
  const intents = keys.map((key) => ({ key, turns: 10, users: 5, mainPeople: 0, mainReturning: 0 }));
  const weekly = [
    { week: '1', intents: Object.fromEntries(keys.map((key) => [key, 2])) },
    { week: '2', intents: {} },
  ];
  const series = weeklySeries(stats({ uses: { ...stats().uses, intents, weekly } }));
  // The sixth and the seventh use, with 2 messages each, make the 4 of the rest. The week without
  // entries gives zeros, not gaps.
  expect(series.map(({ key, values }) => [key, ...values])).toEqual([
    ...keys.slice(0, 5).map((key) => [key, 2, 0]),
    ['rest', 4, 0],
  ]);
  expect(intentRows(stats({ uses: { ...stats().uses, intents } }))[5]).toMatchObject({
    label: 'constructor',
    share: { pct: '14%' },
  });
});
