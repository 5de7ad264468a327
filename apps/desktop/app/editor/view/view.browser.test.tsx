// The zoom control and its keys, and the box for requests about the whole page.
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import '../../core/kit/look.css';
import { useRef } from 'react';
import type { ViewZoomState } from '#shared/frame/frame-channels.ts';
import { PagePrompt } from '../frame/page-prompt.tsx';
import { takeFrameReport } from '../reports/frame-reports.ts';
import { useEditorZoom } from './editor-zoom.ts';
import { ZoomControl } from './zoom-control.tsx';

beforeEach(() => page.viewport(1000, 700));
afterEach(() => cleanup());

const send = vi.fn();
/**
 * Only the newest state that was sent counts here; those sent in between go unseen.
 */
const told = () => send.mock.lastCall?.[1] as ViewZoomState;

/**
 * The holder, the rail, the field and the control share one zoom, so a test can move the focus
 * among them and watch the same state. `mode` is handed on to the hook as it is.
 */
function Editor({ mode }: { mode: ViewZoomState['mode'] }) {
  const holder = useRef<HTMLDivElement>(null);
  const zoom = useEditorZoom(holder, mode, send);
  return (
    <div style={{ position: 'fixed', inset: 0 }}>
      <div ref={holder} style={{ position: 'absolute', inset: 0 }} data-testid="holder" />
      <div data-testid="deck-rail">
        <button type="button">Slide</button>
      </div>
      <input aria-label="Name" />
      <ZoomControl zoom={zoom} />
    </div>
  );
}

/**
 * The label comes first, as a field has no text of its own; an element without a label is known by
 * its text.
 */
const focused = () => document.activeElement?.getAttribute('aria-label') ?? document.activeElement?.textContent;

test('zoom keys hold over the page and its rail, and nowhere else', async () => {
  const screen = await render(<Editor mode="stage" />);
  // The fit is reported as the frame would do it. The steps from there are 0.6, 0.67 and 0.75, and
  // Control+0 leads back to 0.6.
  takeFrameReport('view-zoom:metrics', { fit: 0.6 });
  await expect.poll(() => told().zoom).toBe(0.6);
  await userEvent.keyboard('{Control>}={/Control}');
  await expect.poll(() => told().zoom).toBe(0.67);
  (screen.getByText('Slide').element() as HTMLElement).focus();
  await userEvent.keyboard('{Control>}={/Control}');
  await expect.poll(() => told().zoom).toBe(0.75);
  (screen.getByLabelText('Name').element() as HTMLElement).focus();
  await userEvent.keyboard('{Control>}={/Control}');
  // Without the focus in the field, the open dialog alone can be why the next key does nothing.
  (document.activeElement as HTMLElement).blur();
  const dialog = document.createElement('div');
  dialog.setAttribute('role', 'dialog');
  dialog.setAttribute('aria-modal', 'true');
  document.body.append(dialog);
  await userEvent.keyboard('{Control>}={/Control}');
  dialog.remove();
  // Neither the key in the field nor the one under the dialog may have changed the 0.75. There is
  // no new value to wait for, so this is looked at once, without polling.
  expect(told().zoom).toBe(0.75);
  await userEvent.keyboard('{Control>}0{/Control}');
  await expect.poll(() => told().zoom).toBe(0.6);
});

test('keys and turns of the wheel in the frame change the zoom, around the pointer', async () => {
  const screen = await render(<Editor mode="frame" />);
  takeFrameReport('view-zoom:key', { action: 'in' });
  await expect.poll(() => told()).toMatchObject({ mode: 'frame', zoom: 1.1 });
  for (let turn = 0; turn < 3; turn++) {
    takeFrameReport('view-zoom:wheel', { deltaY: -10, deltaMode: 0, x: 30, y: 40 });
  }
  // Three turns of -10 make -30 together, and the zoom grows by exp(0.3): 1.1 × 1.34986 is about
  // 1.48485. It is compared to five places because factors multiplied one by one may round
  // differently.
  await expect.poll(() => told().zoom).toBeCloseTo(1.1 * Math.exp(0.3), 5);
  expect(told().anchor).toEqual({ x: 30, y: 40 });
  const scale = screen.getByTestId('holder').element().getAttribute('style');
  // The holder must have the very figure that was sent, not a rounded one, or the shell and the
  // page would be drawn at different scales.
  expect(scale).toContain(`--lx-frame-scale: ${told().zoom}`);
});

test('the zoom menu is gone through by keys, and takes any figure', async () => {
  const screen = await render(<Editor mode="frame" />);
  await screen.getByTestId('zoom-level').click();
  const visited = [];
  for (const key of ['ArrowUp', 'ArrowDown', 'End', 'Home', 'ArrowUp']) {
    await userEvent.keyboard(`{${key}}`);
    visited.push(focused());
  }
  // The first ArrowUp ends at the last level, and ArrowDown from there goes round to the first.
  // ArrowUp from the first level leads to the field for a figure of one's own, which is where the
  // 130 is then typed.
  expect(visited).toEqual(['200%', '50%', '200%', '50%', 'Zoom level in percent']);
  await userEvent.keyboard('130{Enter}');
  await expect.element(screen.getByTestId('zoom-level')).toHaveTextContent('130%');
  await screen.getByTestId('zoom-level').click();
  await userEvent.keyboard('{Tab}');
  // Tab closes the menu and leaves the keyboard on what bears the current zoom in its label, so
  // the place isn't lost with the menu.
  expect(focused()).toBe('Zoom: 130%');
  await expect.element(screen.getByRole('menu')).not.toBeInTheDocument();
});

test('the zoom control floats where a line ends, clear of what does so already', async () => {
  const taken = document.createElement('div');
  taken.dataset.lxFloats = 'several';
  taken.style.cssText = 'position: fixed; inset-inline-end: 16px; bottom: 16px; width: 40px; height: 40px';
  document.body.append(taken);
  // The box takes 16 to 56 pixels from the edge where a line ends, and the pill is expected 10
  // further on, at 66. With a width of 132 its left side is at 1000 - 66 - 132 = 802 from left to
  // right, and at 66 from right to left.
  for (const [dir, left] of [
    ['ltr', 1000 - 66 - 132],
    ['rtl', 66],
  ] as const) {
    document.documentElement.dir = dir;
    const screen = await render(<Editor mode="frame" />);
    const pill = () => screen.getByTestId('zoom-pill').element().getBoundingClientRect();
    await expect.poll(() => pill().left).toBe(left);
    // The pill of one direction has to go before the next is drawn, or two would have the same
    // test id.
    await cleanup();
  }
  // The direction and the box are set on the document by hand, so unmounting doesn't undo them for
  // the tests that follow.
  document.documentElement.removeAttribute('dir');
  taken.remove();
});

test('a document that fits goes on fitting while the window changes', async () => {
  const screen = await render(<Editor mode="frame" />);
  takeFrameReport('view-zoom:metrics', { docW: 800, viewW: 1000 });
  await screen.getByTestId('zoom-level').click();
  await screen.getByRole('menuitemradio', { name: 'Fit' }).click();
  // 1000 / 800 is 1.25.
  await expect.poll(() => told().zoom).toBe(1.25);
  await page.viewport(900, 700);
  // At a zoom of 1.25, a view of 720 is the 900 of the new window, and 900 / 800, by the
  // document's first width, is 1.125. The two new figures divided by each other would give 1.
  takeFrameReport('view-zoom:metrics', { docW: 720, viewW: 720 });
  await expect.poll(() => told().zoom).toBe(1.125);
});

test('the page prompt completes, sends, and keeps a text that Escape would lose', async () => {
  // The first request is refused and later ones are accepted, so the same text is sent twice: it
  // stays after the first Enter and goes after the second.
  const onAIPageEdit = vi.fn(() => true).mockReturnValueOnce(false);
  const outside = vi.fn();
  window.addEventListener('keydown', outside);
  const screen = await render(<PagePrompt isBusy={false} onAIPageEdit={onAIPageEdit} />);
  const field = screen.getByRole('textbox');
  await field.click();
  await userEvent.keyboard('Make the whole page sh{Escape}');
  await expect.element(field).toHaveFocus();
  await userEvent.keyboard('{ArrowRight}');
  await expect.element(field).toHaveValue('Make the whole page shorter');
  await userEvent.keyboard('{Enter}');
  expect(onAIPageEdit).toHaveBeenCalledWith('Make the whole page shorter');
  // Nothing came of it.
  await expect.element(field).toHaveValue('Make the whole page shorter');
  await userEvent.keyboard('{Enter}');
  await expect.element(field).toHaveValue('');
  // With nothing in the field, Enter sends no request, so the count stays at two, and Escape may
  // leave because no text is lost.
  await userEvent.keyboard('{Enter}{Escape}');
  expect(onAIPageEdit).toHaveBeenCalledTimes(2);
  await expect.element(field).not.toHaveFocus();
  // The listener is on the window in the bubbling phase, so this holds only if the keys typed in
  // the prompt are stopped on their way up.
  expect(outside).not.toHaveBeenCalled();
  window.removeEventListener('keydown', outside);
});

test('a request for the whole page that isn’t sent yet is there again after the page was left', async () => {
  const box = <PagePrompt isBusy={false} onAIPageEdit={vi.fn()} />;
  const left = await render(box);
  await left.getByRole('textbox').fill('Make the tone warmer');
  await left.unmount();
  const field = (await render(box)).getByRole('textbox');
  await expect.element(field).toHaveValue('Make the tone warmer');
  // The text outlives the component, so it is emptied here, or a prompt drawn later could begin
  // with it.
  await field.fill('');
});
