// Whom and what the person can ask, each with all that was asked there so far.
import { askLastAt } from '#shared/teammate/lifecycle/live-state.ts';
import type { ReceivedAsk, TeammateAsk } from '#shared/teammate/records/asks.ts';
import type { TeammatePerson } from '#shared/teammate/records/people.ts';
import type { TeammateState } from '../../model/model-state.ts';
import type { Connection } from '../connections/connections-client.ts';
import { remembered } from './remembered.ts';
import type { TeammateThread } from './thread.ts';
import { time, waitsOnMe } from './waiting.ts';

export type ThreadsState = Pick<
  TeammateState,
  'me' | 'people' | 'sent' | 'received' | 'myDevices' | 'device' | 'workspaces' | 'workspaceId'
>;

export interface ThreadsContext {
  /**
   * Needed only to tell which asks still wait; the order of the threads doesn't depend on it.
   */
  now: number;
  connections: readonly Connection[];
}

/** People by last activity, then those whose computer is on, then by name; the team; one's own computers; connections. */
export function threadsOf(state: ThreadsState, { now, connections }: ThreadsContext): TeammateThread[] {
  const { me, people, device, workspaces, workspaceId } = state;
  const asks = sorted(state);
  // Takes the asks of a key out of the map as it builds the thread, so each key may be built once,
  // and what remains afterwards has no known place. A key without asks gets empty lists and a
  // `lastAt` of 0. Threads of another device of mine have `open` at 0, whatever they hold.
  const thread = (key: string, about: About): TeammateThread => {
    const { sent = [], received = [] } = asks.get(key) ?? {};
    asks.delete(key);
    return {
      key,
      ...about,
      sent,
      received,
      open: about.askingDeviceId ? 0 : received.filter((ask) => waitsOnMe(ask, device?.id ?? null, now)).length,
      lastAt: Math.max(latest(sent, lastAtOfSent), latest(received, lastAtOfReceived)),
    };
  };

  // Checked in two ways, so that the person is left out by id even where the record lacks the
  // `isMe` mark.
  const others = people.filter(({ isMe, userId }) => !isMe && userId !== me?.userId);
  const chats = others.map((person) => thread(`person:${person.userId}`, aboutPerson(person)));
  const space = workspaces.find(({ id }) => id === workspaceId);
  // Where this gives no thread, asks put to the team aren't lost: they come back among those left
  // over, with an empty name.
  const team =
    space?.kind === 'STANDARD' && others.length > 0
      ? [thread(`team:${space.id}`, { kind: 'team', section: 'people', name: space.name })]
      : [];
  const own = thread('self', { kind: 'self', section: 'computers', name: ownName(state) });
  const outside = connections.map((connection) =>
    thread(`conn:${connection.id}`, aboutConnection(connection, people)),
  );
  // What is left belongs to devices of mine, to people who have left the team, and to connections that are over.
  const left = [...asks].map(([key, { sent, received }]) => thread(key, aboutLeft(key, state, sent, received)));
  // `left` has to be built after all the calls of `thread` above; any earlier, and asks of people
  // and connections still present would show up twice.
  const leftIn = (...some: TeammateThread['section'][]) => left.filter(({ section }) => some.includes(section));
  // People who have left are sorted in with the present ones, so a recent talk with one of them
  // can stand on top.
  const all = [...chats, ...leftIn('people')].sort(byActivity);
  return [...all, ...team, own, ...leftIn('computers'), ...outside, ...leftIn('clients', 'firms')];
}

type About = Omit<TeammateThread, 'key' | 'sent' | 'received' | 'open' | 'lastAt'>;

interface Asks {
  sent: TeammateAsk[];
  received: ReceivedAsk[];
}

/**
 * Puts each ask under the key of its thread, keeping the order in which the state lists them.
 */
function sorted({ sent, received, device }: ThreadsState): Map<string, Asks> {
  const threads = new Map<string, Asks>();
  const at = (key: string): Asks => {
    let asks = threads.get(key);
    if (!asks) threads.set(key, (asks = { sent: [], received: [] }));
    return asks;
  };
  // An ask to oneself can be in both lists under one id. The received ones must go first: they
  // show which were made on another device, and the sent copies of those are then skipped, or they
  // would also stand in "self".
  const askedElsewhere = new Set<string>();
  for (const ask of received) {
    const isElsewhere = ask.scope === 'self' && ask.requesterDeviceId !== (device?.id ?? '');
    if (isElsewhere) askedElsewhere.add(ask.id);
    at(isElsewhere ? `self:${ask.requesterDeviceId}` : keyOfReceived(ask)).received.push(ask);
  }
  for (const ask of sent) if (!askedElsewhere.has(ask.id)) at(keyOfSent(ask)).sent.push(ask);
  return threads;
}

/**
 * A connection decides before the scope does, so an ask over one doesn't land with a person of the
 * team.
 */
function keyOfReceived({ scope, connection, requester }: ReceivedAsk): string {
  if (connection) return `conn:${connection.id}`;
  return scope === 'self' ? 'self' : `person:${requester.userId}`;
}

/** What several people were asked stands in the team's thread. */
function keyOfSent({ origin, from, connection, scope, workspaceId, targets }: TeammateAsk): string {
  // The order of the checks matters: a gift goes to its sender's thread, or without a known sender
  // to that of the first target's owner, before scope or number of targets count. For other asks,
  // one target means that person's thread; two, or none, mean the team's.
  const [first, ...others] = targets;
  if (connection) return `conn:${connection.id}`;
  if (origin === 'gift' && (from || first)) return `person:${from?.userId ?? first!.ownerId}`;
  if (scope === 'self') return 'self';
  return scope === 'team' || !first || others.length ? `team:${workspaceId}` : `person:${first.ownerId}`;
}

function aboutPerson(person: TeammatePerson): About {
  const { userId, displayName, avatarUrl, online, invitedMe } = person;
  return {
    kind: 'person',
    section: 'people',
    name: displayName,
    userId,
    avatarUrl,
    online,
    person,
    ...(invitedMe && { pinned: true }),
  };
}

function aboutConnection(connection: Connection, people: readonly TeammatePerson[]): About {
  const { side, firm, person, label } = connection;
  // A client or firm contact can also be in the team; only then is it known whether they are
  // online.
  const known = people.find(({ userId }) => userId === person?.userId);
  return {
    kind: side === 'firm' ? 'client' : 'firm',
    section: side === 'firm' ? 'clients' : 'firms',
    name: side === 'firm' ? (person?.displayName ?? label ?? '') : firm.name,
    connection,
    ...(person && { userId: person.userId, avatarUrl: person.avatarUrl }),
    ...(known && { person: known, online: known.online }),
  };
}

function aboutLeft(
  key: string,
  { myDevices, people }: ThreadsState,
  sent: TeammateAsk[],
  received: ReceivedAsk[],
): About {
  // Splits at the first colon only, so an id may hold colons itself: "person:a:b" gives "person"
  // and "a:b".
  const [place, id = ''] = key.split(/:(.*)/s);
  if (place === 'self') {
    // A device that is no longer listed leaves the name empty, but the thread stays, and its
    // `askingDeviceId` keeps it from counting open asks.
    const name = myDevices.find((device) => device.id === id)?.name ?? '';
    return { kind: 'self', section: 'computers', name, askingDeviceId: id };
  }
  if (place === 'team') return { kind: 'team', section: 'people', name: '' };
  const firm = [...sent, ...received].find(({ connection }) => connection)?.connection;
  if (firm) {
    // Only firms ask.
    const client = sent.find(({ origin }) => origin !== 'gift')?.targets[0];
    // Without an ask of one's own, gifts aside, this side was the client, so the other one is the
    // firm.
    if (!client) return { kind: 'firm', section: 'firms', name: firm.firmName, hasLeft: true };
    const { ownerId: userId, ownerName, ownerAvatarUrl } = client;
    const about = { name: ownerName, userId, avatarUrl: ownerAvatarUrl, hasLeft: true };
    return { kind: 'client', section: 'clients', ...about };
  }
  // The name is taken from whichever record has one: who asked, who sent a gift, then who was
  // asked.
  const [asker, target] = [received[0]?.requester, sent[0]?.targets[0]];
  return {
    kind: 'person',
    section: 'people',
    name: asker?.displayName ?? sent[0]?.from?.displayName ?? target?.ownerName ?? '',
    userId: id,
    avatarUrl: asker?.avatarUrl ?? target?.ownerAvatarUrl ?? null,
    // Until the team has been read, nobody is missing from it.
    ...(people.length > 0 && { hasLeft: true }),
  };
}

/** The one computer's that answers; nothing where there are more, or none. */
function ownName({ myDevices }: ThreadsState): string {
  // With two computers in use no single name would be right, so it stays empty; revoked ones don't
  // count.
  const computers = myDevices.filter(({ kind, revokedAt }) => kind === 'agent' && !revokedAt);
  return computers.length === 1 ? computers[0]!.name : '';
}

/**
 * Each comparison counts only when the one before is a tie: people without any activity all have
 * 0, so being online and then the name order them.
 */
function byActivity(a: TeammateThread, b: TeammateThread): number {
  return (
    b.lastAt - a.lastAt ||
    Number(b.online ?? false) - Number(a.online ?? false) ||
    NAMES.compare(a.name, b.name)
  );
}

/**
 * Built once, as a collator is costly to make for each comparison.
 */
const NAMES = new Intl.Collator();

/**
 * Starts at 0, which is also the answer for no asks and stands for "nothing has happened yet".
 */
function latest<Ask>(asks: readonly Ask[], at: (ask: Ask) => number): number {
  return asks.reduce((last, ask) => Math.max(last, at(ask)), 0);
}

const lastAtOfSent = remembered(askLastAt);
/**
 * A decision moves the thread up as a new ask does. The result rests on the record alone, not on
 * the current time, so it can be kept.
 */
const lastAtOfReceived = remembered(({ createdAt, target }: ReceivedAsk) =>
  Math.max(time(createdAt), time(target.decidedAt)),
);
