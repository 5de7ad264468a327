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

test.each<[says: string, folders: string[], keywords: string[]]>([
  ['always ask me about clients', ['Clients'], ['client']],
  ['Clients: always ask me', ['Clients'], ['client']],
  ['always ask me about contracts and clients', ['Clients'], ['client']],
  ['always ask me about contracts', [], []],
  ['lock clients', [], ['client']],
])('a folder is meant where its owner wants to be asked about what it is called: %s', (says, named, words) => {
  const { drafts } = parseRule(says, { folders: ['Clients', 'Contracts', 'Client lists'] });
  expect(drafts.map(({ what }) => [what.folders, what.keywords])).toEqual([[named, words]]);
});

test.each<[says: string, folders: string[], who: string]>([
  ["Don't share Clients and Payroll with Ben", ['Clients', 'Payroll'], 'people'],
  ['Never send Clients or Payroll', ['Clients', 'Payroll'], 'anyone'],
  ['Never send Payroll to Clients', ['Payroll'], 'firm'],
  ['Never send clients anything from Payroll', ['Payroll'], 'firm'],
  ["Don't share Team and Payroll", ['Team', 'Payroll'], 'anyone'],
  ['Never send the team anything from Payroll', ['Payroll'], 'team'],
])('a folder that is called like somebody is kept back, too: %s', (says, named, who) => {
  const { drafts } = parseRule(says, { people: context.people, folders: ['Clients', 'Payroll', 'Team'] });
  expect(drafts.map((draft) => [draft.what.folders, draft.who.kind])).toEqual([[named, who]]);
});

test.each<[says: string, folders: string[], keywords: string[]]>([
  ['Client work never goes out', ['Client work'], []],
  ['keep client work private', ['Client work'], []],
  ['never send client work', ['Client work'], []],
  ['Client work is off limits for Ben', ['Client work'], []],
  ["Ben isn't allowed to see Client work", ['Client work'], []],
  ['không gửi client work cho ai', ['Client work'], []],
  ['never send hợp đồng', [], []],
])('a folder of several words is kept back, however it is typed: %s', (says, named, words) => {
  const { drafts } = parseRule(says, { people: context.people, folders: ['Client work', 'Hợp đồng'] });
  expect(drafts.map(({ what }) => [what.folders, what.keywords])).toEqual([[named, words]]);
});

test.each<[says: string, keywords: string[]]>([
  ['Ben can have the business cards without asking', ['business card']],
  ['Ben can have the double room invoice without asking', ['double room']],
  ['Ben được xem ảnh tuyết mà không cần hỏi', ['tuyết']],
  ["It's nobody's business: never send anything", []],
])('what is given away is no more than was said: %s', (says, keywords) => {
  expect(parseRule(says, context).drafts.map(({ what }) => what.keywords)).toEqual([keywords]);
});
