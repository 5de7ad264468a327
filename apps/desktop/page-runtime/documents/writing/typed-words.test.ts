/*
 * Replays keys against plain strings, with no page and no caret. `typed` hands one character at a
 * time to typedChange and folds the answer back into the string, so a later key sees what earlier
 * rules have made of the text. The address table calls addressAtEnd directly with the finished
 * text before the caret.
 */
import { expect, test } from 'vitest';
import { DEFAULT_TYPING_PREFS } from '#shared/documents/typing-prefs.ts';
import { addressAtEnd, typedChange } from './typed-words.ts';

const ALL = { ...DEFAULT_TYPING_PREFS, capitaliseSentences: true };

/** Types the letters one by one, as the page does. */
function typed(text: string, lang = 'en', prefs = ALL): string {
  let page = '';
  for (const key of text) {
    const change = typedChange(key, page, prefs, lang);
    // At the third stop of "Wait..." the page holds "Wait..", takes is 2 and puts is "…", so the
    // slice leaves "Wait" and the result is "Wait…". A null answer adds the key as it is.
    page = change ? page.slice(0, page.length - change.takes) + change.puts : page + key;
  }
  return page;
}

// In the last row the third stop makes "…", and the fourth then has no two stops before it, so it
// stays a stop.
test.each([
  ["He said \"don't\" ('now').", 'He said “don’t” (‘now’).'],
  ['A 6" pipe on "route 66"', 'A 6" pipe on “route 66”'],
  ['Wait... (c) 2026 (TM) (r)', 'Wait… © 2026 ™ ®'],
  ['One--two, three -- four --five', 'One—two, three – four --five'],
  ['So. it is, e.g. this! and "so?" yes', 'So. It is, e.g. this! And “so?” Yes'],
  ['....', '….'],
])('%s', (keys, page) => {
  expect(typed(keys)).toBe(page);
});

test.each([
  ['de', 'Sie sagte "ja".', 'Sie sagte „ja“.'],
  ['fr-CA', 'Il dit "oui".', 'Il dit «\u202Foui\u202F».'],
  ['sv', 'Hon sa "ja".', 'Hon sa ”ja”.'],
  ['', 'No "language".', 'No “language”.'],
])('quotation marks in "%s"', (lang, keys, page) => {
  expect(typed(keys, lang)).toBe(page);
});

test('what is switched off stays as it is typed', () => {
  const none = { ...ALL, smartQuotes: false, smartSymbols: false, capitaliseSentences: false };
  expect(typed('a "b" -- (c)... d', 'en', none)).toBe('a "b" -- (c)... d');
});

// `behind` counts the letters cut from the end: in the second row the full stop and the unpaired
// bracket go, while the bracket that closes "(y" stays.
test.each([
  ['see www.example.com', 'www.example.com', 'https://www.example.com', 0],
  ['(https://a.example/x_(y)).', 'https://a.example/x_(y)', 'https://a.example/x_(y)', 2],
  ['Ask anna@example.com,', 'anna@example.com', 'mailto:anna@example.com', 1],
  ['a.b', null, null, 0],
  ['www.', null, null, 0],
  ['see http://', null, null, 0],
])('the address at the end of "%s"', (before, text, href, behind) => {
  expect(addressAtEnd(before)).toEqual(text && { text, href, behind });
});
