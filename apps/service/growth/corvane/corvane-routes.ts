// The ad agent's part of the service. A script stands for the agent and for the ad accounts.
import { randomUUID } from 'node:crypto';
import { setTimeout as wait } from 'node:timers/promises';
import type {
  CorvaneBudget,
  CorvaneEvent,
  CorvaneMessage,
  CorvaneRoutes,
} from '#shared/service/growth/corvane.ts';
import type { PersonsCall, Route, RoutesFor } from '../../serving/area.ts';
import { eventStream } from '../../serving/event-stream.ts';
import { ofStaff } from '../../serving/of-staff.ts';
import { refusal } from '../../serving/refusal.ts';
import { readKept, writeKept } from '../../workspaces/kept-record.ts';
import { type KeptCorvane, sampleBusiness } from './sample-business.ts';
import { answerTo, type Part } from './script.ts';

/**
 * Serves one business from a single object in memory, `kept`, which the routes change in place and
 * write back whole after each change. A message is answered as a stream of events: `write` adds
 * the question and an empty answer to the conversation, `sendPart` fills that answer while it
 * sends the same pieces, and the end state is kept. The answer's status doubles as the lock that
 * lets only one be written at a time. All routes are for staff, and those for accounts and the cap
 * for the owner alone.
 */
const LONGEST_MESSAGE = 20_000;
const CHUNK = 48;
const CHUNK_MS = 12;
const ACTIVITY_MS = 350;

/** `path` is the file in which the business is kept; it belongs to `owner` as long as it isn't there. */
export function corvaneRoutes(path: string, owner: string): RoutesFor<CorvaneRoutes> {
  const kept = readKept<KeptCorvane>(path) ?? sampleBusiness(owner);
  const keep = (): void => writeKept(path, kept, { mode: 0o600 });
  // The service ended while these were written.
  for (const message of kept.messages) if (message.status === 'streaming') message.status = 'error';

  // `ofStaff` decides first, so the 403 reaches only staff who aren't the owner, and `answer`
  // doesn't run for them.
  const ofOwner = <Answer>(
    answer: (call: PersonsCall) => Answer,
  ): Route<Answer | Response | Promise<Response>> =>
    ofStaff((call): Answer | Response =>
      call.person.id === kept.owner
        ? answer(call)
        : refusal(403, 'Only the owner of the business changes its accounts and its cap'),
    );

  // Failures end here as an "error" event rather than reaching the caller. What was written before
  // one stays in the answer.
  async function write(question: string, send: (event: CorvaneEvent) => void): Promise<void> {
    const sent = messageOf('user', question);
    const answer: CorvaneMessage = { ...messageOf('assistant', ''), status: 'streaming' };
    const parts = answerTo(question, kept);
    // The answer is pushed while still empty and filled through the same object, so a GET in the
    // meantime shows it as far as it has come.
    kept.messages.push(sent, answer);
    try {
      // Puts the "streaming" status on disk, which is how the next start recognises an answer that
      // was cut off.
      keep();
      send({ type: 'user', message: sent });
      send({ type: 'start', messageId: answer.id });
      for (const part of parts) await sendPart(part, answer, send);
      answer.status = 'done';
      send({ type: 'end', message: answer });
    } catch (failure) {
      answer.status = 'error';
      send({ type: 'error', code: failure instanceof AnswerFailed ? failure.code : 'failed' });
    }
    // Outside the try, so the answer is kept whether it is done or has failed.
    keep();
  }

  return {
    'GET /corvane': ofStaff(({ person }) => {
      // Takes the owner's id out of what is sent; the browser learns only whether it is the person
      // asking.
      const { owner: ownerId, ...state } = kept;
      return { ...state, isOwner: person.id === ownerId };
    }),
    'POST /corvane/messages': ofStaff(async ({ json }) => {
      const { text } = await json();
      if (typeof text !== 'string' || !text.trim()) return refusal(400, 'Write something first');
      if (text.length > LONGEST_MESSAGE)
        return refusal(400, `A message has ${LONGEST_MESSAGE.toLocaleString('en-US')} characters at most`);
      // True from the moment `write` has pushed its answer until it sets "done" or "error".
      if (kept.messages.some(({ status }) => status === 'streaming'))
        return refusal(409, 'Corvane is still writing an answer. Send yours when it has ended.');
      return eventStream<CorvaneEvent>((send) => write(text.trim(), send));
    }),
    'POST /corvane/accounts/:network': ofOwner(async ({ param, json }) => {
      // Looks among the object's own entries, so a name such as "constructor" gives 404 rather
      // than something inherited.
      const connection = Object.entries(kept.connections).find(
        ([network]) => network === param('network'),
      )?.[1];
      if (!connection) return refusal(404, 'Not Found');
      const { accountId } = await json();
      const account = connection.accounts.find(({ id }) => id === accountId);
      if (!account) return refusal(400, 'There is no such account');
      // Changes the connection inside `kept`. A newly chosen account has not been synced, so the
      // time of the old one goes.
      Object.assign(connection, { status: 'connected', accountId: account.id, syncedAt: null });
      keep();
      return { connections: kept.connections };
    }),
    'POST /corvane/sync': ofStaff(() => {
      const syncedAt = new Date().toISOString();
      for (const connection of Object.values(kept.connections))
        if (connection.status === 'connected') connection.syncedAt = syncedAt;
      keep();
      return { connections: kept.connections, budget: kept.budget };
    }),
    'PATCH /corvane/settings': ofOwner(async ({ json }) => {
      const { monthlyCap: wanted } = await json();
      // JSON can hold 1e999, which is parsed as Infinity; `isFinite` refuses it. A cap of 0 is
      // allowed.
      if (typeof wanted !== 'number' || !Number.isFinite(wanted) || wanted < 0)
        return refusal(400, 'The cap is an amount of money');
      // To the cent: 19.999 becomes 1999.9, rounds to 2000 and gives 20.
      const monthlyCap = Math.round(wanted * 100) / 100;
      // A new object rather than a change to the old one, since budget cards in earlier answers
      // point to that and keep the cap of their day. The cap stands in `business` too, and both
      // have to change together.
      const budget: CorvaneBudget = { ...kept.budget, monthlyCap };
      Object.assign(kept, { budget, business: { ...kept.business, monthlyCap } });
      keep();
      return { monthlyCap, budget };
    }),
  };
}

/**
 * A failure that the script asks for. Its code goes to the browser, where other errors are only
 * "failed".
 */
class AnswerFailed extends Error {
  readonly code: string;

  constructor(code: string) {
    super(`The answer failed: ${code}`);
    this.code = code;
  }
}

async function sendPart(
  part: Part,
  answer: CorvaneMessage,
  send: (event: CorvaneEvent) => void,
): Promise<void> {
  if ('fails' in part) throw new AnswerFailed(part.fails);
  if ('activity' in part) {
    // Only sent, not added to the answer, so activities are gone when the conversation is loaded
    // again.
    send({ type: 'activity', text: part.activity });
    await wait(ACTIVITY_MS);
  } else if ('card' in part) {
    answer.cards.push(part.card);
    send({ type: 'card', card: part.card });
  } else
    for (let at = 0; at < part.text.length; at += CHUNK) {
      const text = part.text.slice(at, at + CHUNK);
      answer.content += text;
      send({ type: 'chunk', text });
      await wait(CHUNK_MS);
    }
}

function messageOf(role: CorvaneMessage['role'], content: string): CorvaneMessage {
  const createdAt = new Date().toISOString();
  return { id: randomUUID(), role, content, cards: [], status: 'done', kind: 'chat', createdAt };
}
