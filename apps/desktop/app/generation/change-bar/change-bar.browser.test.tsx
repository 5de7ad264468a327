// The bar as a person uses it: real keys in a real field.
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { setDeviceRoutes } from '../../core/ai/ai-routing.ts';
import { unsentText } from '../../core/form/unsent-text.ts';
import { NoticeHost } from '../../core/kit/notices/notice-host.tsx';
import { currentNotices, showToast } from '../../core/kit/notices/notices.ts';
import { returnedRequest } from '../page-edit/edit-run.ts';
import { PageChangeBar } from './change-bar.tsx';
import { DockedChangeBar, openWidthIn } from './docked-bar.tsx';
import { barBoxOver } from './placement.ts';
import { nextTyping, typingOf, withPhrases } from './typed-phrases.tsx';
import { loadPageChangeBarVariant, OVERRIDE_KEY } from './variant.ts';

/**
 * Runs the floating and the docked bar in a real browser, and checks placement, typed phrases and
 * the loading of the variant as plain functions. The bars share state that outlives a render: the
 * returned request, unsent text by page, notices and localStorage. Hooks around each test reset
 * part of it, and some tests tidy up the rest themselves. Fixed waits are there to prove that
 * something does not happen; what should happen is polled for.
 */
const onSubmit = vi.fn();
const ROW_NUMBERS_PX = 46;
/**
 * Extra props are spread last and so replace the defaults. Tests of the docked bar take only the
 * .props of this element.
 */
const bar = (more: object = {}) => (
  <PageChangeBar
    filePath="ws/a.html"
    phrases={['Make it shorter', 'Translate it into…']}
    isBusy={false}
    aimed={null}
    onUnaim={() => {}}
    onSubmit={onSubmit}
    {...more}
  />
);

// A request returned in one test would otherwise turn up in the field of the next.
beforeEach(() => {
  setDeviceRoutes({ manifest: { calls: {} }, deviceModelReady: false });
  returnedRequest.set(null);
});
afterEach(() => {
  vi.clearAllMocks();
  vi.unstubAllGlobals();
  localStorage.removeItem(OVERRIDE_KEY);
});

it('types out what could be asked, takes it by Tab, and sends it once', async () => {
  const screen = await render(bar());
  const field = screen.getByRole('textbox');
  await field.click();
  await expect.element(screen.getByText('Make', { exact: false })).toBeInTheDocument();
  await userEvent.keyboard('{Tab}');
  await expect.element(field).toHaveValue('Make it shorter');
  // The second Enter comes right behind the first and must not send again, nor may it swallow the
  // letters that follow.
  await userEvent.keyboard('{Enter}{Enter}and');
  await expect.poll(() => onSubmit.mock.calls).toEqual([['Make it shorter']]);
  // What was typed while the request left begins the next one.
  await expect.element(field).toHaveValue('and');
  // Escape works in two steps: the first empties the field and keeps the keyboard there, the
  // second lets go of it.
  await userEvent.keyboard('{Escape}');
  await expect.element(field).toHaveValue('');
  await expect.element(field).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.element(field).not.toHaveFocus();
});

it('says so when a text is longer than a request can be', async () => {
  const screen = await render(bar());
  const told = () =>
    currentNotices().toasts.filter(({ message }) => /4,000 characters fit/.test(message)).length;
  await screen.getByRole('textbox').fill('Shorter');
  expect(told()).toBe(0);
  // Five characters 800 times make exactly 4,000, the field's maxLength, so reaching the limit is
  // enough for the notice.
  await screen.getByRole('textbox').fill('word '.repeat(800));
  expect(told()).toBe(1);
});

it('gives a request back, and never sends it to another page', async () => {
  const screen = await render(bar());
  const field = screen.getByRole('textbox');
  await field.fill('Shorter');
  // The other page is there before the request has left.
  field.element().dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }));
  await screen.rerender(bar({ filePath: 'ws/b.html' }));
  // Long enough for a delayed send to show itself; without the wait, the next check could pass too
  // early.
  await new Promise((resolve) => setTimeout(resolve, 400));
  expect(onSubmit).not.toHaveBeenCalled();
  // The request comes back under the page it was written for, although the bar now belongs to
  // another.
  expect(returnedRequest.get()).toEqual({ pagePath: 'ws/a.html', prompt: 'Shorter' });
});

it('keeps what was typed for when the page is loaded again, until it is sent', async () => {
  const screen = await render(bar());
  await screen.getByRole('textbox').fill('Half as long');
  await expect.poll(() => unsentText('page ws/a.html')).toBe('Half as long');
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => unsentText('page ws/a.html')).toBe('');
});

it('has a request again before the next one, which somebody has begun to type', async () => {
  const screen = await render(bar());
  const field = screen.getByRole('textbox');
  await field.fill('and in bold');
  returnedRequest.set({ pagePath: 'ws/a.html', prompt: 'Make it shorter' });
  await expect.element(field).toHaveValue('Make it shorter and in bold');
  // Unsent text is kept by page path, and other tests use the same path, so nothing may stay
  // behind.
  await field.fill('');
});

it('shows a request that came back at the foot of a sheet, and leaves the keyboard where somebody writes', async () => {
  const screen = await render(
    <>
      <input aria-label="Cell" />
      <DockedChangeBar {...bar().props} />
    </>,
  );
  const cell = screen.getByRole('textbox', { name: 'Cell' });
  await cell.click();
  returnedRequest.set({ pagePath: 'ws/a.html', prompt: 'Shorter' });
  const field = screen.getByTestId('docked-change-bar').getByRole('textbox');
  await expect.element(field).toHaveValue('Shorter');
  // Longer than the 40 ms after which an opened dock takes the focus, so a wrongly taken keyboard
  // would be noticed.
  await new Promise((resolve) => setTimeout(resolve, 100));
  await expect.element(cell).toHaveFocus();
  // Folded and pressed, it takes the keyboard.
  await field.click();
  // The first Escape clears the returned text, the second leaves the field and folds the dock,
  // which brings its button back.
  await userEvent.keyboard('{Escape}{Escape}');
  await screen.getByTestId('docked-change-bar').getByRole('button').click();
  await expect.element(field).toHaveFocus();
});

it('folds at the foot of a sheet once a request has left, but never under somebody who types the next one', async () => {
  const screen = await render(<DockedChangeBar {...bar().props} />);
  const dock = screen.getByTestId('docked-change-bar');
  const field = dock.getByRole('textbox');
  await dock.getByRole('button').click();
  await expect.element(field).toHaveFocus();
  // Right after the first one has left: on a busy machine, keys would come when the bar has long folded.
  onSubmit.mockImplementationOnce(() =>
    setTimeout(() => document.execCommand('insertText', false, 'And in bold')),
  );
  await userEvent.keyboard('Shorter{Enter}');
  await expect.poll(() => onSubmit.mock.calls).toEqual([['Shorter']]);
  // Outlasts the 700 ms after which the dock folds. By then its timer has found text in the field
  // and left the bar open.
  await new Promise((resolve) => setTimeout(resolve, 1000));
  await expect.element(field).toHaveValue('And in bold');
  await expect.element(field).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  // Nothing is typed after this second request, so the timer finds an empty field and folds the
  // bar.
  await expect.element(field).not.toBeInTheDocument();
  expect(onSubmit).toHaveBeenLastCalledWith('And in bold');
});

it('leaves the numbers of a sheet’s rows in sight', async () => {
  const screen = await render(
    <div className="lx-main-sheet" style={{ position: 'fixed', inset: 0 }}>
      <div className="sb-bar" />
      <DockedChangeBar {...bar().props} />
    </div>,
  );
  const { left } = screen.getByTestId('docked-change-bar').element().getBoundingClientRect();
  expect(left).toBeGreaterThan(ROW_NUMBERS_PX);
});

it('is never covered by a notice that was there before it', async () => {
  // An endless duration keeps the notice from leaving by itself, which could also change the lift
  // being measured.
  const notice = showToast('Vyr has changed “Plan”.', { durationMs: Number.POSITIVE_INFINITY });
  const screen = await render(<NoticeHost />);
  const lift = () =>
    document.querySelector<HTMLElement>('.ds-toasts')!.style.getPropertyValue('--ds-toast-lift');
  expect(lift()).toBe('0px');
  await screen.rerender(
    <>
      <NoticeHost />
      <div style={{ position: 'fixed', insetInline: 0, bottom: 0 }}>
        <DockedChangeBar {...bar().props} />
      </div>
    </>,
  );
  await expect.poll(lift).not.toBe('0px');
  // Notices are kept outside the rendered tree, so this one would outlive the test.
  notice.dismiss();
});

it('asks about the selected part, and can be turned to the whole page', async () => {
  const [onSubmitTarget, onUnaim] = [vi.fn(), vi.fn()];
  // Both aimed and onSubmitTarget are needed; with either missing, the bar would treat the request
  // as one for the whole page.
  const screen = await render(
    bar({ aimed: { kind: 'text', label: 'three words here' }, onSubmitTarget, onUnaim }),
  );
  await screen.getByRole('textbox').fill('Shorter');
  await userEvent.keyboard('{Enter}');
  expect(onSubmitTarget).toHaveBeenCalledWith('Shorter');
  await screen.getByRole('button', { name: 'Change the whole page instead' }).click();
  expect(onUnaim).toHaveBeenCalled();
});

it('stands clear of the page’s corners, and beside them on a narrow page', () => {
  // Of 1000 pixels, 120 are reserved on each side. The remaining 760 are capped at 480, and 100 +
  // (1000 - 480) / 2 gives a left of 360. An aimed bar is capped at 600.
  expect(barBoxOver({ left: 100, width: 1000 }, null)).toMatchObject({ left: 360, width: 480, wideWidth: 600 });
  // Only 60 pixels would remain between the reserves, under the 300 needed, so the bar moves to
  // the edge: 12 pixels in, and 300 - 12 - 120 = 168 wide.
  expect(barBoxOver({ left: 0, width: 300 }, null)).toMatchObject({ left: 12, width: 168, narrow: true });
  const shown = barBoxOver({ left: 0, width: 900 }, null);
  // A page without width, such as a hidden one, keeps the very same box; toBe checks identity, not
  // just equal numbers.
  expect(barBoxOver({ left: 0, width: 0 }, shown)).toBe(shown);
  // A row of 1000 reaches the upper limit of 520. At 300, the minimum of 260 wins over 300 - 48 =
  // 252. At 200 even that minimum doesn't fit, so 200 - 16 = 184 is used.
  expect([openWidthIn(1000), openWidthIn(300), openWidthIn(200)]).toEqual([520, 260, 184]);
});

it('takes the old letters away before it types another list', () => {
  let typing = typingOf(['abc']);
  for (let i = 0; i < 2; i++) typing = nextTyping(typing)!.next;
  typing = withPhrases(typing, ['xyz']);
  const seen: string[] = [];
  // Steps until the first letter of the new phrase stands there, noting what is visible after each
  // step. No letter of "xyz" may show before those of "abc" are gone.
  while (typing.letters !== 1 || typing.current !== 'xyz') {
    typing = nextTyping(typing)!.next;
    seen.push(typing.current.slice(0, typing.letters));
  }
  expect(seen).toEqual(['a', '', '', 'x']);
});

it('is there when the service says so, and asks again after a failure', async () => {
  // Each fetch takes the next answer from the queue, the failure first. The second call can only
  // get its answer if the failed one was not remembered.
  const answers = [Response.error(), Response.json({ pageChangeBarVariant: 'control' })];
  vi.stubGlobal('fetch', async () => answers.shift());
  expect(await loadPageChangeBarVariant('ada')).toBe(null);
  expect(await loadPageChangeBarVariant('ada')).toBe('bar');
  // Both answers are used up by now, so the value in localStorage has to decide, even over what
  // was loaded before.
  localStorage.setItem(OVERRIDE_KEY, 'control');
  expect(await loadPageChangeBarVariant('ada')).toBe('control');
});
