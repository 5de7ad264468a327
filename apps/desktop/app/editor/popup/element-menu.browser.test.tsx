// The card over the page: what closes it, which keys it takes, and what its tools send.
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import type { SingleContextMenu } from '#shared/frame/element-selection.ts';
import '../../core/kit/look.css';
import { signOutBeganAt } from '../../core/session/session.ts';
import type { MenuActions } from '../frame/menu-actions.ts';
import { WebviewContextMenu, type WebviewContextMenuProps } from './element-menu.tsx';

// The promise is handed back, so the next test waits until the card and the window listeners of
// its drag hook are gone.
afterEach(() => cleanup());

const onClose = vi.fn();
const onToolbarAction = vi.fn();
const onAIPromptRun = vi.fn();
const actions: MenuActions = {
  onClose,
  onToolbarAction,
  onAIPromptRun,
  // Anchored at both ends, so just these four names are offered. `image-regen` and
  // `update-options` are refused, and the card then hands its tools no callback for them.
  offers: (choice) => /^(copy|cut|paste|delete)$/.test(choice),
  onAIAction: vi.fn(),
  onClipboardAction: vi.fn(),
  onUpdateOptions: vi.fn(),
};
beforeEach(async () => {
  // Recorded calls are forgotten, but an answer set with mockReturnValue or mockRejectedValue
  // lasts into later tests until one of them sets another.
  vi.clearAllMocks();
  await page.viewport(1000, 700);
});

const heading = {
  tagName: 'h1',
  cssSelector: 'main > h1',
  attributes: {},
  outerHTML: '<h1>Plan</h1>',
  computedStyles: {},
} as unknown as SingleContextMenu;

/**
 * Without `canAsk` the card has no field and starts on its tools. `more` is spread last, so a test
 * can replace any default. With a null anchor no frame is drawn around the element.
 */
const show = (more: Partial<WebviewContextMenuProps> = {}) =>
  render(
    <>
      <div data-fp-panel="">
        <button type="button">A font</button>
      </div>
      <button type="button">Elsewhere</button>
      <WebviewContextMenu
        context={heading}
        actions={actions}
        place={{ pointer: { x: 300, y: 90 }, anchor: null, stage: { l: 0, r: innerWidth }, text: false }}
        hostAtOpen={null}
        features={{ toolbar: true }}
        {...more}
      />
    </>,
  );

/**
 * A dispatched mousedown doesn't move the focus as a real press would, so the tests call focus()
 * where they need it.
 */
const press = (el: Element) => el.dispatchEvent(new MouseEvent('mousedown', { bubbles: true }));
const focused = () => document.activeElement?.getAttribute('aria-label');

test('a press elsewhere and Escape close it, but not those in the font list', async () => {
  const screen = await show();
  const font = screen.getByText('A font').element() as HTMLElement;
  press(font);
  font.focus();
  await userEvent.keyboard('{Escape}');
  expect(onClose).not.toHaveBeenCalled();
  press(screen.getByText('Elsewhere').element());
  expect(onClose).toHaveBeenCalledTimes(1);
  (screen.getByText('Elsewhere').element() as HTMLElement).focus();
  await userEvent.keyboard('{Escape}');
  // onClose is a mock and doesn't take the card away, so the same card hears this Escape too and
  // the count goes on to 2.
  expect(onClose).toHaveBeenCalledTimes(2);
});

test('it is dragged off what it covers by its first line, with the keyboard where it was', async () => {
  const screen = await show({ canAsk: true });
  const card = screen.getByTestId('element-menu').element();
  const left = () => Math.round(new DOMMatrix(getComputedStyle(card).transform).e);
  // The last mousemove, to 900, comes after mouseup and must not count, since the hook has let go
  // by then. The result is false when the mousedown had its default prevented, which the hook does
  // when a drag begins.
  const drag = (el: Element, button = 0) => {
    const writing = document.activeElement;
    const at = { bubbles: true, cancelable: true, button };
    const isFree = el.dispatchEvent(new MouseEvent('mousedown', { ...at, clientX: 300, clientY: 90 }));
    window.dispatchEvent(new MouseEvent('mousemove', { ...at, clientX: 420, clientY: 90 }));
    window.dispatchEvent(new MouseEvent('mouseup', at));
    window.dispatchEvent(new MouseEvent('mousemove', { ...at, clientX: 900, clientY: 90 }));
    expect(document.activeElement).toBe(writing);
    return isFree;
  };
  const line = card.querySelector('.lxp-name')!;
  expect(drag(line, 2)).toBe(true);
  expect(drag(line)).toBe(false);
  // A running animation could override the inline transform in the computed style, so the position
  // is read after it has finished.
  await Promise.all(card.getAnimations().map(({ finished }) => finished));
  await expect.poll(left).toBe(120);
  drag(line);
  // The first drag gave 420 - 300 = 120. The second holds the card at 300 - 120 = 180, and 420 -
  // 180 = 240. It has to wait for the 120 above, because the hook learns its latest shift when it
  // renders.
  await expect.poll(left).toBe(240);
  expect(onClose).not.toHaveBeenCalled();
});

test('it closes when the window loses the keyboard, but not to a file dialog of its own', async () => {
  vi.useFakeTimers();
  const screen = await show({ canAsk: true, materials: () => <input type="file" aria-label="Attach" /> });
  const attach = screen.getByLabelText('Attach').element() as HTMLElement;
  // Keeps the browser from opening a real file dialog, while the click still reaches other
  // listeners.
  attach.addEventListener('click', (event) => event.preventDefault());
  attach.click();
  window.dispatchEvent(new Event('blur'));
  window.dispatchEvent(new Event('focus'));
  window.dispatchEvent(new Event('blur'));
  expect(onClose).not.toHaveBeenCalled();
  vi.advanceTimersByTime(300);
  // The blur right after the focus came back still counted as the dialog's. With 300 ms gone on
  // the faked clock, this one closes the card.
  window.dispatchEvent(new Event('blur'));
  expect(onClose).toHaveBeenCalledOnce();
  vi.useRealTimers();
});

test('while Vyr works on a request the card stays, and it goes with the answer', async () => {
  let answer = () => {};
  // The executor runs at once, so `answer` is the resolver by the time the card is shown. Until it
  // is called the request is pending and the card stays busy.
  onAIPromptRun.mockReturnValue(new Promise<void>((resolve) => (answer = resolve)));
  await show({ canAsk: true });
  await userEvent.keyboard('Shorter please{Enter}');
  expect(onAIPromptRun).toHaveBeenCalledWith('Shorter please', heading, []);
  window.dispatchEvent(new Event('blur'));
  expect(onClose).not.toHaveBeenCalled();
  answer();
  await vi.waitFor(() => expect(onClose).toHaveBeenCalledOnce());
});

test('a request that failed can be sent again', async () => {
  // The rejection ends in the catch of the card's `run`, which lifts the busy state and leaves the
  // text in the field.
  onAIPromptRun.mockRejectedValue(new Error('offline'));
  const screen = await show({ canAsk: true });
  await userEvent.keyboard('Shorter{Enter}');
  const field = screen.getByTestId('popup-prompt');
  await expect.element(field).toHaveValue('Shorter');
  await expect.element(field).not.toHaveAttribute('readonly');
});

test('a request that was begun is there again with the next card; one that was sent is not, and closes no other card', async () => {
  // A selector that no other test uses keeps this request apart from text left behind for the
  // heading.
  const context = { ...heading, cssSelector: '#own' };
  let answer = () => {};
  onAIPromptRun.mockReturnValue(new Promise<void>((resolve) => (answer = resolve)));
  const first = await show({ canAsk: true, context });
  await userEvent.keyboard('Shorter');
  await first.unmount();
  // Somebody thinks better of signing out.
  signOutBeganAt.set(1);
  signOutBeganAt.set(0);
  const second = await show({ canAsk: true, context });
  await expect.element(second.getByTestId('popup-prompt')).toHaveValue('Shorter');
  await userEvent.keyboard('{End} please{Enter}');
  expect(onAIPromptRun).toHaveBeenCalledWith('Shorter please', context, []);
  await second.unmount();
  // The answer comes when its card is already gone. `run` still goes on after its await, and must
  // not call onClose, which could hit a card opened since.
  answer();
  // The text is dropped some time after the answer, so new cards are opened until one starts
  // empty. Each try unmounts its card before the check can throw, so a failed try leaves none
  // behind.
  await vi.waitFor(async () => {
    const third = await show({ canAsk: true, context });
    const field = third.getByTestId('popup-prompt').element() as HTMLTextAreaElement;
    const kept = field.value;
    await third.unmount();
    expect(kept).toBe('');
  });
  expect(onClose).not.toHaveBeenCalled();
});

test('Ctrl+K goes to the field from the tools; without a field it is left alone', async () => {
  const screen = await show({ canAsk: true });
  await screen.getByTestId('popup-more').click();
  await expect.element(screen.getByTestId('element-tools')).toBeVisible();
  await userEvent.keyboard('{Control>}{Shift>}k{/Shift}{/Control}');
  expect(focused()).toBe('More tools');
  await userEvent.keyboard('{Control>}k{/Control}');
  expect(focused()).toBe('Ask Vyr to change it');
  await expect.element(screen.getByTestId('element-tools')).not.toBeInTheDocument();
  // The first card has to go before the second part, or it could still take the key.
  await cleanup();

  await show();
  // Cancelable, because otherwise defaultPrevented would stay false whatever the card did.
  const key = new KeyboardEvent('keydown', { key: 'k', ctrlKey: true, cancelable: true, bubbles: true });
  document.body.dispatchEvent(key);
  expect(key.defaultPrevented).toBe(false);
});

test('Tab and arrows go through the card, and Tab beyond its end closes it', async () => {
  await show();
  const visited = [];
  // There is no field here, so the focus starts on the card itself and the first arrow enters at
  // Copy. Tab then leaves the row of quick actions for the first tool.
  for (const key of ['ArrowDown', 'ArrowRight', 'End', 'Home', 'Tab']) {
    await userEvent.keyboard(`{${key}}`);
    visited.push(focused());
  }
  expect(visited).toEqual(['Copy', 'Cut', 'Delete', 'Copy', 'Style']);
  // The first Tab goes back from Style to Copy, the first stop. The second would leave the card,
  // so it closes.
  await userEvent.keyboard('{Shift>}{Tab}{Tab}{/Shift}');
  expect(onClose).toHaveBeenCalledOnce();
});

test('the card stays inside the window when its tools make it taller', async () => {
  const place = {
    pointer: { x: 300, y: innerHeight - 20 },
    anchor: null,
    stage: { l: 0, r: innerWidth },
    text: false,
  };
  const screen = await show({ canAsk: true, place });
  const bottom = () => screen.getByTestId('element-menu').element().getBoundingClientRect().bottom;
  await screen.getByTestId('popup-more').click();
  // In a window 700 high the pointer is at 680, and the bottom edge may be at 693 at most. It is
  // polled because the card can be placed anew after the tools are drawn.
  await expect.poll(bottom).toBeLessThanOrEqual(innerHeight - 7);
});

test.each([
  ['a column that shows everything', undefined, 'b', 'b'],
  ['a kept value', ['a', 'b'], 'a', 'b'],
  ['a value that is not kept', ['a'], '(blank)', 'a,'],
  ['the only kept value', ['a'], 'a', ''],
])('choosing %s changes what the column shows', async (_, kept, choice, value) => {
  const tableCell = {
    cellSelector: 'td',
    spanRows: 1,
    spanCols: 1,
    gridColumnChoices: ['a', 'b', '', 'x, y'],
    gridFilterOnThisCol: kept,
  };
  const context = { ...heading, tagName: 'td', tableCell } as unknown as SingleContextMenu;
  const screen = await show({ context });
  // Kept values are sent as one text joined by commas, so a value with a comma of its own could
  // not be told from two.
  await expect.element(screen.getByRole('menuitemcheckbox', { name: 'x, y' })).toBeDisabled();
  await screen.getByRole('menuitemcheckbox', { name: choice, exact: true }).click();
  expect(onToolbarAction).toHaveBeenCalledWith({ command: 'gridFilter', value, target: 'td' });
  expect(onClose).toHaveBeenCalledOnce();
});

test('a size is taken on Enter, or at once when it is picked', async () => {
  const screen = await show({ words: { text: 'Plan' } });
  const field = screen.getByRole('combobox', { name: 'Size' });
  await field.fill('');
  await userEvent.type(field, '17,6');
  expect(onToolbarAction).not.toHaveBeenCalled();
  await userEvent.keyboard('{Enter}');
  // The comma is read as a decimal sign, and 17.6 is rounded to 18.
  expect(onToolbarAction).toHaveBeenLastCalledWith({ command: 'fontSize', value: '18px' });
  const input = field.element() as HTMLInputElement;
  // React keeps track of values set on the element itself. The setter of the prototype goes past
  // that, so React sees the following input event as a change.
  Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')!.set!.call(input, '24');
  input.dispatchEvent(new InputEvent('input', { bubbles: true, inputType: 'insertReplacementText' }));
  expect(onToolbarAction).toHaveBeenLastCalledWith({ command: 'fontSize', value: '24px' });
  await userEvent.type(field, 'x{Enter}');
  // With the x in it the text is no size, so Enter sends nothing and the count stays at 2.
  expect(onToolbarAction).toHaveBeenCalledTimes(2);
});
