/*
 * Checks the names that dropped folders get beside names already taken: besideOthers goes in with
 * paths and a list, and the changed paths are compared.
 */
import { expect, test } from 'vitest';
import { besideOthers } from './free-name.ts';

test('folders that are dropped never mix with those of the same name', () => {
  const dropped = {
    files: [],
    relPaths: ['Trips/a.txt', 'Trips/b/c.txt', 'trips.txt', 'New/d.txt'],
    emptyFolders: ['Trips/empty', 'Notes'],
    hadFolder: true,
  };
  // Case is ignored, so "trips" and "Trips (2)" block both names and counting stops at 3. The
  // loose "trips.txt" stays as it is, since only folders are renamed.
  expect(besideOthers(dropped, ['trips', 'Trips (2)', 'Notes', 'trips.txt'])).toEqual({
    ...dropped,
    relPaths: ['Trips (3)/a.txt', 'Trips (3)/b/c.txt', 'trips.txt', 'New/d.txt'],
    emptyFolders: ['Trips (3)/empty', 'Notes (2)'],
  });
});

test('folders that are dropped together never mix either', () => {
  const dropped = { files: [], relPaths: ['Trips/a', 'Trips (2)/a'], emptyFolders: [], hadFolder: true };
  // "Trips (2)" is given to the first folder, so the second finds its own name used.
  expect(besideOthers(dropped, ['Trips']).relPaths).toEqual(['Trips (2)/a', 'Trips (2) (2)/a']);
});

test('a folder with many files finds its place among many others at once', () => {
  const taken = Array.from({ length: 20_000 }, (_, n) => `Scan ${n}.pdf`);
  const relPaths = Array.from({ length: 3000 }, (_, n) => `Photos/${n}.jpg`);
  const begun = performance.now();
  besideOthers({ files: [], relPaths, emptyFolders: [], hadFolder: true }, taken);
  expect(performance.now() - begun).toBeLessThan(1000);
});
