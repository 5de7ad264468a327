import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { NoticeHost } from '../../../core/kit/notices/notice-host.tsx';
import type { DeskPage } from '../../../editor/shell-frame/desk-page.ts';
import type { ToolDoors } from '../document-tools.tsx';
import { EmailFileDialog } from './email-dialogs.tsx';

afterEach(cleanup);

test('a mail that was begun goes only when its writer says so, and an untouched one at once', async () => {
  const onClose = vi.fn();
  const desk = { filePath: 'ws/Plan.html', readText: () => '<title>Plan</title>' } as DeskPage;
  const doors = { pageId: () => 'p1' } as ToolDoors;
  await render(
    <>
      <EmailFileDialog page={desk} doors={doors} message={{}} onClose={onClose} />
      <NoticeHost />
    </>,
  );
  const message = page.getByLabelText('Message');
  await expect.element(message).toBeVisible();
  await userEvent.keyboard('{Escape}');
  expect(onClose).toHaveBeenCalledOnce();
  await message.fill('Dear Carla');
  await userEvent.keyboard('{Escape}');
  const question = page.getByRole('dialog', { name: 'Close without sending?' });
  await question.getByRole('button', { name: 'Cancel' }).click();
  await expect.element(message).toHaveValue('Dear Carla');
  expect(onClose).toHaveBeenCalledOnce();
  await userEvent.keyboard('{Escape}');
  await question.getByRole('button', { name: 'Close without sending' }).click();
  await expect.poll(() => onClose.mock.calls.length).toBe(2);
});
