/*
 * Renders the connection notice in a real browser and checks where it stands, what it says and
 * what it sends to the editor's frame. The tests set the shared stores directly instead of cutting
 * a connection, then wait for the notice to follow. Positions are measured on the laid-out page,
 * which is why the style sheets are imported too. What a test changes in those stores has to be
 * put back, as the next one starts from it.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { branding, setBranding } from '../../../core/account/branding.ts';
import { TOAST_EDGE, toastLift } from '../../../core/kit/place/toast-lift.ts';
import { type FrameTarget, setEditorFrame } from '../../../editor/frame/frame-target.ts';
import { takeFrameReport } from '../../../editor/reports/frame-reports.ts';
import type { DeskPage } from '../../../editor/shell-frame/desk-page.ts';
import { pageBars } from '../page-bars.tsx';
import { NOT_SAVED_YET, saveState } from '../saving/save-status.ts';
import { connectionFacts } from './connection-facts.ts';
import { ConnectionLine } from './connection-line.tsx';
import '../../../core/kit/look.css';
import '../../../editor/shell-frame/page-desk.css';
import '../../app.css';

// Vitest lifts this call above the imports, so `pageBars` already gets these plain tools when it
// is loaded.
vi.mock('../open-page-bars.tsx', () => ({ OpenPageBars: () => <div data-testid="tools">Undo</div> }));

afterEach(async () => {
  connectionFacts.update((facts) => ({ ...facts, online: true }));
  await cleanup();
});

test('on a phone, the notice comes and goes without moving the page or its tools', async () => {
  await page.viewport(390, 700);
  await render(
    <div className="app">
      <header className="sh-bar" style={{ height: 52 }} />
      <div className="app-body">
        <div className="lx-main-sheet">
          {pageBars({} as DeskPage)}
          <div data-testid="page" style={{ flex: 1 }} />
        </div>
      </div>
      <ConnectionLine />
    </div>,
  );
  const tools = page.getByTestId('tools');
  await expect.element(tools).toBeVisible();
  // Only the upper edges are compared: the page may become shorter to make room for the notice,
  // but neither it nor the tools may shift.
  const tops = () =>
    [page.getByTestId('page'), tools].map((part) => part.element().getBoundingClientRect().top);
  const before = tops();
  // The page begins right under the 52 pixels of the header, so nothing else takes up room above
  // it.
  expect(before[0]).toBe(52);
  connectionFacts.update((facts) => ({ ...facts, online: false }));
  const notice = page.getByTestId('connection-notice');
  await expect.element(notice).toBeVisible();
  expect(tops()).toEqual(before);
  const { top, bottom } = notice.element().getBoundingClientRect();
  // From top to bottom, the order is page, notice, tools, and none may cover the next.
  expect(page.getByTestId('page').element().getBoundingClientRect().bottom).toBeLessThanOrEqual(top);
  expect(bottom).toBeLessThanOrEqual(before[1]!);
});

test('a message at the foot of the window rises above the notice', async () => {
  await page.viewport(800, 600);
  await render(<ConnectionLine />);
  // With nothing to avoid, a message isn't lifted at all; this also shows that no earlier notice
  // is still counted.
  expect(toastLift()).toBe(0);
  connectionFacts.update((facts) => ({ ...facts, online: false }));
  const notice = page.getByTestId('connection-notice');
  await expect.element(notice).toBeVisible();
  const { top } = notice.element().getBoundingClientRect();
  // The left side is where the lower edge of a message comes to stand. In a window 600 high with a
  // notice whose top is at 540, edge and lift together must be more than 60.
  expect(innerHeight - TOAST_EDGE - toastLift()).toBeLessThan(top);
});

test('where nobody may write without a connection, the page is closed until it is back', async () => {
  const sent: unknown[][] = [];
  // An iframe whose `send` only keeps its arguments, so that the messages to the editor can be
  // read in their order.
  const frame = Object.assign(document.createElement('iframe'), {
    send: (...message: unknown[]) => void sent.push(message),
  }) as unknown as FrameTarget;
  document.body.append(frame);
  setEditorFrame(frame);
  const before = branding();
  // The branding is shared as well, so the value from before is kept and set again at the end.
  setBranding({ ...before, allowOfflineEditing: true });
  await render(<ConnectionLine />);
  const notice = page.getByTestId('connection-notice');
  const cut = (isCut: boolean) => connectionFacts.update((facts) => ({ ...facts, online: !isCut }));
  cut(true);
  // Writing is still allowed here, so the page isn't closed and nothing is sent yet.
  await expect.poll(() => notice.element().textContent).toContain('New changes are saved');
  setBranding({ ...before, allowOfflineEditing: false });
  await expect.poll(() => notice.element().textContent).toContain('paused');
  // Waiting for "paused" comes first, as the line listens for this report only while the page is
  // paused.
  takeFrameReport('frame:ready', {} as never);
  cut(false);
  // The first `true` comes from the pause, the second answers the frame that has just become
  // ready, and `false` follows the return of the connection.
  await expect
    .poll(() => sent.map(([, state]) => (state as { readOnly: boolean }).readOnly))
    .toEqual([true, true, false]);
  setBranding(before);
  setEditorFrame(null);
  frame.remove();
});

test('after a save was refused for good, nobody is told that it is tried again', async () => {
  saveState.set({ ...NOT_SAVED_YET, status: 'error', failedAt: 1 });
  connectionFacts.update((facts) => ({ ...facts, saveStuck: true }));
  await render(<ConnectionLine />);
  const notice = page.getByTestId('connection-notice');
  // The words of the button come right after the first sentence, so no sentence about further
  // tries can stand between them.
  await expect.element(notice).toHaveTextContent('Your last changes couldn’t be saved yet. Try now');
  // Only the status differs now, and that alone brings the other sentence back.
  saveState.set({ ...NOT_SAVED_YET, status: 'retrying', failedAt: 1 });
  await expect.poll(() => notice.element().textContent).toContain('keep trying');
  // `afterEach` puts back only `online`, so this test has to clear what else it has set.
  connectionFacts.update((facts) => ({ ...facts, saveStuck: false }));
  saveState.set(NOT_SAVED_YET);
});
