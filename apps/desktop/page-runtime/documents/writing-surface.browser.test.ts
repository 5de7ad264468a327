/*
 * Runs in a real browser against small pages, and checks who keeps the caret when the tab is armed
 * and which placeholder hints outlive pruning.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { documentPress } from '../core/input/document-press.ts';
import { editingElement } from '../editing/session/editing-state.ts';
import { startTextEditing } from '../editing/session/text-session.ts';
import { openPage } from '../editing/written-page.ts';
import { armDocumentWritingSurface, pruneDocPlaceholders } from './writing-surface.ts';

// The paragraph lies outside the tab, and `true` reports a changed page, so arming leaves it the
// caret. documentPress hears just the one press.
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

// The tab's text is "one" without an h1, so the empty paragraph loses its hint; the h2 is skipped
// inside its object.
test('a document that is opened again has its own hints no more, but those of a slide in it', () => {
  const slide = '<figure data-lx-object><h2 data-lx-placeholder="A title"></h2></figure>';
  const { tab } = openPage(`<p>one</p><p data-lx-placeholder="Write"></p>${slide}`);
  pruneDocPlaceholders();
  const hints = [...tab.querySelectorAll('[data-lx-placeholder]')].map(({ localName }) => localName);
  expect(hints).toEqual(['h2']);
});
