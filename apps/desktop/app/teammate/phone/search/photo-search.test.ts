/*
 * Checks the steps between a search on the phone and what its section shows, without a phone or a
 * page. Hits are written as short lines, which `hit` turns into records and `idsOf` turns back
 * into ids, so that a case reads as a list before and a list after. The tests cover filtering, the
 * gate for kinds, the cut, the section's states, the selection, the search by words on older
 * programs, and reading what the phone tells of an item.
 */
import { expect, test } from 'vitest';
import type { PhoneAskWire, PhoneHit, PhoneMediaStatus } from '../native/photo-records.ts';
import { applyPhoneAsk, mergeOccasion } from './apply-ask.ts';
import { phoneKindGate } from './kind-gate.ts';
import { askOldShell } from './old-shell.ts';
import { phoneCut } from './phone-cut.ts';
import { readInfo } from './photo-info.ts';
import { type SectionState, sectionView } from './section-view.ts';
import { MAX_SHARE, NO_SELECTION, type SelectionEvent, select } from './selection.ts';

/** "v5 seen" is a video of May that was found by what is seen on it; "p" is a photo, "s" a screenshot, "-" has no date. */
function hit(line: string, more: Partial<PhoneHit> = {}): PhoneHit {
  const [id, ...why] = line.split(' ') as [string, ...string[]];
  // Reads a single digit, so only January to September can be written. "v-" gives NaN and a bare
  // "p" gives 0; both are falsy and leave the hit without a date.
  const month = Number(id.slice(1, 2));
  const takenAt = month ? Date.UTC(2026, month - 1, 10) : null;
  const kind = id.startsWith('v') ? 'video' : 'photo';
  // `more` comes last and so overrides what the line says, such as the date or the score.
  return { id, kind, takenAt, screenshot: id.startsWith('s'), why, score: 1, ...more };
}
const hits = (lines: string): PhoneHit[] => lines.split(', ').map((line) => hit(line));
const idsOf = (found: readonly PhoneHit[]): string => found.map(({ id }) => id).join(' ');
const noZone = () => 0;

test.each<[string, PhoneAskWire, number | null, string, string]>([
  ['three newest videos', { kinds: ['video'], sort: 'newest' }, 3, 'v-, p9, v2, v5, v3', 'v5 v3 v2'],
  ['videos without a date come last', { kinds: ['video'], sort: 'oldest' }, null, 'v-, v5, v2', 'v2 v5 v-'],
  ['a month drops what has no date', { months: [5] }, null, 's5, p-, p6, v5', 's5 v5'],
  ['a photo isn’t a screenshot', { kinds: ['photo'] }, null, 's5, p5', 'p5'],
  ['no photo has a length', { dur: { gt: 1 } }, null, 'p5, v5', ''],
])('%s', (_, wire, count, found, left) => {
  // No words and no preferred times, so the row's filters, order and count alone decide what is
  // left.
  expect(idsOf(applyPhoneAsk(hits(found), { text: '', wire, primary: [], count }, noZone))).toBe(left);
});

test('a month is that of the device’s clock, and preferred times empty nothing', () => {
  // Seven hours ahead of UTC this is already 03:00 on 1 June, so it fits month 6; without an
  // offset it is still May and drops out.
  const late = hit('p5', { takenAt: Date.parse('2026-05-31T20:00Z') });
  // The preferred window is the first millisecond of 1970. No hit lies in it, so the fitting ones
  // have to stay.
  const ask = { text: 'dog', wire: { months: [6] }, primary: [[0, 1]] as [number, number][], count: null };
  const [found] = applyPhoneAsk([late], ask, () => 7 * 60);
  expect(found!.why).toEqual(['date']);
  // The reason was added to a copy.
  expect(late.why).toEqual([]);
  expect(applyPhoneAsk([late], ask, noZone)).toEqual([]);
});

test('of an occasion, what fits the words comes first, then the newest of those days', () => {
  // Runs from 1 March to 1 May. p3 fits the words and the window and leads; v4 and v3 follow,
  // newest first; p8 lies outside and is dropped; p9 was found by words, so it stays at the end.
  const march: [number, number] = [Date.UTC(2026, 2, 1), Date.UTC(2026, 4, 1)];
  expect(idsOf(mergeOccasion(hits('p9 seen, p3 seen'), hits('p3, v3, v4, p8'), [march]))).toBe('p3 v4 v3 p9');
});

test.each([
  ['screenshots of the train', 'p5 text, v5 said', 'p5 v5', 'screenshot'],
  ['screenshots of the train', 'p5 text, s5 text', 's5', undefined],
  ['photos of Lisbon', 'p5 place, p6 text, s7 text', 'p5', undefined],
  ['photos of Lisbon', 'v5 place, v6 text, s7 text', 'v5', 'photo'],
  ['train', 'p5 text, v5 said', 'p5 v5', undefined],
])('“%s” of %s', (q, found, left, missed) => {
  // Once a hit was found by its place, those known only by their text no longer count: p6 gives
  // way to p5. Where no photo is left, v5 is shown as the nearest, and `missed` names the kind
  // that was asked for.
  const gated = phoneKindGate(hits(found), q);
  expect([idsOf(gated.hits), gated.missed]).toEqual([left, missed]);
});

test('a set is shown whole, and of the others those that are about as good as the best', () => {
  // The ids may repeat, because the cut looks only at reasons and scores. "date" and "kind" alone
  // make it a set, which is shown whole.
  const set = Array.from({ length: 30 }, () => hit('p5 date kind'));
  expect(phoneCut(set, 'photos from May', true, false)).toEqual({ shown: 30, how: 'confident' });
  const scored = [1, 0.95, 0.3, 0.2].map((score) => hit('p5 seen', { score }));
  expect(phoneCut(scored, 'dog', false, true)).toEqual({ shown: 2, how: 'confident', all: true });
  // The best score falls to about 0.33, below the 0.85 that "seen" needs to be sure.
  const weak = scored.map((one) => ({ ...one, score: one.score / 3 }));
  expect(phoneCut(weak, 'dog', false, false).how).toBe('closest');
  // With the meaning ready and "seen" among the reasons, the scores are read on the scale for
  // pictures, where 0.09 is well above the 0.015 that makes the best one sure.
  const pictures = [0.09, 0.085, 0.02].map((score) => hit('p5 seen', { score }));
  expect(phoneCut(pictures, 'dog', true, false).shown).toBe(2);
});

/**
 * A library that is fully read and may be searched; each row below changes only what its case
 * needs.
 */
const STATUS: PhoneMediaStatus = {
  access: 'authorized',
  total: 10,
  indexed: 10,
  reading: false,
  ready: true,
  picturesLeft: 0,
  meaning: 'ready',
};

test.each<[string, Partial<PhoneMediaStatus> | null, Partial<SectionState>, object]>([
  ['one letter', {}, { query: ' b ' }, { show: { kind: 'hidden' } }],
  ['nobody has asked yet', { access: 'notDetermined' }, {}, { show: { kind: 'ask' } }],
  ['refused', { access: 'restricted' }, {}, { show: { kind: 'off' } }],
  ['some photos', { access: 'limited' }, {}, { limited: true, show: { kind: 'none' } }],
  [
    'an empty library is read',
    { total: 0, indexed: 0, reading: true },
    {},
    { show: { kind: 'reading', read: 0, of: 0 } },
  ],
  ['being read', { indexed: 4, reading: true }, {}, { show: { kind: 'reading', read: 4, of: 10 } }],
  ['cut short', { indexed: 4 }, { partial: true }, { show: { kind: 'none', partial: true } }],
  [
    'pictures are looked at',
    { picturesLeft: 3 },
    { pictureWords: true },
    { show: { kind: 'reading', read: 7, of: 10 } },
  ],
  [
    'the model comes',
    { meaning: 'downloading' },
    { pictureWords: true, modelComing: true },
    { pictureWaiting: true, show: { kind: 'preparing' } },
  ],
  ['a whole set', {}, { hits: hits('p5 date') }, { show: { kind: 'results', set: true } }],
  ['a set that was cut', {}, { hits: hits('p5 date'), partial: true }, { show: { set: false, partial: true } }],
])('the section: %s', (_, status, state, view) => {
  // The row's own state is spread over this base, so a case without changes is a search for "dog"
  // that found nothing.
  const base: SectionState = {
    status: status && { ...STATUS, ...status },
    query: 'dog',
    hits: [],
    modelComing: false,
    pictureWords: false,
  };
  // Compares only the fields that the row names. With 3 of 10 pictures left, for instance, it
  // expects 7 as read.
  expect(sectionView({ ...base, ...state })).toMatchObject(view);
});

test('the oldest pick falls out, and new results drop what is gone while somebody selects', () => {
  // Plays the events one after another, starting with nothing selected.
  const run = (...events: SelectionEvent[]) => events.reduce(select, NO_SELECTION);
  const many = Array.from({ length: MAX_SHARE }, (_, at) => `p${at}`);
  // The selection is already full, so "new" pushes out p0: the length stays the same and p1 is now
  // the first.
  const full = run({ type: 'set', ids: many }, { type: 'toggle', id: 'new' });
  expect([full.ids.length, full.ids[0], full.ids.at(-1)]).toEqual([MAX_SHARE, 'p1', 'new']);
  // Picks keep their own order, not that of the results, and "x" isn't added, because nobody
  // picked it.
  expect(select(full, { type: 'results', ids: ['new', 'p3', 'x'] }).ids).toEqual(['p3', 'new']);
  // While nobody selects, results leave the very same object in place, hence `toBe`.
  expect(run({ type: 'results', ids: ['a'] })).toBe(NO_SELECTION);
});

test('what is picked while others are sent stays picked', () => {
  const picked = { on: true, ids: ['a', 'b', 'new'] };
  expect(select(picked, { type: 'sent', ids: ['a', 'b'] })).toEqual({ on: true, ids: ['new'] });
  // When nothing is left after sending, selecting ends as well; above, "new" keeps it on.
  expect(select(picked, { type: 'sent', ids: picked.ids })).toBe(NO_SELECTION);
});

test('an old program is asked by words for each stretch of time, until somebody types on', async () => {
  const asked: string[] = [];
  const search = async (text: string, max: number) => {
    asked.push(text);
    // The same two hits come back for any text, so the answer also shows that hits are merged by
    // id.
    return hits('p5 text, p6 text').slice(0, max);
  };
  // Local times, since the stretches are split into months by the device's clock. The window
  // touches June, July and August, which become the words of one second search.
  const window: [number, number] = [new Date(2025, 5, 1).getTime(), new Date(2025, 7, 31).getTime()];
  const ask = { text: 'beach', wire: { windows: [window] }, primary: [], count: null };
  // Two searches are all there is to ask, so this limit of three doesn't stop them.
  const answer = await askOldShell(search, ask, Date.now(), 60, () => asked.length < 3);
  expect(asked).toEqual(['beach', 'beach 2025 june july august']);
  expect([idsOf(answer.hits), answer.partial]).toEqual(['p5 p6', false]);
  // Two hits reach a cap of two, so there may be more and the answer counts as partial.
  expect((await askOldShell(search, ask, Date.now(), 2, () => true)).partial).toBe(true);
  asked.length = 0;
  // Checked before each search, the first one included, so nothing is asked.
  await askOldShell(search, ask, Date.now(), 60, () => false);
  expect(asked).toEqual([]);
});

test('what the phone tells of an item is read field by field', () => {
  expect(readInfo({ id: 7 })).toBeNull();
  // Each field is wrong in its own way: a number as text, a negative width, a blank place, a name
  // that is too long, albums that aren't names, and a 1 where only `true` counts.
  const told = {
    id: 'a',
    bytes: '3',
    width: -4,
    place: '  ',
    name: ` ${'n'.repeat(300)}`,
    albums: ['', 1, 'Cats'],
    favorite: 1,
  };
  expect(readInfo(told)).toMatchObject({
    bytes: null,
    width: 0,
    place: null,
    albums: ['Cats'],
    favorite: false,
  });
  // The leading space is trimmed first, so all 200 letters that remain are from the name.
  expect(readInfo(told)!.name).toHaveLength(200);
});
