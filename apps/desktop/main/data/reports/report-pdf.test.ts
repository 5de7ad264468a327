import { expect, onTestFinished, test, vi } from 'vitest';
import type { HiddenPage } from '../../../platform/host.ts';
import { reportPdf } from './report-pdf.ts';

test('a report that is printed without end is given up, and its page closed', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const close = vi.fn();
  const page = { load: async () => {}, toPdf: () => new Promise(() => {}), close } as unknown as HiddenPage;
  // The expectation is attached before the clock runs, or the rejection would come while nobody
  // handles it.
  const printed = expect(reportPdf(async () => page, '')).rejects.toMatchObject({ name: 'TimeoutError' });
  await vi.runAllTimersAsync();
  await printed;
  expect(close).toHaveBeenCalledOnce();
});
