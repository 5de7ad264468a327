import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { provideLayout } from '../../canvas/start-canvas.ts';
import { selectedElement } from '../../core/selection/selected-element.ts';
import { openPage } from '../../editing/written-page.ts';
import { installObjectChoice } from './choose-objects.ts';
import { changeMediaSource } from './edit-source.ts';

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

test('a picture that is marked by keyboard is selected, and can be described', async () => {
  const page = openPage('<p>one^<img src="a.png" alt="a"> two</p>');
  const picture = page.tab.querySelector('img')!;
  await userEvent.keyboard('{Shift>}{ArrowRight}{/Shift}');
  await vi.waitFor(() => expect(selectedElement).toBe(picture));
  const selector = '[data-lx-doc-tab] img';
  changeMediaSource({ command: 'changeMediaSource', value: JSON.stringify({ alt: 'A harbour', selector }) });
  expect([picture.alt, picture.getAttribute('src')]).toEqual(['A harbour', 'a.png']);
  await userEvent.keyboard('{Shift>}{ArrowRight}{/Shift}');
  expect([selectedElement, getSelection()!.toString()]).toEqual([null, ' ']);
});
