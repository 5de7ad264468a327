/*
 * Checks how trees of files become a flat list of pages and how that list is ranked. Most cases
 * build a tree from short lines, pass it through `pickablePages` and hand the result to `score` or
 * `rankPages`, so the ranking is tested on pages of the real shape.
 */
import { expect, test } from 'vitest';
import type { TreeNode } from '#shared/files/tree-node.ts';
import { pickablePages, type RankOptions, rankPages, score } from './pickable-pages.ts';

/** "Trip/plan.html 5" is a page in a folder, changed at 5. */
const tree = (...lines: string[]): TreeNode[] =>
  lines.map((line) => {
    // The path is matched lazily, so that a number at the end becomes the time: "Trip/plan.html 5"
    // gives "Trip/plan.html" and 5. Without a number the time is 0.
    const [, path = '', time] = /^(.*?)(?: (\d+))?$/.exec(line)!;
    const name = path.slice(path.lastIndexOf('/') + 1);
    return { type: 'file', name, path: `w/${path}`, updatedAt: Number(time ?? 0) };
  });
/**
 * Reduces pages to their paths where the rest doesn't matter.
 */
const paths = (pages: { path: string }[]) => pages.map(({ path }) => path);

test('each page of the trees is listed once, with its place; other files, the trash and what chats keep are not', () => {
  // Neither node has a path of its own, so it is put together on the way down from the top
  // folder's: "w/Trips", then "Japan", then "plan.html".
  const nested: TreeNode = {
    type: 'folder',
    name: 'Japan',
    children: [{ type: 'file', name: 'plan.html' }],
  };
  const folders = [
    { name: 'Trips', path: 'w/Trips', tree: [nested, ...tree('Trips/notes.md', 'Trips/a.htm')] },
    { name: 'Again', tree: tree('Trips/a.htm') },
    { name: '.trash', tree: tree('.trash/old.html').map((one) => ({ ...one, name: '.trash' })) },
    { name: 'Chats', tree: tree('.chat/draft.html') },
  ];
  const pages = pickablePages(folders);
  // "a.htm" is listed in two folders under one path; the first one met keeps it, hence "Trips" and
  // not "Again".
  expect(pages).toEqual([
    {
      path: 'w/Trips/Japan/plan.html',
      name: 'plan.html',
      folderName: 'Trips',
      dir: 'Japan',
      thumbnailUrl: null,
      updatedAt: 0,
      pageKind: null,
    },
    expect.objectContaining({ path: 'w/Trips/a.htm', folderName: 'Trips', dir: '' }),
  ]);
  // The workspace is the first segment of the path, which is "w" throughout.
  expect(pickablePages(folders, { workspace: 'other' })).toEqual([]);
  expect(paths(pickablePages(folders, { exclude: (path) => path.endsWith('.htm') }))).toHaveLength(1);
  expect(paths(pickablePages(folders, { readable: { accept: (name) => name.endsWith('.md') } }))).toEqual([
    'w/Trips/notes.md',
  ]);
});

// An explicit `element-insert` outweighs `write` in both directions. Reading depends on `read`
// alone, and a right that isn't mentioned counts as given.
test.each([
  [{}, true, true],
  [{ write: false }, false, true],
  [{ write: false, 'element-insert': true }, true, true],
  [{ write: true, 'element-insert': false }, false, true],
  [{ read: false }, true, false],
])('with the rights %j one can put something in: %s, and have it read: %s', (permissions, insert, read) => {
  const folders = [{ name: 'A', tree: tree('A/a.html').map((one) => ({ ...one, permissions })) }];
  expect(pickablePages(folders)).toHaveLength(Number(insert));
  expect(pickablePages(folders, { readable: { accept: () => true } })).toHaveLength(Number(read));
});

// The best match counts: the whole name 100, its beginning 80, a part of it 60, the place 45, and
// the letters merely in order 30. "Report" has r, p and t in that order; "Tripper" has no t after
// its p, so it doesn't fit.
test.each([
  ['Report.html', '', 30],
  ['rpt-notes.html', '', 80],
  ['My rpt.html', '', 60],
  ['RPT.htm', '', 100],
  ['my-rpt.html', '', 60],
  ['Other.html', 'old/rpt', 45],
  ['Other.html', '', -1],
  ['Tripper.html', '', -1],
])('%s in %j fits "rpt" with %s points', (name, dir, points) => {
  // Any page will do here: it only lends the fields that the row doesn't set.
  const [page] = pickablePages([{ name: 'A', tree: tree('a.html') }]);
  expect(score({ ...page!, path: `A/${name}`, name, dir }, 'rpt')).toBe(points);
});

test('a page is found by the name that is shown', () => {
  const pages = pickablePages([{ name: 'A', tree: tree('A/about-us.html', 'A/B/index.html') }]);
  // Only the first hit is compared for "B", since "about-us" contains that letter too.
  const found = (query: string) => rankPages(pages, { query }).map(({ page }) => page.path);
  expect([found('About us'), found('about-us'), found('B')[0]]).toEqual([
    ['w/A/about-us.html'],
    ['w/A/about-us.html'],
    'w/A/B/index.html',
  ]);
});

test('without a query come the pages near the item, those opened last, and all others', () => {
  const pages = pickablePages([
    {
      name: 'Fair',
      tree: tree('Fair/b.html 1', 'Fair/a.html 1', 'Fair/Plan/c.html 2', 'Fairs/d.html 9', 'e.html 5'),
    },
  ]);
  const rank = (options: RankOptions) =>
    rankPages(pages, options).map(({ section, page }) => `${section} ${page.path}`);
  // The picture's folder is "w/Fair", as "media" is taken off. Of the recent paths, "w/gone.html"
  // is no longer among the pages, and "w/Fair/a.html" already stands under "here".
  const options = { imageKey: 'w/Fair/media/boat.png', recent: ['w/gone.html', 'w/e.html', 'w/Fair/a.html'] };
  const all = [
    ...['here w/Fair/Plan/c.html', 'here w/Fair/a.html', 'here w/Fair/b.html', 'recent w/e.html'],
    'all w/Fairs/d.html',
  ];
  expect(rank(options)).toEqual(all);
  expect(rank({ ...options, limit: 2 })).toEqual(all.slice(0, 2));
  // The picture lies at the top of the workspace, where nothing counts as near, so all pages come
  // by date.
  expect(rank({ imageKey: 'w/boat.png' })[0]).toBe('all w/Fairs/d.html');
  // All five were found in the folder "Fair" and score the same 45 points, so time decides and
  // then the name: 9, 5, 2, and "a" before "b" at 1.
  expect(rank({ query: ' FAIR ' })).toEqual(
    ['d', 'e', 'Plan/c', 'a', 'b'].map((name) => expect.stringContaining(name)),
  );
});
