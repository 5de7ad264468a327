/*
 * Checks which exceptions leave a sending rule with an open question. One that takes out some of
 * the same files does; one that names other papers, or nobody else, doesn't.
 */
import { expect, test } from 'vitest';
import { openQuestion } from './open-question.ts';
import { parseRule } from './parse-rule.ts';

const people = [{ id: 'ben', name: 'Ben Carter' }];

test.each<[says: string, open: string | null]>([
  ['Ben can have invoices without asking, but not the Acme ones', 'limit'],
  ['Ben can have invoices without asking, but never those from Acme', 'limit'],
  ['Ben can have invoices without asking, but not Acme’s', 'limit'],
  ['Ben được lấy hóa đơn không cần hỏi, nhưng không phải của Acme', 'limit'],
  ['Ben can have invoices without asking, but not contracts', null],
  ['Ben can have invoices without asking, no one else', null],
  ['Ben can have invoices, do not ask me for those', null],
])('some of the same files can’t be kept back by their titles: %s', (says, open) => {
  // Only the first draft is looked at, the one that sends; its effect is compared too, so a rule
  // turned into a hold fails.
  const [sends] = parseRule(says, { people }).drafts;
  expect([sends!.effect, openQuestion(sends!)]).toEqual(['auto', open]);
});
