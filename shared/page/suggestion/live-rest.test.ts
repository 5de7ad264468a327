/*
 * Tries out how a suggestion that is still arriving keeps up with somebody who types on. Each case
 * changes a few fields of one default suggestion, then gives liveRest or liveCovers the text that
 * now stands before the caret. The two answers without words are kept apart: '' still waits for
 * more, null gives the suggestion up.
 */
import { expect, test } from 'vitest';
import { LIVE_WAIT_MS, type LiveSuggestion, liveCovers, liveRest } from './live-rest.ts';
import { parseSuggestion } from './parse-suggestion.ts';

const live = (given: Partial<LiveSuggestion>): LiveSuggestion => ({
  typed: 'We meet',
  text: 'at **nine** sharp',
  done: false,
  fresh: false,
  mode: 'sentence',
  at: 0,
  ...given,
});

// For 'We meet at ni' the added ' at ni' loses its space, since the suggestion begins without one,
// and the five characters left cut the bold word: '**ne** sharp'.
test.each<[string, Partial<LiveSuggestion>, string, string | null]>([
  ['nothing typed yet', {}, 'We meet', 'at **nine** sharp'],
  ['a space joins it', {}, 'We meet ', 'at **nine** sharp'],
  ['but not to a word that it finishes', { mode: 'word', text: 'ing at nine' }, 'We meet ', null],
  ['typed along, marks kept', {}, 'We meet at ni', '**ne** sharp'],
  [
    'typed along with the quotation marks of the language',
    { text: 'it\'s "on" now' },
    'We meet it’s “o',
    'n" now',
  ],
  ['faster than it comes', { text: 'at' }, 'We meet at nine', ''],
  ['faster than it came', { text: 'at', done: true }, 'We meet at nine', null],
  ['something else', {}, 'We meet in', null],
  ['something deleted', {}, 'We mee', null],
  ['not there yet', { text: '' }, 'We meet i', ''],
  ['nothing came', { text: '', done: true }, 'We meet', null],
  ['a block is not typed along', { fresh: true, typed: '', text: '- one' }, 'o', null],
])('what is left of a suggestion: %s', (_, given, now, rest) => {
  expect(liveRest(live(given), now)).toBe(rest);
});

test.each([
  ['C++17 and C++20', 'C'],
  ['x==y and y==z', 'x'],
  ['3*4 and 5*6', '3'],
  ['my_own_name', 'my'],
])('what is left of %j behind %j is said as it was', (text, typed) => {
  // Behind 'C' the rest is '++17 and C++20', whose first sign could be read as an opening mark.
  const rest = liveRest(live({ typed: '', text }), typed);
  expect(parseSuggestion(rest!)).toEqual([{ kind: 'text', runs: [{ text: text.slice(typed.length) }] }]);
});

// 'We meeti' adds to the word before the caret, so waiting goes on; the space in 'We meet i' ends
// that word.
test.each<[string, Partial<LiveSuggestion>, string | null, number, boolean]>([
  ['there is more to show', {}, 'We meet at', 0, true],
  ['it is on its way, within a word', { text: '' }, 'We meeti', 0, true],
  ['a word has ended meanwhile', { text: '' }, 'We meet i', 0, false],
  ['it takes too long', { text: '' }, 'We meet', LIVE_WAIT_MS, false],
  ['all of it is typed', { done: true }, 'We meet at nine sharp', 0, false],
  ['the caret is elsewhere', {}, null, 0, false],
])('another ask is needless: %s', (_, given, now, at, covers) => {
  expect(liveCovers(live(given), now, at)).toBe(covers);
});
