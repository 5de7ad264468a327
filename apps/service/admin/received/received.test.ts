// What the program tells of its use is counted beside the invented past, each thing once, whatever anybody sends.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { CREATE_FLOW_LOG_LIMITS } from '#shared/service/create-runs.ts';
import type { GenRun } from '#shared/service/generation.ts';
import { People, type Person } from '../../accounts/people.ts';
import { runsOf } from '../../ai/generation-runs.ts';
import type { Call, PersonsCall, World } from '../../serving/area.ts';
import { type KeptAsk, type KeptDelivery, teammateStoreOf } from '../../teammate/teammate-store.ts';
import { historyOf } from './history-of.ts';
import { countMessage, receivedArea } from './received.ts';
import { markPathOf } from './sender.ts';

/**
 * The readers of the history get this as the earliest time that interests them. It lies a second
 * before the file was loaded, so a run whose clock is set 500 ms back still falls after it, and so
 * does an ask made at BEGAN + 100. It is set once, and every test here shares it.
 */
const BEGAN = Date.now() - 1000;

let folder: string;
let people: People;
let world: World;
/**
 * Calls the route's handler directly, without a server. An error thrown by a handler rejects the
 * promise, so awaiting `send` is already a check that the body was survived.
 */
let send: (route: string, body: object, person?: Person | null, cookie?: string) => Promise<unknown>;

// Each test has its own folder and its own world object, which is why ids such as `run-1`, `gen-1`
// and `cs1` can be used again from one test to the next.
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'lx-received-'));
  people = new People(join(folder, 'people.json'));
  world = { people, workspaces: [], options: { folder } } as unknown as World;
  // This has to run before a test deletes an account: it is `receivedArea` that starts listening
  // for removals. `countMessage` later reaches the same state through the same world.
  const { routes } = receivedArea(world);
  send = async (route, body, person = null, Cookie = '') => {
    const request = new Request('http://service.test/', { headers: { Cookie } });
    // Whatever parameter is asked for, the answer is the key of the mark path: 16 random bytes
    // written as hex are its last 32 characters.
    const call = { person, request, json: async () => body, param: () => markPathOf(world).slice(-32) };
    return routes![route]!.answer(call as unknown as Call);
  };
});
afterEach(() => rmSync(folder, { recursive: true }));

/** Only what is real has happened since the test began, or can be told from the rest by its name. */
const real = () => historyOf(world, Date.now() + 1000);
/**
 * `at` is the moment of the call. A test that needs another clock spreads the event and sets `at`
 * after it.
 */
const event = (seq: number, type: string, kind: string, payload = {}) => ({
  seq,
  type,
  kind,
  payload,
  at: Date.now(),
});

// The end, number 3, arrives first and under the first description of the session. Then a batch
// with 2 before 1 comes twice, with another flow, surface and create session. One run must be
// left, with the later description and the events in the order 1, 2, 3.
test('a run is counted once, with what was put right later, however often its batches come', async () => {
  const session = { id: 'run-1', flow: 'ai-create', startedAt: Date.now(), client: { surface: 'app' } };
  const later = { ...session, flow: 'deck-ai', client: { surface: 'chat' }, createSessionId: 'cs1' };
  const [answers, end] = [
    event(1, 'action', 'intake_answers'),
    event(3, 'end', 'completed', { step: 'result' }),
  ];
  const route = 'POST /create-flows/events';
  const ben = people.find('id', 'ben');
  await send(route, { session, events: [end] }, ben);
  for (let time = 0; time < 2; time++)
    await send(route, { session: later, events: [event(2, 'card', 'viewers', { op: 'open' }), answers] }, ben);
  const startedAt = new Date().toISOString();
  // The generation and the run share nothing but `cs1`; it has no surface of its own, so the door
  // "chat" expected below has to come from the run.
  runsOf(world).add({ id: 'gen-1', createSessionId: 'cs1', visualFormat: 'presentation', startedAt }, 'ben');

  const { createRuns, runEvents, turns, generations } = real();
  // Ben is signed in when he sends, yet the run names no person: `senderOf` gives only his kind
  // and his country.
  const about = {
    person: null,
    by: 'user',
    entry: 'chat',
    kind: 'deck',
    outcome: 'completed',
    generation: 'gen-1',
  };
  expect(createRuns(BEGAN).filter(({ id }) => id === 'run-1')).toMatchObject([
    { ...about, isHandedOver: true },
  ]);
  expect(runEvents('run-1')!.map(({ seq }) => seq)).toEqual([1, 2, 3]);
  expect(turns(BEGAN).find(({ id }) => id === 'turn-run-1')).toMatchObject({ made: 'page' });
  expect(generations(BEGAN).find(({ id }) => id === 'gen-1')).toMatchObject({ kind: 'deck', door: 'chat' });
});

test('who leaves the page while the AI is at work has finished once it has', async () => {
  const session = { id: 'run-1', flow: 'deck-ai', startedAt: Date.now(), createSessionId: 'cs1' };
  const left = event(1, 'end', 'abandoned', { reason: 'pagehide' });
  await send('POST /create-flows/events', { session, events: [left] }, people.find('id', 'ben'));
  // The history is laid out anew at each call, so the same question can be asked after each step:
  // "abandoned" with the end alone, null once a generation of the same create session is under
  // way, "completed" once that is done.
  const outcome = () =>
    real()
      .createRuns(BEGAN)
      .find(({ id }) => id === 'run-1')?.outcome;
  expect(outcome()).toBe('abandoned');
  const made: GenRun = { id: 'gen-1', createSessionId: 'cs1', startedAt: new Date().toISOString() };
  runsOf(world).add(made, 'ben');
  expect(outcome()).toBeNull();
  // The state is set before `keepEnd` is called, since the call is given nothing but this object.
  made.state = 'done';
  runsOf(world).keepEnd(made);
  expect(outcome()).toBe('completed');
});

// The end is the only event, so nothing tells of a step that was reached. The place has to follow
// from the flow and, for "deck-ai", from the surface.
test.each([
  ['deck-ai', 'app', 'questions'],
  ['deck-ai', 'chat', 'chat_questions'],
  ['deck-template', 'app', 'gallery'],
])('%s, begun in the %s and given up at once, was left at: %s', async (flow, surface, leftAt) => {
  const session = { id: 'run-1', flow, startedAt: Date.now(), client: { surface } };
  await send('POST /create-flows/events', { session, events: [event(1, 'end', 'abandoned')] });
  expect(real().createRuns(BEGAN)).toContainEqual(expect.objectContaining({ id: 'run-1', leftAt }));
});

test('the past and what is told now say the same of the sample people', async () => {
  // A run is sent in the name of each person, with their id as its own, and what it says of kind
  // and country is compared with the history's list of people. The id stands on both sides so that
  // a failure shows whose it is. A batch without events is enough to make a run.
  for (const person of people.all) {
    await send(
      'POST /create-flows/events',
      { session: { id: person.id, flow: 'deck-ai' }, events: [] },
      person,
    );
    const { people: known, createRuns } = real();
    const told = createRuns(BEGAN).find(({ id }) => id === person.id);
    const { kind, country } = known.find(({ id }) => id === person.id)!;
    expect([person.id, told?.by, told?.country]).toEqual([person.id, kind, country]);
  }
});

// Three messages are counted, one in `talking1` and two in `building1`. The run names `building1`
// as its thread and takes the place of one message there instead of adding a fourth turn: two
// answers and one page. This must also hold when the run claims to have begun 500 ms before the
// messages.
test.each([
  ['right', 0],
  ['behind', 500],
])(
  'a message in chat counts once, with the build that it has led to or without; the clock is %s',
  async (_, behind) => {
    const startedAt = Date.now() - behind;
    const ben = people.find('id', 'ben')!;
    const call = { person: ben, request: new Request('http://service.test/') } as PersonsCall;
    for (const thread of ['talking1', 'building1', 'building1']) countMessage(world, call, thread);
    const client = { surface: 'chat', chatThread: 'building1' };
    const session = { id: 'run-1', flow: 'deck-ai', startedAt, client };
    await send('POST /create-flows/events', { session, events: [] }, ben);
    const own = real()
      .turns(BEGAN)
      .filter(({ call }) => call === '');
    // Sorted, because only the number of each sort matters here, not the order of the turns.
    expect(own.map(({ made }) => made).sort()).toEqual(['answer', 'answer', 'page']);
  },
);

test('each account is one finished sign-up, told or not, also once it is deleted', async () => {
  // Each step says "signin", although an account comes of it. The sign-ups expected below must
  // have the mode "signup" nevertheless, which `signUpOf` sets.
  const step = (name: string, more = {}) => ({
    name: 'auth_flow',
    surface: 'page',
    ts: Date.now(),
    properties: {
      attempt: 'attempt-1',
      step: name,
      mode: 'signin',
      entry: 'signup_page',
      source: 'ads',
      ...more,
    },
  });
  const [told, silent] = [people.addGuest(), people.addGuest()];
  // Sent while `told` is still a guest, so the attempt has no person yet; the one that follows the
  // change gives it one. The second entry isn't an `auth_flow` event and is passed over.
  await send('POST /log', { events: [step('shown', { from: 'home' }), { name: 'runtime_error' }] }, told);
  people.change(told, { isGuest: false, countryCode: 'SE' });
  people.change(silent, { isGuest: false });
  // This step no longer says where the person came from. The "home" expected below is what the
  // attempt has kept from its first step.
  await send('POST /log', { events: [step('completed', { method: 'phone' })] }, told);

  const signups = () => {
    // The accounts made here are told from the sample people by their unknown source. The set is
    // built anew at each call, because a deleted account comes back under another id.
    const own = new Set(real().people.flatMap(({ id, source }) => (source === 'unknown' ? id : [])));
    return real()
      .attempts(BEGAN)
      .filter(({ person }) => own.has(person!));
  };
  const common = { mode: 'signup', isCompleted: true };
  expect(signups()).toMatchObject([
    { ...common, person: told.id, country: 'SE', method: 'phone', from: 'home', source: 'ads' },
    { ...common, person: silent.id, method: 'unknown', from: 'unknown' },
  ]);
  // Removal drops the attempt that named the person and keeps a former account with its time and
  // country. The number of sign-ups therefore stays two and "SE" is still among the countries,
  // while `attempt-1` can't be found any more.
  people.remove(told);
  expect(signups().map(({ country }) => country)).toEqual(expect.arrayContaining(['SE', null]));
  expect(signups()).toHaveLength(2);
  expect(
    real()
      .attempts(BEGAN)
      .some(({ id }) => id === 'attempt-1'),
  ).toBe(false);
});

test('nobody gets in without an account, whatever they send', async () => {
  const properties = { attempt: 'stranger-1', step: 'completed', mode: 'signin', entry: 'signin_page' };
  // No person is sent along, so the attempt is stored as completed but without an account. `all`
  // then turns such an attempt into one that isn't completed.
  await send('POST /log', { events: [{ name: 'auth_flow', ts: Date.now(), properties }] });
  const told = real()
    .attempts(BEGAN)
    .find(({ id }) => id === 'stranger-1');
  expect(told).toMatchObject({ person: null, isCompleted: false });
});

test('an ask to a colleague’s computer is counted by how far it came; one to an own computer isn’t', () => {
  const store = teammateStoreOf(world);
  // One step is 100 ms, so `at(4)` is BEGAN + 400. Even `at(9)` lies before the moment when the
  // file was loaded, and none of these times is in the future.
  const at = (seconds: number) => new Date(BEGAN + seconds * 100).toISOString();
  const ask = (id: string, scope: string, target: object, status = 'OPEN') => ({
    id,
    scope,
    status,
    workspaceId: 'ws-quay',
    from: 'ada',
    createdAt: at(1),
    expiresAt: at(9),
    targets: [{ delivered: true, offers: [], deliveries: [], searchedAt: null, decidedAt: null, ...target }],
  });
  const sent = { status: 'SENT', offeredAt: at(2), decidedAt: at(3), deliveries: ['d1'] };
  // The first ask has reached a computer and got no further, the second was sent and downloaded,
  // and the third is like the second but goes to the person's own computer, so it must be missing
  // from the result.
  const asks = [
    ask('a1', 'person', { status: 'PENDING' }),
    ask('a2', 'person', sent, 'DONE'),
    ask('a3', 'self', sent, 'DONE'),
  ];
  store.asks.value.push(...(asks as unknown as KeptAsk[]));
  store.deliveries.value.push({ id: 'd1', firstDownloadedAt: at(4) } as KeptDelivery);
  const own = real()
    .asks(BEGAN)
    .filter(({ team }) => team === 'ws-quay');
  // Times become distances from BEGAN, and null stays null. For `a1` only the time of asking, 100,
  // is known as the look. For `a2` the offer at 200 is also the look, and the download at 400 is
  // the delivery, not the decision at 300.
  const far = own.map((one) =>
    [one.lookedAt, one.offeredAt, one.deliveredAt].map((time) => time && time - BEGAN),
  );
  expect([far, own.map(({ outcome }) => outcome)]).toEqual([
    [
      [100, null, null],
      [200, 200, 400],
    ],
    [null, 'sent'],
  ]);
});

test('strangers can neither break the figures nor fill the memory', async () => {
  // None of these bodies has the shape that the routes expect. Names such as `constructor` and
  // `__proto__` are found on ordinary objects through their prototype, so a plain lookup by key
  // would take them for known words.
  for (const body of [{}, { session: null, events: 7 }, { session: { id: 'Ada’s plan' }, events: [null] }])
    await send('POST /create-flows/events', body);
  for (const events of [null, 'x', [null, { name: 'auth_flow', properties: { step: 'constructor' } }]])
    await send('POST /log', { events });
  // Nine runs more than there is room for: `many-0` to `many-8` have to make way, and `many-9` is
  // the oldest one left.
  for (let index = 0; index < CREATE_FLOW_LOG_LIMITS.runs + 9; index++)
    await send('POST /create-flows/events', {
      session: { id: `many-${index}`, flow: '__proto__' },
      events: [],
    });
  const kept = real()
    .createRuns(BEGAN)
    .filter(({ id }) => id.startsWith('many-'));
  expect([kept.length, kept[0]?.id]).toEqual([CREATE_FLOW_LOG_LIMITS.runs, 'many-9']);
});

// The times in this table are worked out when the file is loaded, shortly before the tests run,
// and so lie after BEGAN.
test.each([
  ['long before time itself', { startedAt: Date.now(), at: -1e300 }],
  ['an hour ahead', { startedAt: Date.now() + 3_600_000, at: Date.now() + 3_600_000 }],
  ['that was put back', { startedAt: Date.now(), at: Date.now() - 3_600_000 }],
])('a run from a clock %s ends after it has begun, and not in the future', async (name, { startedAt, at }) => {
  const session = { id: `clock-${name.length}`, flow: 'deck-ai', startedAt };
  // The two events come in batches of their own and claim the same time, so each batch has to be
  // fitted between the run's beginning and now without knowing the other.
  for (const [index, type] of ['card', 'end'].entries())
    await send('POST /create-flows/events', {
      session,
      events: [{ ...event(index + 1, type, 'completed'), at }],
    });
  const run = real()
    .createRuns(BEGAN)
    .find(({ id }) => id === session.id)!;
  // Written in the order in which they must lie: the lower bound, the run's beginning, its events,
  // and now. Equal times pass, since sorting leaves them as they are.
  const times = [
    BEGAN,
    run.at,
    ...real()
      .runEvents(session.id)!
      .map((one) => one.at),
    Date.now(),
  ];
  expect(times).toEqual(times.toSorted((a, b) => a - b));
  // The last entry is the present, so the one before it is the time of the last event, at which
  // the run must end.
  expect(run.endedAt).toBe(times.at(-2));
});

test('of what the AI has made of somebody’s request, a run keeps no word', async () => {
  // The question, its id, the option and the label can all repeat what somebody has asked for.
  // Only the step and the two flags may be left, and of the second event the group but not the id.
  const told = { qid: 'guests', question: 'How many come to Eva’s 40th?', option: 'family', label: 'Family' };
  const event1 = event(1, 'action', 'chip_toggle', { ...told, step: 'intake', on: true, multi: false });
  const event2 = event(2, 'action', 'intake_option_toggle', { group: 'feature', id: 'evas-photos', on: true });
  await send('POST /create-flows/events', {
    session: { id: 'asked', flow: 'deck-ai' },
    events: [event1, event2],
  });
  expect(
    real()
      .runEvents('asked')!
      .map(({ payload }) => payload),
  ).toEqual([
    { step: 'intake', on: true, multi: false },
    { group: 'feature', on: true },
  ]);
});

test('guests push out no run of an account, and a run has room for so much', async () => {
  const route = 'POST /create-flows/events';
  await send(route, { session: { id: 'bens', flow: 'deck-ai' }, events: [] }, people.find('id', 'ben'));
  const data = Object.fromEntries(
    Array.from({ length: 20 }, (_, index) => [`field-${index}`, 'x'.repeat(999)]),
  );
  // Each event carries about 20 × 999 characters, so the 400 of them come to nearly eight million.
  // The numbers go on from batch to batch, 1 to 400, so that none passes for a repetition.
  for (let batch = 0; batch < 10; batch++)
    await send(route, {
      session: { id: 'large', flow: 'deck-ai' },
      events: Array.from({ length: 40 }, (_, index) =>
        event(batch * 40 + index + 1, 'card', 'viewers', { data }),
      ),
    });
  expect(JSON.stringify(real().runEvents('large')).length).toBeLessThan(410_000);
  for (let index = 0; index < CREATE_FLOW_LOG_LIMITS.runs; index++)
    await send(route, { session: { id: `guest-${index}`, flow: 'deck-ai' }, events: [] });
  // Ben's run is the oldest of all and still there; the empty list means a run without events.
  // Null means that the run is unknown: `large`, the oldest of the guests' runs, had to make way.
  expect([real().runEvents('bens'), real().runEvents('large')]).toEqual([[], null]);
});

test('a request begun again in its session is two runs, and one thing that was given to the AI', async () => {
  const ben = people.find('id', 'ben');
  const startedAt = Date.now() - 500;
  // Both runs belong to `cs1`, and `again` begins 100 ms after `first`. The one generation of that
  // session may be counted with the later run only.
  for (const [index, id] of ['first', 'again'].entries())
    await send(
      'POST /create-flows/events',
      {
        session: { id, flow: 'deck-ai', startedAt: startedAt + index * 100, createSessionId: 'cs1' },
        events: [],
      },
      ben,
    );
  runsOf(world).add({ id: 'gen-1', createSessionId: 'cs1', startedAt: new Date().toISOString() }, 'ben');
  // The pair is wrapped in a second array because `flatMap` takes one level away.
  const own = real()
    .createRuns(BEGAN)
    .flatMap(({ id, generation }) => (['first', 'again'].includes(id) ? [[id, generation]] : []));
  expect(own).toEqual([
    ['first', null],
    ['again', 'gen-1'],
  ]);
});

test('whoever makes something as a guest and then takes an account is one person on both ends, and was there', async () => {
  const guest = people.addGuest();
  const session = { id: 'as-guest', flow: 'deck-ai', createSessionId: 'cs1' };
  // Sent as a guest, before the account exists. After the change below, the run and its generation
  // must both speak of a user from "SE", so what was noted on arrival can't be the last word.
  await send('POST /create-flows/events', { session, events: [] }, guest);
  runsOf(world).add({ id: 'gen-1', createSessionId: 'cs1', startedAt: new Date().toISOString() }, guest.id);
  people.change(guest, { isGuest: false, countryCode: 'SE' });
  const { createRuns, generations, visits } = real();
  const told = [
    createRuns(BEGAN).find(({ id }) => id === 'as-guest'),
    generations(BEGAN).find(({ id }) => id === 'gen-1'),
  ];
  expect(told).toMatchObject([
    { by: 'user', country: 'SE', generation: 'gen-1' },
    { by: 'user', country: 'SE' },
  ]);
  // The test sends no visit, so one has to follow from the other things known of this person.
  expect(visits(BEGAN).some(({ person }) => person === guest.id)).toBe(true);
});

test('a message keeps whom it is from when it leads to a build, until their account is deleted', async () => {
  const guest = people.addGuest();
  people.change(guest, { isGuest: false });
  const call = { person: guest, request: new Request('http://service.test/') } as PersonsCall;
  for (const thread of ['building1', 'talking1']) countMessage(world, call, thread);
  const client = { surface: 'chat', chatThread: 'building1' };
  await send(
    'POST /create-flows/events',
    { session: { id: 'run-1', flow: 'deck-ai', client }, events: [] },
    guest,
  );
  // Two turns are expected before and after the removal: the messages still count, but no longer
  // say who wrote them. The run itself never named the guest, so the build's turn must take its
  // writer from the message.
  const writers = () =>
    real()
      .turns(BEGAN)
      .flatMap(({ call, person }) => (call === '' ? [person] : []));
  expect(writers()).toEqual([guest.id, guest.id]);
  people.remove(guest);
  expect(writers()).toEqual([null, null]);
});

test('a marked browser counts as the team’s', async () => {
  const marked = (await send('GET /mark/:key', {})) as Response;
  // Only the part before the first semicolon is name and value; the rest tells the browser how to
  // keep the cookie.
  const [cookie = ''] = marked.headers.get('Set-Cookie')!.split(';');
  // The second row has nothing but a number and must be dropped. The 41 of the first finds the
  // test's own rows again.
  const counts = [{ feature: 'autocomplete', part: 'text', sub: '', action: 'shown', n: 41 }, { n: 5 }];
  const ben = people.find('id', 'ben');
  // The same counts are sent twice by the same person, first with the mark behind another cookie
  // and then without it, so the mark alone makes the difference between "dogfood" and "user".
  await send('POST /editor-ai/counts', { counts }, ben, `a=b; ${cookie}`);
  await send('POST /editor-ai/counts', { counts }, ben);
  const rows = real()
    .offers(BEGAN)
    .filter(({ n }) => n === 41);
  expect(rows.map(({ by }) => by)).toEqual(['dogfood', 'user']);

  const session = { id: 'ours', flow: 'deck-ai', createSessionId: 'cs1' };
  await send('POST /create-flows/events', { session, events: [] }, ben, cookie);
  // A generation is added without any request or cookie. That it is the team's can only be learned
  // from the run with the same create session.
  runsOf(world).add({ id: 'gen-1', createSessionId: 'cs1', startedAt: new Date().toISOString() }, 'ben');
  const { createRuns, generations } = real();
  const both = [
    createRuns(BEGAN).find(({ id }) => id === 'ours'),
    generations(BEGAN).find(({ id }) => id === 'gen-1'),
  ];
  expect(both.map((one) => one?.by)).toEqual(['dogfood', 'dogfood']);
});
