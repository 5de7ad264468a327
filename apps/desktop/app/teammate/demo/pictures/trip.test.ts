/*
 * Checks the made-up trip as a search would hand it out: its span of time, the one film in it, a
 * separate picture for each row, and the two text pages that only mention such things.
 */
import { expect, test } from 'vitest';
import { mockVisualDecoys, tripRows, tripThumb } from './trip.ts';

test('the trip takes a week, and each of its rows has a picture of its own', () => {
  const rows = tripRows();
  expect(Date.parse(rows.at(-1)!.modifiedAt!) - Date.parse(rows[0]!.modifiedAt!)).toBe(7 * 24 * 3600_000);
  const film = rows.filter(({ kind }) => kind === 'video');
  expect(film).toMatchObject([{ name: 'IMG_5103.MOV', sizeBytes: 24_000_000, look: { moment: { atS: 24 } } }]);
  const pictures = new Set(rows.map(({ ref }) => tripThumb(ref)));
  expect([pictures.size, pictures.has(undefined)]).toEqual([rows.length, false]);
  // The first has the right form but no entry at 9; the second doesn't match the pattern.
  expect([tripThumb('m-pr-9'), tripThumb('v-lake1')]).toEqual([undefined, undefined]);
  expect(mockVisualDecoys(0).map(({ ref, kind }) => [ref, kind])).toEqual([
    ['x-vw', 'text'],
    ['x-lp', 'text'],
  ]);
});
