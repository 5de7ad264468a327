/*
 * Checks the pure helpers behind the result list, mostly as tables of input and expected output:
 * trimmed names, glued sentences, drawn rows, picture fit, row movement, sizes and the state of
 * sent files. Where a result has several parts, the test joins them into one string, so that a row
 * of the table stays readable. The picture cache is the exception: its test runs in steps, and
 * each step needs what the one before left in the cache.
 */
import { expect, test } from 'vitest';
import type { SentFile } from '#shared/teammate/records/own-sends.ts';
import { glueSentence, type SentencePiece } from './glue.ts';
import { middleTrim } from './middle-trim.ts';
import { fitFor } from './pictures/fit.ts';
import { noneRetryWait, rowThumbsFor, thumbKey } from './pictures/row-thumbs.ts';
import { flipDeltas } from './rows/use-row-glide.ts';
import { windowRows } from './rows/window-rows.ts';
import { sentRowView } from './sent/sent-view.ts';
import { size, sizeWords } from './size-words.ts';

// At 20, one place goes to the ellipsis and 19 stay: 55 percent, rounded up, is 11 in front, which
// leaves 8 behind. At 24 the path with `Flat` takes 21, and `Papers/` would make it 28. At 16 not
// even the first folder fits, so the file name alone is trimmed to 14. Below 5 nothing is trimmed.
test.each([
  ['short.pdf', 20, 'short.pdf'],
  ['Lease Hafenstraße 12, signed.pdf', 20, 'Lease Hafen…gned.pdf'],
  ['home/ada/Papers/Flat/Lease.pdf', 24, 'home/…/Flat/Lease.pdf'],
  ['home/ada/Papers/Lease Hafenstraße 12.pdf', 16, '…/Lease Ha…2.pdf'],
  ['C:\\Users\\ada\\Papers\\Lease.pdf', 20, 'C:\\…\\Lease.pdf'],
  ['far too long for it', 4, 'far too long for it'],
  // An accent isn't a character of its own.
  ['e\u0301e\u0301e\u0301e\u0301e\u0301e\u0301', 5, 'e\u0301e\u0301e\u0301…e\u0301'],
])('%s in %d characters is %s', (text, max, short) => {
  expect(middleTrim(text, max)).toBe(short);
});

/** "It lies in [a]." */
function pieces(sentence: string): SentencePiece<string>[] {
  // The brackets of the group make `split` keep the chips. It also yields empty texts, as around
  // `[a][b]`, which `glueSentence` has to drop.
  return sentence.split(/(\[.\])/).map((text) => (/^\[.\]$/.test(text) ? { slot: text[1]! } : { text }));
}

// A bar marks each place where the line may break. `Zusammengehörig` has 15 letters, more than the
// 12 a lead may have, so it stays apart from its chip.
test.each([
  ['It lies in [a].', 'It lies |in +a+.'],
  ['In [a], [b]', 'In +a+,| |+b+'],
  ['Zusammengehörig [a]', 'Zusammengehörig |+a+'],
  ['[a][b]', '+a+|+b+'],
])('“%s” breaks only between %s', (sentence, glued) => {
  const given = pieces(sentence);
  // `glueSentence` shortens texts as it goes. The copy proves that it does so on its own pieces
  // and leaves the caller's alone.
  const before = structuredClone(given);
  const shown = glueSentence(given).map((one) =>
    'text' in one ? one.text : `${one.lead}+${one.slot}+${one.trail}`,
  );
  expect(shown.join('|')).toBe(glued);
  expect(given).toEqual(before);
});

const view = { rowH: 50, viewH: 500 };

// Ten rows of 50 fill the view of 500, and six more are expected on either side where the list has
// them. Scrolled to 5000, row 100 is on top: 94 to 116, the last not included. With 30 rows left
// the last view starts at row 20, hence 14 to 30.
test.each([
  ['none', { total: 0, scrollTop: 0 }, 0, 0],
  ['the first ones', { total: 500, scrollTop: -20 }, 0, 16],
  ['those in the middle', { total: 500, scrollTop: 5000 }, 94, 116],
  // It was scrolled to row 500 when it had as many.
  ['the last view of a list that got shorter', { total: 30, scrollTop: 25_000 }, 14, 30],
  ['all of a list that fits', { total: 10, scrollTop: 25_000 }, 0, 10],
])('of a long list it draws %s', (_which, list, from, to) => {
  expect(windowRows({ ...view, ...list })).toEqual({ from, to });
});

test.each([
  ['a photo of unknown size', 0, 0, {}, 'cover', '50% 50%'],
  ['a panorama', 4000, 900, {}, 'contain', '50% 50%'],
  ['an icon', 16, 16, { box: { w: 100, h: 80 } }, 'scale-down', '50% 50%'],
  ['a portrait', 900, 1200, {}, 'cover', '50% 30%'],
  ['a page', 600, 800, { kind: 'pdf' }, 'cover', '50% 0%'],
  ['a wide screenshot', 1600, 900, { screenshot: true }, 'cover', '0% 0%'],
  [
    'a wide screenshot, read from the right',
    1600,
    900,
    { name: 'Screenshot 1.png', rtl: true },
    'cover',
    '100% 0%',
  ],
])('%s keeps what it is known by', (_what, w, h, hints, fit, pos) => {
  expect(fitFor(w, h, hints)).toEqual({ fit, pos });
});

test('a picture is read once for all who show it, and again once it was forgotten', async () => {
  const source = {};
  const cache = rowThumbsFor({ mine: source });
  expect(rowThumbsFor(source)).toBe(cache);
  const key = thumbKey('a');
  let asked = 0;
  // Fails on the first call and answers from the second on, since `asked++` gives the count before
  // it is raised.
  const ask = async () => (asked++ ? 'data:a' : Promise.reject(new Error('away')));
  // Both loads start before the first has ended, so they share one question, and its failure
  // reaches both as null.
  expect(await Promise.all([cache.load(key, ask), cache.load(key, ask)])).toEqual([null, null]);
  // Null is a kept answer, while the same file at second 3 has a key of its own that nobody has
  // asked for.
  expect([asked, cache.peek(key), cache.peek(thumbKey('a', 3))]).toEqual([1, null, undefined]);
  cache.forget(key);
  expect(await cache.load(key, ask)).toBe('data:a');
  // The wait doubles with each try; at 20 it would be far beyond the limit of five minutes, which
  // holds.
  expect([0, 1, 2, 20].map(noneRetryWait)).toEqual([2000, 4000, 8000, 300_000]);
});

test('rows glide from where they were', () => {
  const before = new Map([
    ['a', 0],
    ['b', 50],
    ['c', 100],
  ]);
  // A delta is the old top less the new one: `c` went from 100 to 0, so it starts 100 lower. `new`
  // has no old place and `b` no new one, so neither is listed.
  expect([
    ...flipDeltas(
      before,
      new Map([
        ['c', 0],
        ['a', 50],
        ['new', 100],
      ]),
    ),
  ]).toEqual([
    ['c', 100],
    ['a', -50],
  ]);
});

test('sizes have fractions only where they tell something', () => {
  expect([0, 500, 1_500_000, 15_000_000].map((bytes) => size(bytes, 'en'))).toEqual([
    '',
    '0.5 kB',
    '1.5 MB',
    '15 MB',
  ]);
  // 15.2 keeps its fraction, but 150.4 has three digits before the point and loses it.
  expect([999, 15_200_000, 150_400_000].map((bytes) => sizeWords(bytes, 'en'))).toEqual([
    '999 byte',
    '15.2 MB',
    '150 MB',
  ]);
});

// A kept copy adds `openSent`. Where the file is the same, that takes the place of `openNow`;
// where it has changed, both are offered. A file that is gone without a copy offers nothing, hence
// the bare space at the end.
test.each<[Partial<SentFile>, string]>([
  [{ status: 'same', kept: true }, 'exact: openSent versions'],
  [{ status: 'same', isOther: true }, 'exact: openNow versions'],
  [{ status: 'same', isOther: true, kept: true }, 'exact: openSent versions'],
  [{ status: 'moved', nowFolder: 'Old' }, 'movedIn(a.pdf, Old): openSent versions'],
  [{ status: 'moved', nowName: 'b.pdf' }, 'moved(b.pdf, ): openSent versions'],
  [{ status: 'changed', kept: true }, 'changed: openSent openNow versions'],
  [{ status: 'changed' }, 'changed: openNow versions'],
  [{ status: 'gone', kept: true }, 'goneKept: openSent versions'],
  [{ status: 'gone' }, 'gone: '],
])('of a sent file, %j is shown as %s', (more, shown) => {
  const { statusKey, statusVars, actions } = sentRowView({
    status: 'same',
    name: 'a.pdf',
    kept: false,
    ...more,
  });
  // The values are joined in the order of the object, and an empty one still counts: `moved(b.pdf,
  // )` has no folder.
  const vars = Object.values(statusVars);
  const said = statusKey.replace('teammate.sent.', '') + (vars.length > 0 ? `(${vars.join(', ')})` : '');
  expect(`${said}: ${actions.join(' ')}`).toBe(shown);
});
