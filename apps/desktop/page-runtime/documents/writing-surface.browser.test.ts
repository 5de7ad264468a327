import { expect, test } from 'vitest';
import { editingElement } from '../editing/session/editing-state.ts';
import { startTextEditing, stopTextEditing } from '../editing/session/text-session.ts';
import { openPage } from '../editing/written-page.ts';
import { armDocumentWritingSurface } from './writing-surface.ts';

test('whoever writes beside the tabs goes on there when others change the page', () => {
  const { tab } = openPage('<p>one^</p>');
  const beside = document.createElement('p');
  tab.before(beside);
  startTextEditing(beside);
  armDocumentWritingSurface();
  expect(editingElement).toBe(beside);
  stopTextEditing();
  armDocumentWritingSurface();
  expect(editingElement).toBe(tab);
});
