import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { blockUser, confirmAdult, LOCAL_ADULT_KEY, loadSafety, safetyState } from './reader-safety.ts';
import { pageTextForReport } from './report-text.ts';

/** What the service answers by route; a route without an answer fails. */
let answers: Record<string, unknown> = {};
let asked: string[] = [];

beforeEach(async () => {
  localStorage.removeItem(LOCAL_ADULT_KEY);
  answers = { 'safety/age-confirm': {} };
  vi.spyOn(window, 'fetch').mockImplementation(async (address) => {
    const route = /safety\/[\w-]+/.exec(String(address))?.[0] ?? '';
    asked.push(route);
    const answer = await answers[route];
    return Response.json(answer ?? {}, { status: answer ? 200 : 400 });
  });
  await loadSafety(false);
  asked = [];
});

afterEach(() => vi.restoreAllMocks());

test.each([
  ['an adult by account', false, { matureConfirmed: true, blockedUserIds: ['b'] }, true, ['b'], 0],
  ['an adult by this device', true, { matureConfirmed: false }, true, [], 1],
  ['nobody has asked yet', false, { matureConfirmed: false }, false, [], 0],
])('signed in, %s', async (_, isAdultHere, me, matureConfirmed, blocked, confirmations) => {
  if (isAdultHere) localStorage.setItem(LOCAL_ADULT_KEY, '1');
  answers['safety/me'] = me;
  await loadSafety(true, 'a');
  expect(safetyState()).toEqual({ signedIn: true, selfId: 'a', blocked: new Set(blocked), matureConfirmed });
  expect(asked.filter((route) => route === 'safety/age-confirm')).toHaveLength(confirmations);
  expect(localStorage.getItem(LOCAL_ADULT_KEY)).toBe(isAdultHere ? '1' : null);
});

test('a guest who confirms stays an adult on this device, and the service is not asked', async () => {
  await confirmAdult();
  expect(safetyState().matureConfirmed).toBe(true);
  await loadSafety(false);
  expect(safetyState().matureConfirmed).toBe(true);
  expect(asked).toEqual([]);
});

test('a failed load keeps what is known of the same person, and nothing of another', async () => {
  answers['safety/me'] = { blockedUserIds: ['b'], matureConfirmed: true };
  await loadSafety(true, 'a');
  answers = {};
  await loadSafety(true, 'a');
  expect(safetyState()).toMatchObject({ blocked: new Set(['b']), matureConfirmed: true });
  await loadSafety(true, 'c');
  expect(safetyState()).toMatchObject({ selfId: 'c', blocked: new Set(), matureConfirmed: false });
});

test('a late answer for an earlier person is dropped', async () => {
  const late = Promise.withResolvers<unknown>();
  answers['safety/me'] = late.promise;
  const loading = loadSafety(true, 'a');
  await loadSafety(false);
  late.resolve({ blockedUserIds: ['b'], matureConfirmed: true });
  await loading;
  expect(safetyState()).toMatchObject({ signedIn: false, blocked: new Set(), matureConfirmed: false });
});

test('somebody is blocked only when the service says so', async () => {
  await expect(blockUser('b')).rejects.toThrow();
  expect(safetyState().blocked.size).toBe(0);
  answers['safety/block'] = {};
  await blockUser('b');
  expect(safetyState().blocked).toEqual(new Set(['b']));
});

test.each([
  ['<title>Tea</title><style>p{}</style><p>Hot\n  <b>tea</b></p><script>1</script>', 'Tea\n\nHot tea'],
  ['<p> Tea </p><template>no</template>', 'Tea'],
  [undefined, ''],
])('the text of %j', (html, text) => {
  expect(pageTextForReport(html)).toBe(text);
});

test('the text of a long page is cut', () => {
  const text = pageTextForReport(`<title>Tea</title>${'a'.repeat(10_000)}`);
  expect(text).toBe(`Tea\n\n${'a'.repeat(3995)}`);
});
