/*
 * Checks when a held prop comes, leaves and makes room for the next, with times passed in as plain
 * numbers so that no clock is needed. The last test runs each kind of prop through propAt, whose
 * empty frame is what tells a caller to drop it.
 */
import { expect, test } from 'vitest';
import { Hand, SHEET_GRACE_MS } from './hand.ts';
import { HANDOFF_MS, LEAVE_MS, PROP_KINDS, type PropKind, propAt } from './props.ts';

const held = (hand: Hand, now: number) => {
  const up = hand.at(now);
  return up && (up.leftAt === null ? up.kind : `${up.kind} leaves`);
};

/**
 * Asking only queues the prop; the look at time 0 takes it up, so it is really held afterwards.
 */
function holding(kind: PropKind): Hand {
  const hand = new Hand();
  hand.ask(kind, 0);
  hand.at(0);
  return hand;
}

test('the next thing waits until the last has left', () => {
  const hand = holding('lens');
  hand.ask('pen', 100);
  expect(held(hand, 100)).toBe('lens leaves');
  // Stands in for the engine, which drops a prop once its frame is empty.
  hand.drop();
  expect(held(hand, 100 + LEAVE_MS - 1)).toBe(null);
  expect(held(hand, 100 + LEAVE_MS)).toBe('pen');
});

test('a sheet stays for a moment after the making, and through a making that goes on', () => {
  const hand = holding('sheet');
  hand.ask(null, 1000);
  expect(held(hand, 1000 + SHEET_GRACE_MS - 1)).toBe('sheet');
  // Comes at 3000, before the grace ends at 3500, and so calls the leaving off.
  hand.ask('sheet', 3000);
  expect(held(hand, 9000)).toBe('sheet');
  hand.ask(null, 9000);
  expect(held(hand, 9000 + SHEET_GRACE_MS)).toBe('sheet leaves');
});

test('what was made is handed over at once, once', () => {
  const hand = holding('picture');
  hand.ask(null, 1000);
  expect(hand.handOver(1200)).toBe(true);
  expect(hand.handOver(1300)).toBe(false);
  hand.queue('sparks', 1300);
  hand.drop();
  expect(held(hand, 1200 + HANDOFF_MS)).toBe('sparks');
  expect(holding('pen').handOver(5)).toBe(false);
});

test.each(PROP_KINDS)('%s can be seen as it comes, and is gone once it has left', (kind) => {
  const at = (age: number, leaving: number | null) =>
    propAt({ kind, age, leaving, handoff: false, time: age, seed: 4, d: 1, rate: 90, gaze: { x: 0, y: 0 } });
  expect(at(200, null)!.opacity).toBeGreaterThan(0.9);
  expect(at(500, LEAVE_MS)).toBe(null);
  const leavesByItself = kind === 'query' || kind === 'sparks';
  expect(at(60_000, null) === null).toBe(leavesByItself);
});
