import { expect, test } from 'vitest';
import { applyMenuFilter, flattenForSheet } from '../../../core/kit/menus/menu-rows.ts';
import { type RowMenuFacts, rowMenuPlan } from './row-menu-plan.ts';
import { videoKind } from './video-kind.ts';

const page: RowMenuFacts = {
  isFolder: false,
  isPage: true,
  isHome: false,
  isPublished: false,
  inTrash: false,
  hasResponses: false,
  canTransfer: false,
  can: () => true,
};
const folder = {
  ...page,
  isFolder: true,
  isPage: false,
  isPublished: true,
  hasResponses: true,
  canTransfer: true,
};
const held = (permission: string): boolean => ['write', 'share', 'unpublish', 'responses'].includes(permission);

/** A plan in one line: "|" is a separator, brackets hold a submenu. */
function written(facts: RowMenuFacts): string {
  return rowMenuPlan(facts)
    .map((entry) => (typeof entry === 'string' ? entry : `${entry.group}(${entry.actions.join(' ')})`))
    .join(' ')
    .replaceAll('sep', '|');
}

test.each([
  [
    'a page',
    page,
    'move | open preview ai | share publish | rename star copy download more(responses select info) | trash',
  ],
  [
    'a published folder with answers',
    folder,
    'move | open ai | share responses | rename star new-in(new-page-in new-folder-in upload-in) copy(copy xws-copy) more(zip history select info unpub) | trash',
  ],
  [
    'the same, kept in its workspace',
    { ...folder, canTransfer: false },
    'move | open ai | share responses | rename star new-in(new-page-in new-folder-in upload-in) copy more(zip history select info unpub) | trash',
  ],
  [
    'a picture',
    { ...page, isPage: false },
    'move | open preview | share publish | rename star copy download more(select info) | trash',
  ],
  [
    'the home page',
    { ...page, isHome: true, isPublished: true },
    'open preview ai | share | star copy download more(responses select info)',
  ],
  [
    'a page that is being written',
    { ...page, can: held },
    'open preview ai | share | star download more(responses select info)',
  ],
  [
    'a page to look at',
    { ...page, hasResponses: true, can: () => false },
    'open preview | star download more(select info)',
  ],
  [
    'the same, for somebody who was given its answers',
    { ...page, hasResponses: true, can: (permission) => permission === 'responses' },
    'open preview | responses | star download more(select info)',
  ],
  ['trash', { ...page, inTrash: true }, 'restore'],
])('the menu of %s', (_item, facts, plan) => {
  expect(written(facts)).toBe(plan);
});

test('a filter keeps what matches, or says that nothing does', () => {
  const rows = [
    { filter: { placeholder: '', noMatch: (query: string) => `No ${query}` } },
    { header: 'A' },
    { label: 'Résumé' },
    { label: 'Letter' },
  ];
  expect(applyMenuFilter(rows, 'resu').map((row) => row.label)).toEqual([undefined, 'Résumé']);
  expect(applyMenuFilter(rows, ' xyz ').at(-1)).toEqual({ id: '__no-match', note: true, label: 'No xyz' });
  expect(applyMenuFilter(rows, ' ')).toBe(rows);
});

test('a sheet shows the children of a row that has an action of its own', () => {
  const onSelect = (): void => {};
  const first = { label: 'a', disabled: true };
  const row = { label: 'video', onSelect, firstIsDefault: true, submenu: [first, { label: 'b' }] };
  expect(flattenForSheet([row])).toMatchObject([
    { label: 'video', disabled: true },
    { label: 'b', indent: true },
  ]);
  const told = { ...row, submenu: [{ ...first, hint: 'x' }, { label: 'b' }] };
  expect(flattenForSheet([told]).map((entry) => entry.label)).toEqual(['video', 'a', 'b']);
  const choices = { label: 'Language', submenu: [{ label: 'Deutsch' }] };
  expect(flattenForSheet([choices])).toMatchObject([
    { header: 'Language' },
    { label: 'Deutsch', indent: true },
  ]);
});

test('the video row has the ways that are offered', () => {
  expect(videoKind({ aiExplainer: false, slidesVideo: false })).toBeNull();
  expect(videoKind({ aiExplainer: false, slidesVideo: true })).toMatchObject({
    id: 'explainer-ai',
    choices: [{ id: 'video-slides' }],
  });
});
