/*
 * Drives the action as a person would, with keyboard and clicks, through its field and the dialog
 * that follows. Each test starts with the field already open and focused, and a mock stands for
 * the work to be run.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { NoticeHost } from '../../core/kit/notices/notice-host.tsx';
import { ReasonAction } from './reason-action.tsx';

const onRun = vi.fn<(reason: string) => Promise<void>>();
const confirm = { title: 'Suspend', body: 'Suspend Ben?', confirmLabel: 'Suspend Ben' };
/**
 * The exact name matters: "Suspend" would otherwise also match "Suspend Ben" in the dialog.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const box = page.getByRole('textbox');

beforeEach(async () => {
  onRun.mockReset().mockResolvedValue();
  await render(
    <>
      <ReasonAction label="Suspend" danger confirm={confirm} onRun={onRun} />
      <NoticeHost />
    </>,
  );
  await button('Suspend').click();
});
afterEach(() => vi.restoreAllMocks());

test('a reason of spaces runs nothing; Escape empties it and gives the keyboard back', async () => {
  // Typing without a click works only because opening the field has focused it.
  await userEvent.keyboard('  ');
  await expect.element(button('Suspend')).toBeDisabled();
  await userEvent.keyboard('Spam{Escape}');
  await expect.element(button('Suspend')).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(box).toHaveValue('');
});

test('the reason stays when the person declines or it fails, and goes when it has run', async () => {
  await userEvent.keyboard(' Spam ');
  await button('Suspend').click();
  // The field has a Cancel of its own, so the last one is the dialog's.
  await button('Cancel').last().click();
  expect(onRun).not.toHaveBeenCalled();
  onRun.mockRejectedValueOnce(new Error('No'));
  // The first pass uses up the single rejection and the second succeeds; both must start with the
  // reason untouched.
  for (const _try of ['fails', 'runs']) {
    await expect.element(box).toHaveValue(' Spam ');
    await button('Suspend').click();
    await button('Suspend Ben').click();
  }
  await expect.element(box).not.toBeInTheDocument();
  expect(onRun.mock.calls).toEqual([['Spam'], ['Spam']]);
});
