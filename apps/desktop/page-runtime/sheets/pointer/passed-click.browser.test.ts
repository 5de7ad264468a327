import { expect, test } from 'vitest';
import { whenGivenUp } from './passed-click.ts';

test.each([
  ['Escape', 0],
  ['another window', 1],
])('a drag that %s ends passes over its own click, and over no later one', async (ending, heard) => {
  const end = new AbortController();
  const button = document.body.appendChild(document.createElement('button'));
  let clicks = 0;
  button.onclick = () => clicks++;
  const send = (type: string) => button.dispatchEvent(new PointerEvent(type, { bubbles: true }));
  whenGivenUp(end.signal, () => end.abort());
  if (ending === 'Escape') dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' }));
  else {
    // There the pointer goes up, too.
    dispatchEvent(new Event('blur'));
    send('pointerdown');
  }
  for (const type of ['pointerup', 'click']) send(type);
  expect(clicks).toBe(heard);
  await new Promise((resolve) => setTimeout(resolve));
  send('click');
  expect(clicks).toBe(heard + 1);
  button.remove();
});
