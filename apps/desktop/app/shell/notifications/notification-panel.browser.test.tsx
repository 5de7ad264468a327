import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { noticePanel } from './notices.ts';
import { NotificationPanel } from './notification-panel.tsx';

test('the panel takes the keyboard as soon as it can be seen', async () => {
  const before = noticePanel.get();
  onTestFinished(() => noticePanel.set(before));
  noticePanel.set({ ...before, isOpen: true, notices: [] });
  await render(<NotificationPanel bell={null} />);
  await expect.element(page.getByRole('dialog')).toHaveFocus();
});
