import { expect, test } from 'vitest';
import { provideLayout } from '../../canvas/start-canvas.ts';
import { openPage } from '../../editing/written-page.ts';
import { installObjectChoice } from './choose-objects.ts';

provideLayout();
installObjectChoice();

test.each([
  ['<p>one</p><video controls></video><p>two</p>', '<p>one</p><p>^two</p>'],
  ['<p>one <video controls></video> two</p>', '<p>one^ two</p>'],
])('Delete takes the player whose controls were just used: %s', (start, end) => {
  const page = openPage(start);
  const player = page.tab.querySelector('video')!;
  player.focus();
  player.dispatchEvent(new KeyboardEvent('keydown', { key: 'Delete', bubbles: true, cancelable: true }));
  expect(page.shown().replaceAll('&nbsp;', ' ')).toBe(end);
});
