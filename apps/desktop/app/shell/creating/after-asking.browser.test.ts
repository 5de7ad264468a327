/*
 * Runs onIntakeBuild against the real intake, attachment and run-status stores, while the
 * functions that would start a run are mocked. What is checked is therefore which of them gets
 * called and with what. Each request sets the intake first, because onIntakeBuild reads it and
 * then empties it. Stores and mocks are shared by the tests, so calls from an earlier test are
 * still recorded in a later one unless they are cleared.
 */
import { expect, test, vi } from 'vitest';
import { NO_ANSWERS } from '../../generation/intake/chips.ts';
import { aiRunning, clearStatus } from '../ai-runs/run-status.ts';
import { onIntakeBuild } from './after-asking.ts';
import { setAttachments } from './flow/attachments.ts';
import { setIntake } from './flow/intake.ts';
import { sendRequest } from './panel/send-request.ts';
import { runPictureOnStream } from './stream/picture-run.ts';
import { runVideoOnStream } from './stream/video-run.ts';

// Vitest hoists these calls above the imports, and they also cover the modules that
// after-asking.ts imports only when it needs them.
vi.mock('./stream/picture-run.ts', () => ({ runPictureOnStream: vi.fn() }));
vi.mock('./stream/video-run.ts', () => ({ runVideoOnStream: vi.fn() }));
vi.mock('./panel/send-request.ts', () => ({ sendRequest: vi.fn() }));

test('pages that are made of an analysis get to know what it has found', async () => {
  const agentContext = { kind: 'folder-edit', path: 'ws/Class', aiPrompt: 'Make pages' } as const;
  setIntake({
    prompt: 'Make pages',
    agentContext: { ...agentContext, responsesInsightsGrounding: '## Hard: q2' },
  });
  // The cast lets the result go without its intake, at which the recording of changed answers
  // stops early.
  await onIntakeBuild({ aiPrompt: 'Make pages, short ones' } as Parameters<typeof onIntakeBuild>[0]);
  // The second argument stays the prompt as first typed; the edited wording and the findings
  // travel only in the third.
  expect(sendRequest).toHaveBeenCalledWith(
    ...[expect.objectContaining({ folderPath: 'ws/Class', changesFolder: true }), 'Make pages'],
    expect.objectContaining({ aiPrompt: 'Make pages, short ones\n\n## Hard: q2' }),
  );
});

test('a page that is made of collected data gets to know it', async () => {
  setIntake({
    prompt: 'A poster',
    agentContext: null,
    dataGrounding: { publicId: 'd1', liveData: 'Monday, 3' },
  });
  await onIntakeBuild({ aiPrompt: 'A poster, large' } as Parameters<typeof onIntakeBuild>[0]);
  // The mock still holds the call of the test before, so only the last one is looked at.
  expect(vi.mocked(sendRequest).mock.lastCall![2]!.aiPrompt).toBe(
    'A poster, large\n\nCollected data (d1):\nMonday, 3',
  );
});

test('a video is made of what was answered and attached, under the name that it was given', async () => {
  setAttachments({ ids: ['m1'], wsSlug: 'ws' });
  setIntake({ prompt: 'Volcanoes', contentIntent: 'video', agentContext: null });
  // The ids carry the prefix "video-" here, and the run is expected to get them without it.
  const answers = { ...NO_ANSWERS, answers: { 'video-type': 'summary', 'video-length': 'brief' } };
  await onIntakeBuild({ aiPrompt: 'Volcanoes', folderName: 'Fire', intake: null, answers });
  expect(runVideoOnStream).toHaveBeenCalledWith(
    expect.objectContaining({
      name: 'Fire',
      materialIds: ['m1'],
      answers: { type: 'summary', length: 'brief' },
    }),
  );
});

test.each(['images', 'video'])('%s wait for the run that is at work', async (contentIntent) => {
  const runs = [vi.mocked(runPictureOnStream), vi.mocked(runVideoOnStream)];
  // The video test above has already called one of these; without clearing, the counts below would
  // be wrong.
  for (const run of runs) run.mockClear();
  const ask = () => {
    setIntake({ prompt: 'Volcanoes', contentIntent, agentContext: null });
    return onIntakeBuild({ aiPrompt: 'Volcanoes', folderName: '', intake: null, answers: NO_ANSWERS });
  };
  aiRunning.set({ active: true, status: 'Writing Fair' });
  await ask();
  expect(runs.flatMap((run) => run.mock.calls)).toEqual([]);
  expect(aiRunning.get().status).toBe('Writing Fair');
  clearStatus();
  // Asking again sets the intake anew, since the refused attempt has emptied it too.
  await ask();
  expect(runs.flatMap((run) => run.mock.calls)).toHaveLength(1);
});
