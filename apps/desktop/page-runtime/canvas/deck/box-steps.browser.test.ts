/*
 * Drives the slide keyboard steps in a real browser page and checks what ends up selected, opened
 * or written. Each test writes a one-slide presentation into the body, refreshes the shell so that
 * the slide is on stage, then sends keys. The tests share module state and the document's
 * listeners, so order matters: the key handler installed in the first one serves those after it.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { setDeckShellOn } from '../../core/frame/frame-state.ts';
import { selectElementForEdit } from '../../core/selection/element-selection.ts';
import { selectedElement } from '../../core/selection/selected-element.ts';
import { editingElement } from '../../editing/session/editing-state.ts';
import { stopTextEditing } from '../../editing/session/text-session.ts';
import { openPage } from '../../editing/written-page.ts';
import { refreshDeckShell } from '../deck-shell.ts';
import { drawing } from '../drawing/open-drawing.ts';
import { leaveDrawEdit } from '../drawing/reporting.ts';
import { installBoxSteps } from './box-steps.ts';
import { hydratePlaceholderBoxes } from './placeholders.ts';

test('Tab leads from box to box of the slide and out of it, Enter and Escape into the words and back', () => {
  const { hear } = openPage('');
  // Text editing left open would make the key handler ignore every key.
  stopTextEditing();
  installBoxSteps();
  setDeckShellOn(true);
  const box = (words: string) => `<div data-lumivex-box><p>${words}</p></div>`;
  document.body.innerHTML = `<main data-lx-visual="presentation@v1"><section data-lumivex-slide data-lumivex-canvas>${box('one')}${box('two')}</section></main>`;
  refreshDeckShell();
  // Has to follow the new body: this message adds the element that is read out, and replacing the
  // body would remove it.
  hear('deck:configure', { enabled: true });
  const press = (key: string, shiftKey = false) => {
    const target = editingElement ?? document.body;
    target.dispatchEvent(new KeyboardEvent('keydown', { key, shiftKey, bubbles: true, cancelable: true }));
    const spoken = document.querySelector('[aria-live]')?.textContent;
    // The last Tab selects nothing, and the element then still holds the words of the box before.
    if (selectedElement && key === 'Tab') expect(spoken).toBe(selectedElement.textContent);
    return editingElement ? 'writing' : selectedElement?.textContent;
  };
  // Shift+Tab goes from index 1 back to 0. The final Tab asks for index 2 of two boxes, finds none
  // and deselects, hence the undefined.
  const visited = [press('Tab'), press('Tab'), press('Tab', true), press('Enter'), press('Escape')];
  expect([...visited, press('Tab'), press('Tab')]).toEqual([
    ...['one', 'two', 'one', 'writing', 'one'],
    ...['two', undefined],
  ]);
});

test('Enter opens a drawing that is selected', () => {
  openPage('');
  stopTextEditing();
  setDeckShellOn(true);
  document.body.innerHTML =
    '<main data-lx-visual="presentation@v1"><section data-lumivex-slide data-lumivex-canvas><div data-lumivex-box><div data-lx-draw><div data-lx-shape="rectangle"><div data-lx-shape-text>A</div></div></div></div></section></main>';
  refreshDeckShell();
  selectElementForEdit(document.querySelector('[data-lumivex-box]')!);
  // A synthetic key will do here, since the handler acts on it without the browser's own typing.
  const enter = new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true });
  document.body.dispatchEvent(enter);
  expect([enter.defaultPrevented, drawing.canvas]).toEqual([true, document.querySelector('[data-lx-draw]')]);
  // The open drawing is module state and would outlast this test.
  leaveDrawEdit();
});

test('who types on an empty list writes in its first row', async () => {
  const { hear } = openPage('');
  stopTextEditing();
  setDeckShellOn(true);
  document.body.innerHTML =
    '<main data-lx-visual="presentation@v1"><section data-lumivex-slide data-lumivex-canvas><div data-lumivex-box><ul style="list-style: none"><li></li></ul></div></section></main>';
  refreshDeckShell();
  hear('deck:configure', { enabled: true });
  hydratePlaceholderBoxes(document.querySelector('section')!);
  await userEvent.keyboard('{Tab}one{Enter}two');
  expect([...document.querySelectorAll('li')].map(({ textContent }) => textContent)).toEqual(['one', 'two']);
  // Text that landed beside the rows would show up here.
  expect(document.querySelector('[data-lumivex-box]')!.textContent).toBe('onetwo');
});
