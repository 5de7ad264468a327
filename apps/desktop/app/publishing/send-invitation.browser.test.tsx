/*
 * Checks when the invitation dialog closes by itself and when it stays for the next address. The
 * first test holds back the answer to the invitation, so that a second address can be typed before
 * it arrives, and then waits out the real closing delay. The second replaces the timer functions,
 * so that typing after a success can be tested without racing against that delay.
 */
import { createRoot } from 'react-dom/client';
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { CLOSES_AFTER_MS, SendInvitationOverlay } from './send-invitation-overlay.tsx';

afterEach(() => vi.unstubAllGlobals());

test('an address that is typed while an invitation is on its way stays, with the dialog', async () => {
  const { promise: answer, resolve } = Promise.withResolvers<Response>();
  // The quota is answered at once; the invitation waits for `resolve`.
  vi.stubGlobal('fetch', (address: string) =>
    String(address).endsWith('/quota') ? Promise.resolve(Response.json({})) : answer,
  );
  const onClose = vi.fn();
  const view = await render(<SendInvitationOverlay token={null} codeless onClose={onClose} />);
  const field = view.getByRole('textbox');
  await field.fill('ada@example.org');
  await userEvent.keyboard('{Enter}');
  await field.fill('ben@example.org');
  resolve(Response.json({}));
  await expect.element(view.getByRole('status')).toHaveTextContent('The invitation is on its way.');
  // 100 ms longer than the closing delay, so a timer that had been started would have fired.
  await new Promise((done) => setTimeout(done, CLOSES_AFTER_MS + 100));
  await expect.element(field).toHaveValue('ben@example.org');
  expect(onClose).not.toHaveBeenCalled();
});

// What is typed after the success, and how often `onClose` is then called.
test.each([
  ['closes by itself', '', 1],
  ['stays for whoever types the next address', 'ben', 0],
])('after an invitation the dialog %s', async (_what, next, closed) => {
  vi.stubGlobal('fetch', async () => Response.json({}));
  const closing = new Set<() => void>();
  // Kept before the stubs go in, for the timers that have nothing to do with closing.
  const { setTimeout: later, clearTimeout: never } = window;
  vi.stubGlobal('setTimeout', (run: () => void, ms: number) => {
    if (ms !== CLOSES_AFTER_MS) return later(run, ms);
    closing.add(run);
    // The callback serves as its own timer id, so `clearTimeout` below can find it in the set.
    return run;
  });
  // `delete` answers false for an id that isn't in the set, and only then is the real function
  // called.
  vi.stubGlobal('clearTimeout', (run: number & (() => void)) => closing.delete(run) || never(run));
  const onClose = vi.fn();
  const root = createRoot(document.body.appendChild(document.createElement('div')));
  onTestFinished(() => root.unmount());
  root.render(<SendInvitationOverlay token={null} codeless onClose={onClose} />);
  const field = await vi.waitFor(() => {
    const found = document.querySelector<HTMLInputElement>('[data-testid="send-invitation"] input');
    expect(found).toBeTruthy();
    return found!;
  });
  field.focus();
  await userEvent.keyboard('ada@example.org{Enter}');
  // The field is emptied just before the closing timer is set in the same step, so from here on
  // the timer is there.
  await vi.waitFor(() => expect(field.value).toBe(''));
  if (next) await userEvent.keyboard(next);
  await vi.waitFor(() => expect(field.value).toBe(next));
  // Fires what is still pending. Typing "ben" has cleared the timer, so the set is empty and
  // `onClose` isn't called.
  for (const close of closing) close();
  expect([onClose.mock.calls.length, field.value]).toEqual([closed, next]);
});
