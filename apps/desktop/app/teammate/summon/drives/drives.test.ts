import { expect, test } from 'vitest';
import type { FindRow } from '#shared/asks/records/find-row.ts';
import { drivePlaces, onPlace } from './drive-places.ts';
import { lockedWords, offerWords, placeWords, readingWords, whichWords } from './drive-words.ts';
import { PRESS_WAIT_MS, pressesDue } from './kept-presses.ts';

/** The key's end, and what stands in it. */
const t = (key: string, values: object = {}) =>
  [key.replace('teammate.drives.', ''), ...Object.values(values)].join(' ');
/**
 * The defaults name no drive, so a bare row lies on the computer.
 */
const row = (facts: Partial<FindRow>): FindRow => ({ ref: 'a', name: 'Lease.pdf', folder: 'Papers', ...facts });
/**
 * `here` is the computer, as it has no drive; `disk` is away, which changes both its wording and
 * its note.
 */
const [here, stick, disk] = [{}, { drive: 'STICK' }, { drive: 'DISK', away: true }];

test('an offer speaks of the drive that it is for, and counts the others', () => {
  expect(offerWords(t, { name: 'EOS', card: true, encrypted: true }, 2)).toEqual({
    line: 'offerCard EOS',
    more: 'moreConnected 2',
    always: 'alwaysCards',
    note: 'offerEncrypted',
  });
  // The singular wording gets no number, so its key stands alone.
  expect(offerWords(t, { name: 'DISK', card: false, encrypted: false }, 1).more).toBe('moreConnected_one');
});

test('locked drives and reading', () => {
  // Only one usable name is left, hence the singular.
  expect(lockedWords(t, ['', 'DISK', null])).toBe('locked DISK');
  expect(lockedWords(t, ['A', 'B'], 'de')).toBe('lockedMany A und B');
  // A space isn't allowed in a language tag, so Intl throws and the commas of the fallback appear.
  expect(lockedWords(t, ['A', 'B'], 'no locale')).toBe('lockedMany A, B');
  expect(lockedWords(t, [''])).toBeNull();
  const reading = { drive: 'DISK', pct: 0 };
  expect([0, 1, 2].map((leftMin) => readingWords(t, { ...reading, leftMin }))).toEqual([
    'readingLeft1 DISK',
    'readingLeft1 DISK',
    'readingLeft DISK 2',
  ]);
  // The 2 minutes left don't show, because the pause is looked at first.
  expect(readingWords(t, { ...reading, leftMin: 2, paused: 'busy' })).toBe('pausedBusy DISK');
});

// Each case holds a row's facts, the words for the chosen file and the note in the list. The two
// differ on purpose: a folder that names the drive silences or shortens the note only. In the last
// case, the final 2 counts the places beyond the two named.
test.each<[Partial<FindRow>, which: string, note: string | null]>([
  [{}, 'whichComputer', null],
  [stick, 'whichHere STICK', 'onDrive STICK'],
  [{ ...stick, folder: 'STICK/Papers' }, 'whichHere STICK', null],
  [disk, 'whichAway DISK', null],
  [{ ...stick, copiesOn: [stick] }, 'whichHere STICK', 'onDrive STICK'],
  [
    { copiesOn: [here, disk] },
    'whichMany places2 thisComputer awayPlace DISK',
    'onPlaces places2 thisComputer awayPlace DISK',
  ],
  [
    { ...stick, folder: 'STICK', copiesOn: [stick, here] },
    'whichMany places2 STICK thisComputer',
    'alsoOn thisComputer',
  ],
  [
    { copiesOn: [here, disk, stick, { drive: 'C' }] },
    'whichMany places3 thisComputer awayPlace DISK 2',
    'onPlaces places3 thisComputer awayPlace DISK 2',
  ],
])('where %j lies', (facts, which, note) => {
  expect(whichWords(t, row(facts))).toBe(which);
  expect(placeWords(t, row(facts))).toBe(note);
});

test('results are on one place when any copy is', () => {
  const rows = [row(stick), row({ ref: 'b' }), row({ ref: 'c', copiesOn: [here, stick] })];
  // The computer leads, although STICK is met first.
  expect(drivePlaces(rows)).toEqual([null, 'STICK']);
  expect(onPlace(rows, 'STICK').map(({ ref }) => ref)).toEqual(['a', 'c']);
  expect(drivePlaces([row({})])).toEqual([null]);
});

test('of what was pressed while the drive was away, only the newest is done', () => {
  const now = PRESS_WAIT_MS * 2;
  const press = (drive: string, ref: string, ago: number) => ({ drive, ref, at: now - ago });
  const newest = press('STICK', 'a', 10);
  const other = press('DISK', 'c', 5);
  // Of the three presses for STICK, the one 10 ms old wins, though another file was pressed 20 ms
  // ago. DISK isn't back, so its press goes on waiting.
  const waiting = [press('STICK', 'a', 50), newest, press('STICK', 'b', 20), other];
  expect(pressesDue(waiting, ['STICK'], now)).toEqual({ due: [newest], still: [other] });
  // One millisecond past the limit, a press is neither done nor kept, even with its drive back.
  expect(pressesDue([press('STICK', 'a', PRESS_WAIT_MS + 1)], ['STICK'], now)).toEqual({ due: [], still: [] });
});
