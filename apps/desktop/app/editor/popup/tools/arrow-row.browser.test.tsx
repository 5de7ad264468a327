/*
 * Plays a row of two buttons and a text field from the keyboard, and notes after each key which
 * element has the focus.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { useArrowRow } from './arrow-row.ts';

function Tools() {
  return (
    <>
      <div {...useArrowRow()}>
        <button type="button">Bold</button>
        <input type="text" aria-label="Size" defaultValue="12" />
        <button type="button">Link</button>
      </div>
      <button type="button">After</button>
    </>
  );
}

test('Tab reaches a row once; arrows go through it, and through the text of a field before they leave it', async () => {
  await render(<Tools />);
  const visited = [];
  const field = page.getByLabelText('Size').element() as HTMLInputElement;
  field.addEventListener('focus', () => field.select());
  // The 3 replaces the selected 12 and leaves the caret behind it. So the next ArrowLeft moves
  // within the text, and only the one after it goes on to Bold.
  for (const key of ['Tab', 'ArrowRight', 'ArrowRight', 'ArrowLeft', '3', 'ArrowLeft', 'ArrowLeft', 'Tab']) {
    await userEvent.keyboard(`{${key}}`);
    const { activeElement: now } = document;
    visited.push(now?.textContent || now?.ariaLabel);
  }
  expect(visited).toEqual(['Bold', 'Size', 'Link', 'Size', 'Size', 'Size', 'Bold', 'After']);
});
