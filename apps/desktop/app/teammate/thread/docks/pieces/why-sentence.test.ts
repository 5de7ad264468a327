/*
 * Checks the full English sentence that `whySentence` builds for a row, using the app's real
 * translations, and one trait of the Japanese one. The helper `said` makes the row from the
 * reasons under test and sets a second row beside it, so that words which only the other file has
 * can come up as lacking. An empty string is an expected answer here too: it means there is
 * nothing to tell.
 */
import { expect, test } from 'vitest';
import type { WhyEntry } from '#shared/asks/records/find-row.ts';
import { translate } from '../../../../core/words/translate.ts';
import { BEN, candidate } from '../../scripted/records.ts';
import type { TeammateThread } from '../../view-model/thread.ts';
import { whySentence } from './why-sentence.ts';

const th = { kind: 'person', name: 'Ben Okafor', userId: 'ben', person: BEN } as TeammateThread;
const ASK = { query: 'signed lease', lang: 'en' } as const;
const said = (why: WhyEntry[], more = {}, locale = 'en', others: WhyEntry[] = []): string => {
  const t = (key: string, values = {}) => translate(locale, key, values);
  const row = candidate('a', 'Scan.pdf', { why, ...more });
  return whySentence(row, { t, locale, th }, true, [row, candidate('b', 'Other.pdf', { why: others })], ASK);
};

// Without terms, `content` speaks of meaning instead of quoting. The two empty results matter as
// much: a file sent to chiara is not told in Ben's thread, and an unknown kind of reason adds
// nothing.
test.each<[string, WhyEntry[], object?]>([
  [
    'Its name says “lease” and its text says “signed”.',
    [
      { k: 'name', terms: ['lease'] },
      { k: 'content', terms: ['lease', 'signed'] },
    ],
  ],
  ['Its text is about what was asked for.', [{ k: 'content' }]],
  ['It shows a house and a street.', [{ k: 'shows', labels: ['a house', 'a street'] }]],
  ['It’s inside Papers.zip.', [{ k: 'within', name: 'Papers.zip' }]],
  [
    'Its text says “rent” and it’s for Mar 2024.',
    [{ k: 'content', terms: ['rent'] }],
    { name: 'Lease 2024-03.pdf' },
  ],
  [
    'You sent it to Ben on March 3, 2024.',
    [],
    { sent: { to: 'ben', same: true, text: '', at: '2024-03-03T12:00:00Z', times: 1 } },
  ],
  ['', [], { sent: { to: 'chiara', same: true, text: '', at: '2024-03-03T12:00:00Z', times: 1 } }],
  ['', [{ k: 'something new' }]],
])('"%s"', (sentence, why, more) => {
  expect(said(why, more)).toBe(sentence);
});

test('what another file has and this one lacks is told; Japanese sentences end without a dot', () => {
  // "lease" is in this row's name, so of the two words only "signed" is lacking.
  const others = [{ k: 'content', terms: ['signed', 'lease'] }];
  expect(said([{ k: 'name', terms: ['lease'] }], {}, 'en', others)).toBe(
    'Its name says “lease”. Nothing in it says “signed”.',
  );
  expect(said([{ k: 'content' }], {}, 'ja')).not.toMatch(/\.$/);
});
