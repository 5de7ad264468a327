import { expect, test } from 'vitest';
import { isSystemPath } from '#shared/files/drive-path.ts';
import { parseTrashRestore, stripTrashWrapper } from '#shared/files/trash-wrapper.ts';
import { downloadNameFor, friendlyShareLabel, pageNameForPath } from './page-names.ts';

/**
 * Gives the key back in angle brackets, so that a translated word can be told from a name made out
 * of the path.
 */
const t = (key: string): string => `<${key}>`;

test.each([
  ['ws/index.html', '<tree.publicMainPage>'],
  ['ws/Trips/Rome/index.html', 'Rome'],
  ['ws/notes/my-first_page.html', 'My first page'],
  ['ws/2024-05-01.html', '2024-05-01'],
  ['ws/already named-so.htm', 'already named-so'],
  ['ws/__init__.html', 'Init'],
  ['ws/pics/photo.jpg', 'photo.jpg'],
  ['ws/.trash/u-7-99-Trips/Rome/index.html', 'Rome'],
  ['ws/.trash/u-7-99-2024-plan.html', '2024 plan'],
  ['ws/Invoice\u202efdp.exe', 'Invoicefdp.exe'],
  ['', ''],
])('the page at %s is called "%s"', (path, name) => {
  // "__init__" loses its ending, its underscores become blanks that are trimmed, and the first
  // letter is raised: "Init". "2024-05-01" holds no letter, so its hyphens stay.
  expect(pageNameForPath(path, t)).toBe(name);
});

test.each([
  ['ws/Trips/Rome/index.html', 'Rome.html'],
  ['ws/notes/my-first_page.htm', 'My first page.html'],
  ['ws/pics/my-photo.jpg', 'my-photo.jpg'],
])('%s is downloaded as "%s"', (path, name) => {
  expect(downloadNameFor(path, t)).toBe(name);
});

test.each([
  ['ws/.trash/u-7-99-A/B/c.html', 'ws/.trash/u-7-99-A/B/c.html', 'ws/A/B/c.html'],
  ['ws/.trash/u-7-99-A/', 'ws/.trash/u-7-99-A', 'ws/A'],
  [
    'ws/.trash/u-3f2b8c1e-0000-4000-8000-1234567890ab-99-A',
    'ws/.trash/u-3f2b8c1e-0000-4000-8000-1234567890ab-99-A',
    'ws/A',
  ],
  ['ws/.trash/odd name', 'ws/.trash/odd name', 'ws/odd name'],
])('%s goes back to its place', (path, trashKey, originalPath) => {
  // The id in a wrapper's name may hold hyphens itself, so counting them doesn't find where "A"
  // begins. A name without such a prefix is kept whole.
  expect(parseTrashRestore(path)).toEqual({ trashKey, originalPath });
});

test('what is in no trash goes nowhere', () => {
  expect(['ws/A', 'ws/.trash', '/ws/.trash/u-7-99-A'].map(parseTrashRestore)).toEqual([null, null, null]);
  expect(stripTrashWrapper('notes')).toBe('notes');
});

test.each([
  [{ path: 'ws/A/index.html', name: 'index.html', resourceKind: 'file', workspace: { name: 'Team' } }, 'A'],
  [{ path: 'ws/index.html', resourceKind: 'file', workspace: { name: ' Team ' } }, 'Team'],
  [{ path: 'ws/our-plans', name: 'index.html' }, 'Our plans'],
  [{ name: 'Report', resourceKind: 'file' }, 'Report'],
])('the share %j is called "%s"', (entry, label) => {
  // "index.html" tells nothing as the name of a share, so the last segment of the path is used, or
  // the workspace's name when the page lies at its top.
  expect(friendlyShareLabel(entry, t)).toBe(label);
});

test('system folders are told by any segment', () => {
  expect([isSystemPath('ws/.data/x'), isSystemPath('ws/a', '.chat'), isSystemPath('ws/.trash/a')]).toEqual([
    true,
    true,
    false,
  ]);
});
