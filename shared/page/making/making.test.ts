/*
 * Checks the small rules of page making that need no service: voices for a cast, the folder that a
 * lock holds, and the kinds with their words.
 */
import { expect, it } from 'vitest';
import { castRoles } from './cast-roles.ts';
import {
  elementKindFromWord,
  elementOnStage,
  elementReadsDataset,
  elementSourceFromWord,
} from './element-kinds.ts';
import { genLockHeldRoot } from './generation-lock.ts';
import { availableKinds, isOutputType } from './output-types.ts';

it('gives each member of a cast a voice of their kind', () => {
  // Five men take three voices in turn: 1, 2, 3, 1, 2. The fifth, AL, shares the lower-case key of
  // Al, so al ends as man-2.
  const men = ['Al', 'Bo', 'Cy', 'Di', 'AL'].map((name) => ({ name, voice: 'man' }) as const);
  expect(castRoles(men)).toEqual({ al: 'man-2', bo: 'man-2', cy: 'man-3', di: 'man-1' });
});

// A file's lock widens to its parent folder, unless that is a bare workspace such as work; then
// only the file is held.
it.each([
  [
    { path: '/work//site/', isFolder: true },
    { root: 'work/site', subtree: true },
  ],
  [{ path: 'work/site/index.html' }, { root: 'work/site', subtree: true }],
  [{ path: 'work/index.html' }, { root: 'work/index.html', subtree: false }],
  [{ path: 'index.html' }, { root: 'index.html', subtree: false }],
  [{ path: 'work', isFolder: true }, null],
  [{}, null],
])('the lock %j holds %j', (lock, held) => {
  expect(genLockHeldRoot(lock)).toEqual(held);
});

it('knows what can be made, and by which words', () => {
  expect(availableKinds()).toEqual(['webpage', 'presentation', 'doc', 'sheet', 'image', 'audio']);
  expect([isOutputType('doc'), isOutputType(1)]).toEqual([true, false]);
  expect(elementKindFromWord(' Flow Chart')?.kind).toBe('diagram');
  expect(elementSourceFromWord('photo')).toEqual({ kind: 'image', source: 'search' });
  // The word names the image kind but has no source.
  expect(elementSourceFromWord('picture')).toBe(undefined);
  expect([
    elementReadsDataset('table'),
    elementReadsDataset('image'),
    elementOnStage('game'),
    elementOnStage('x'),
  ]).toEqual([true, false, true, false]);
});
