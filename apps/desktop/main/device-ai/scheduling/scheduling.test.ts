/*
 * Checks the rules by which the on-device engine's time, tokens and memory are shared out, with
 * small numbers that can be worked out by hand. The clock and the free memory are plain variables
 * handed in as functions, and the tests change them between calls. The scheduler and the memory
 * decision are each used for a whole test, so the order of the lines matters there.
 */
import { expect, test, vi } from 'vitest';
import { checkBudget, ROLE_BUDGETS } from './context-budget.ts';
import { readVmStat } from './free-memory.ts';
import { type AdmittedSession, type EngineCost, GIB, memoryAdmit } from './memory-admission.ts';
import { createScheduler } from './scheduler.ts';

test('what is read ahead waits for the person, and goes in pieces', () => {
  let now = 0;
  const scheduler = createScheduler({ readRate0: 200, now: () => now });
  const reading = { id: 'b', priority: 'bg', phase: 'read', remaining: 10_000 } as const;
  expect(scheduler.nextChunk({ ...reading, priority: 'fg' })).toBe(10_000);
  // 200 tokens a second for 0.075 s would be 15, which is raised to the least piece of 32.
  expect(scheduler.nextChunk(reading)).toBe(32);
  scheduler.record('b', { tokens: 4000, ms: 1000, depth: 0 });
  // The 4000 tokens a second just recorded replace the starting rate: 4000 * 0.075 = 300.
  expect(scheduler.nextChunk(reading)).toBe(300);
  scheduler.keystroke(0);
  now = 1499;
  expect(scheduler.nextChunk(reading)).toBe(0);
  expect(scheduler.nextChunk({ ...reading, phase: 'write' })).toBe(64);
  // The call above moved the job to its write phase, so this slow sample is ignored. Averaged in,
  // it would halve the next piece to 150.
  scheduler.record('b', { tokens: 1, ms: 1000, depth: 0 });
  // The pause after a key covers times below 1500 ms, so reading goes on at exactly 1500.
  now = 1500;
  expect(scheduler.nextChunk(reading)).toBe(300);
  scheduler.setForegroundWaiting(true);
  expect(scheduler.nextChunk({ ...reading, phase: 'write' })).toBe(0);
});

test('a job has to fit its role and the slot', () => {
  const needs = { prefix: 3000, stable: 100, window: 100, task: 100, framing: 10, maxTokens: 1000 };
  expect(checkBudget(ROLE_BUDGETS.suggest, needs, 16_384)).toEqual({
    ok: true,
    maxTokens: 600,
    warnings: ['prefix_over_target', 'max_tokens_clamped'],
  });
  const reason = (more: object, slot = 16_384) =>
    checkBudget(ROLE_BUDGETS.suggest, { ...needs, ...more }, slot);
  // Both texts are too long here, and the stable one is named.
  expect(reason({ stable: 5000, window: 9000 })).toMatchObject({ reason: 'stable' });
  expect(reason({ window: 2450 })).toMatchObject({ reason: 'window_task' });
  // The parts make 3310 tokens; with the 600 for the answer that is 3910, ten more than this slot.
  expect(reason({}, 3900)).toMatchObject({ reason: 'context' });
});

test('a session gets memory, that of an idle one, or waits', () => {
  const cost: EngineCost = {
    weightsBytes: 4 * GIB,
    kvBytesPerSlot: GIB,
    recurrentStateBytesPerSlot: 0,
    computeBytes: 0,
    checkpointBytes: 0.15 * GIB,
  };
  const onOverBudget = vi.fn();
  // An object, so that later lines can change what osFreeBytes gives.
  const free = { bytes: 2 * GIB };
  const decide = memoryAdmit({
    cost: () => cost,
    slots: 3,
    budgetGiB: 6,
    onOverBudget,
    osFreeBytes: () => free.bytes,
    slotAdmission: () => ({ admit: true }),
  });
  const session = (id: string, more: Partial<AdmittedSession> = {}): AdmittedSession => ({
    id,
    priority: 'bg',
    busy: false,
    lastUsed: 0,
    ...more,
  });
  const ask = (...sessions: AdmittedSession[]) => decide({ sessions, priority: 'fg' });
  // Both are idle; the one used longest ago has to go.
  expect(ask(session('new', { lastUsed: 5 }), session('old'))).toEqual({ admit: true, evict: 'old' });
  const [busy, chat] = [session('busy', { busy: true }), session('chat', { priority: 'fg' })];
  expect(decide({ sessions: [busy, chat], priority: 'bg' })).toEqual({ admit: false, queue: true });
  expect(ask(busy)).toEqual({ admit: false, queue: true });
  // The person isn't kept waiting for one that nobody uses, however little memory there is.
  free.bytes = GIB;
  expect(ask(busy, chat)).toEqual({ admit: true, evict: 'chat' });
  expect(ask()).toEqual({ admit: true });
  free.bytes = 3 * GIB;
  expect(ask(session('old'))).toEqual({ admit: true });
  // Weights of 4 GiB and three slots of 1 GiB make 7, over the budget of 6. Six decisions report
  // it once.
  expect(onOverBudget).toHaveBeenCalledExactlyOnceWith(7);
});

test('free memory on macOS', () => {
  const text = '(page size of 4096 bytes)\nPages free:  10.\nPages active: 99.\nPages inactive: 5.\n';
  // Ten free and five inactive pages count, the 99 active ones don't.
  expect(readVmStat(text)).toBe(15 * 4096);
});
