import { expect, test } from 'vitest';
import { setDeckShellOn } from '../../core/frame/frame-state.ts';
import { selectedElement } from '../../core/selection/selected-element.ts';
import { editingElement } from '../../editing/session/editing-state.ts';
import { stopTextEditing } from '../../editing/session/text-session.ts';
import { openPage } from '../../editing/written-page.ts';
import { refreshDeckShell } from '../deck-shell.ts';
import { installBoxSteps } from './box-steps.ts';

test('Tab leads from box to box of the slide and out of it, Enter and Escape into the words and back', () => {
  openPage('');
  stopTextEditing();
  installBoxSteps();
  setDeckShellOn(true);
  const box = (words: string) => `<div data-lumivex-box><p>${words}</p></div>`;
  document.body.innerHTML = `<main data-lx-visual="presentation@v1"><section data-lumivex-slide data-lumivex-canvas>${box('one')}${box('two')}</section></main>`;
  refreshDeckShell();
  const press = (key: string, shiftKey = false) => {
    const target = editingElement ?? document.body;
    target.dispatchEvent(new KeyboardEvent('keydown', { key, shiftKey, bubbles: true, cancelable: true }));
    return editingElement ? 'writing' : selectedElement?.textContent;
  };
  const visited = [press('Tab'), press('Tab'), press('Tab', true), press('Enter'), press('Escape')];
  expect([...visited, press('Tab'), press('Tab')]).toEqual([
    ...['one', 'two', 'one', 'writing', 'one'],
    ...['two', undefined],
  ]);
});
