/*
 * Tests the request field in a real browser, since key events, composition and measured heights
 * are what matters here. `Field` holds the text, `field` finds the textarea in the page, and
 * `press` sends it an Enter key.
 */
import { useState } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import '../look.css';
import { RequestField, type RequestFieldProps } from './request-field.tsx';

afterEach(async () => {
  // Unmounts first, then gives `CSS.supports` its own behaviour back, so that the next test
  // doesn't inherit the mocked answer.
  await cleanup();
  vi.restoreAllMocks();
});

/**
 * The field is controlled, so something must keep its value, or typed text wouldn't stay. `value`
 * and `onChange` come after the spread and win over the same props from a test.
 */
function Field(props: Partial<RequestFieldProps>) {
  const [value, setValue] = useState('');
  return <RequestField {...props} value={value} onChange={({ target }) => setValue(target.value)} />;
}

const field = () => document.querySelector('textarea')!;
/**
 * Returns what `dispatchEvent` does: false once a handler has prevented the default, which here
 * means that no new line begins. This needs `cancelable`, and React hears the event only because
 * it bubbles.
 */
const press = (more: KeyboardEventInit) =>
  field().dispatchEvent(
    new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true, ...more }),
  );

test('Enter sends once, and neither with Shift, while a word is composed nor where the place has taken it', async () => {
  const onSend = vi.fn();
  let isTaken = false;
  const onKeyDown = vi.fn((event: { preventDefault(): void }) => isTaken && event.preventDefault());
  await render(<Field onSend={onSend} onKeyDown={onKeyDown} />);
  press({ isComposing: true });
  expect(onKeyDown).not.toHaveBeenCalled();
  press({ shiftKey: true });
  isTaken = true;
  press({});
  expect(onSend).not.toHaveBeenCalled();
  isTaken = false;
  expect(press({})).toBe(false);
  // A key that is held down begins no new lines, either.
  expect(press({ repeat: true })).toBe(false);
  expect(onSend).toHaveBeenCalledOnce();
});

test.each([true, false])(
  'it grows with its text and shrinks again; the browser can do it by itself: %s',
  async (can) => {
    // With false, the component must set the height itself, and the inline `fixed` below keeps the
    // browser from helping. The last step proves that the old height is released before measuring,
    // else the field would stay three lines tall.
    vi.spyOn(CSS, 'supports').mockReturnValue(can);
    await render(<Field />);
    if (!can) field().style.setProperty('field-sizing', 'fixed');
    await userEvent.fill(field(), 'one');
    const low = field().offsetHeight;
    await userEvent.fill(field(), 'one\ntwo\nthree');
    expect(field().offsetHeight / low).toBeCloseTo(3, 1);
    await userEvent.fill(field(), 'one');
    expect(field().offsetHeight).toBe(low);
  },
);
