/*
 * Checks the plain functions behind sending a file: the words for a later time, the search among
 * receivers, the reading of a typed sentence, and the texts for refusals. Nothing is drawn and no
 * host is needed, since a small `t` turns keys and values into strings that can be compared. The
 * people made here serve both the search and the typed sentence.
 */
import { expect, test } from 'vitest';
import { laterWhen } from './later-when.ts';
import { filterPicker } from './picker-filter.ts';
import { failKey, refusalReason } from './refusals.ts';
import { typedSend } from './typed-send.ts';

/**
 * Gives the last part of the key, then the values, with functions called for a British locale:
 * `teammate.later.when.day` becomes "day Fri 9:00".
 */
const t = (key: string, more: object = {}): string =>
  [
    key.split('.').at(-1),
    ...Object.values(more).map((value) => (typeof value === 'function' ? value('en-GB') : value)),
  ].join(' ');
/**
 * A text without a zone is read as local time, as the days in `laterWhen` are, so the cases hold
 * in any zone.
 */
const at = (text: string): number => new Date(text).getTime();

// The second case is only eight and a half hours away and still tomorrow: midnights count, not
// hours.
test.each([
  ['2026-03-04T18:00', 'today 18:00'],
  ['2026-03-05T00:30', 'tomorrow 0:30'],
  ['2026-03-06T09:00', 'day Fri 9:00'],
])('what waits until %s', (time, words) => {
  // Drops a leading zero of the hour, so that "09:00" and "9:00" both pass.
  const when = laterWhen(at(time), t, at('2026-03-04T16:00')).replace(/ 0(\d:)/, ' $1');
  expect(when).toBe(words);
});

const person = (displayName: string, canReceive = true) => ({ userId: displayName, displayName, canReceive });
const BJORK = person('Anna Björk');
const PICKER = {
  recent: [BJORK],
  people: [BJORK, person('Ben Okafor')],
  teams: [{ name: 'Harbour Studio' }],
  firms: [{ firmName: 'Haas Ceramics', person: { displayName: 'Bjarne Haas' } }],
};

test('people are found by any of their names, without their accents', () => {
  // The very same object comes back, not a copy, when nothing but a space is typed.
  expect(filterPicker(PICKER, ' ')).toBe(PICKER);
  // Bjarne begins with "bja" and stays out. The recent ones are emptied although Anna is among
  // them, so she isn't listed twice.
  expect(filterPicker(PICKER, 'bjo')).toEqual({ recent: [], people: [BJORK], teams: [], firms: [] });
  // Goes across two names, so it is the whole name that has to match.
  expect(filterPicker(PICKER, 'anna b').people).toEqual([BJORK]);
  const maria = person('Anna-Maria Lang');
  expect(filterPicker({ ...PICKER, people: [maria] }, 'maria').people).toEqual([maria]);
  expect(filterPicker(PICKER, 'haas').firms).toHaveLength(1);
});

test('somebody who can’t receive anything is named, and not chosen', () => {
  expect(typedSend('send the lease to Ben', PICKER.people)).toMatchObject({
    query: 'lease',
    person: { userId: 'Ben Okafor' },
  });
  expect(typedSend('send the lease to Ben', [person('Ben Okafor', false)])).toEqual({
    query: 'lease',
    typed: 'Ben',
    person: null,
  });
});

test('each refusal of the service has its words', () => {
  expect(failKey(refusalReason('FILE_MOVED'))).toBe('teammate.mine.send.fail.gone');
  // An inherited name must not pass for a known code.
  expect(failKey(refusalReason('constructor'))).toBe('teammate.mine.send.fail.unreachable');
});
