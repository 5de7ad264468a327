/*
 * Checks which section a path names and which sections a role gets in the sidebar.
 */
import { expect, test } from 'vitest';
import { sectionFromPath, sidebarSections } from './sections.ts';

// Names are matched exactly, case included, and an inherited property such as "constructor" is no
// section.
test.each([
  ['/sys-admin', 'command-center'],
  ['/sys-admin/', 'command-center'],
  ['/sys-admin/growth/more', 'growth'],
  ['/sys-admin/affiliates', 'affiliates'],
  ['/sys-admin/Growth', null],
  ['/sys-admin/constructor', null],
  ['/sys-adminx', null],
  ['/sys-admin//growth', null],
])('%s names %s', (path, section) => {
  expect(sectionFromPath(path)).toBe(section);
});

test('the sidebar lists what a role is for', () => {
  expect(sidebarSections({ isSupport: true })).toEqual(['tickets', 'support']);
  expect(sidebarSections({ isAdmin: true })).toHaveLength(36);
  // The 36 of an admin and the 2 of support add up to 38.
  expect(sidebarSections({ isAdmin: true, isSupport: true })).toHaveLength(38);
  expect(sidebarSections({})).toEqual([]);
});
