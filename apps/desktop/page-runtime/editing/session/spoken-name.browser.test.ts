/*
 * Types into an opened document tab and looks at it three ways: the live element has a role and a
 * name, while the posted changes and the stripped markup must have neither.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { stripTransientEditorChrome } from '../../core/operations/clean-markup.ts';
import { openPage } from '../written-page.ts';

test('a screen reader hears which text one writes in, and nothing of it leaves the page', async () => {
  document.title = 'Minutes';
  const { tab, posted } = openPage('<p>one^</p>');
  await userEvent.keyboard(' two{Enter}three');
  expect([tab.getAttribute('role'), tab.getAttribute('aria-label')]).toEqual(['group', 'Minutes']);
  // Until the last word has been posted, the check below could pass on too little.
  await expect.poll(() => JSON.stringify(posted)).toContain('three');
  expect(JSON.stringify(posted)).not.toMatch(/aria-|role=/);
  expect(stripTransientEditorChrome(tab.outerHTML)).toMatch(
    /^<section data-lx-doc-tab="" data-lumivex-ele-id="tab"><p/,
  );
});
