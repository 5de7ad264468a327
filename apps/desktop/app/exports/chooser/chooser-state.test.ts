/*
 * Drives createChooser through its phases with a sheet's formats, mocked exports and fake timers.
 * Calls on the chooser change its view at once, but whatever follows a promise needs the queue to
 * run first, which soon() does by advancing the clock by nothing. The answer promise is awaited
 * only where the chooser has settled or is about to.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { createChooser, type ExportChooserOptions } from './chooser-state.ts';
import { offeredFormats } from './format-options.ts';

beforeEach(() => void vi.useFakeTimers());

const open = (options: Partial<ExportChooserOptions> = {}) =>
  createChooser({ ...offeredFormats('sheet', (key) => key), ...options });
const soon = () => vi.advanceTimersByTimeAsync(0);

test('the arrows go round, and nothing is chosen any more while it works', async () => {
  // A promise that never ends keeps the chooser in its working phase, so that only the clock can
  // change the view.
  const chooser = open({ run: () => new Promise(() => {}) });
  const { view } = chooser;
  // From xlsx at 0 of three formats, (0 - 1 + 3) % 3 is 2, which is pdf; the next step gives (2 +
  // 1 + 3) % 3 = 0.
  chooser.step(-1);
  expect(view.get().format).toBe('pdf');
  chooser.step(1);
  expect(view.get().format).toBe('xlsx');
  chooser.confirm();
  chooser.step(1);
  expect(view.get()).toMatchObject({ phase: 'working', format: 'xlsx', pace: 'normal' });
  await vi.advanceTimersByTimeAsync(8000);
  expect(view.get().pace).toBe('slow');
  // Both timers start with the export, so 8000 and 17,000 together reach the second limit of
  // 25,000.
  await vi.advanceTimersByTimeAsync(17_000);
  expect(view.get().pace).toBe('verySlow');
});

test('a failure is shown and tried again; behind a closed dialog it reaches the caller', async () => {
  const run = vi.fn().mockRejectedValue(new Error('No browser here'));
  const chooser = open({ run });
  chooser.confirm();
  await soon();
  expect(chooser.view.get()).toMatchObject({ phase: 'failed', message: 'No browser here' });
  // The second run is already working when close comes, so close hides the dialog instead of
  // settling it with null, and the failure rejects the answer.
  chooser.confirm();
  chooser.close();
  expect(chooser.view.get().phase).toBe('hidden');
  await expect(chooser.answer).rejects.toThrow('No browser here');
  expect(run).toHaveBeenCalledTimes(2);
});

test('a code needs a public address; without one the person is asked again', async () => {
  const run = vi.fn().mockResolvedValue(undefined);
  const publishForQr = vi.fn().mockRejectedValueOnce(new Error()).mockResolvedValueOnce('https://a/');
  const chooser = open({ run, publishForQr, canCarryQr: async (format) => format === 'pdf' });
  chooser.select('pdf');
  chooser.confirm();
  await soon();
  chooser.answerQr(true);
  expect(chooser.view.get().phase).toBe('publishing');
  // Closing does nothing while publishing; the failed attempt then leads back to the question.
  chooser.close();
  await soon();
  expect(chooser.view.get()).toMatchObject({ phase: 'qr', format: 'pdf' });
  chooser.answerQr(true);
  await expect(chooser.answer).resolves.toBe('pdf');
  expect(run.mock.calls).toEqual([['pdf', { qrUrl: 'https://a/' }]]);
});

test('without anything to run it only answers, once', async () => {
  const [chosen, closed] = [open(), open()];
  chosen.confirm();
  chosen.close();
  closed.close();
  closed.confirm();
  expect(await chosen.answer).toBe('xlsx');
  expect(await closed.answer).toBeNull();
});
