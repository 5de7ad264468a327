import { createRoot } from 'react-dom/client';
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { CLOSES_AFTER_MS, SendInvitationOverlay } from './send-invitation-overlay.tsx';

afterEach(() => vi.unstubAllGlobals());

test.each([
  ['closes by itself', '', 1],
  ['stays for whoever types the next address', 'ben', 0],
])('after an invitation the dialog %s', async (_what, next, closed) => {
  vi.stubGlobal('fetch', async () => Response.json({}));
  const closing = new Set<() => void>();
  const { setTimeout: later, clearTimeout: never } = window;
  vi.stubGlobal('setTimeout', (run: () => void, ms: number) => {
    if (ms !== CLOSES_AFTER_MS) return later(run, ms);
    closing.add(run);
    return run;
  });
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
  await vi.waitFor(() => expect(field.value).toBe(''));
  if (next) await userEvent.keyboard(next);
  await vi.waitFor(() => expect(field.value).toBe(next));
  for (const close of closing) close();
  expect([onClose.mock.calls.length, field.value]).toEqual([closed, next]);
});
