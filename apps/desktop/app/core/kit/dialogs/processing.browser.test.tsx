/*
 * Runs a task behind the processing dialog and checks that the dialog and the task's outcome are
 * independent. The dialog can go before the task ends, and a rejected task still rejects for the
 * caller once the dialog is removed.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import '../look.css';
import { translateStandalone } from '../../words/translate.ts';
import { runWithProcessing } from './processing.tsx';

const told = { t: translateStandalone, title: 'Exporting…', message: 'Building your CSV…' };

test('a running task is told, may be closed, and ends with its own result', async () => {
  // Resolved by hand further down, so the task is certainly still running while the dialog is read
  // and closed.
  const { promise, resolve } = Promise.withResolvers<string>();
  const running = runWithProcessing(() => promise, told);
  const shown = () => document.querySelector('[role="dialog"]')?.textContent ?? '';
  await expect.poll(shown).toContain('Exporting…Building your CSV…');
  await page.getByRole('button', { name: 'Close' }).click();
  await expect.poll(shown).toBe('');
  resolve('file');
  expect(await running).toBe('file');
});

test('a failure reaches the caller, and nothing stays on the screen', async () => {
  const failing = runWithProcessing(() => Promise.reject(new Error('export:500')), told);
  await expect(failing).rejects.toThrow('export:500');
  expect(document.querySelector('[data-testid="processing"]')).toBe(null);
});
