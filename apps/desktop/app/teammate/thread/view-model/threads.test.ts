// Where an ask stands, and which rows it has there.
import { expect, test } from 'vitest';
import { FIRST_STATE, type TeammateState } from '../../model/model-state.ts';
import {
  ADA,
  ago,
  BEN,
  CHIARA,
  device,
  HERE,
  person,
  receivedAsk,
  sentAsk,
  sentTarget,
  target,
  WORKSPACE,
} from '../scripted/records.ts';
import { itemsOf } from './items.ts';
import { threadsOf } from './threads.ts';

const TEAM = { id: WORKSPACE, name: 'Harbour Studio', kind: 'STANDARD', enabled: true } as const;

/**
 * Starts from the first state with Ada signed in and two others in her team; what a test gives
 * replaces whole fields, so a given `people` drops Ben and Chiara too.
 */
function threads(given: Partial<TeammateState>) {
  const state: TeammateState = {
    ...FIRST_STATE,
    me: ADA,
    device: { id: HERE, name: 'Chrome', platform: 'web' },
    workspaces: [TEAM],
    workspaceId: WORKSPACE,
    people: [person('ada', ADA.displayName, { isMe: true }), CHIARA, BEN],
    ...given,
  };
  // With no live connections, an ask that names one lands among the threads left over, which is
  // how a connection that is over is played.
  return threadsOf(state, { now: Date.now(), connections: [] });
}

/** Each thread with its rows, such as "person:ben: ask-out arrival"; those without any are left out. */
function read(given: Partial<TeammateState>, decidedHere = {}): string[] {
  // The number in brackets is the thread's `open`, left out at 0. It comes from threadsOf, which
  // knows nothing of `decidedHere`; only the rows do.
  return threads(given).flatMap((thread) => {
    const rows = itemsOf(thread, { now: Date.now(), decidedHere }).map(({ type }) => type);
    return rows.length ? [`${thread.key}${thread.open ? ` (${thread.open})` : ''}: ${rows.join(' ')}`] : [];
  });
}

test('of a connection that is over, the firm sees its client, and the client the firm; neither is asked', () => {
  const connection = { id: 'c', firmName: 'Harbour Studio', role: null };
  const emil = target('t', { ownerId: 'emil', ownerName: 'Emil Haas', status: 'declined' });
  const last = (given: Partial<TeammateState>) => {
    // Clients and firms of ended connections are put at the very end of the list, so the last
    // thread is the one under test.
    const { key, kind, name, hasLeft } = threads(given).at(-1)!;
    return [key, kind, name, hasLeft];
  };
  // An ask sent over the connection marks this side as the firm, so the thread is the client's and
  // takes its name from the first target's owner.
  const asked = sentAsk('a', 'x', { via: 'connection', connection, targets: [emil] });
  expect(last({ sent: [asked] })).toEqual(['conn:c', 'client', 'Emil Haas', true]);
  // With only a received ask this side is the client, and the name comes from the connection's own
  // `firmName`.
  const received = [receivedAsk('b', 'y', { via: 'connection', connection })];
  expect(last({ received })).toEqual(['conn:c', 'firm', 'Harbour Studio', true]);
});

test('those whose computer is on come first, then the team and one’s own computers; who asked last is on top', () => {
  const keys = (given: Partial<TeammateState>) => threads(given).map(({ key }) => key);
  expect(keys({})).toEqual(['person:ben', 'person:chiara', `team:${WORKSPACE}`, 'self']);
  // Any activity outranks being online or coming first by name: this ask lifts Chiara above Ben,
  // who has none.
  const toChiara = sentAsk('a', 'a plan', { targets: [target('t', { ownerId: 'chiara' })] });
  expect(keys({ sent: [toChiara] })[0]).toBe('person:chiara');
  // A team thread needs somebody else in the team, while the person's own thread is there even
  // without asks.
  expect(keys({ people: [] })).toEqual(['self']);
});

const DONE = { status: 'DONE' } as const;
const DECLINED = { status: 'DECLINED', decidedAt: ago(1) } as const;
/**
 * The capital and the trailing space are there on purpose: repeatKey trims and lowers the text, so
 * it matches "the lease" in the later ask.
 */
const lease = (id: string, minutes: number) => ({ id, text: 'The lease ', createdAt: ago(minutes) });

// Each case names every thread that has rows, so a row that strays into another thread fails it as
// well. In the case with two devices, ask "b" is both sent and received, yet shows only under
// "self:phone": threadsOf drops the sent copy of what another device asked. That thread has no
// number because nothing is decided there, while "self" counts the received side of "a" although
// only its sent side has a row.
test.each<[name: string, given: Partial<TeammateState>, rows: string[]]>([
  ['an ask', { sent: [sentAsk('a', 'x')] }, ['person:ben: ask-out']],
  [
    'what came',
    { sent: [sentAsk('a', 'x', { ...DONE, targets: [sentTarget('t')] })] },
    ['person:ben: ask-out arrival'],
  ],
  [
    'a file that the service has dropped',
    { sent: [sentAsk('a', 'x', { ...DONE, targets: [sentTarget('t', { delivery: null })] })] },
    ['person:ben: ask-out gone'],
  ],
  [
    'nothing came',
    { sent: [sentAsk('a', 'x', { status: 'DECLINED', targets: [target('t', { status: 'declined' })] })] },
    ['person:ben: ask-out couldnt'],
  ],
  [
    'a repeat was answered: the first one hasn’t failed',
    {
      sent: [
        sentAsk('b', 'the lease', { createdAt: ago(10), ...DONE, targets: [sentTarget('t')] }),
        sentAsk('a', '', {
          ...lease('a', 20),
          status: 'DECLINED',
          targets: [target('s', { status: 'declined' })],
        }),
      ],
    },
    ['person:ben: ask-out ask-out arrival'],
  ],
  [
    'a team, of which one has sent it',
    { sent: [sentAsk('a', 'x', { scope: 'team', targets: [sentTarget('t'), target('s')] })] },
    [`team:${WORKSPACE}: ask-out arrival`],
  ],
  ['somebody asks', { received: [receivedAsk('a', 'x')] }, ['person:ben (1): ask-in']],
  [
    'it went by a rule',
    { received: [receivedAsk('a', 'x', { target: { status: 'SENT', auto: true, decidedAt: ago(1) } })] },
    ['person:ben: ask-in sent auto'],
  ],
  [
    'it was declined',
    { received: [receivedAsk('a', 'x', { target: DECLINED })] },
    ['person:ben: ask-in declined'],
  ],
  [
    'its asker took it back',
    { received: [receivedAsk('a', 'x', { target: { status: 'DECLINED' } })] },
    ['person:ben: ask-in over'],
  ],
  [
    'the earlier one of two was closed with the later one',
    {
      received: [
        receivedAsk('a', '', { ...lease('a', 20), target: DECLINED }),
        receivedAsk('b', 'the lease', { createdAt: ago(10), target: { status: 'SENT', decidedAt: ago(1) } }),
      ],
    },
    ['person:ben: ask-in ask-in sent'],
  ],
  [
    'oneself, here and on another device',
    {
      myDevices: [device('phone', 'Phone', { kind: 'client' })],
      sent: [sentAsk('a', 'x', { scope: 'self' }), sentAsk('b', 'y', { scope: 'self' })],
      received: [
        receivedAsk('a', 'x', { scope: 'self', requesterDeviceId: HERE }),
        receivedAsk('b', 'y', { scope: 'self', requesterDeviceId: 'phone' }),
      ],
    },
    ['self (1): ask-out', 'self:phone: ask-in'],
  ],
  [
    'a gift on its way',
    { sent: [sentAsk('a', '', { origin: 'gift', from: BEN, targets: [target('t', { ownerId: 'ada' })] })] },
    ['person:ben: gift-in'],
  ],
])('%s', (_, given, rows) => {
  expect(read(given)).toEqual(rows);
});

test('what was decided here shows before the service tells it, and a send that failed doesn’t', () => {
  const ask = receivedAsk('a', 'x');
  // Local decisions are looked up by the target's id, not the ask's. The number stays at 1 below,
  // since the record itself still waits.
  const decided = { 'a-target': 'send' };
  expect(read({ received: [ask] }, decided)).toEqual(['person:ben (1): ask-in sent']);
  // The failure on the record outweighs the local "send", so the row "sent" goes away and the ask
  // stands open again.
  const failed = receivedAsk('a', 'x', { target: { sendFailed: { agentDeviceId: 'c', reason: 'gone' } } });
  expect(read({ received: [failed] }, decided)).toEqual(['person:ben (1): ask-in']);
});

test('whoever pressed “Send”, which failed, has refused nothing when the asker takes the ask back', () => {
  // DECLINED without a decision time is how an ask looks that ended without its owner. What was
  // pressed here then settles the row: "send" leaves it at "over", "decline" makes it the person's
  // own refusal.
  const received = [receivedAsk('a', 'the lease', { target: { status: 'DECLINED', decidedAt: null } })];
  expect(read({ received }, { 'a-target': 'send' }).join()).toContain('ask-in over');
  expect(read({ received }, { 'a-target': 'decline' }).join()).toContain('ask-in declined');
});
