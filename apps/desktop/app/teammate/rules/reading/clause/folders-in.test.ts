import { expect, test } from 'vitest';
import { openQuestion } from '../open-question.ts';
import { parseRule } from '../parse-rule.ts';

const folders = ['2025/Clients/Invoices', '2026/Clients/Invoices', 'Taxes'];
const context = { people: [{ id: 'ben', name: 'Ben Carter' }], folders };

test.each<[says: string, folders: string[], open: string | null]>([
  ['Ben can have everything in Invoices without asking', [], 'what'],
  ['Ben can have everything in Clients/Invoices without asking', [], 'what'],
  ['Ben can have everything in 2026/Clients/Invoices without asking', ['2026/Clients/Invoices'], null],
  ['Ben can have everything in Taxes without asking', ['Taxes'], null],
  ['Never send anything from Invoices', ['2025/Clients/Invoices', '2026/Clients/Invoices'], null],
])('of two folders with one name none is given away, and both are kept: %s', (says, named, open) => {
  const { drafts } = parseRule(says, context);
  expect(drafts.map((draft) => [draft.what.folders, openQuestion(draft)])).toEqual([[named, open]]);
});
