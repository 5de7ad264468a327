/*
 * Checks that an outcome gets its ask's words when the last ask row above it belongs to another
 * ask. The scripted thread goes through itemsOf, which sorts the rows by time, and answerWords
 * then walks them in that order.
 */
import { expect, test } from 'vitest';
import { ago, receivedAsk, sentAsk, sentTarget } from '../scripted/records.ts';
import { answerWords } from './answer-words.ts';
import { itemsOf } from './items.ts';
import type { TeammateThread } from './thread.ts';

test('of several asks, each answer that stands below another one’s row says which one it is for', () => {
  const asked = (id: string, at: number, came: number) =>
    sentAsk(id, `letter of ${id}`, {
      createdAt: ago(at),
      status: 'DONE',
      targets: [sentTarget(id, { decidedAt: ago(came) })],
    });
  const thread = {
    key: 'person:ben',
    kind: 'person',
    // Miller's comes after Hart was asked for, Hart's after Miller's.
    sent: [
      asked('miller', 900_000, 700_000),
      asked('hart', 800_000, 600_000),
      asked('moeller', 500_000, 400_000),
    ],
    received: [
      receivedAsk('lease', 'the lease', {
        createdAt: ago(300_000),
        target: { status: 'SENT', decidedAt: ago(100_000) },
      }),
      receivedAsk('plan', 'the plan', { createdAt: ago(200_000) }),
    ],
  } as unknown as TeammateThread;
  // Moeller's letter comes right below its own ask, so it gets no words. The lease went out after
  // the plan was asked for, so it does.
  expect([...answerWords(itemsOf(thread, { now: Date.now() })).values()]).toEqual([
    'letter of miller',
    'letter of hart',
    'the lease',
  ]);
});
