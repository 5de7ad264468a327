/*
 * Checks the three steps from a place in the drive to an address to share: which folder and file a
 * link belongs to, what the status answer says of it, and how the address is shortened. Each table
 * pairs an input with its result, and odd inputs must give null or the unknown link instead of
 * throwing.
 */
import { expect, test } from 'vitest';
import { linkFromStatus, publishedLinkTargetFor, shareableUrl, UNKNOWN_LINK } from './published-link.ts';

const FOLDER = '3f2504e0-4f89-41d3-9a0c-0305e82c3301';
const places = { folderIdFor: () => FOLDER, workspaceIdFor: () => 'w' };

// A selected folder wins over the open file, and a folder needs two segments: "team" alone gives
// no target although the file lies deeper. The last row fails because its folder id is no UUID.
test.each([
  [{ selectedFolderPath: '/team/reports/' }, null],
  [{ selectedFolderPath: 'team', currentFilePath: 'team/reports/q1.html' }, undefined],
  [{ currentFilePath: 'team/index.html' }, undefined],
  [{ currentFilePath: 'team/reports/q1.html' }, 'q1.html'],
  [{ currentFilePath: 'team/reports/q1.html', folderIdFor: () => 'team/reports' }, undefined],
])('the published link of %o', (where, file) => {
  const target = publishedLinkTargetFor({ ...places, ...where });
  // In the table, undefined means no target at all, while null means a target that is the folder
  // itself.
  expect(target).toEqual(file === undefined ? null : { workspaceId: 'w', folderId: FOLDER, file });
});

// Only a literal true counts as changed, so 'yes' gives false, and a missing visibility reads as
// public.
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
  // An unlisted address comes back untouched, whatever its ending.
  expect(shareableUrl(address, true)).toBe(address);
});
