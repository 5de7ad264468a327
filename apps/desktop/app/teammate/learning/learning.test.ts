import { afterEach, expect, test, vi } from 'vitest';
import { cleanReviewLog, type ReviewLog } from '#shared/teammate/learning/review-log.ts';
import { ReviewSession } from '../thread/review/review-session.ts';
import { agentLearnBridge, learnReview, onLearnChange } from './learn-bridge.ts';
import { pausedItems } from './paused-items.ts';
import { SEARCH_FEATURE_KEYS, searchLearnView } from './search-view.ts';

const REVIEW: ReviewLog = { targetId: 't', rev: 1, mode: 'review', end: 'decline', cards: [] };

afterEach(() => vi.unstubAllGlobals());

test('a review counts as learned only when the computer says so', async () => {
  const changed = vi.fn();
  const unfollow = onLearnChange(changed);
  vi.stubGlobal('window', {});
  // Without a program on the window the answer is false, not an error.
  expect(await learnReview(REVIEW)).toBe(false);
  const invoke = vi
    .fn()
    .mockResolvedValueOnce('ok')
    .mockRejectedValueOnce(new Error('gone'))
    .mockResolvedValue(true);
  vi.stubGlobal('window', { teammateW3: { invoke } });
  // 'ok' is not true, and the rejected call becomes false instead of reaching the caller. The two
  // awaits run one after the other, so the mocked answers are used in their order.
  expect([await learnReview(REVIEW), await learnReview(REVIEW)]).toEqual([false, false]);
  expect(changed).not.toHaveBeenCalled();
  expect(await learnReview(REVIEW)).toBe(true);
  expect(changed).toHaveBeenCalledOnce();
  expect(invoke).toHaveBeenLastCalledWith('w3:learn:review', { review: REVIEW });
  unfollow();

  const bridge = agentLearnBridge({ teammateW3: { invoke, on: () => () => {} } })!;
  await bridge.wrong('t');
  expect(invoke).toHaveBeenLastCalledWith('w3:learn:wrong', { targetId: 't' });
});

test('what a review of cards says is taken by the computer', () => {
  const session = new ReviewSession('t', { rev: 3, stack: ['a', 'b', 'c'], base: new Map([['c', 2]]) });
  session.show(0);
  session.answer('no', 900);
  session.show(900);
  // Paused before an answer was given, the card shown last counts as 'seen'.
  session.pause(1000);
  const log = session.toLog('yes', 'd', 2000);
  expect(log.cards.map(({ answer }) => answer)).toEqual(['no', 'seen', 'yes']);
  // The shared check must give the log back unchanged, or part of what a session writes would be
  // lost on the way.
  expect(cleanReviewLog(log)).toEqual(log);
});

test('a pause stands in the thread of those whose asks it is about, the newest first', () => {
  expect(pausedItems(null)).toEqual([]);
  const items = pausedItems({
    paused: [
      { scope: 'firm:f1', since: 'long ago' },
      { scope: 'self', since: '2026-12-01T00:00:00Z' },
      { scope: 'person:ben', since: '2026-12-02T00:00:00Z' },
    ],
  });
  // 'long ago' can't be read as a time and becomes 0, which puts it last. A firm's thread is found
  // under `conn:`, though its scope says `firm:`.
  expect(items.map(({ key, thread }) => `${thread} ${key}`)).toEqual([
    'person:ben learn-paused:person:ben:2026-12-02T00:00:00Z',
    'self learn-paused:self:2026-12-01T00:00:00Z',
    'conn:f1 learn-paused:firm:f1:long ago',
  ]);
  expect(items[2]).toMatchObject({ at: 0, payload: { scope: 'firm:f1', kind: 'firm', id: 'f1' } });
});

test('what was learned of searches is told in percent, and of none in nothing', () => {
  const contribute = { on: true, sentThisYear: 3, perYear: 0 };
  // Before anything is known the yearly limit is 12.
  expect(searchLearnView(null)).toMatchObject({ rows: [], base: null, budget: { used: 0, max: 12, frac: 0 } });
  const summary = {
    labelled: 3,
    remembered: 5,
    firstRight: { right: 2, of: 3 },
    firstRightBase: { right: 0, of: 0 },
    contribute,
  };
  const view = searchLearnView(summary);
  // With `of` at 0 there is no base, and with a limit of 0 the fraction stays 0 instead of
  // dividing by zero.
  expect(view).toMatchObject({ base: null, budget: { used: 3, max: 0, frac: 0 } });
  // 2 of 3 is 66.7 percent and is rounded to 67.
  expect(view.rows.map(({ key, value }) => `${key} ${value}`)).toEqual([
    'sessions 3',
    'remembered 5',
    'rightFirst 67',
  ]);
  // Emptying the returned list must leave the shared keys whole, so each view needs its own copy.
  // The next call also shows that without labelled searches there are no rows, though 5 are
  // remembered.
  view.features.length = 0;
  expect(searchLearnView({ ...summary, labelled: 0 })).toMatchObject({
    rows: [],
    features: SEARCH_FEATURE_KEYS,
  });
});
