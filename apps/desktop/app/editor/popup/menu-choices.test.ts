// What the card lets a person do at once, and what it keeps from them because it would break the page.
import { expect, test } from 'vitest';
import type { ContextMenuContext, SingleContextMenu } from '#shared/frame/element-selection.ts';
import type { MenuActions, SelectedWords } from '../frame/menu-actions.ts';
import { quickChoices } from './menu-choices.tsx';
import { menuSubject } from './menu-subject.ts';

/**
 * Everything is offered except pinning, and no row passes canComment, so neither pin nor comment
 * can appear below. That is why a plain cell, whose list has only those two, expects an empty
 * string.
 */
const actions = { offers: (choice: string) => choice !== 'pin-context' } as MenuActions;
const at = (tagName: string, attributes = {}) => ({ tagName, attributes }) as SingleContextMenu;

// The last column holds the ids in the order in which they are shown, so a changed order fails
// too.
test.each<[string, ContextMenuContext, SelectedWords | null, string]>([
  ['a heading', at('h2'), null, 'copy cut paste delete'],
  ['the paper of a document', at('section', { 'data-lx-doc-tab': '' }), null, 'paste'],
  ['a slide', at('section', { 'data-lumivex-slide': '' }), null, 'paste'],
  ['a cell', at('td'), null, ''],
  ['words in a cell', at('td'), { text: 'two words' }, 'copy cut delete'],
  ['words of several paragraphs', at('p'), { text: 'one\ntwo' }, 'copy'],
  ['more words than the frame told', at('p'), { text: 'and so on', isCut: true }, ''],
  [
    'several elements',
    { multi: true, groupable: true } as ContextMenuContext,
    null,
    'copy cut paste group delete',
  ],
  [
    'a group',
    { multi: true, groupable: false, elements: [{ ungroupable: true }] } as unknown as ContextMenuContext,
    null,
    'copy cut paste ungroup delete',
  ],
])('%s', (_, context, words, choices) => {
  // The subject is worked out from the context rather than written in each row, so a row fails
  // when either the subject or the filter of its choices changes.
  const subject = menuSubject(context, words);
  const offered = quickChoices({ context, subject, words, actions }, (key) => key);
  expect(offered.map(({ id }) => id).join(' ')).toBe(choices);
});
