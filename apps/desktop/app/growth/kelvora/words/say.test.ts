/*
 * Runs sayParts, say and recase over tables of input and expected output. In the first table the
 * parts are written as one string, and no expected text holds a bar, so two unstressed neighbours
 * that were left unjoined fail the row. The second table calls recase alone, with parts cut by
 * hand.
 */
import { expect, test } from 'vitest';
import { type DisplayPart, recase, say, sayParts } from './say.ts';

/** Stressed parts stand between stars, and a bar between all others shows where a part ends. */
const written = (parts: readonly DisplayPart[]): string =>
  parts
    .map(({ s, em }) => (em ? `*${s}*` : s))
    .join('|')
    .replace(/\|(?=\*)|(?<=\*)\|/g, '');

// A citation may have three words at most before its id. "it is not so" has four, so that bracket
// stays as it is.
test.each([
  ['the model doubts this (belief 3f2a90c1).', 'Kelvora doubts this.'],
  ['It holds (see the belief 3f2a90c1-77aa-4b1c — the price) so far.', 'It holds so far.'],
  ['Cheap ( 3f2a90c1 ) and (as they said) good.', 'Cheap and (as they said) good.'],
  [
    'Four more words stand here (it is not so 3f2a90c1).',
    'Four more words stand here (it is not so 3f2a90c1).',
  ],
  [
    'They leave at the EDITOR step, before the OUTPUT bucket.',
    'They leave at editing, before making a first result.',
  ],
  [
    'first_week falls, and so does the signal_rationale.',
    'first week falls, and so does the reason for its signal.',
  ],
  [
    'See https://example.com/my_page/OPEN and my_notes.csv.',
    'See https://example.com/my_page/OPEN and my_notes.csv.',
  ],
  ['vs. a GDPR audit: CSV, NHS and IKEA.', 'vs. a GDPR audit: CSV, NHS and IKEA.'],
  ['they did NOT pay', 'They did *not* pay'],
  [
    'the signal of pricing moves from WEAK to MODERATE. more is needed',
    'The signal of pricing moves from Weak to Moderate. More is needed',
  ],
  ['Signal: WEAK → KELVORA, a PAID_PILOT', 'Signal: Weak → Kelvora, a paid pilot'],
  ['ONLY two of them paid', '*Only* two of them paid'],
  ['WEAK, MODERATE or STRONG', 'Weak, Moderate or Strong'],
  ['', ''],
])('%s', (text, shown) => {
  expect(written(sayParts(text))).toBe(shown);
  expect(say(text)).toBe(shown.replaceAll('*', ''));
});

// In "3.5" no blank follows the stop, so no sentence begins there. Neither "é" nor "4" can be
// raised by recase, yet each uses up the start of its sentence, which is why the "a" after "4"
// stays small.
test.each([
  [
    ['it paid. they stayed. “why', ' not” is open'],
    ['It paid. They stayed. “Why', ' not” is open'],
  ],
  [
    ['it paid.', ' they stayed'],
    ['It paid.', ' They stayed'],
  ],
  [['one\ntwo'], ['One\nTwo']],
  [['(really) 3.5 times? "yes" é. 4 a'], ['(Really) 3.5 times? "Yes" é. 4 a']],
])('sentences of %j begin with a capital', (texts, recased) => {
  const parts = texts.map((s, i) => ({ s, em: i > 0 }));
  expect(recase(parts)).toEqual(recased.map((s, i) => ({ s, em: i > 0 })));
});
