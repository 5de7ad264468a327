/*
 * Checks the listings made from a folder tree: children, pages, folders, sorting, previews, trash
 * and shared folders, along with the interned lists they may come from. Most tests write their
 * tree as indented text, which `tree` parses into nodes and `drive` wraps into the input that the
 * listing functions take. Expected values are mostly names joined in order, so a changed order
 * fails as well as a missing item.
 */
import { expect, test } from 'vitest';
import type { TreeNode } from '#shared/files/tree-node.ts';
import { type DriveListingRow, nodeFromListing } from './drive-item.ts';
import { folderRowToImported } from './folder-entry.ts';
import { rehydrateInterned } from './interned-list.ts';
import {
  allFolders,
  allPages,
  type DriveTreeInput,
  folderPreviews,
  listChildren,
  sortItems,
} from './listings.ts';
import { listSharedChildren, sharedBreadcrumbFor } from './shared-listings.ts';
import { describeTrashEntry, listTrash } from './trash-listing.ts';
import { subtreeBytes } from './visible-files.ts';

/** A tree from indented lines: "A/" is a folder, "a.html 3 pic" a file of 3 bytes with a thumbnail. */
function tree(text: string, root = 'ws'): TreeNode[] {
  const top: TreeNode = { name: root, type: 'folder', path: root, children: [] };
  // Holds the latest node at each depth, with the root at 0. A line at depth 1 finds its parent in
  // `open[1]`, where the last line of depth 0 put itself.
  const open = [top];
  for (const line of text.split('\n').filter((row) => row.trim())) {
    // Two spaces make one level. A line that is indented deeper than its parent allows finds no
    // parent and throws.
    const depth = line.search(/\S/) / 2;
    const [name = '', size, thumbnailUrl] = line.trim().split(' ');
    const parent = open[depth]!;
    const isFolder = name.endsWith('/');
    const plain = name.replace('/', '');
    const node: TreeNode = { name: plain, type: isFolder ? 'folder' : 'file', path: `${parent.path}/${plain}` };
    if (isFolder) node.children = [];
    if (size) node.size = Number(size);
    if (thumbnailUrl) node.thumbnailUrl = thumbnailUrl;
    parent.children!.push(node);
    open[depth + 1] = node;
  }
  return top.children!;
}

/**
 * Splits the top level as the real input does: folders become entries, files become `rootFiles`.
 * `more` comes last and replaces whole fields.
 */
function drive(text: string, more: Partial<DriveTreeInput> = {}): DriveTreeInput {
  const nodes = tree(text);
  const folders = nodes
    .filter((node) => node.type === 'folder')
    .map((node) => ({
      ...folderRowToImported({ name: node.name, slug: node.name }, 'ws'),
      tree: node.children!,
    }));
  const rootFiles = nodes.filter((node) => node.type === 'file');
  return { wsSlug: 'ws', folders, rootFiles, showAll: false, sharedRoots: [], sharedTrees: new Map(), ...more };
}

const SAMPLE = `
Trips/
  index.html 1 main.png
  Rome/
    b.html 10 b.png
    .hidden 5
  a.html 2 a.png
  photo.jpg 3
.data/
  rows.csv 9
.trash/
  u-7-99-Old/
    x.html 4
home.html 7
style.css 1`;

const names = (items: { name: string }[]): string => items.map((item) => item.name).join(' ');

test('folders list what people see', () => {
  const input = drive(SAMPLE);
  // The trash and `.data` stay out even with `showAll`, which adds just the stylesheet here.
  expect(names(listChildren(input))).toBe('Trips home.html');
  expect(names(listChildren({ ...input, showAll: true }))).toBe('Trips home.html style.css');
  expect(names(listChildren(input, 'ws/Trips/Rome'))).toBe('b.html');
  expect(listChildren(input, 'ws/Trips/Nowhere')).toEqual([]);
  // Files beside the folders come first, then each folder's files in tree order, so Rome's
  // `b.html` stands before `a.html`.
  expect(names(allPages(input))).toBe('home.html index.html b.html a.html photo.jpg');
  expect(names(allFolders(input))).toBe('Trips Rome');
  // The size takes in everything below, hidden files too: 1 + 10 + 5 + 2 + 3 = 21. The count
  // covers direct visible children: `index.html`, Rome, `a.html` and `photo.jpg`.
  expect(listChildren(input)[0]).toMatchObject({ size: 21, childCount: 4 });
});

test("a child without rights of its own has its folder's", () => {
  const input = drive('A/\n  b.html\n  c.html');
  // `b.html` has no rights and takes the folder's. `c.html` keeps its own as they are; the two
  // sets are not merged.
  input.folders[0]!.permissions = { delete: false };
  input.folders[0]!.tree[1]!.permissions = { write: true };
  expect(listChildren(input, 'ws/A').map((item) => item.permissions)).toEqual([
    { delete: false },
    { write: true },
  ]);
});

test("sorting puts folders and a folder's home first, and breaks ties by name", () => {
  const items = listChildren(drive(SAMPLE), 'ws/Trips');
  // The direction turns round just the comparison by key; folders and the home page keep their
  // places in front.
  expect(names(sortItems(items, 'name', -1))).toBe('Rome index.html photo.jpg a.html');
  expect(names(sortItems(items, 'name', 1, false))).toBe('index.html a.html photo.jpg Rome');
  // An unknown key sorts by update time. No item has one, so all tie, and the names that break the
  // tie run upwards despite the -1.
  expect(names(sortItems(items, 'odd', -1))).toBe('Rome index.html a.html photo.jpg');
});

test('a folder shows the picture of its main page first', () => {
  // `photo.jpg` has no picture and is passed over, while `b.png` belongs to Rome's own preview.
  expect(folderPreviews(drive(SAMPLE)).get('ws/Trips')).toEqual(['main.png', 'a.png']);
});

// Each case gives the live tree, the trashed tree and the expected entry. The trashed tree repeats
// the folders above what was deleted, so the live one decides: where `ws/A/B` still exists,
// `c.html` was deleted from it; where it is gone and held a folder, B itself was.
test.each([
  [
    'both folders still stand',
    'A/\n  B/\n    k.html',
    'A/\n    B/\n      c.html',
    { type: 'file', trashedPath: 'ws/A/B/c.html' },
  ],
  [
    'the folder is gone and held one file',
    'A/\n  k.html',
    'A/\n    B/\n      c.html',
    { type: 'file', trashedPath: 'ws/A/B/c.html' },
  ],
  [
    'the folder is gone and held a folder',
    'A/\n  k.html',
    'A/\n    B/\n      D/\n        c.html\n        d.html',
    { type: 'folder', trashedPath: 'ws/A/B' },
  ],
])('the trash tells what was deleted when %s', (_when, live, trashed, entry) => {
  // The prefix joins the first trashed line, so `A/` becomes the folder `u-7-99-A` inside the
  // trash. The lines after it therefore start at four spaces.
  const input = drive(`${live}\n.trash/\n  u-7-99-${trashed}`);
  expect(describeTrashEntry(input, 'ws/.trash/u-7-99-A')).toEqual(entry);
  expect(listTrash(input)).toMatchObject([entry]);
});

test('shared folders list their children and the way up from the outermost root', () => {
  // One root lies inside the other. The inner one has the loaded tree, the role and the storage
  // place; the outer one is there for the breadcrumb, which must begin at `them/A`.
  const sharedRoots = [
    {
      s3Path: 'them/A/B',
      workspace: { name: 'Them' },
      effectiveRole: 'VIEWER',
      defaultLocalPath: 'them/real/',
    },
    { s3Path: 'them/A' },
  ];
  const sharedTrees = new Map([['them/A/B', tree('C/\n  x.html', 'them/A/B')]]);
  const input = drive('', { sharedRoots, sharedTrees });
  // The part of the path below the root, `C/x.html`, is put after `defaultLocalPath`, so the
  // storage path differs from the path shown.
  expect(listSharedChildren(input, 'them/A/B/C')).toMatchObject([
    { name: 'x.html', source: 'shared', storagePath: 'them/real/C/x.html', effectiveRole: 'VIEWER' },
  ]);
  expect(sharedBreadcrumbFor(input, 'them/A/B/C')).toEqual([
    { name: 'A', path: 'them/A' },
    { name: 'B', path: 'them/A/B' },
    { name: 'C', path: 'them/A/B/C' },
  ]);
});

test('repeated values of a list answer are put back', () => {
  const plain = { name: 'c' };
  // Index 1 gives `y`; a null reference and index 9, beyond the dictionary's end, both give null.
  const items = [{ name: 'a', ownerRef: 1 }, { name: 'b', ownerRef: null }, { name: 'd', ownerRef: 9 }, plain];
  const back = rehydrateInterned<{ name: string }>(items, { owner: ['x', 'y'] });
  expect(back).toEqual([
    { name: 'a', owner: 'y' },
    { name: 'b', owner: null },
    { name: 'd', owner: null },
    plain,
  ]);
  // An item without references must come back as the same object, not as an equal copy.
  expect(back[3]).toBe(plain);
});

test('an empty folder has no size, one of hidden files has', () => {
  // Undefined and 0 differ here: nothing inside means no size, while a hidden file's 5 bytes
  // count.
  expect([subtreeBytes([]), subtreeBytes(tree('.x 5'))]).toEqual([undefined, 5]);
});

test('a page that the service lists by itself is as published as in the tree', () => {
  const row: DriveListingRow = { path: 'ws/a.html', name: 'a.html', type: 'file', thumbnailUrl: null };
  const rootFiles = [true, false].map((isPublished) => nodeFromListing({ ...row, isPublished }));
  expect(allPages(drive('', { rootFiles })).map((item) => item.isPublished)).toEqual([true, false]);
});

test('a trash with thousands of items is listed without going through all of them for each', () => {
  let looks = 0;
  const tree = Array.from({ length: 1000 }, (_, at) => {
    const name = `u-7-${at}-${at}.html`;
    const node = { name, type: 'file' as const };
    // Each read of `path` adds one to `looks`. The comparison is false from the start, as `looks`
    // begins at 0, so the getter gives the path text.
    return Object.defineProperty(node, 'path', { get: () => looks++ < 0 || `ws/.trash/${name}` });
  });
  const input = drive('.trash/');
  const folders = input.folders.map((folder) => ({ ...folder, tree }));
  expect(listTrash({ ...input, folders })).toHaveLength(1000);
  // This allows 20 reads an item on average; comparing each of the 1000 with all others would take
  // about a million.
  expect(looks).toBeLessThan(20_000);
});
