// What the board's keys and its button do, and how a lost answer is found again.
import { expect, test, vi } from 'vitest';
import { NEXT_KINDS, type NextKind, type Overview } from '#shared/service/growth/kelvora.ts';
import { ApiError } from '../../../core/service/api-client.ts';
import type { BoardItem } from '../model/board-items.ts';
import { carryOutStep, type StepDoors } from './carry-out-step.ts';
import { neighbour } from './keyboard.ts';
import { reason } from './reasoning.ts';
import { saidTitleOf } from './said-title.ts';

// Checks four pieces of the board without drawing it: which door a next step opens, which card an
// arrow leads to, how a lost answer is looked for, and how a record's title is worded. Doors,
// service calls and pauses are played by small functions that record what was called, so a test
// compares plain strings and counts.
test('each step has its door, and one without its experiment has none', () => {
  const press = (kind: NextKind | 'sleep' | null, experiment: unknown): string => {
    const opened: string[] = [];
    // Notes the door's name with what it was given, as in "think analyze", or the name alone.
    const door = (name: string) => (to?: string) => void opened.push(to ? `${name} ${to}` : name);
    const doors = {
      think: door('think'),
      show: door('show'),
      review: door('review'),
      openExperiment: door('experiment'),
      recordObservation: door('record'),
      decide: door('decide'),
    } as StepDoors;
    carryOutStep({ nextAction: kind && { kind }, experiment } as Overview, doors);
    return opened.join();
  };
  // The expected doors stand in the order of NEXT_KINDS, so a kind that is added or moved there
  // has to be added or moved here.
  expect(NEXT_KINDS.map((kind) => press(kind, {}))).toEqual([
    'think analyze',
    'show history',
    'think generate_assumptions',
    'think select_investigation',
    'think design_experiment',
    'experiment',
    'experiment',
    'record',
    'think interpret_evidence',
    'review',
    'decide',
    'think select_investigation',
  ]);
  // A kind that no table knows falls back to the board. Steps about an experiment stay silent when
  // there is none, and so does a record without a next step.
  expect(press('sleep', null)).toBe('show board');
  for (const kind of ['interpret_evidence', 'review_experiment', 'run_experiment', null] as const)
    expect(press(kind, null)).toBe('');
});

// From c forward, (2 + 1 + 3) % 3 is 0, which is a; from a backward, (0 - 1 + 3) % 3 is 2, which
// is c. An id that isn't in the list counts as no current one.
test.each([
  ['abc', 'c', 1, 'a'],
  ['abc', 'a', -1, 'c'],
  ['abc', null, 1, 'a'],
  ['abc', null, -1, 'c'],
  ['abc', 'hidden', -1, 'c'],
  ['', null, 1, null],
] as const)('in "%s" %s leads by %i to %s', (ids, current, step, next) => {
  expect(neighbour([...ids], current, step)).toBe(next);
});

test('a lost answer is looked for until the next step is another one; a refused call looks once', async () => {
  const pause = async () => undefined;
  // The count includes the call that is being answered, so the first two looks still find the old
  // step and the third finds another.
  const look = vi.fn(async () => ({
    nextAction: { kind: look.mock.calls.length < 3 ? 'analyze' : 'review_understanding' },
  }));
  const lost = vi.fn();
  const run = (status: number) =>
    reason({
      ask: () => Promise.reject(new ApiError(status, 'No answer')),
      look: look as never,
      before: 'analyze',
      lost,
      pause,
    });
  // A refusal takes one look, finds the step unchanged and gives up without reporting a lost
  // answer.
  expect(await run(409)).toBe(false);
  expect([lost.mock.calls.length, look.mock.calls.length]).toEqual([0, 1]);
  // A 504 reports the loss once and looks twice more, until the third look in all shows a new
  // step.
  expect(await run(504)).toBe(true);
  expect([lost.mock.calls.length, look.mock.calls.length]).toEqual([1, 3]);
  // Somebody else was quicker.
  expect(await run(409)).toBe(true);
  // Now the step never changes. Clearing the counts keeps this answer, so the 120 looks after
  // which it gives up are counted from zero.
  look.mockImplementation(async () => ({ nextAction: { kind: 'analyze' } }));
  look.mockClear();
  expect(await run(0)).toBe(false);
  expect(look).toHaveBeenCalledTimes(120);
});

test('what somebody has decided stands as they wrote it, and a belief as people read it', () => {
  const decision = { id: 'd', text: 'We drop the model with three seats', createdAt: '' } as BoardItem;
  const belief = {
    id: 'b',
    statement: 'Choirs trust the model',
    signal: '',
    createdAt: '',
  } as unknown as BoardItem;
  // Both texts contain "the model", but the name is put in its place in the belief alone.
  expect([decision, belief].map(saidTitleOf)).toEqual([
    'We drop the model with three seats',
    'Choirs trust Kelvora',
  ]);
});
