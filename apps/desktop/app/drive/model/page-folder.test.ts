/*
 * Runs a small made-up workspace through the listing and then through the functions that treat a
 * folder with a single main page as that page. The cases share one input, whose folders are
 * swapped out only where published state and answers are counted. Rows come from listChildren,
 * pass through listedAsPages, and are then compared by path and type or handed on to
 * folderListedAs.
 */
import { expect, test } from 'vitest';
import type { TreeNode } from '#shared/files/tree-node.ts';
import { folderRowToImported } from './folder-entry.ts';
import { type DriveTreeInput, listChildren } from './listings.ts';
import { folderAround, folderListedAs, folderPlaces, listedAsPages, wholeItemPath } from './page-folder.ts';

const file = (name: string, facts: Partial<TreeNode> = {}): TreeNode => ({ name, type: 'file', ...facts });
const folder = (name: string, ...children: TreeNode[]): TreeNode => ({ name, type: 'folder', children });

/** The tree as a workspace answers it: with the path of every node. */
function at(parent: string, nodes: TreeNode[]): TreeNode[] {
  return nodes.map((node) => {
    const path = `${parent}/${node.name}`;
    // An empty list of children is kept, as for Old, while a file gets no such key at all.
    return { ...node, path, ...(node.children ? { children: at(path, node.children) } : {}) };
  });
}

/**
 * Plan has three entries and still counts as one page: onlyPageIn passes over media by its name,
 * and style.css has to be left out by visibleChildren. Trips starts with Rome.html, which is no
 * main page, so it stays a folder. Empty has no page to show.
 */
const tops = [
  folder('Plan', file('index.html'), folder('media', file('a.png')), file('style.css')),
  folder('Site', file('index.html'), file('about.html')),
  folder('Trips', file('Rome.html'), folder('Oslo', file('index.html')), folder('Old')),
  folder('Empty'),
];
const input: DriveTreeInput = {
  wsSlug: 'ws',
  folders: tops.map((top) => ({
    ...folderRowToImported({ name: top.name, slug: top.name }, 'ws'),
    tree: at(`ws/${top.name}`, top.children!),
  })),
  rootFiles: [],
  showAll: false,
  sharedRoots: [],
  sharedTrees: new Map(),
};
const listed = (path: string | null, showAll = false) =>
  listedAsPages(listChildren({ ...input, showAll }, path), { ...input, showAll }).map(
    ({ path, type }) => `${type} ${path}`,
  );

test('a folder that is there for one page is listed as that page, unless all files are asked for', () => {
  expect(listed(null)).toEqual([
    'file ws/Plan/index.html',
    'folder ws/Site',
    'folder ws/Trips',
    'folder ws/Empty',
  ]);
  expect(listed('ws/Trips')).toEqual([
    'file ws/Trips/Rome.html',
    'file ws/Trips/Oslo/index.html',
    'folder ws/Trips/Old',
  ]);
  expect(listed(null, true)).toContain('folder ws/Plan');
});

test('a published page says that it was changed since, and whatever holds it how many answers there are', () => {
  const live = { publishStatus: 'PUBLISHED_PUBLIC', changedSinceLive: true };
  const children = [
    folder('Prices', file('index.html', live)),
    file('Asked.html', { responseCount: 3, responsesThisWeek: 1 }),
  ];
  const site = { ...folderRowToImported({ name: 'Site', slug: 'Site', lastPublishedAt: 1 }, 'ws') };
  const shop = { ...input, folders: [{ ...site, tree: at('ws/Site', children) }] };
  const answers = { responseCount: 3, responsesThisWeek: 1 };
  expect(listChildren(shop, null)).toMatchObject([{ isPublished: true, dirty: true, ...answers }]);
  // Prices gives way to its page, and listedAsPages calls the row published or dirty if either the
  // folder or the page is.
  expect(listedAsPages(listChildren(shop, 'ws/Site'), shop)).toMatchObject([
    { path: 'ws/Site/Prices/index.html', isPublished: true, dirty: true },
    { path: 'ws/Site/Asked.html', isPublished: false, dirty: false, ...answers },
  ]);
});

test.each([
  ['ws/Plan/index.html', 'ws/Plan', null],
  ['ws/Trips/Oslo/index.html', 'ws/Trips/Oslo', null],
  ['ws/Site/index.html', 'ws/Site/index.html', 'Site'],
  ['ws/Trips/Rome.html', 'ws/Trips/Rome.html', null],
])('with %s, %s is deleted; of what else moves with it, the person is told: %s', (path, whole, around) => {
  // Site also holds about.html, so its main page moves alone and folderAround names the second to
  // last segment, "Site". Rome.html is no main page, so no folder is named for it.
  expect(wholeItemPath(path, input)).toBe(whole);
  expect(folderAround(path, input)).toBe(around);
});

test('folders go to other workspaces, and pages that have one to themselves', () => {
  const going = (path: string | null) =>
    listedAsPages(listChildren(input, path), input).map((item) => folderListedAs(item)?.path);
  expect(going(null)).toEqual(['ws/Plan', 'ws/Site', 'ws/Trips', 'ws/Empty']);
  // Oslo's row is called "Oslo.html", which is how folderListedAs knows that the page stands for
  // its folder. In Site the row keeps the name "index.html", so it gives nothing.
  expect(going('ws/Trips')).toEqual([undefined, 'ws/Trips/Oslo', 'ws/Trips/Old']);
  expect(going('ws/Site')).toEqual([undefined, undefined]);
});

test('nobody puts something into a page', () => {
  // Plan and Oslo are turned away by onlyPageIn before they are added. Old and Empty stay, because
  // a folder without any page gives null there.
  expect(folderPlaces(input).map(({ path }) => path)).toEqual([
    'ws/Site',
    'ws/Trips',
    'ws/Trips/Old',
    'ws/Empty',
  ]);
});
