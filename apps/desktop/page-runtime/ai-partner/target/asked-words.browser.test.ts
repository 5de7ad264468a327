/*
 * Plays the way of a request about selected words: the context is built, the text changes, and the
 * page is told that an edit has landed. Then it compares the selection with the expected one,
 * written as ^ marks in the html. The listeners are installed once for all cases, so what one case
 * has noted can outlast it until it is replaced or forgotten.
 */
import { expect, test } from 'vitest';
import { aiEditContextFor } from '../../core/input/context-menu.ts';
import { provideAiPartner } from '../../core/neighbours/ai-partner.ts';
import { openPage } from '../../editing/written-page.ts';
import { watchAskedWords } from './asked-words.ts';
import { installLandedEdits } from './page-edit-landed.ts';
import { attachAiTextRange } from './selected-words.ts';

provideAiPartner({ attachAiTextRange });
watchAskedWords();
installLandedEdits();

const p = (id: string, words: string) => `<p data-lumivex-ele-id="${id}">${words}</p>`;

// The last two rows expect a bare caret: in one the text before the words no longer matches, in
// the other the words are the same as before.
test.each<[string, string, string, string]>([
  ['a sentence', p('a', '^Could you send the plan?^'), 'Send the plan!', '^Send the plan!^'],
  ['some words', p('a', 'Dear Ben, ^where is it?^ Yours'), 'Dear Ben, here! Yours', 'Dear Ben, ^here!^ Yours'],
  [
    'words that somebody else writes beside',
    p('a', 'Ben, ^where is it?^'),
    'Dear Ben, here!',
    'Dear Ben, here!^',
  ],
  ['words that have stayed', p('a', 'Ben, ^where?^'), 'Ben, where?', 'Ben, where?^'],
])(
  'when Vyr’s version of the page has come, what stands in the place of %s is selected',
  (_, html, now, shown) => {
    const page = openPage(html);
    const el = page.tab.firstElementChild!;
    // Called for its effect, not its result: this is where the selected words get noted.
    aiEditContextFor(el, el, 0, 0);
    el.textContent = now;
    // Puts a caret at the end, so that a selection seen afterwards can only come from the landed
    // edit.
    getSelection()!.selectAllChildren(el);
    getSelection()!.collapseToEnd();
    page.hear('page-edit:landed', { ids: ['a'], nonce: '' });
    expect(page.tab.textContent).toBe(now);
    expect(page.shown()).toBe(`<p>${shown}</p>`);
  },
);

test('whoever has gone on meanwhile keeps their caret', () => {
  const page = openPage(p('a', '^One^') + p('b', 'Two'));
  const [a, b] = page.tab.children;
  aiEditContextFor(a!, a!, 0, 0);
  // The pointer press makes the noted words be forgotten; moving the selection by script alone
  // wouldn't.
  b!.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  getSelection()!.collapse(b!.firstChild, 1);
  a!.textContent = 'Eins';
  page.hear('page-edit:landed', { ids: ['a'], nonce: '' });
  expect(page.shown()).toBe('<p>Eins</p><p>T^wo</p>');
});
