import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { openPage } from '../written-page.ts';

/** What the browser tells when another frame gets the keyboard, and when it comes back. */
function leaveFrame(text: HTMLElement): void {
  text.blur();
  window.dispatchEvent(new FocusEvent('blur'));
}

test('a word that was pressed twice is still selected when the shell has had the keyboard meanwhile', async () => {
  openPage('<p>x</p>');
  document.body.innerHTML = '<p data-lumivex-ele-id="p">First line and another.</p>';
  const text = document.querySelector('p')!;
  await userEvent.dblClick(text, { position: { x: 8, y: 8 } });
  expect(getSelection()!.toString().trim()).toBe('First');
  expect(document.activeElement).toBe(text);
  leaveFrame(text);
  window.dispatchEvent(new FocusEvent('focus'));
  expect(document.activeElement).toBe(text);
  await userEvent.keyboard('{ArrowRight},');
  expect(text.textContent).toMatch(/^First ?, ?line/);
});
