/*
 * Pins down the rules behind moving, renaming and picking a folder, all through plain functions
 * without rendering anything. Paths go in as strings with the workspace slug first, and the tables
 * hold the edge cases: main pages, dots in names, folders whose names begin alike. The key tests
 * lay small changes over one base state, so each row shows just what differs from it.
 */
import { expect, test } from 'vitest';
import { crumbRootFor } from './crumb-root.ts';
import { type DestinationNode, destinationName, moveDestinations } from './destinations.ts';
import { moveTargetFor, renameTargetFor } from './move-target.ts';
import { type PickerState, stepForKey } from './picker-keys.ts';

test.each([
  ['ws', null],
  ['ws/index.html', null],
  ['ws/A/index.html', { path: 'ws/A', isFolder: true }],
  ['ws/A/b.html', { path: 'ws/A/b.html', isFolder: false }],
])('to move %s is to move %j', (path, target) => {
  expect(moveTargetFor(path)).toEqual(target);
});

// The ending is cut at the last dot, so "report.v2.html" keeps ".html" and not ".v2.html". An
// ending that was typed in other case counts as present. ".env" has no ending, and neither has a
// folder such as "v1.2", whose dot is part of its name.
test.each([
  ['ws/A/report.v2.html', 'final', 'final.html'],
  ['ws/A/report.html', 'final.HTML', 'final.HTML'],
  ['ws/A/.env', 'x', 'x'],
  ['ws/v1.2/index.html', 'v2', 'v2'],
])('%s, renamed to "%s", is called %s', (path, typed, name) => {
  expect(renameTargetFor(path)?.nameFor(typed)).toBe(name);
});

/**
 * "ws/Ab" is here because it begins like "ws/A" without lying in it; a bare prefix check would
 * confuse the two.
 */
const folders = ['ws/A', 'ws/A/B', 'ws/A/B/C', 'ws/Ab'].map((path) => ({
  path,
  parentPath: path.slice(0, path.lastIndexOf('/')),
  name: path.slice(path.lastIndexOf('/') + 1),
}));
/**
 * Reduces a tree to nested names, so that a folder without children becomes {}.
 */
const shape = (nodes: DestinationNode[]): unknown =>
  Object.fromEntries(nodes.map(({ name, children = [] }) => [name, shape(children)]));

test('nothing can be moved into itself', () => {
  // Moving B takes away B and, with it, C. Moving a file, as in the next check, takes away no
  // folder.
  expect(shape(moveDestinations(folders, 'ws', ['ws/A/B']))).toEqual({ A: {}, Ab: {} });
  expect(shape(moveDestinations(folders, 'ws', ['ws/A/x.html']))).toEqual({ A: { B: { C: {} } }, Ab: {} });
  const tree = moveDestinations(folders, 'ws', []);
  expect([
    destinationName(tree, 'ws/A/B/'),
    destinationName(tree, 'ws/50%25'),
    destinationName([], 'ws/5%'),
  ]).toEqual(['B', '50%', '5%']);
});

const rows: DestinationNode[] = [{ path: 'ws/A', name: 'A', children: [{ path: 'ws/A/B', name: 'B' }] }];
const at: PickerState = {
  rows,
  cursor: 0,
  isSearching: false,
  canGoBack: true,
  place: 'ws/Here',
  canMake: false,
};

// The rows for Enter fix an order: a found row wins, then making the typed folder, then picking
// the current place. Outside a search, Enter goes into the marked row and Ctrl+Enter picks the
// current place.
test.each([
  ['Enter', {}, { does: 'enter', folder: rows[0] }],
  ['Enter', { rows: [] }, { does: 'pick', place: 'ws/Here' }],
  ['Enter', { isSearching: true }, { does: 'pick', place: 'ws/A' }],
  ['Enter', { isSearching: true, rows: [], canMake: true }, { does: 'make' }],
  ['Enter', { isSearching: true, rows: [] }, { does: 'pick', place: 'ws/Here' }],
  ['Ctrl+Enter', {}, { does: 'pick', place: 'ws/Here' }],
  ['Ctrl+Enter', { isSearching: true }, { does: 'pick', place: 'ws/A' }],
  ['ArrowRight', {}, { does: 'enter', folder: rows[0] }],
  ['ArrowRight', { isSearching: true }, null],
  ['ArrowLeft', {}, { does: 'back' }],
  ['ArrowLeft', { canGoBack: false }, null],
  ['ArrowLeft', { isMirrored: true }, { does: 'enter', folder: rows[0] }],
  ['ArrowDown', {}, { does: 'mark', cursor: 0 }],
  ['x', {}, null],
])('%s in the picker with %j', (keys, state, step) => {
  const event = { key: keys.replace('Ctrl+', ''), ctrlKey: keys.startsWith('Ctrl'), metaKey: false };
  expect(stepForKey(event, { ...at, ...state })).toEqual(step);
});

test('a page of another workspace says who shares it', () => {
  const active = { slug: 'ws', name: 'Mine' };
  const share = (path: string, owner: string) => ({
    path,
    owner: { name: owner },
    workspace: { name: ' Team ' },
    effectiveRole: 'VIEWER',
  });
  // "team/A/B/c.html" lies in the first two shares, and the deeper one must win, so the owner is
  // Ben. "team/A/Bc" only begins alike.
  const shares = [share('team/A', 'Ada'), share('team/A/B', ' Ben '), share('team/A/Bc', 'Chi')];
  expect(crumbRootFor('ws/a.html', active, shares, 'Shared')).toMatchObject({ label: 'Mine', shared: false });
  expect(crumbRootFor('team/A/B/c.html', active, shares, 'Shared')).toEqual({
    label: 'Team',
    shared: true,
    ownerName: 'Ben',
    role: 'VIEWER',
  });
  expect(crumbRootFor('other/x.html', active, shares, 'Shared')).toMatchObject({
    label: 'Shared',
    ownerName: null,
  });
});
