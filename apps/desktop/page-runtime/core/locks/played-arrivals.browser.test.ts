/*
 * Checks with a script that counts its own runs that inserted markup is started, and only once.
 */
import { expect, test } from 'vitest';
import { openFrame } from '../test-frame.ts';
import { installPlayedArrivals } from './played-arrivals.ts';

test('a game that comes into the open page plays, and is started once', async () => {
  openFrame('<p>x</p>');
  installPlayedArrivals();
  const started = () => document.querySelector('[data-lx-stage]')?.getAttribute('data-started');
  const game = `<div><section data-lx-stage><script>
const root = document.currentScript.parentElement;
root.dataset.started = Number(root.dataset.started ?? 0) + 1;
</script></section></div>`;
  document.body.insertAdjacentHTML('beforeend', game);
  await expect.poll(started).toBe('1');
  // Moving the object adds it to the page again; a second start would make the count 2. The frame
  // awaited below leaves time for that.
  document.body.prepend(document.querySelector('[data-lx-stage]')!);
  document.body.append('y');
  await new Promise(requestAnimationFrame);
  expect(started()).toBe('1');
});
