/*
 * Checks the one line that the rail shows for a thread, where older links lead, and what a
 * computer says about its reading. The first two build their threads from a partial model state
 * through threadsOf, so the expected results depend on the grouping of asks as well as on the
 * function under test. The reading lines are made from bare pass records.
 */
import { expect, test } from 'vitest';
import { FIRST_STATE, type TeammateState } from '../../model/model-state.ts';
import {
  ADA,
  ago,
  BEN,
  HERE,
  receivedAsk,
  sentAsk,
  sentTarget,
  target,
  WORKSPACE,
} from '../scripted/records.ts';
import { railLine } from './rail-line.ts';
import { perceptionLines } from './reading-lines.ts';
import { redirectTab } from './start-thread.ts';
import { threadsOf } from './threads.ts';

/**
 * What a case gives is spread last and so replaces the defaults. Ben is the only person, and the
 * cases read his thread as the first one.
 */
function threads(given: Partial<TeammateState>) {
  const device = { id: HERE, name: '', platform: 'web' };
  const state = { ...FIRST_STATE, me: ADA, device, workspaceId: WORKSPACE, people: [BEN], ...given };
  return threadsOf(state, { now: Date.now(), connections: [] });
}

/**
 * The decision time matters when a case changes the status to DECLINED: with it the line is
 * 'declined', without it 'over'.
 */
const DONE = { status: 'SENT', decidedAt: ago(1) } as const;
const DECLINED = target('t', { status: 'declined', decidedAt: ago(1) });

test.each<[line: object, given: Partial<TeammateState>]>([
  [{ k: 'empty', kind: 'person' }, {}],
  [{ k: 'waiting', name: 'Ben Okafor' }, { sent: [sentAsk('a', 'x')] }],
  [
    { k: 'asks', name: 'Ben Okafor', text: 'y' },
    { sent: [sentAsk('a', 'x', { createdAt: ago(0) })], received: [receivedAsk('b', 'y')] },
  ],
  [
    { k: 'arrived', name: 'Ben Okafor', deliveryId: 'delivery-t' },
    { sent: [sentAsk('a', 'x', { targets: [sentTarget('t')] }), sentAsk('b', 'y')] },
  ],
  [{ k: 'couldnt', name: 'Ben Okafor' }, { sent: [sentAsk('a', 'x', { targets: [DECLINED] })] }],
  // Asked for twice, and sent once: the older ask ends by itself.
  [
    { k: 'arrived', name: 'Ben Okafor', deliveryId: 'delivery-t' },
    {
      sent: [
        sentAsk('b', 'x', { createdAt: ago(3), targets: [sentTarget('t', { decidedAt: ago(2) })] }),
        sentAsk('a', 'x', { targets: [DECLINED] }),
      ],
    },
  ],
  [
    { k: 'sent', name: 'Ben Okafor', auto: false, targetId: 'b-target' },
    {
      received: [
        receivedAsk('a', 'x', { target: { ...DONE, status: 'DECLINED' } }),
        receivedAsk('b', 'x', { createdAt: ago(3), target: { ...DONE, decidedAt: ago(2) } }),
      ],
    },
  ],
  [{ k: 'empty', kind: 'person' }, { sent: [sentAsk('a', 'x', { origin: 'gift' })] }],
  [
    { k: 'sent', name: 'Ben Okafor', auto: false, targetId: 'b-target' },
    { received: [receivedAsk('b', 'y', { target: DONE })] },
  ],
  [{ k: 'declined' }, { received: [receivedAsk('b', 'y', { target: { ...DONE, status: 'DECLINED' } })] }],
  [{ k: 'over' }, { received: [receivedAsk('b', 'y', { target: { status: 'DECLINED' } })] }],
])('the rail says %j', (line, given) => {
  // Two of the cases repeat the words 'x' in an older ask that was answered later. The refusal of
  // the newer ask is then passed over, and the line tells of the file.
  expect(railLine(threads(given)[0]!, { now: Date.now(), deviceId: HERE })).toEqual(line);
});

test('an older link leads to the thread that waits, or to what is shared', () => {
  const some = threads({ received: [receivedAsk('b', 'y')] });
  // No tab at all gives plain null, while 'clients' and 'rules' give an answer whose two parts are
  // null.
  const tabs = ['shared', 'requests', 'clients', 'rules', null].map((tab) => redirectTab(tab, some));
  expect(tabs).toEqual([
    { t: null, sheet: 'share' },
    { t: 'person:ben', sheet: null },
    { t: null, sheet: null },
    { t: null, sheet: null },
    null,
  ]);
});

test('a computer says what it still reads, and why it waits, each once', () => {
  const text = { pass: 'text', total: 1200, done: 300 };
  // Joins the key's ending, the parameters and the progress. A missing progress joins as nothing,
  // which leaves the space at the end of 'waitPower '.
  const lines = (...passes: object[]) =>
    perceptionLines(passes as Parameters<typeof perceptionLines>[0]).map(({ key, params, progress }) =>
      [key.replace('teammate.thread.reading.', ''), ...Object.values(params), progress].join(' '),
    );
  expect(lines(text, text)).toEqual(['text 300 1,200 0.25']);
  expect(lines({ ...text, etaMs: 20_000 })).toEqual(['textMinute 300 1,200 1 0.25']);
  // 150,000 ms are two and a half minutes and are told as 3; the 20 seconds above are told as 1.
  expect(lines({ ...text, etaMs: 150_000 })).toEqual(['textMinutes 300 1,200 3 0.25']);
  expect(lines({ ...text, paused: 'battery' }, { ...text, paused: 'battery' })).toEqual(['waitPower ']);
  // Nothing is said of a pass that is done, 1200 of 1200, of an unknown one, or of a null entry.
  expect(lines({ ...text, done: 1200 }, { ...text, pass: 'smells' }, null as never)).toEqual([]);
});
