/*
 * Checks how a run becomes a row of the tray, and which runs the tray lists. A table lays fields
 * over a run that is at work and compares tone, words and progress with what trayRowView returns.
 * Two further tests cover the row of a result that the person is looking at, and the choice and
 * order of the list.
 */
import { expect, test } from 'vitest';
import type { GenRun } from '#shared/service/generation.ts';
import { trayRowView } from './row-view.ts';
import { listedRuns } from './run-list.ts';

/**
 * Without counts, done and total are undefined, and the stage then counts as just begun.
 */
const video = (stage: string, done?: number, total?: number) => ({
  outputType: 'video',
  progress: { stage, done, total },
});
/**
 * A run that was stopped to wait for a choice: its state says cancelled, but it shows as parked
 * unless resumable is false.
 */
const parked = { state: 'cancelled', stopPhase: 'awaiting_choice' };

// Narration is third of four stages, so one of three parts done gives (2 + 1/3) / 4. Assembly
// without counts gives (3 + 0.15) / 4 = 0.7875, and with both parts done it would be 1 but is held
// at 0.97. Step index 1 of 4 reads "2/4", because the step at work is named, while the progress
// counts the one finished.
test.each<[string, Partial<GenRun>, string, number | null]>([
  ['it waits for its turn', { status: 'QUEUED' }, 'live genTray.queued', null],
  ['no percent yet, but steps', { percent: 0, stepIndex: 1, stepCount: 4 }, 'live 2/4', 0.25],
  ['more than everything', { percent: 150 }, 'live genTray.working', 1],
  ['before its first step', { stepIndex: 0, stepCount: 5 }, 'live 1/5', null],
  ['after its last step', { stepIndex: 7, stepCount: 5 }, 'live 5/5', 1],
  ['in its own words', { step: ' **Writing**  the\nend… ', stepCount: 5 }, 'live Writing the end', null],
  ['a voice is recorded', video('narration', 1, 3), 'live genTray.working', (2 + 1 / 3) / 4],
  ['the last stage has begun', video('assemble'), 'live genTray.working', 0.7875],
  ['all but finished', video('assemble', 2, 2), 'live genTray.working', 0.97],
  ['a stage that nobody knows', video('tea'), 'live genTray.working', null],
  ['it waits for a design', { ...parked, percent: 40 }, 'waiting genTray.parked', null],
  ['a design is to be chosen while it runs', { awaiting: 'design' }, 'waiting genTray.parked', null],
  ['its plan is to be looked at', { awaiting: 'draft', step: 'Planning' }, 'waiting genTray.draft', null],
  ['too late for a design', { ...parked, resumable: false }, 'cancelled genTray.cancelled', null],
  ['it has failed', { state: 'error' }, 'error genTray.failed', null],
  ['done', { state: 'done', percent: 100 }, 'done genTray.ready', null],
])('%s', (_, run, words, progress) => {
  const view = trayRowView({ id: 'a', state: 'generating', ...run }, false);
  const { line, tone } = view;
  // A line with the service's own text has no parameters, so n is undefined and the text is
  // compared instead.
  const { n, total } = ('key' in line && line.parameters) || {};
  const text = 'text' in line ? line.text : line.key;
  expect(`${tone} ${n ? `${n}/${total}` : text}`).toBe(words);
  if (progress === null) expect(view.progress).toBeNull();
  else expect(view.progress).toBeCloseTo(progress);
  // A queued run has the tone "live" as well, so it sweeps too; a waiting one has no progress and
  // stays still.
  expect(view.sweeping).toBe(tone === 'live' && progress === null);
});

test('whoever looks at a result reads that; a choice of design is still to be made', () => {
  const line = (run: object) => trayRowView({ id: 'a', ...run }, true).line;
  for (const state of ['done', 'cancelled', 'error'])
    expect(line({ state })).toEqual({ key: 'genTray.hereNow' });
  // Parked is no end, so looking at the page doesn't change its line.
  expect(line(parked)).toEqual({ key: 'genTray.parked' });
});

test('the tray lists what was built in the last day and is told nowhere else', () => {
  // A fixed present makes the ages below exact, whatever the clock says.
  const now = Date.parse('2026-05-02T12:00:00Z');
  const run = (id: string, hoursAgo: number, more = {}): GenRun => ({
    id,
    state: 'done',
    startedAt: new Date(now - hoursAgo * 3_600_000).toISOString(),
    ...more,
  });
  const runs = [
    run('older', 20),
    run('yesterday', 25),
    run('long', 30, { state: 'generating' }),
    run('change', 1, { kind: 'EDIT' }),
    run('closed', 1),
    run('on screen', 1),
    run('new', 0.1, { kind: 'CREATE' }),
  ];
  const listed = listedRuns(runs, new Set(['closed']), ({ id }) => id === 'on screen', now);
  // Newest first. "yesterday" is past the day, but "long" is older still and stays because it is
  // at work. The edit, the closed run and the one on screen are each left out for a reason of
  // their own.
  expect(listed.map(({ id }) => id)).toEqual(['new', 'older', 'long']);
});
