import { expect, test } from 'vitest';
import {
  linkFromStatus,
  pageUrlInFolder,
  publishedLinkTargetFor,
  shareableUrl,
  UNKNOWN_LINK,
  viewPublishedSiteUrlFor,
} from './published-link.ts';

const FOLDER = '3f2504e0-4f89-41d3-9a0c-0305e82c3301';
const places = { folderIdFor: () => FOLDER, workspaceIdFor: () => 'w' };

test.each([
  [{ selectedFolderPath: '/team/reports/' }, null],
  [{ selectedFolderPath: 'team', currentFilePath: 'team/reports/q1.html' }, undefined],
  [{ currentFilePath: 'team/index.html' }, undefined],
  [{ currentFilePath: 'team/reports/q1.html' }, 'q1.html'],
  [{ currentFilePath: 'team/reports/q1.html', folderIdFor: () => 'team/reports' }, undefined],
])('the published link of %o', (where, file) => {
  const target = publishedLinkTargetFor({ ...places, ...where });
  expect(target).toEqual(file === undefined ? null : { workspaceId: 'w', folderId: FOLDER, file });
});

test.each([
  [
    { status: 'PUBLISHED', url: 'https://a/', changedSinceLive: 'yes' },
    { state: 'live', changed: false, visibility: 'public' },
  ],
  [
    { status: 'PUBLISHED', url: 'https://a/', visibility: 'unlisted' },
    { state: 'live', visibility: 'unlisted' },
  ],
  [{ status: 'PUBLISHED' }, UNKNOWN_LINK],
  [
    { status: 'DRAFT', url: 'https://a/' },
    { state: 'not-published', url: null },
  ],
  [[], UNKNOWN_LINK],
  [null, UNKNOWN_LINK],
])('%o tells of a link', (answer, link) => {
  expect(linkFromStatus(answer)).toMatchObject(link);
});

test.each([
  ['https://a/reports/index.html', 'https://a/reports/'],
  ['https://a/reports/q1.HTML', 'https://a/reports/q1'],
  ['https://a/reports/q1.html?v=2', 'https://a/reports/q1.html?v=2'],
  ['https://a/reports/myindex.html', 'https://a/reports/myindex'],
  ['reports/q1.html', 'reports/q1.html'],
])('%s is shared as %s', (address, shared) => {
  expect(shareableUrl(address)).toBe(shared);
  expect(shareableUrl(address, true)).toBe(address);
});

test.each([
  ['https://a/reports/index.html', 'a b.html', 'https://a/reports/a%20b.html'],
  ['https://a/reports//', 'index.html', 'https://a/reports/'],
  ['https://a/reports', 'sub/x.html', 'https://a/reports/sub/x.html'],
  ['nowhere/', 'x.html', 'nowhere/x.html'],
])('in %s, %s is at %s', (folder, file, address) => {
  expect(pageUrlInFolder(folder, file)).toBe(address);
});

test('a workspace’s home leads to its profile', () => {
  const site = { wsSlug: 'team', profileUrl: (slug: string) => `/@${slug}`, hasTarget: true };
  const link = { state: 'live', url: 'https://a/', changed: false, visibility: 'public' } as const;
  const view = (where: object) => viewPublishedSiteUrlFor({ ...site, link, ...where });
  expect(view({ currentFilePath: 'team/INDEX.HTML' })).toBe('/@team');
  expect(view({ selectedFolderPath: 'team' })).toBe('/@team');
  expect(view({ currentFilePath: 'team/reports/q1.html' })).toBe('https://a/');
  expect(view({ hasTarget: false })).toBeNull();
});
