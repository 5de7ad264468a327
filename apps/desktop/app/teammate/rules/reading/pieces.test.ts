import { expect, test } from 'vitest';
import { findNamed, unknownNameIn } from './names.ts';
import { normaliseDraft } from './normalise.ts';
import type { RuleDraft } from './rule-draft.ts';
import { topicsIn } from './topics-in.ts';
import { originalWords } from './typed-words.ts';

const draft = (more: Partial<RuleDraft>, what: Partial<RuleDraft['what']> = {}): RuleDraft => ({
  words: 'w',
  effect: 'auto',
  who: { kind: 'anyone' },
  what: { topics: [], folders: [], kinds: [], keywords: [], ...what },
  hard: false,
  ...more,
});

test('a rule that sends reaches the team at most, and private topics wait for another effect', () => {
  const auto = normaliseDraft(draft({ dailyCap: 250.4 }, { topics: ['health', 'invoices'] }));
  expect(auto).toMatchObject({
    who: { kind: 'team' },
    what: { topics: ['invoices'] },
    dropped: ['health'],
    dailyCap: 200,
  });
  expect(normaliseDraft(auto)).toEqual(auto);
  const hold = normaliseDraft({ ...auto, effect: 'hold' });
  expect(hold.what.topics).toEqual(['invoices', 'health']);
  expect(hold).not.toHaveProperty('dropped');
  expect(hold).not.toHaveProperty('dailyCap');
  expect(
    [0, Number.NaN, undefined].map((cap) => normaliseDraft(draft({ dailyCap: cap as number })).dailyCap),
  ).toEqual([1, 20, 20]);
});

test('a lock on what can’t be told for certain holds, and locks as soon as it can', () => {
  const held = normaliseDraft(
    draft({ effect: 'lock', hard: true }, { topics: ['health'], folders: ['Clinic'] }),
  );
  expect(held).toMatchObject({ effect: 'hold', lockAsked: true, hard: false });
  const certain = normaliseDraft({ ...held, what: { ...held.what, topics: [] } });
  expect(certain).toMatchObject({ effect: 'lock', hard: true });
  expect(certain).not.toHaveProperty('lockAsked');
  expect(normaliseDraft(draft({ effect: 'hold' }, { folders: ['Clinic'] })).effect).toBe('hold');
});

test.each([
  ['bank and tax papers, and invoices', 'auto', 'invoices tax-forms'],
  ['bank and tax papers, and invoices', 'hold', 'invoices bank-tax'],
  ['bank statements', 'hold', 'bank-statements'],
  ['bank papers', 'auto', 'bank-statements'],
  ['photos of the kids', 'hold', 'family-photos minors'],
  ['hoa don va hop dong', 'auto', 'invoices contracts'],
  ['the bankrupt invoicer', 'hold', ''],
] as const)('topics: %s (%s)', (text, effect, topics) => {
  expect(topicsIn(text, effect).sort().join(' ')).toBe(topics.split(' ').sort().join(' '));
});

test('names are found by their first word, and never by a single letter', () => {
  const people = ['Ben Okafor', 'An Nguyen', 'J Smith', 'Benno Roth', ' '].map((name) => ({ id: name, name }));
  const named = (text: string) => findNamed(people, text).map(({ name }) => name);
  expect(named('an invoice for ben’s office')).toEqual(['Ben Okafor', 'An Nguyen']);
  expect(named('j smith asks')).toEqual([]);
});

test('what was typed is given back for a folded phrase', () => {
  expect(originalWords('Gửi cho Hòa Trần, nhé', 'hoa tran')).toBe('Hòa Trần');
  expect(originalWords('Gửi cho Hòa', 'hoa tran')).toBe('hoa tran');
});

test.each([
  ['my accountant can have invoices', 'My accountant'],
  ['zoe can have invoices', 'Zoe'],
  ['invoices can go to zoe', 'Zoe'],
  ['invoices can go to anyone', null],
  ['always send invoices', null],
])('an unknown name: %s', (clause, name) => {
  expect(unknownNameIn(clause, 'My accountant, Zoe')).toBe(name);
});
