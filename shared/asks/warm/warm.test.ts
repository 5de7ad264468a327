/*
 * Checks the slicing of work and the warm-ups built on it. The first tests give runSliced
 * schedulers and steps of their own, to see which steps share a slice and how a run ends. The
 * later ones use the real steps; the runs of warmLanguages are kept for the whole module, so the
 * order of the calls matters there.
 */
import { expect, test } from 'vitest';
import type { WarmStep } from '../words/warm-steps.ts';
import { runSliced, type WarmReport } from './run-sliced.ts';
import { lexIds, warmLanguages, warmSteps } from './steps.ts';

const done = (report: WarmReport, aborted: boolean) => ({ steps: report.steps, aborted });

test('a step that must be alone has a slice to itself, and one that fails is passed over', async () => {
  const slices: string[][] = [];
  const schedule = (run: () => void): void => {
    slices.push([]);
    run();
  };
  const step = (label: string, alone = false): WarmStep => ({
    label,
    alone,
    run: () => {
      slices.at(-1)!.push(label);
      if (label === 'b') throw new Error('not now');
    },
  });
  const steps = [step('a'), step('b'), step('C', true), step('d'), step('E', true)];
  // The scheduler runs at once, so the last slice is the first to return.
  expect(await runSliced(() => steps, { schedule }, done)).toEqual({ steps: 5, aborted: false });
  // "a" and "b" share a slice as long as "a" takes less than SLICE_MS. "C" is `alone`, so it ends
  // that slice, and then its own before "d" can join.
  expect(slices).toEqual([['a', 'b'], ['C'], ['d'], ['E']]);
});

test('a sequence that breaks ends the run, and an aborted one never begins', async () => {
  let began = false;
  function* broken(): Generator<WarmStep> {
    began = true;
    for (let at = 0; at < 4; at++) yield { label: '', run: () => undefined };
    throw new Error('no more');
  }
  const schedule = (run: () => void): void => queueMicrotask(run);
  const aborted = runSliced(broken, { schedule, signal: AbortSignal.abort() }, done);
  expect([await aborted, began]).toEqual([{ steps: 0, aborted: true }, false]);
  // The error comes when a fifth step is fetched; it counts as the end of the sequence, not as an
  // abort.
  expect(await runSliced(broken, { schedule }, done)).toEqual({ steps: 4, aborted: false });
});

test('a set of languages is made ready once, and again after it was broken off', async () => {
  const first = warmLanguages({ locales: ['it'], signal: AbortSignal.abort() });
  expect((await first).steps).toBe(0);
  const second = warmLanguages({ locales: ['it-CH', 'it'] });
  expect(second).not.toBe(first);
  expect(warmLanguages({ locales: ['it'] })).toBe(second);
  expect((await second).steps).toBeGreaterThan(50);
  expect(lexIds(['zh-Hant-TW', 'xx', 'pt-BR', 'vi'])).toEqual(['vi', 'pt', 'zh-tw']);
});

test('every step of the warm-up works', () => {
  for (const { run, label } of warmSteps()) expect(run, label).not.toThrow();
});
