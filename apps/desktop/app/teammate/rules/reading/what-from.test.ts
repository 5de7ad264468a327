import { expect, test } from 'vitest';
import { normaliseDraft } from './normalise.ts';
import { parseRule } from './parse-rule.ts';
import { whatFrom, whatIn } from './what-from.ts';

const context = { people: [{ id: 'ben', name: 'Ben Okafor' }], folders: ['Documents', 'Clients'] };

test.each([
  ['Ben can always have invoices from Taxes without asking', 'invoices', ''],
  ['Ben can have invoices from my old taxes without asking', 'invoices', ''],
  ['Ben can have PDFs in Taxes without asking', '', 'pdf'],
  ['Ben can have everything from Taxes without asking', '', ''],
])('%s: in the folder that was picked instead', (words, topic, kind) => {
  const lists = { topics: [topic].filter(Boolean), kinds: [kind].filter(Boolean) };
  expect(whatFrom('Documents', words, context)).toEqual({ ...lists, keywords: [], folders: ['Documents'] });
});

test('without a folder in the words, or with more than one thing in them, nothing is told', () => {
  expect(whatFrom('Documents', 'Always give Ben what he needs', context)).toBeNull();
  expect(whatFrom('Documents', 'Ben can have invoices from Clients and leases from Taxes', context)).toBeNull();
});

test.each([
  ['Ben can have this invoice without asking', ['invoices']],
  ['Ben can have medical invoices without asking', ['invoices']],
  ['Always give Ben what he needs', []],
])('%s: a folder that is picked sends nothing else', (words, topics) => {
  const [draft] = parseRule(words, context).drafts;
  const { what } = normaliseDraft({ ...draft!, what: whatIn('Documents', draft!, context) });
  expect(what).toEqual({ topics, kinds: [], keywords: [], folders: ['Documents'] });
});
