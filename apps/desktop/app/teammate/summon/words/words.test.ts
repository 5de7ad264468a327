/*
 * Checks the words shown with found files as plain data: a stub translator gives back the key and
 * its parameters, so a test sees which text was chosen and what was put into it. Small builders
 * fill in a row or a cut, and each case overrides just the fields that it is about. The tests
 * share no changing state and can run in any order. Dates, sizes and joined lists are written for
 * the locale 'en' that the calls pass in.
 */
import { expect, test } from 'vitest';
import type { FindRow, RowCut } from '#shared/asks/records/find-row.ts';
import type { CueQuestion } from '#shared/teammate/records/mine.ts';
import { cueQuestionLines } from './cue-lines.ts';
import { cutView } from './cut-view.ts';
import { glanceCount } from './glance.ts';
import { matchRanges, splitMarked } from './match-marks.ts';
import { missedKindLine } from './missed-kind.ts';
import { dayRange, review, sizeWords, summary } from './send-summary.ts';
import { whyLine, whyParts } from './why-line.ts';

/** "why.name{words: lease}" */
const t = (key: string, words: Record<string, unknown> = {}) => {
  // Parameters are printed in the order in which the caller lists them, so reordering an object
  // literal in the tested code changes an expected string such as "why.near.code{code: HN42,
  // folder: , name: Ticket}".
  const given = Object.entries(words).map(([name, value]) => `${name}: ${value}`);
  return (
    key.replace(/^teammate\.(?:w3\.summon\.|av\.)?/, '') + (given.length > 0 ? `{${given.join(', ')}}` : '')
  );
};
const row = (more: Partial<FindRow> = {}): FindRow => ({ ref: 'a', name: 'a', ...more });
/**
 * Takes out the invisible direction marks U+2068 and U+2069, which would make two lines that look
 * alike compare unequal.
 */
const said = (line: string) => line.replace(/[\u2068\u2069]/g, '');

test.each<[string, Partial<FindRow>, string]>([
  ['nothing but its place', {}, 'Flat · Feb 3, 2020'],
  [
    'the first reason',
    { why: [{ k: 'name', terms: ['lease'] }, { k: 'content' }] },
    'why.name{words: lease} · Flat · Feb 3, 2020',
  ],
  [
    'what is said before what is seen',
    { av: { said: { text: 'hi' } }, look: { tags: ['sea'] } },
    'why.said{text: hi} · Flat · Feb 3, 2020',
  ],
  ['by its meaning', { why: [{ k: 'content', terms: [] }] }, 'why.meaning · Flat · Feb 3, 2020'],
  [
    'who is in it',
    { people: { band: 'might', names: ['you'] }, why: [{ k: 'content' }] },
    'people.band.might{name: people.you} · Flat · Feb 3, 2020',
  ],
  ['no folder', { folder: '' }, 'Feb 3, 2020'],
  ['no date', { modifiedAt: 'then' }, 'Flat'],
  [
    'a file near it',
    { near: { via: 'code', code: 'hn42', with: 'Ticket' } },
    'why.near.code{code: HN42, folder: , name: Ticket} · Flat · Feb 3, 2020',
  ],
])('the line says %s', (_what, more, line) => {
  // `more` is spread last, so a case can spoil a default: an empty folder, or 'then', which is no
  // date, drops that part of the line. Date reads a time without a zone as local, and noon keeps
  // well away from either midnight.
  expect(said(whyLine(t, 'en', row({ folder: 'Flat', modifiedAt: '2020-02-03T12:00', ...more })))).toBe(line);
});

test('of a picture, what it is known to show stands before what it may show', () => {
  const look = { tags: ['sea', 'sun', 'sand'] };
  // Two of the three tags become labels; 'sand' is dropped.
  expect(whyParts(row({ look }))[0]).toEqual({ k: 'seen', labels: ['sea', 'sun'] });
  // The cast to never lets concat take an entry with labels among entries that have a name.
  const parts = whyParts(
    row({
      look,
      why: ['x', 'y', 'z']
        .map((name) => ({ k: 'part', name }))
        .concat([{ k: 'shows', labels: ['dog'] } as never]),
    }),
  );
  // The shown labels come last in `why` but move to the front, one of the three parts is dropped,
  // and the place closes the list.
  expect(parts.map(({ k }) => k)).toEqual(['seen', 'partName', 'partName', 'where']);
  // Once a `shows` reason is there, its 'dog' replaces the tags instead of joining them.
  expect(parts[0]).toEqual({ k: 'seen', labels: ['dog'] });
});

// Brackets stand for marks. Case and accents don't count, even where an accent is a character of
// its own. In Leaseholder, 'lease' covers 0 to 5 and 'seholder' 3 to 11, which must give one mark
// and not two.
test.each([
  ['Café Menu 2024', 'cafe menu', '[Café] [Menu] 2024'],
  ['Cafe\u0301 Menu', 'cafe', '[Cafe\u0301] Menu'],
  ['Hợp đồng Đà Nẵng', 'hop dong nang', '[Hợp] [đồng] Đà [Nẵng]'],
  ['Lease of it', 'of it', 'Lease of it'],
  ['Leaseholder', 'lease seholder', '[Leaseholder]'],
  ['lease, lease', 'LEASE', '[lease], [lease]'],
  ['采购合同.pdf', '合同', '采购[合同].pdf'],
  ['İstanbul', 'istanbul', '[İstanbul]'],
  ['', 'lease', ''],
])('in “%s”, “%s” marks %s', (line, ask, marked) => {
  // Ranges have to be offsets into the original line, not into a folded copy: İ becomes two
  // characters in lower case, which would shift everything after it by one.
  const pieces = splitMarked(line, matchRanges(line, ask));
  expect(pieces.map(({ s, on }) => (on ? `[${s}]` : s)).join('')).toBe(marked);
});

test('the date of a line is never marked', () => {
  // The third argument is the date at the line's end. "minutes" stands at 6 to 13 and again inside
  // that date, and only the first is marked.
  expect(matchRanges('Says “minutes” · 11 minutes ago', 'the minutes', '11 minutes ago')).toEqual([[6, 13]]);
});

test('marks beyond the line, or over each other, leave every letter once', () => {
  // [1, 3] takes "ea", so [2, 4] has only the "s" at 3 left to give, and [4, 9] stops at the
  // line's end, 5.
  expect(
    splitMarked('lease', [
      [1, 3],
      [2, 4],
      [4, 9],
    ]).map(({ s }) => s),
  ).toEqual(['l', 'ea', 's', 'e']);
});

const rows = (n: number) => Array.from({ length: n }, (_, at) => row({ ref: String(at) }));
const cut = (more: Partial<RowCut> = {}): RowCut => ({ shown: 0, how: 'closest', ...more });

// A cut with 0 shown still leaves one row out, so 5 rows give 4 more. Opening the list clears
// `closest`, unless something was missed. With a limit of 20, the other 10 of 30 rows are not
// counted in `more`.
test.each<[string, ReturnType<typeof cutView>, object]>([
  ['at least one', cutView(rows(5), cut(), false), { more: 4, closest: true }],
  ['all on demand', cutView(rows(5), cut(), true), { more: 0, closest: false }],
  ['what was missed, on demand too', cutView(rows(5), cut({ missed: 'absent' }), true), { closest: true }],
  ['a band in a whole list', cutView([], cut({ all: true }), false), { band: 0, more: 0 }],
  ['no more than fit', cutView(rows(30), undefined, false, 20), { rows: rows(20), more: 0 }],
])('the list shows %s', (_what, view, expected) => {
  expect(view).toMatchObject(expected);
});

// The words that were said get a line of their own, and the other missing cues share one. `whoVia:
// 'path'` changes the name of a `who` that was met, but not of one that is missing.
test.each<[CueQuestion, string, string | null]>([
  [{ kind: 'which', n: 3 }, 'q.which{count: 3}', null],
  [{ missing: ['said'], met: [], said: 'rent' }, 'q.notSaid{said: rent}', null],
  [
    { missing: ['said', 'when'], met: ['who'], said: 'rent', whoVia: 'path' },
    'q.notSaid{said: rent} q.notMatch{missing: cue.when}',
    'q.match{met: cue.whoFolder}',
  ],
  [{ missing: ['who', 'when'], met: [], whoVia: 'path' }, 'q.notMatch{missing: cue.who and cue.when}', null],
])('of %j, it says what is missing and what was met', (question, missing, met) => {
  expect(cueQuestionLines(t, 'en', question)).toEqual({ missing, met });
});

test('a kind that nobody knows is a file', () => {
  // Plain objects inherit a member named 'constructor', so a lookup without an own-key check would
  // find a function here and miss the fallback.
  expect(missedKindLine(t, 'constructor')).toBe('cut.missedFormat{kinds: cut.kinds.file}');
  expect(missedKindLine(t, 'photo')).toBe('cut.missedKind.photo');
  expect(said(missedKindLine(t, 'photo', 'Rome'))).toBe(
    'cut.missedKindWhere{kinds: cut.kinds.photo, where: Rome}',
  );
});

test('a set of files is counted and named by what is in it', () => {
  const photo = row({ ref: 'p', kind: 'image', sizeBytes: 5, modifiedAt: '2024-02-03' });
  const screen = row({ ref: 's', kind: 'image', look: { screenshot: true }, modifiedAt: 'soon' });
  const clip = row({ ref: 'c', kind: 'video', sizeBytes: Number.NaN, modifiedAt: '2024-01-03' });
  const of = (...refs: string[]) => summary({ picked: refs, leftOut: ['x'] }, [photo, screen, clip]);
  // A screenshot next to a photo counts as a photo, an image next to a video as media, and a ref
  // without a row as a file.
  expect([of('s').noun, of('s', 'p').noun, of('p', 'c').noun, of('gone').noun]).toEqual([
    'screenshots',
    'photos',
    'media',
    'files',
  ]);
  // The clip's NaN size adds nothing, which leaves the photo's 5 bytes, and `from` is the earlier
  // day although the clip was picked second.
  expect(of('p', 'c')).toMatchObject({ count: 2, bytes: 5, leftOut: 1, from: '2024-01-03T00:00:00.000Z' });
  expect(of()).toMatchObject({ count: 0, bytes: 0, from: null, to: null });
  const several = { cardinality: 'several', likely: 9 } as const;
  // The count comes from the two rows, not from `likely`, which says 9.
  expect(glanceCount(several, [photo, clip])).toEqual({ n: 2, noun: 'media' });
  expect(glanceCount({ ...several, likely: 0 }, [photo])).toBeNull();
  expect(glanceCount({ ...several, cardinality: 'one' }, [photo])).toBeNull();
});

test('a file that is taken out can be put in again, at its own place', () => {
  const all = { picked: ['a', 'b', 'c'], leftOut: [] };
  const without = review(all, 'b', false, ['a', 'b', 'c']);
  expect(without).toEqual({ picked: ['a', 'c'], leftOut: ['b'] });
  // Taking the same file out twice must not list it twice in `leftOut`.
  expect(review(without, 'b', false, ['a', 'b', 'c'])).toEqual(without);
  expect(review(without, 'b', true, ['a', 'b', 'c'])).toEqual(all);
  // 'z' has a place in the order but is neither picked nor left out, so it can't be put in. toBe
  // asks for the very same object, not an equal copy.
  expect(review(all, 'z', true, ['z', 'a', 'b', 'c'])).toBe(all);
});

// Units step by 1000, not by 1024; 12,345,678 loses its decimals, and a negative size counts as 0.
test.each([
  [999, '999 byte'],
  [1500, '1.5 kB'],
  [12_345_678, '12 MB'],
  [2.5e9, '2.5 GB'],
  [-1, '0 byte'],
])('%d bytes are %s', (bytes, words) => {
  expect(sizeWords(bytes, 'en')).toBe(words);
});

test('days are named once', () => {
  expect(dayRange('2024-02-03T01:00', '2024-02-03T23:00', 'en')).toBe('Feb 3, 2024');
  // The system's own blanks are thin ones.
  expect(dayRange('2024-02-03T01:00', '2024-02-09T01:00', 'en')?.replace(/\s/g, ' ')).toBe('Feb 3 – 9, 2024');
  expect(dayRange(null, '2024-02-09', 'en')).toBeNull();
});
