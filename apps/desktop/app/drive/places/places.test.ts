/*
 * Checks the rules by which addresses, stored values and earlier runs decide where a person is and
 * what is offered there. Most are tables of input and expected result for plain functions; only
 * the switch reads globals, which are stubbed for it.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { GenRun } from '#shared/service/generation.ts';
import { unbuiltProblem } from '../../shell/open-page/problem/unbuilt-page.ts';
import { isDriveNav } from './drive-switches.ts';
import { pruneRecency } from './last-opened.ts';
import { computeNavSearch, isSearchHomePath } from './nav-search.ts';
import { findWorkspaceForToken } from './workspace-token.ts';

// Otherwise a stubbed address or storage would stay in place for the tests that follow.
afterEach(() => vi.unstubAllGlobals());

// A parameter that no list names, such as lx_drive, outlives every move. A session id is replaced
// or dropped, never carried over: "cs=old" goes even when the new id is refused.
test.each([
  ['file', '?settings=profile&view=files&step=planning&lx_drive=1', null, '?lx_drive=1'],
  ['ws-view', '?view=files&onboarding=upload', null, '?view=files'],
  ['onboarding', '?onboarding=upload&wsSettings=general', 'abc123', '?onboarding=upload&cs=abc123'],
  ['file', '?cs=old', 'not an id', ''],
])('for "%s", %s becomes %s', (surface, currentSearch, activeGenCs, next) => {
  expect(computeNavSearch({ surface, currentSearch, activeGenCs })).toBe(next);
});

test.each([
  ['/feed/', '', true],
  ['/', '', true],
  ['/', '?ws=abc', false],
  ['/app', '', false],
])('%s%s is the search home: %s', (path, query, isHome) => {
  expect(isSearchHomePath(path, query)).toBe(isHome);
});

// "01" is no valid value, since a digit follows the 0; the stored value then decides, and without
// one the switch is on.
test.each([
  ['?lx_drive=0', '1', false],
  ['?lx_drive=01', '0', false],
  ['?lx_drive=01', null, true],
  ['', '0', false],
])('with %s in the address and %s stored, the drive navigation is on: %s', (search, stored, isOn) => {
  vi.stubGlobal('location', { search });
  vi.stubGlobal('localStorage', { getItem: () => stored });
  expect(isDriveNav()).toBe(isOn);
});

// "ab12-x" is a whole slug, which wins over the earlier workspace whose id merely begins it.
// "home-b" finds nothing, because an id equal to the slug isn't tried as a beginning.
test('a token names the workspace that it fits most exactly', () => {
  const list = [
    { publicId: 'ab12', slug: 'team' },
    { slug: 'ab12-x' },
    { slug: '50% off' },
    { publicId: 'home', slug: 'home' },
    { name: 'nameless' },
  ];
  const found = (token: string) => findWorkspaceForToken(token, [], list)?.slug;
  const tokens = ['ab12-my-team', 'ab12-x', 'team', '50% off', '50%25%20off', 'home', 'home-b', 'none'];
  expect(tokens.map(found)).toEqual([
    'team',
    'ab12-x',
    'team',
    '50% off',
    '50% off',
    'home',
    undefined,
    undefined,
  ]);
});

test.each([
  [[{ folderPath: 'ws/Trip/', state: 'cancelled', title: ' A trip ' }], false, 'A trip'],
  [[{ openPath: 'ws/Trip/index.html', state: 'generating' }], true, undefined],
  [[{ openPath: 'ws/Trip/index.html', state: 'error', kind: 'EDIT' }], false, undefined],
  [[], true, 'index.html'],
  [[], false, undefined],
])('with the runs %j and a create session before: %s, the page can be built from %s', (runs, came, request) => {
  const missing = { kind: 'notfound', filePath: 'ws/Trip/index.html', fileName: 'index.html' } as const;
  expect(unbuiltProblem(missing, runs as GenRun[], came)).toEqual(
    request === undefined ? missing : { ...missing, kind: 'unbuilt', request },
  );
});

// The 300 pages are an hour apart, so even the last is under 13 days old and only the limit of 200
// cuts them. 1e10 ms is about 116 days, past the 90 that are kept.
test('the recent pages are those of the last months, and not too many', () => {
  const now = 1e12;
  const map = Object.fromEntries(Array.from({ length: 300 }, (_, age) => [`p${age}`, now - age * 3_600_000]));
  const kept = Object.keys(pruneRecency({ ...map, old: now - 1e10 }, now));
  expect([kept.length, kept[0], kept.includes('old')]).toEqual([200, 'p0', false]);
});
