// When the empty chat shows what a film is.
import { expect, test } from 'vitest';
import { CHAT_VIDEO_EXAMPLE_ID } from '../announcements.ts';
import {
  CHAT_EXAMPLE_MAX_VISITS,
  type ChatExampleFacts,
  chatExampleDecision,
  readChatExample,
  WHATS_NEW_VISIT_MS,
  writeChatExample,
} from './chat-example.ts';

const NOW = 1_800_000_000_000;
const NONE = { visits: 0, lastAt: 0, done: false };
/**
 * These facts pass every check, so a refusal in a row comes from what that row changes.
 */
const FACTS: ChatExampleFacts = {
  signedIn: true,
  guest: false,
  available: true,
  isNew: true,
  seen: [],
  rec: NONE,
  now: NOW,
};
/**
 * A negative `ago` puts the last visit after NOW.
 */
const rec = (visits: number, ago: number, done = false) => ({ visits, lastAt: NOW - ago, done });

// The row with `seen: null` and `isNew: false` has two grounds for refusal and pins that `unknown`
// comes before `made-one`. At the edge of a visit, 1,799,999 ms still belongs to the same one and
// 1,800,000 ms begins another.
test.each<[string, Partial<ChatExampleFacts>]>([
  ['no-user', { signedIn: false }],
  ['guest', { guest: true }],
  ['unavailable', { available: false }],
  ['unknown', { isNew: null }],
  ['unknown', { seen: null, isNew: false }],
  ['made-one', { isNew: false }],
  ['done', { rec: rec(1, 0, true) }],
  ['done', { seen: [CHAT_VIDEO_EXAMPLE_ID] }],
  ['new visit', {}],
  ['same visit', { rec: rec(1, WHATS_NEW_VISIT_MS - 1) }],
  ['new visit', { rec: rec(1, WHATS_NEW_VISIT_MS) }],
  // The clock was set back.
  ['new visit', { rec: rec(1, -1) }],
  ['new visit, the last', { rec: rec(CHAT_EXAMPLE_MAX_VISITS - 1, WHATS_NEW_VISIT_MS) }],
  ['same visit, the last', { rec: rec(CHAT_EXAMPLE_MAX_VISITS, 5) }],
  ['cap', { rec: rec(CHAT_EXAMPLE_MAX_VISITS, WHATS_NEW_VISIT_MS) }],
])('%s', (answer, facts) => {
  const is = chatExampleDecision({ ...FACTS, ...facts });
  const shown = is.show && `${is.newVisit ? 'new' : 'same'} visit${is.lastVisit ? ', the last' : ''}`;
  expect(is.show ? shown : is.reason).toBe(answer);
});

// Each field is mended on its own: 250 visits are cut to 99, a time below zero becomes 0, and only
// a real `true` counts as done, so 1 doesn't.
test.each([
  [
    { visits: 250, lastAt: -3, done: 1 },
    { visits: 99, lastAt: 0, done: false },
  ],
  [
    { visits: 2.7, lastAt: '5', done: true },
    { visits: 2, lastAt: 5, done: true },
  ],
  [{ visits: 'many' }, NONE],
  [null, NONE],
])('kept as %j, it is read as %j', (kept, read) => {
  expect(readChatExample(JSON.stringify({ ada: kept }), 'ada')).toEqual(read);
});

test('whoever was here last is kept longest', () => {
  const people = Array.from({ length: 12 }, (_, at) => `p${at}`);
  let text = people.reduce((kept, id) => writeChatExample(kept, id, NONE), '');
  // Writing p0 again moves it behind p11. The thirteenth person then pushes out p1, by now the
  // oldest, and twelve are left.
  text = writeChatExample(text, 'p0', rec(1, 0));
  text = writeChatExample(text, 'new', NONE);
  expect(Object.keys(JSON.parse(text))).toEqual([...people.slice(2), 'p0', 'new']);
});
