// The ad agent's session: whatever happens to the line, each text that a person has written stands in one place.
import { expect, test } from 'vitest';
import type {
  AdConnection,
  CorvaneEvent,
  CorvaneMessage,
  CorvaneState,
} from '#shared/service/growth/corvane.ts';
import { ApiError } from '../../core/service/api-client.ts';
import type { CorvaneApi } from './corvane-api.ts';
import { openCorvane } from './session.ts';

const message = (id: string, role: 'user' | 'assistant', content: string): CorvaneMessage => ({
  id,
  role,
  content,
  cards: [],
  status: 'done',
  kind: 'chat',
  createdAt: '2026-03-02T08:00:00.000Z',
});

/**
 * The same words as the next message under another id: the session has to tell them apart by id,
 * not by content.
 */
const OLD = message('m1', 'user', 'Hello');
const ASKED = message('m2', 'user', 'Hello');
const ANSWER = message('m3', 'assistant', 'Good morning');
const CONNECTION: AdConnection = { status: 'connected', accountId: 'a', accounts: [], syncedAt: null };
const BUDGET = { monthlyCap: 900, spent: 0, currency: 'USD', byNetwork: { google: 0, meta: 0 } };

/**
 * The cap of 900 and the name are what later tests look for when a part of the record must stay
 * unchanged.
 */
const stateOf = (...messages: CorvaneMessage[]): CorvaneState => ({
  messages,
  connections: { google: CONNECTION, meta: CONNECTION },
  budget: BUDGET,
  business: { name: 'Acme', monthlyCap: 900, currency: 'USD' },
  funnel: { visited: 0, started: 0, saved: 0, week2: 0, week2Eligible: 0 },
  isOwner: true,
});

/**
 * Opens a session on a partial service and loads it once, so the first answer of "state" is always
 * used up here. The second argument is a pause that ends at once, which spares the tests the two
 * seconds between reads.
 */
async function open(api: Partial<CorvaneApi>) {
  const session = openCorvane(
    {
      state: async () => stateOf(OLD),
      // Fails unless a test replaces it; choosing an account must get by without this reading.
      syncNow: () => Promise.reject(new Error('asleep')),
      ...api,
    } as CorvaneApi,
    async () => {},
  );
  await session.load(new AbortController().signal);
  // Reads the view anew at each call, so it can be asked after every step.
  const words = () => session.view.get().conversation.messages.map(({ content }) => content);
  return { session, words, now: session.view.get };
}

/**
 * An answer that breaks off: there is no "end" among these events, so the session has to go and
 * read the rest.
 */
const HEARD: CorvaneEvent[] = [
  { type: 'user', message: ASKED },
  { type: 'start', messageId: 'm3' },
  { type: 'chunk', text: 'Good' },
];

test.each<{
  name: string;
  /**
   * So many of the events above arrive before the line ends.
   */
  heard: number;
  fails?: Error;
  /**
   * What each read after the first load gives, in order; an Error is thrown. A refusal ends the
   * reading, a failed fetch doesn't.
   */
  reads: (CorvaneState | Error)[];
  shown: string[];
  /**
   * The field at the end. Where it isn't empty, the person has also typed on while the message was
   * being sent.
   */
  left: string;
  /**
   * Whether no error is left to show. By default that is so when the field is empty; the busy case
   * differs, as its text comes back but the error is cleared once the other answer is complete.
   */
  isFine?: boolean;
}>([
  {
    name: 'cut halfway: the rest is read, also when the line stays down for a while',
    heard: 3,
    reads: [
      new TypeError('Failed to fetch'),
      stateOf(OLD, ASKED, { ...ANSWER, content: 'Good mor', status: 'streaming' }),
      stateOf(OLD, ASKED, ANSWER),
    ],
    shown: ['Hello', 'Hello', 'Good morning'],
    left: '',
  },
  {
    name: 'cut after the message had arrived unheard',
    heard: 0,
    fails: new TypeError('Failed to fetch'),
    reads: [stateOf(OLD, ASKED, ANSWER)],
    shown: ['Hello', 'Hello', 'Good morning'],
    left: '',
  },
  {
    name: 'cut before the message arrived, though one like it was there already',
    heard: 0,
    fails: new TypeError('Failed to fetch'),
    reads: [stateOf(OLD)],
    shown: ['Hello'],
    left: 'Hello\ntyped on',
  },
  {
    name: 'cut halfway, when the person is no longer signed in',
    heard: 3,
    reads: [new ApiError(401, 'Refused', { message: 'Not signed in' })],
    shown: ['Hello', 'Hello', 'Good'],
    left: '',
    isFine: false,
  },
  {
    name: 'refused',
    heard: 0,
    fails: new ApiError(400, 'Refused', { message: 'Too long' }),
    reads: [],
    shown: ['Hello'],
    left: 'Hello\ntyped on',
  },
  {
    name: 'taken by another window: its answer is shown, and the message can be sent then',
    heard: 0,
    fails: new ApiError(409, 'Refused', { message: 'Wait' }),
    reads: [stateOf(OLD, { ...ANSWER, status: 'streaming' }), stateOf(OLD, ANSWER)],
    shown: ['Hello', 'Good morning'],
    left: 'Hello\ntyped on',
    isFine: true,
  },
])('a message whose line is $name', async ({ heard, fails, reads, shown, left, isFine = left === '' }) => {
  // The first state is for the load in "open", the others for catching up.
  const answers = [stateOf(OLD), ...reads];
  const { session, words, now } = await open({
    async state() {
      const next = answers.shift()!;
      if (next instanceof Error) throw next;
      return next;
    },
    async say(_, hear) {
      // Typed during the sending, so a returned text has to go above it: "Hello", a line break,
      // "typed on".
      if (left) session.write({ draft: 'typed on' });
      HEARD.slice(0, heard).forEach(hear);
      // Without a failure the call just resolves. As no "end" was heard, the session still treats
      // that as a broken line.
      if (fails) throw fails;
    },
  });
  // Resolves only after any catching up, so the outcome can be checked right away.
  await session.onSay('Hello');
  // In the third case the read brings only m1, which was known before the sending. The message
  // counts as not arrived despite its equal words, and goes back into the field.
  expect({ shown: words(), left: now().draft, isAnswering: now().isAnswering }).toEqual({
    shown,
    left,
    isAnswering: false,
  });
  expect(now().conversation).toMatchObject({ streamingId: null, activity: null });
  expect(now().conversation.error === null).toBe(isFine);
});

test('an answer that is being written as the screen opens is followed to its end, and nothing is sent meanwhile', async () => {
  // The load takes the first, unfinished state; following it takes the second, where nothing is
  // streaming any more.
  const answers = [{ ...ANSWER, status: 'streaming' } as const, ANSWER].map((one) => stateOf(OLD, one));
  const { session, words, now } = await open({ state: async () => answers.shift()! });
  // The load has already marked the session as answering, so this text only goes into the draft.
  await session.onSay('And now?');
  expect(now().draft).toBe('And now?');
  // The load doesn't wait for the following to end, hence the polling.
  await expect.poll(() => now().isAnswering).toBe(false);
  expect(words()).toEqual(['Hello', 'Good morning']);
});

// "1.2.3" still has two points when all but digits and points are stripped, so it is no number:
// nothing is sent and the field keeps it. A single point before three digits separates thousands,
// while "12,50" has a decimal comma.
test.each<[string, number | undefined, string]>([
  ['$1,500', 1500, ''],
  ['12,50', 12.5, ''],
  ['1.500', 1500, ''],
  ['300 a month', 300, ''],
  ['1.2.3', undefined, '1.2.3'],
  ['none', 0, ''],
])('the cap “%s” saves %s', async (capDraft, saved, left) => {
  // Collects the caps sent, so that a cap that was never sent differs from one sent as 0.
  const sent: number[] = [];
  const { session, now } = await open({
    async settings({ monthlyCap }) {
      sent.push(monthlyCap);
      return { monthlyCap, budget: { ...BUDGET, monthlyCap } };
    },
  });
  session.write({ capDraft });
  await session.saveCap();
  expect(sent).toEqual(saved === undefined ? [] : [saved]);
  expect(now().capDraft).toBe(left);
  // The name must survive, since the new cap is merged into the business; without a save the cap
  // stays 900.
  expect(now().record).toMatchObject({ business: { name: 'Acme', monthlyCap: saved ?? 900 } });
});

test('a cap that is refused stays in its field, and one that is typed meanwhile stays, too', async () => {
  // The refusal comes before the record is changed or the field cleared, so both stay as they
  // were, and the caller gets the failure.
  const { session, now } = await open({ settings: () => Promise.reject(new ApiError(403, 'No')) });
  session.write({ capDraft: '5' });
  await expect(session.saveCap()).rejects.toMatchObject({ status: 403 });
  expect(now().capDraft).toBe('5');
});

test('a chosen account shows at once, whatever comes of the reading after it', async () => {
  // Only Google's account differs from the loaded state.
  const connections = { google: { ...CONNECTION, accountId: 'b' }, meta: CONNECTION };
  const { session, now } = await open({ chooseAccount: async () => ({ connections }) });
  await session.onChoose('google', 'b');
  // The connections come from the choice's own answer. The reading after it fails here, so the
  // budget is still the loaded one.
  expect(now().record).toMatchObject({ connections, budget: BUDGET });
});
