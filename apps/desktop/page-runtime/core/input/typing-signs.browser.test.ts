import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { installTypingSigns } from './typing-signs.ts';

const told = vi.hoisted(() => vi.fn());
vi.mock(import('../frame/host-link.ts'), async (original) => ({ ...(await original()), postToHost: told }));

test('whoever types is told of once a second, also where the page keeps its keys to itself', async () => {
  installTypingSigns();
  document.body.innerHTML = '<input>';
  const field = document.querySelector('input')!;
  field.addEventListener('keydown', (event) => event.stopImmediatePropagation());
  field.dispatchEvent(new KeyboardEvent('keydown', { key: 'a', bubbles: true }));
  expect(told).not.toHaveBeenCalled();

  field.focus();
  await userEvent.keyboard('several words');
  expect(told.mock.calls).toEqual([['person:typing']]);
  await new Promise((resolve) => setTimeout(resolve, 1000));
  await userEvent.keyboard('more');
  expect(told).toHaveBeenCalledTimes(2);
  await userEvent.keyboard('{Escape}');
  await expect.poll(() => told.mock.lastCall).toEqual(['person:escape']);
});
