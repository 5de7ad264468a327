/*
 * Checks the functions that turn an answer into words and a typed name into a recipient, without
 * drawing anything. Most cases are tables: an input beside the text or key it must give.
 * Translations are replaced by made-up ones that reveal the chosen key, so no real wording is
 * tested. The recipients share one list, whose names clash on purpose.
 */
import { expect, test } from 'vitest';
import type { ChatAnswer } from '#shared/teammate/records/chat-answer.ts';
import type { Translate } from '../../../core/words/translate.ts';
import type { Recipient } from '../people/recipients.ts';
import { chipLabelKey } from './chip-label.ts';
import { citedQuote } from './cited-quote.ts';
import { matchRecipient } from './match-recipient.ts';
import { dayOf } from './parts.tsx';
import { sentence } from './value-sentence.ts';

/**
 * Each case states only what differs from a bare value of 42.
 */
const answer = (more: Partial<ChatAnswer>): ChatAnswer => ({ kind: 'value', value: '42', rows: [], ...more });

test.each<[Partial<ChatAnswer>, string]>([
  [{ fieldId: 'us.ein', party: 'Acme', label: 'EIN' }, 'isOf'],
  [{ fieldId: 'us.ein', label: 'EIN' }, 'is'],
  [{ label: 'EIN' }, 'labelled'],
  [{}, 'plain'],
])('the value of %j stands in the sentence “%s”', (more, key) => {
  // Turns a key ending in "is" into "is(42)!", so the result shows both which key was taken and
  // where the value was cut out.
  const t: Translate = (name, { value } = {}) => `${name.split('.').at(-1)}(${value})!`;
  expect(sentence(answer(more), t)).toEqual({ before: `${key}(`, after: ')!' });
  // A text that has no place for the value lands wholly in `before`.
  expect(sentence(answer(more), () => 'Nothing')).toEqual({ before: 'Nothing', after: '' });
});

// At most 34 characters are kept on each side. In the second case the cut leaves "below gives
// the…", and the first word goes, since it may be a torn one; at the other end the lone "n" of
// "next" goes. The row of x has no blank, so all 34 stay.
test.each([
  ['your number is ', ' since 2020', 'your number is |42| since 2020'],
  [
    'The tenant named below gives the following number: ',
    ' which is valid until the end of next year',
    '… gives the following number: |42| which is valid until the end of …',
  ],
  ['x'.repeat(50), 'y'.repeat(50), `… ${'x'.repeat(34)}|42|${'y'.repeat(34)} …`],
])('around a value, whole words are quoted', (before, after, quoted) => {
  const quote = citedQuote(answer({ context: { before, after } }))!;
  expect([quote.before, quote.value, quote.after].join('|')).toBe(quoted);
});

/**
 * "Hoa/team" is a team called Hoa, and a name without a slash is a person. The key keeps the whole
 * entry, which tells the two Hoas apart.
 */
const LIST = [
  'Design/team',
  'Anouk Vermeer',
  'Ben Sato',
  'Ben Ito',
  'Nhóm Hà',
  'Hoa/team',
  'Hoa',
  'Trần Văn Nam',
].map((name) => {
  const [called, kind = 'person'] = name.split('/');
  return { key: name, kind, name: called } as Recipient;
});

// "Ben" fits two first names and "Hoa" a person and a team, so neither means anyone. "anouk ver"
// fails because, after a blank, only whole words count. "nam" finds the last word, by which that
// person goes.
test.each([
  ['the design team', 'Design/team'],
  ['Anouk', 'Anouk Vermeer'],
  ['anouk ver', null],
  ['ben sato', 'Ben Sato'],
  ['Ben', null],
  ['nhom ha', 'Nhóm Hà'],
  ['Hoa', null],
  ['nam', 'Trần Văn Nam'],
  ['the', null],
  [' ', null],
])('“%s” means %s', (typed, key) => {
  expect(matchRecipient(typed, LIST)?.key ?? null).toBe(key);
});

// In UTC this moment is already February 4; the day must stay the one that is written.
test('a date is written out; what is none stays', () => {
  expect([dayOf('2024-02-03T23:59:00-08:00', 'en'), dayOf('spring', 'en')]).toEqual(['Feb 3, 2024', 'spring']);
});

// Without a system given, it is read from `navigator`, so the third case needs a test run whose
// user agent names neither Mac nor Windows.
test('a chip says what its press does', () => {
  const keys = [
    chipLabelKey('folder', 'results', 'mac'),
    chipLabelKey('folder', undefined, 'mac'),
    chipLabelKey('folder'),
    chipLabelKey('team'),
  ];
  expect(keys.map((key) => key.split('.').at(-1))).toEqual([
    'folderResults',
    'folderMac',
    'folderOther',
    'team',
  ]);
});
