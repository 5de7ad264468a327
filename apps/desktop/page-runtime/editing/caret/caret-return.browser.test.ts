import { expect, onTestFinished, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { beginFrame } from '../../core/frame/test-mode.ts';
import { installSelectionMessages } from '../../core/selection/element-selection.ts';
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

test('whoever presents a slide on which they were writing goes on there afterwards', async () => {
  const { hear } = openPage('<p>x</p>');
  installSelectionMessages();
  document.body.innerHTML = '<h2 data-lumivex-ele-id="h">One here</h2>';
  const title = document.querySelector('h2')!;
  await userEvent.dblClick(title);
  await userEvent.keyboard('{End}');
  leaveFrame(title);
  hear('selection:clear');
  window.dispatchEvent(new FocusEvent('focus'));
  await userEvent.keyboard(', too');
  expect(title.textContent).toBe('One here, too');
});

test.each(['writes', 'has moved the page since, to read on', 'has ended the editing'])(
  'on a phone, a menu that closes brings the keys up only for who was writing: somebody %s',
  async (now) => {
    const { tab, hear } = openPage('<p>x^</p>');
    beginFrame({ touch: true });
    onTestFinished(() => beginFrame());
    leaveFrame(tab);
    if (/moved/.test(now)) tab.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
    if (/ended/.test(now)) hear('mobile-editing:set', { engaged: false });
    await new Promise((rest) => setTimeout(rest, 100));
    hear('doc:caret-return');
    expect(document.activeElement).toBe(now === 'writes' ? tab : document.body);
  },
);
