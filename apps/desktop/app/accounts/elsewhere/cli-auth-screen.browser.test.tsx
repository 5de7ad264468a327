/*
 * Checks that the approval page ignores a click arriving together with the focus that brings it to
 * the front, and takes the next one once the button is enabled.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { cleanup, render } from 'vitest-browser-react';
import { IN_FRONT_MS } from '../gates/in-front.ts';
import { CliAuthScreen } from './cli-auth-screen.tsx';

const home = location.pathname;
afterEach(async () => {
  await cleanup();
  vi.restoreAllMocks();
  localStorage.clear();
  // The test changes the address to carry a code, so the runner's own path is put back.
  history.replaceState(null, '', home);
});

test('the click that brings the page to the front lets nobody in', async () => {
  history.replaceState(null, '', '/cli-auth?code=ABCD-EFGH');
  localStorage.setItem('lx_session', '1');
  const sent: string[] = [];
  vi.spyOn(window, 'fetch').mockImplementation(async (address, { method } = {}) => {
    // Just the POSTs are collected, since loading the page already sends reads.
    if (method === 'POST') sent.push(String(address));
    return Response.json({ email: 'ada@lumivex.test', displayName: 'Ada' });
  });
  // Set before the render, so the page starts out behind another window.
  const hasFocus = vi.spyOn(document, 'hasFocus').mockReturnValue(false);
  const screen = await render(<CliAuthScreen />);
  const approve = screen.getByRole('button', { name: 'Approve' });
  await expect.element(approve).toBeVisible();
  const press = () => (approve.element() as HTMLElement).click();
  // The window in front of it has closed.
  await new Promise((resolve) => setTimeout(resolve, IN_FRONT_MS + 100));
  // Focus and click follow each other without a pause, as when one click does both.
  hasFocus.mockReturnValue(true);
  window.dispatchEvent(new Event('focus'));
  press();
  expect(sent).toEqual([]);
  await expect.element(approve).toBeEnabled();
  press();
  await expect.poll(() => sent).toHaveLength(1);
});
