import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { EmptyState } from './empty-state.tsx';
import { forgetStreamRequest } from './request-recall.ts';

afterEach(async () => {
  await cleanup();
  forgetStreamRequest();
});

test('over another screen the composer keeps the keyboard, Tab takes what it proposes, and Escape leads back', async () => {
  const [close, make] = [vi.fn(), vi.fn()];
  const ways = { onOpenFile() {}, onImportProject() {} };
  const screen = await render(
    <EmptyState
      canAsk
      aiBusy={false}
      kinds={['document']}
      onAICreate={make}
      onComposerClose={close}
      {...ways}
    />,
  );
  const dialog = screen.getByRole('dialog');
  const field = dialog.getByRole('textbox');
  await expect.element(field).toHaveFocus();
  await userEvent.keyboard('{Tab}');
  await expect.element(field).not.toHaveValue('');
  await userEvent.keyboard('{Control>}{Enter}{/Control}');
  expect(make).toHaveBeenCalledOnce();
  await userEvent.keyboard('{Tab}');
  await expect.element(field).not.toHaveFocus();
  expect(dialog.element().contains(document.activeElement)).toBe(true);
  await userEvent.keyboard('{Escape}');
  expect(close).toHaveBeenCalledOnce();
});
