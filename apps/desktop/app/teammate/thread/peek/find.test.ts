/*
 * Checks the folding of text, the search in what was folded, and the keys that steer a search. A
 * text goes through fold and then findIn, and the ranges that come back are laid over the source
 * again, so a wrong offset shows up as a misplaced bracket. Other tests hold the limit on hits,
 * the way from each folded character to its source, and the time that long and awkward texts may
 * take. The key tests need no browser, because they hand findKey plain objects shaped like
 * keyboard events.
 */
import { expect, test } from 'vitest';
import { workedMs } from '../../../../../../scripts/worked-ms.ts';
import { fold } from './find-fold.ts';
import { FIND_MAX, findIn } from './find-in.ts';
import { findKey } from './find-keys.ts';

/** The text with what was found in brackets. */
function found(text: string, query: string): string {
  const { ranges } = findIn(fold(text), query);
  let shown = '';
  let from = 0;
  // Ranges have to come in order and without overlap. If one began before the last had ended, a
  // piece of the text would be shown twice and the comparison would fail.
  for (const [start, end] of ranges) {
    shown += `${text.slice(from, start)}[${text.slice(start, end)}]`;
    from = end;
  }
  return shown + text.slice(from);
}

// Each row is a text, a query, and the text with its hits in brackets. The brackets stand in the
// source, not in the folded text: "cafe" takes in the combining accent of the first word, and "."
// takes in the whole "…", though that folds to several characters.
test.each([
  // Accents, capitals, and signs that nobody sees.
  ['Un cafe\u0301, deux CAFÉS', 'cafe', 'Un [cafe\u0301], deux [CAFÉ]S'],
  ['Hợp đồng thuê nhà', 'hop dong', '[Hợp đồng] thuê nhà'],
  ['Don’t pay – “now”', 'don\'t pay - "now"', '[Don’t pay – “now”]'],
  ['Straße ﬁnal 2024', 'strasse FINAL', '[Straße ﬁnal] 2024'],
  ['\u200bre\u00adturn\u200b of tax', 'return of', '\u200b[re\u00adturn\u200b of] tax'],
  ['سنة ٢٠٢٤، العَرَبِيَّة', '2024', 'سنة [٢٠٢٤]، العَرَبِيَّة'],
  ['الـعَرَبِيَّة أحمد', 'العربيه احمد', '[الـعَرَبِيَّة أحمد]'],
  ['мой, мои', 'мои', 'мой, [мои]'],
  ['กิน กัน', 'กิน', '[กิน] กัน'],
  ['かき がき', 'がき', 'かき [がき]'],
  ['Wait… done', '.', 'Wait[…] done'],
  ['𝒜 b', 'a', '[𝒜] b'],
  // Lines that break in a word or a phrase.
  ['the docu-\nment and docu\u00ad\n ment', 'document', 'the [docu-\nment] and [docu\u00ad\n ment]'],
  ['the follow-\nup of the Schufa-\n Auskunft', 'follow-up', 'the [follow-\nup] of the Schufa-\n Auskunft'],
  ['the  signed\nlease', 'the   signed lease', '[the  signed\nlease]'],
  ['这是一份合\n同。', '合同', '这是一份[合\n同]。'],
  ['a well-known, well known', 'well-known', 'a [well-known], well known'],
  // What stands nowhere as a phrase is found by its words, where they begin.
  ['Taxes and syntax of 2024', 'the tax of 2024', '[Tax]es and syntax of [2024]'],
  ['tax taxes', 'tax taxes tax', '[tax] [taxes]'],
  ['合同和发票', '发票 合同 x', '[合同]和[发票]'],
  ['Rent of the house', 'of a the', 'Rent of the house'],
  ['syntax', 'tax', 'syn[tax]'],
  ['(a+b)*c', '+b)*', '(a[+b)*]c'],
  ['nothing', '  ', 'nothing'],
])('%j with %j', (text, query, shown) => {
  expect(found(text, query)).toBe(shown);
});

test('only so many are looked for, and more is said', () => {
  // Holds exactly FIND_MAX hits, so the default limit is reached but nothing is left over and
  // `more` stays false. With a limit one lower a single hit is left out, and that alone must turn
  // it true.
  const text = fold('rent '.repeat(FIND_MAX));
  expect(findIn(text, 'rent')).toMatchObject({ mode: 'phrase', more: false });
  const { ranges, more } = findIn(text, 'rent', FIND_MAX - 1);
  expect([ranges.length, more]).toEqual([FIND_MAX - 1, true]);
});

test('every character of a folded text leads to its source', () => {
  const text = 'Aﬁe\u0301\u0302 𝒜\u00ad ';
  const { s, at, end } = fold(text);
  // One sign may fold to several characters, and each of them leads back to the whole sign: both
  // "f" and "i" give "ﬁ". Accents go the other way, as "e" covers itself and the two marks after
  // it.
  const sources = [...s].map((character, k) => `${character}=${text.slice(at[k], end[k])}`);
  expect(sources).toEqual(['a=A', 'f=ﬁ', 'i=ﬁ', 'e=e\u0301\u0302', ' = ', 'a=𝒜', '-=\u00ad', ' = ']);
});

test('texts of a million letters are folded and searched without a pause', () => {
  const vietnamese = 'Hợp đồng thuê nhà số 7, ký ngày mùng một tháng ba năm hai nghìn không trăm hai mươi tư. ';
  // Long runs of line breaks, hyphens and spaces, where words may be joined across lines. A search
  // that looked ahead through the rest of the run from every place would need time that grows with
  // the square of the length.
  const hostile = [
    '\n'.repeat(80_000),
    'a-\n'.repeat(80_000),
    `a-${' '.repeat(80_000)}`,
    '合\n'.repeat(80_000),
  ];
  const begun = workedMs();
  const text = fold(vietnamese.repeat(12_000));
  const folded = workedMs();
  for (const query of ['trăm hai mươi năm', 'x']) findIn(text, query);
  const searched = workedMs();
  for (const one of hostile) for (const query of ['aab', '合合合合x', 'a b']) findIn(fold(one), query);
  // Folding, searching and the awkward texts are timed apart, and the slowest of the three must
  // keep under the limit.
  const took = [folded - begun, searched - folded, workedMs() - searched];
  expect(Math.max(...took)).toBeLessThan(1500);
});

/**
 * The last part is the key and those before it are modifiers: "Ctrl+Shift+G" gives key "G" with
 * ctrlKey and shiftKey true. What is in `more` is spread last, so it can replace the empty code.
 */
const pressed = (keys: string, more: object = {}) => {
  const parts = keys.split('+');
  const key = parts.at(-1)!;
  const [ctrlKey, metaKey, altKey, shiftKey] = ['Ctrl', 'Cmd', 'Alt', 'Shift'].map((name) =>
    parts.includes(name),
  );
  return { key, code: '', keyCode: 0, ctrlKey, metaKey, altKey, shiftKey, ...more } as KeyboardEvent;
};

// An empty context means that no flag is set. The Cyrillic letter opens the search because its
// code is KeyF, while "u" with the same code doesn't: a Latin letter counts by itself, and the
// code is asked only for other scripts.
test.each<[keys: string, context: string, does: string | null, more?: object]>([
  ['Ctrl+f', '', 'open'],
  ['Ctrl+F', '', 'open'],
  ['Cmd+f', '', null],
  ['Cmd+f', 'mac', 'open'],
  ['Ctrl+f', 'mac', null],
  ['Ctrl+Shift+f', '', null],
  ['Ctrl+Alt+f', '', null],
  ['Ctrl+f', 'elsewhere', null],
  ['Ctrl+а', '', 'open', { code: 'KeyF' }],
  ['Ctrl+u', '', null, { code: 'KeyF' }],
  ['Ctrl+g', '', null],
  ['Ctrl+g', 'open', 'next'],
  ['Ctrl+Shift+G', 'open', 'prev'],
  ['F3', 'open', 'next'],
  ['Shift+F3', 'open', 'prev'],
  ['Enter', 'open', null],
  ['Enter', 'open inField', 'next'],
  ['Shift+Enter', 'open inField', 'prev'],
  ['Enter', 'open inField', null, { isComposing: true }],
  ['Escape', 'open inField', 'close'],
  ['Escape', 'open', null],
  ['ArrowDown', 'open inField', 'next'],
  ['ArrowUp', 'open inField', 'prev'],
  ['a', 'open inField', null],
])('%s with "%s" is %s', (keys, context, does, more) => {
  const is = (name: string) => context.split(' ').includes(name);
  const here = { mac: is('mac'), elsewhere: is('elsewhere'), open: is('open'), inField: is('inField') };
  expect(findKey(pressed(keys, more), here)).toBe(does);
});
