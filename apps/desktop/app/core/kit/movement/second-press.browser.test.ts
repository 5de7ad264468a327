/*
 * Double-clicks in a real browser with the `mousedown` listener installed: once where both presses
 * hit the same word, once where the first click swaps the screen.
 */
import { expect, onTestFinished, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { installSecondPress } from './second-press.ts';

test('a double click selects a word, but none of a screen that its first press opened', async () => {
  onTestFinished(installSecondPress());
  document.body.innerHTML = '<p>Harbour</p>';
  await userEvent.dblClick(document.querySelector('p')!);
  expect(String(getSelection())).toBe('Harbour');

  getSelection()!.empty();
  document.body.innerHTML = '<button>Open</button>';
  const door = document.querySelector('button')!;
  // The first click removes the button, so the second press has another target and its selecting
  // is prevented.
  door.onclick = () => (document.body.innerHTML = '<p>Harbour fair</p>');
  const { x, y } = door.getBoundingClientRect();
  await userEvent.dblClick(document.body, { position: { x: x + 5, y: y + 5 } });
  expect(document.body.textContent).toBe('Harbour fair');
  expect(String(getSelection())).toBe('');
});
