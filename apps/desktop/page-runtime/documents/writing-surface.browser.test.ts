import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { documentPress } from '../core/input/document-press.ts';
import { editingElement } from '../editing/session/editing-state.ts';
import { startTextEditing } from '../editing/session/text-session.ts';
import { openPage } from '../editing/written-page.ts';
import { armDocumentWritingSurface } from './writing-surface.ts';

test('whoever writes beside the tabs goes on there when others change the page, until they press the text', async () => {
  const { tab } = openPage('<p>one^</p>');
  const beside = document.createElement('p');
  tab.before(beside);
  startTextEditing(beside);
  armDocumentWritingSurface(true);
  expect(editingElement).toBe(beside);
  document.addEventListener('mousedown', documentPress, { capture: true, once: true });
  await userEvent.click(tab.querySelector('p')!);
  expect(editingElement).toBe(tab);
});
