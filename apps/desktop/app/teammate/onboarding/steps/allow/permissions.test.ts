/*
 * Checks how untrusted input becomes typed permission data and which rows are made of it. The
 * readers get mixed good and bad entries and must keep the good ones alone. The rows are then
 * checked for both moments with the same statuses and memory, so a difference comes from the
 * moment.
 */
import { expect, test } from 'vitest';
import { readPermState, rowsFor, stamps } from './permissions.ts';

test('times that no clock shows are none', () => {
  // One entry for each way to fail: zero, negative, too late, not a number, and an unknown name.
  // Only photos is left, rounded from 1.6 to 2.
  const stored = {
    photos: 1.6,
    'full-disk': 0,
    'notify-alerts': -1,
    'folder-desktop': 4e12,
    'folder-documents': 'now',
    x: 5,
  };
  expect(stamps(stored)).toEqual({ photos: 2 });
  // Nothing usable gives null and not an empty object.
  expect([stamps({ x: 5 }), stamps([1]), stamps(null)]).toEqual([null, null, null]);
});

test('of a report, only what is known counts', () => {
  // "toString" has a valid status but is no permission, so this fails if names are looked up on
  // the prototype.
  const statuses = { photos: 'on', 'full-disk': 'maybe', toString: 'on' };
  expect(
    readPermState({ platform: 'linux', statuses, watching: 'photos', memory: { asked: { photos: 3 } } }),
  ).toEqual({
    platform: 'other',
    statuses: { photos: 'on' },
    memory: { asked: { photos: 3 }, declined: {} },
    watching: 'photos',
  });
  expect(readPermState('on')).toBeNull();
});

test('the first run asks for little; what was turned down once can be turned on later', () => {
  // Photos shows although it is denied, since only "unavailable" hides a row. Input monitoring
  // isn't part of the first run and shows later because the memory holds a refusal.
  const statuses = { photos: 'denied', 'input-monitoring': 'denied', 'notify-alerts': 'unavailable' } as const;
  const memory = { asked: {}, declined: { 'input-monitoring': 5 } };
  const ids = (where: 'first-run' | 'later') => rowsFor('mac', statuses, where, memory).map(({ id }) => id);
  expect([ids('first-run'), ids('later')]).toEqual([['photos'], ['photos', 'input-monitoring']]);
  // No permission is listed for other systems, so a reported status makes no row there.
  expect(rowsFor('other', { photos: 'todo' }, 'later', memory)).toEqual([]);
});
