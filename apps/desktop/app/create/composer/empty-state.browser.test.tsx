import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { EmptyState } from './empty-state.tsx';
import { forgetStreamRequest, keepStreamRequest } from './request-recall.ts';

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

test('a request that comes back is still of the kind that was chosen for it', async () => {
  keepStreamRequest({ text: 'Sales by month', kind: 'sheet' });
  const make = vi.fn();
  const ways = { onOpenFile() {}, onImportProject() {}, onAICreate: make };
  const kinds = ['document', 'sheet'] as const;
  const screen = await render(
    <EmptyState canAsk aiBusy={false} kinds={kinds} onboardingPrompt="Sales by month" {...ways} />,
  );
  await screen.getByRole('textbox').click();
  await userEvent.keyboard('{Control>}{Enter}{/Control}');
  expect(make).toHaveBeenCalledWith('Sales by month', 'sheet');
});

test('what is written below a finished run is in the next composer, however the person leaves it', async () => {
  const ways = {
    canAsk: true,
    aiBusy: false,
    kinds: [],
    onOpenFile() {},
    onImportProject() {},
    onAICreate() {},
  };
  const stream = await render(<EmptyState composerEmbedded {...ways} />);
  await stream.getByRole('textbox').fill('And a menu for');
  await stream.unmount();
  const home = await render(<EmptyState {...ways} />);
  await expect.element(home.getByRole('textbox')).toHaveValue('And a menu for');
  await home.unmount();
  const next = await render(<EmptyState composerEmbedded {...ways} />);
  await expect.element(next.getByRole('textbox')).toHaveValue('And a menu for');
});

test('a text that is longer than a request can be doesn’t lose its end without a word', async () => {
  const ways = { onOpenFile() {}, onImportProject() {}, onAICreate() {} };
  const composer = (text: string) => (
    <EmptyState key={text.length} canAsk aiBusy={false} kinds={[]} onboardingPrompt={text} {...ways} />
  );
  const screen = await render(composer('A long report'));
  const told = screen.getByText(/8,000 characters fit/);
  await expect.element(told).not.toBeInTheDocument();
  await screen.rerender(composer('word '.repeat(2000)));
  await expect.element(told).toBeVisible();
});

test('below a finished run a longer text is cut where it is pasted, and the person is told', async () => {
  const ways = { canAsk: true, aiBusy: false, onOpenFile() {}, onImportProject() {}, onAICreate() {} };
  const screen = await render(<EmptyState composerEmbedded kinds={[]} {...ways} />);
  const field = screen.getByRole('textbox');
  await field.click();
  document.execCommand('insertText', false, 'word '.repeat(2000));
  await expect.element(screen.getByText(/8,000 characters fit/)).toBeVisible();
  await expect.element(field).toHaveValue('word '.repeat(1600));
});
