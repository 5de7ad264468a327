// What the program really tells of its use. `history-of` lays it before the invented past.
import { join } from 'node:path';
import { isCensusRow } from '#shared/telemetry/editor-ai.ts';
import { type Area, everybody, type PersonsCall, signedIn, type World } from '../../serving/area.ts';
import { KeptList } from '../../serving/kept-list.ts';
import { oneForEach } from '../../serving/one-for-each.ts';
import type { Doer, OfferCount } from '../history/product-events.ts';
import { ReceivedRuns } from './create-runs.ts';
import { markRoutes, senderOf } from './sender.ts';
import { ReceivedSignIns } from './sign-ins.ts';

const MOST_OFFERS = 20_000;
const MOST_MESSAGES = 5000;
/**
 * What a batch holds beyond this is left out without an error; see `listOf`.
 */
const MOST_IN_BATCH = 500;

/** An account that is deleted was a sign-up all the same. */
export interface FormerAccount {
  id: string;
  at: number;
  country: string | null;
}

/**
 * Only the former accounts have a file. The lists and the map of attempts live in memory and begin
 * empty with each start of the service.
 */
interface Received {
  runs: ReceivedRuns;
  signIns: ReceivedSignIns;
  /** In order. */
  offers: OfferCount[];
  former: KeptList<FormerAccount>;
  /** In order. */
  messages: ChatMessage[];
}

/** To the AI partner. */
interface ChatMessage extends Doer {
  /**
   * A run names the same thread in its session when the conversation has led to a build.
   */
  thread: string;
  at: number;
}

/**
 * `countMessage` and the routes have to work on the same lists, so both get them here by their
 * world.
 */
export const receivedOf = oneForEach(
  (world: World): Received => ({
    runs: new ReceivedRuns(),
    signIns: new ReceivedSignIns(),
    offers: [],
    messages: [],
    former: new KeptList(join(world.options.folder, 'former-accounts.json')),
  }),
);

/** Somebody has written to the AI partner in a conversation, which has begun to answer. */
export function countMessage(world: World, call: PersonsCall, thread: string): void {
  const { messages } = receivedOf(world);
  // The person must come after the spread, because `senderOf` sets it to null.
  messages.push({ ...senderOf(call), person: call.person.id, thread, at: Date.now() });
  // Takes away the oldest. With 5001 messages one goes; below the limit the number is negative,
  // which `splice` treats as zero.
  messages.splice(0, messages.length - MOST_MESSAGES);
}

export function receivedArea(world: World): Area {
  // The handlers hold on to these very arrays, so they may be changed in place but never replaced.
  const { runs, signIns, offers, former, messages } = receivedOf(world);
  world.people.onRemoved(({ id, isGuest, signedUpAt, countryCode = null }) => {
    signIns.forget(id);
    // Done before guests are sorted out below, since a guest's messages must lose their name, too.
    for (const message of messages) if (message.person === id) message.person = null;
    if (isGuest || !signedUpAt) return;
    former.add({ id: `former-${former.all.length}`, at: Date.parse(signedUpAt), country: countryCode });
  });
  return {
    routes: {
      ...markRoutes(world),
      'POST /create-flows/events': everybody(async (call) => {
        const { session, events } = await call.json();
        runs.take(session, events, senderOf(call));
      }),
      'POST /editor-ai/counts': signedIn(async (call) => {
        const { counts } = await call.json();
        // One time and one sender for the whole batch.
        const about = { ...senderOf(call), at: Date.now(), pageKind: 'unknown', isSampled: false };
        for (const row of listOf(counts).filter(isCensusRow)) {
          // Fields are picked by name, so anything else in a row goes no further.
          const { feature, part, sub, action, n } = row;
          offers.push({ ...about, feature, part, sub, action, n });
        }
        offers.splice(0, offers.length - MOST_OFFERS);
      }),
      'POST /log': everybody(async (call) => {
        const { events } = await call.json();
        const { person } = call;
        // A guest counts as nobody here: an attempt gets a person only from an account.
        const account = person && !person.isGuest ? person.id : null;
        for (const event of listOf(events)) signIns.take(event, senderOf(call), account);
      }),
    },
  };
}

/**
 * Null, a word or an object gives an empty list, so the callers can loop without checking.
 */
function listOf(value: unknown): unknown[] {
  return Array.isArray(value) ? value.slice(0, MOST_IN_BATCH) : [];
}
