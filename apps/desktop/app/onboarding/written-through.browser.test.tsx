// Somebody writes in an open page as a dialog comes up by itself.
import { type ReactNode, useRef, useState } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { QuietDialog } from '../core/kit/dialogs/quiet-dialog.tsx';
import { I18nProvider } from '../core/words/provider.tsx';
import { type FrameTarget, setEditorFrame } from '../editor/frame/frame-target.ts';
import { takeFrameReport } from '../editor/reports/frame-reports.ts';
import { useWrittenThrough } from './written-through.ts';

/**
 * Tries `useWrittenThrough` in a real `QuietDialog` over an iframe that stands for the editor's
 * page. The frame is registered and has the focus before `News` is drawn, because the hook decides
 * while first drawing whether somebody was writing. What goes to the page ends up in the mock
 * `send`, where `keysSent` finds the keys handed on. The tests follow the keyboard from the frame
 * to the dialog and back.
 */
const dialog = page.getByRole('dialog');
const closed = vi.fn();
const send = vi.fn();
let frame: FrameTarget;

beforeEach(async () => {
  vi.clearAllMocks();
  // It has to be a real iframe: it takes the focus, and the hook asks for `HTMLIFrameElement`.
  frame = Object.assign(document.createElement('iframe'), { send, isReady: true }) as FrameTarget;
  document.body.append(frame);
  setEditorFrame(frame);
  frame.focus();
  await render(<News />);
  await expect.element(dialog).toBeVisible();
});
afterEach(async () => {
  // The hook tells the frame that the dialog is gone as it unmounts, so the frame is taken away
  // only afterwards.
  await cleanup();
  setEditorFrame(null);
  frame.remove();
  document.documentElement.lang = 'en';
});

function News(): ReactNode {
  const [isOpen, setOpen] = useState(true);
  return <I18nProvider>{isOpen && <NewsDialog close={() => setOpen(false)} />}</I18nProvider>;
}

function NewsDialog({ close }: { close(): void }): ReactNode {
  const stage = useRef<HTMLDivElement>(null);
  // Counted apart from `close`, so that the tests can tell one leaving from several.
  const leavesKeyboard = useWrittenThrough(stage, () => {
    closed();
    close();
  });
  return (
    <QuietDialog title="News" onClose={close} isUnasked leavesKeyboard={leavesKeyboard}>
      <div ref={stage}>A scene</div>
    </QuietDialog>
  );
}

/** What follows within a moment goes along: a busy machine types slower than that. */
async function typeAtOnce(keys: string): Promise<void> {
  // Only a real Tab moves the focus, so one at the start goes through `userEvent`. The rest, a
  // later Tab included, are events sent in one go, with no time passing between them.
  const toButton = /^\{Tab\}/;
  if (toButton.test(keys)) await userEvent.keyboard('{Tab}');
  for (const [key, name] of keys.replace(toButton, '').matchAll(/\{(\w+)\}|./g))
    document.activeElement!.dispatchEvent(
      new KeyboardEvent('keydown', { key: name ?? key, bubbles: true, cancelable: true }),
    );
}

const keysSent = () =>
  send.mock.calls.filter(([channel]) => channel === 'toolbar:action').map(([, action]) => action);

test('at first, the keyboard stays in the page: each key is pressed there, and the dialog goes', async () => {
  expect(document.activeElement).toBe(frame);
  expect(send).toHaveBeenCalledWith('shell:popover', { isOpen: true });
  takeFrameReport('close-context-menu', undefined);
  // No polling is needed: the hook closes within `flushSync`, so the dialog is gone when the
  // report has been taken.
  expect([dialog.query(), document.activeElement, closed.mock.calls.length]).toEqual([null, frame, 1]);
  // The page had that key already. Handing it on would write it twice.
  expect(keysSent()).toEqual([]);
});

test.each([
  ['letters and what takes them back', 'en', 'ab{Backspace}c{Backspace}{Backspace}{Backspace}d', '\bd'],
  ['a Backspace before them, and the way to the next cell', 'en', '{Backspace}he{Tab}so', '\bhe\tso'],
  ['letters at a button', 'en', '{Tab}ok', 'ok'],
  ['a space, which might have been for a button', 'en', ' so', ' so'],
  ['keys for an input method', 'ja', 'k', null],
])('once it has the keyboard, it hands on %s', async (_what, lang, keys, sent) => {
  document.documentElement.lang = lang;
  // The hook gives the keyboard away after `NOTICED_MS`, 3000 ms. Keys sent earlier would meet its
  // first listener, which closes and hands nothing on.
  await expect.poll(() => dialog.element().contains(document.activeElement)).toBe(true);
  await typeAtOnce(keys);
  await expect.poll(() => dialog.query()).toBeNull();
  expect([document.activeElement, closed.mock.calls.length]).toEqual([frame, 1]);
  // All keys arrive as one action. In the first row, `ab` less one, `c` and three more Backspaces
  // leave nothing of the new letters and one Backspace over, for what stood there before: `\b`,
  // then `d`.
  expect(keysSent()).toEqual(sent === null ? [] : [{ command: 'pressKeys', value: sent }]);
});

test('whoever presses something in it has it, and goes on writing after Escape', async () => {
  // The press ends the first seconds at once, without the wait for the timer.
  await dialog.getByText('A scene').click();
  expect(dialog.element().contains(document.activeElement)).toBe(true);
  await userEvent.keyboard('{Escape}');
  expect([dialog.query(), document.activeElement]).toEqual([null, frame]);
});
