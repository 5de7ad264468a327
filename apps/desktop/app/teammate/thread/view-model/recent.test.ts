/*
 * Checks on random threads that cutting one down with recentOf changes nothing about its last
 * rows. Each of 200 rounds builds 20 sent and 20 received asks, draws how many rows are wanted,
 * and compares the times of the last rows from the cut thread with those from the full one. All
 * draws come from one seed, which stands in the test's name so that a failing run can be given the
 * same numbers.
 */
import process from 'node:process';
import { expect, test } from 'vitest';
import { ago, receivedAsk, sentAsk, sentTarget, target } from '../scripted/records.ts';
import { itemsOf } from './items.ts';
import { recentOf } from './recent.ts';
import type { TeammateThread } from './thread.ts';

/** `VITE_SEED=…` plays a run again. */
const SEED = Number(process.env.VITE_SEED) || 1 + (Date.now() % 1_000_000);

test(`the last rows of a long thread are those of the whole one (VITE_SEED=${SEED})`, () => {
  let seed = SEED;
  // The product stays below 2 to the power of 53, so the remainder is exact. A seed of 0 would
  // yield 0 forever, which is why a VITE_SEED of 0 falls back to the clock.
  const random = (below: number): number => {
    seed = (seed * 48_271) % 2_147_483_647;
    return seed % below;
  };
  for (let round = 0; round < 200; round++) {
    const asks = Array.from({ length: 40 }, (_, n) => {
      const asked = 1 + random(10_000);
      // The second draw is below the first, so a decision lies less far back than its ask.
      const [createdAt, decidedAt] = [ago(asked), ago(random(asked))];
      // 30 texts for 40 asks make some of them repeat.
      return { id: `${n}`, text: `file ${random(30)}`, createdAt, decidedAt, kind: random(5) };
    });
    const sent = asks.slice(0, 20).map(({ id, text, createdAt, decidedAt, kind }) => {
      const side = [
        target(id),
        target(id, { status: 'declined', decidedAt }),
        sentTarget(id, { decidedAt }),
        target(id, { status: 'expired' }),
        target(id, { status: 'cancelled', decidedAt }),
      ][kind]!;
      const status = (['OPEN', 'DECLINED', 'DONE', 'EXPIRED', 'CANCELLED'] as const)[kind]!;
      return sentAsk(id, text, { createdAt, expiresAt: decidedAt, status, targets: [side] });
    });
    const received = asks.slice(20).map(({ id, text, createdAt, decidedAt, kind }) => {
      const status = (['OFFERED', 'DECLINED', 'SENT', 'APPROVED', 'PENDING'] as const)[kind]!;
      const isDecided = ['DECLINED', 'SENT', 'APPROVED'].includes(status);
      return receivedAsk(id, text, { createdAt, target: { status, decidedAt: isDecided ? decidedAt : null } });
    });
    const thread = { key: 'person:ben', kind: 'person', sent, received } as unknown as TeammateThread;
    // One received ask, with an id from 20 to 39, is decided locally; recentOf has to keep it
    // however old it is.
    const context = { now: Date.now(), decidedHere: { [`${20 + random(20)}-target`]: 'send' as const } };
    const most = 1 + random(30);
    const last = (from: TeammateThread) =>
      itemsOf(from, { ...context, whole: thread })
        .slice(-most)
        .map(({ at }) => at);
    expect(last(recentOf(thread, most, context.decidedHere))).toEqual(last(thread));
  }
});
