/*
 * Checks how the request text for a new item is begun and replaced, and which folders are offered
 * as its place. The prompt functions keep no state, so the first test hands each returned
 * `StarterPrompt` on to the next call. The folder checks take their trees and access records from
 * `top` and `access`, all in the workspace `ws`.
 */
import { expect, test } from 'vitest';
import { type AccessibleFolder, normalize } from '../../../drive/model/accessible-folders.ts';
import { type FolderEntry, folderRowToImported } from '../../../drive/model/folder-entry.ts';
import {
  availableFolderTree,
  destinationLabel,
  folderOptions,
  parentAccessScope,
} from './item-destinations.ts';
import { NO_PROMPT, topicOf, withCategory, withTemplate, withTyped } from './starter-prompt.ts';

test('a beginning is offered until the person makes the request their own', () => {
  const started = withCategory(NO_PROMPT, 'Make a quiz about ');
  // The empty category beginning falls back to the one that `started` carries.
  const topical = withTemplate(started, { name: 'Quiz – The sea' }, '');
  expect(topical.text).toBe('Make a quiz about The sea');
  expect(withTemplate(topical, { name: 'Plan: A trip' }, 'Plan ').text).toBe('Plan A trip');
  // This differs from `injectedText`, so both injected fields are emptied, and the calls below
  // must hand back the very same object.
  const own = withTyped(topical, 'Make a quiz about The sea and ships');
  expect(withTemplate(own, { name: 'Plan: A trip' }, '')).toBe(own);
  expect(withCategory(own, 'Write ')).toBe(own);
});

// 'Deck - ' splits into 'Deck' and an empty end, so the whole trimmed name serves instead. The
// hyphen in 'Self-study' has no spaces around it and splits nothing.
test.each([
  ['Plan: Trip to Rome', 'Trip to Rome'],
  ['Self-study', 'Self-study'],
  ['Deck - ', 'Deck -'],
])('the template "%s" is about "%s"', (name, topic) => {
  expect(topicOf(name)).toBe(topic);
});

const top = (name: string): FolderEntry => ({
  ...folderRowToImported({ name, slug: name }, 'ws'),
  tree: [
    {
      name: 'In',
      type: 'folder',
      path: `ws/${name}/In`,
      children: [{ name: 'Deep', type: 'folder', children: [] }],
    },
    { name: 'a.html', type: 'file', path: `ws/${name}/a.html` },
  ],
});
const access = (slug: string, more: Partial<AccessibleFolder>) =>
  normalize({ slug, workspace: { slug: 'ws' }, ...more }, new Map());

test('new items go to the folders in which the person may make something', () => {
  const folders = [top('A'), top('B'), top('C')];
  const accessible = [
    access('A', { permissions: { create: true }, accessSource: 'folder_member' }),
    access('B', { effectiveRole: 'VIEWER' }),
    access('C', { effectiveRole: 'EDITOR', viewerIsWorkspaceMember: true, accessScope: 'OPEN' }),
  ];
  expect(availableFolderTree(folders, accessible).map(({ name, isShared }) => [name, isShared])).toEqual([
    ['A', true],
    ['C', false],
  ]);
  // Each level adds two no-break spaces, and the file `a.html` is no option.
  expect(folderOptions({ slug: 'ws', label: 'Mine' }, [top('A')]).map(({ label }) => label)).toEqual([
    'Mine',
    'A',
    '\u00a0\u00a0In',
    '\u00a0\u00a0\u00a0\u00a0Deep',
  ]);
  const shared = { path: 'other/Plans', label: 'Plans' };
  expect(folderOptions({ slug: 'ws', label: 'Mine' }, [top('A')], shared.path)).toContainEqual(shared);
  // `ws/A` is listed already, so asking for it adds no fifth option.
  expect(folderOptions({ slug: 'ws', label: 'Mine' }, [top('A')], 'ws/A')).toHaveLength(4);
  expect(['/ws/C/', 'ws/A', 'ws'].map((path) => parentAccessScope(path, accessible))).toEqual([
    'OPEN',
    null,
    null,
  ]);
  // The stray percent sign stays as it is and doesn't keep `%20` from being decoded.
  expect([destinationLabel('ws', 'Mine'), destinationLabel('ws/A%20b/50% c', 'Mine')]).toEqual([
    'Mine',
    'Mine / A b/50% c',
  ]);
});
