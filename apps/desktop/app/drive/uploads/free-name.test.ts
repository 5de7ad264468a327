import { expect, test } from 'vitest';
import { besideOthers } from './free-name.ts';

test('folders that are dropped never mix with those of the same name', () => {
  const dropped = {
    files: [],
    relPaths: ['Trips/a.txt', 'Trips/b/c.txt', 'trips.txt', 'New/d.txt'],
    emptyFolders: ['Trips/empty', 'Notes'],
    hadFolder: true,
  };
  expect(besideOthers(dropped, ['trips', 'Trips (2)', 'Notes', 'trips.txt'])).toEqual({
    ...dropped,
    relPaths: ['Trips (3)/a.txt', 'Trips (3)/b/c.txt', 'trips.txt', 'New/d.txt'],
    emptyFolders: ['Trips (3)/empty', 'Notes (2)'],
  });
});
