/*
 * Pins down what the owner of a value is told when somebody asks for it: the state of the answers,
 * the warnings, what speaks for a value and the words for its dates. The builders make a complete
 * offer around one model answer, and each case changes what it is about. Translation keys are
 * compared instead of texts, while days and months are real words from Intl.
 */
import { expect, test } from 'vitest';
import type { FieldAsk, OfferAnswer, OfferPlaintext } from '#shared/teammate/records/offers.ts';
import type { Translate } from '../../../core/words/translate.ts';
import { checkParts, sentence } from './check-line.tsx';
import { evidenceChips, previewItem, provenanceLines } from './evidence.ts';
import { ownerAnswerView } from './owner-answer-view.ts';
import { docDateLabel, localeDateOrder, monthWords } from './period-words.ts';

/**
 * The span is the place of the value inside `context`: from 4 up to, but not including, 14 in "EIN
 * 12-3456789".
 */
const answer = (aref: string, more: Partial<OfferAnswer> = {}): OfferAnswer => ({
  aref,
  fieldId: 'us.ein',
  value: '12-3456789',
  ref: 'w9',
  sourceName: 'W-9.pdf',
  context: 'EIN 12-3456789',
  span: [4, 14],
  agreeing: 1,
  ...more,
});
/**
 * Without a `fieldAsk` the property is left out altogether, which makes this an offer of files.
 */
const offer = (fieldAsk?: FieldAsk, answers: OfferAnswer[] = []): OfferPlaintext => ({
  v: 1,
  askId: 'ask',
  targetId: 'target',
  candidates: [],
  answers,
  ...(fieldAsk && { fieldAsk }),
});
const EIN = { field: 'us.ein' };

// An undefined state stands for no view at all. Of two reasons `locked` wins, an answer to another
// field counts as nothing found, and one `conflict` among several answers is enough for the whole
// set.
test.each<[string, FieldAsk | undefined, OfferAnswer[], unknown]>([
  ['an ask for a file', undefined, [answer('a')], undefined],
  ['a field that nobody knows', { field: 'shoe.size' }, [answer('a')], undefined],
  [
    'a value that goes only in its file',
    { field: 'us.ssn' },
    [answer('a', { fieldId: 'us.ssn' })],
    { kind: 'file-only' },
  ],
  ['nothing, for two reasons', { ...EIN, locked: true, withheld: true }, [], { kind: 'locked' }],
  ['nothing', EIN, [answer('a', { fieldId: 'bank.account' })], { kind: 'not-found' }],
  ['one value', EIN, [answer('a')], { kind: 'answers', mode: 'one', preselect: 'a' }],
  ['one in doubt', EIN, [answer('a', { partyMatch: 'partial' })], { mode: 'one', preselect: null }],
  ['two', EIN, [answer('a'), answer('b')], { mode: 'which', preselect: null }],
  ['two that contradict each other', EIN, [answer('a', { conflict: true }), answer('b')], { mode: 'conflict' }],
])('%s', (_, fieldAsk, answers, state) => {
  const view = ownerAnswerView(offer(fieldAsk, answers));
  if (state) expect(view?.state).toMatchObject(state);
  else expect(view).toBeNull();
});

test('the owner is warned of what is delicate, and of somebody who asks for many', () => {
  const view = (note: FieldAsk) => ownerAnswerView(offer(note));
  // 'shoe.size' is no known field, so `extra` passes on to the next one, and 250 asks are told as
  // 99.
  expect(view({ field: 'bank.account', more: ['shoe.size', 'us.routing'], fishing: 250 })).toMatchObject({
    sensitiveNote: 'teammate.answer.sensBank',
    bankCheck: true,
    extra: 'us.routing',
    fishing: 99,
  });
  // Two asks stay below the 3 from which the owner is told.
  expect(view({ ...EIN, fishing: 2 })).toMatchObject({ fishing: null, bankCheck: false, extra: null });
});

test('what speaks for a value, and what its asker reads', () => {
  const found = answer('a', { evidence: ['label', 'einvoice', 'hunch'], agreeing: 3, computer: 'Studio PC' });
  // 'hunch' has no text and drops out, and the agreement of three files adds a chip at the end.
  expect(evidenceChips(found).map(({ key }) => key)).toEqual([
    'teammate.answer.evLabelPlain',
    'teammate.answer.evInvoice',
    'teammate.answer.evAgree',
  ]);
  const keys = (edited: Parameters<typeof previewItem>[1], hideName: boolean, computer: string) =>
    provenanceLines(previewItem(found, edited, hideName), computer, 'Ada', () => '9:41').map((line) =>
      line.map(({ key }) => key.split('.').at(-1)),
    );
  expect(keys(null, false, 'Studio PC')).toEqual([['fromFile', 'sentAt'], ['agree']]);
  // An empty computer name selects the wordings without a computer, in the second line too.
  expect(keys(null, true, '')).toEqual([['fromHiddenNoPc', 'sentAt'], ['evAgree']]);
  // Three files agree on the found value, not on the typed one, so the line about agreement is
  // gone.
  expect(keys({ value: '1', valid: false }, false, 'Studio PC')).toEqual([['typed', 'notChecked']]);
  expect(keys({ value: '98-7654321', valid: true }, false, 'Studio PC')).toEqual([['typed', 'near']]);
});

test('days and months are told as the person writes them', () => {
  // The second text lacks its zeros and the third has a time behind the day, so neither passes the
  // pattern.
  expect(['2024-02-03', '2024-2-3', '2024-02-30T10:00', ''].map((iso) => docDateLabel(iso, 'en-GB'))).toEqual([
    '3 Feb 2024',
    '',
    '',
    '',
  ]);
  // Intl throws on 'no locale!', and the fallback order is month first.
  expect(['en-GB', 'en-US', 'no locale!'].map(localeDateOrder)).toEqual(['dmy', 'mdy', 'mdy']);
  expect([monthWords(3, undefined, 'vi'), monthWords(3, 2024, 'no locale!')]).toEqual([
    'tháng 3',
    'March 2024',
  ]);
});

test('both times keep the places that the language gives them', () => {
  // The stub names the found time first, the reverse of how `sentence` takes them, so a fixed
  // order would show up as a failure.
  const t: Translate = (key, { asked, found, quarter, year } = {}) =>
    key === 'teammate.check.period' ? `${found}, ikke ${asked}.` : `${key} ${quarter} ${year}`;
  const row = { checks: [{ k: 'period' as const, asked: { quarter: 2, year: 2024 }, found: { year: 2023 } }] };
  expect(checkParts(row, t, 'en')).toEqual({ asked: 'teammate.check.quarterYear 2 2024', found: '2023' });
  expect(checkParts({}, t, 'en')).toBeNull();
  expect(sentence(t, 'May', 'June')).toEqual([
    { text: 'June', is: 'found' },
    { text: ', ikke ' },
    { text: 'May', is: 'asked' },
    { text: '.' },
  ]);
});
