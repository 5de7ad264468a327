/*
 * Checks how far an answer may be told and how its source line is shown. The tables feed evidence
 * to gradeOf and values to idLike, with the expected result first in each row. The other tests
 * build a pick from a marked line and pass it to lineAround, sourceOf or labelOf, checking that
 * the returned span still cuts the value out of the returned text.
 */
import { expect, test } from 'vitest';
import type { DocRecord, FactPick } from '../records/doc-record.ts';
import { type AnswerEvidence, type AnswerGrade, gradeOf, idLike } from './grade.ts';
import { labelOf, lineAround, sourceOf } from './source-line.ts';

/**
 * Evidence left out of a row is undefined and proves nothing. The rows for a steered answer differ
 * in `agreed` alone: a right field gives 'cited', and agreement lifts it to 'stated'. `namedOther`
 * gives 'file' even where the value is the asker's.
 */
const GRADES: [AnswerGrade, AnswerEvidence][] = [
  ['stated', { by: 'field', whose: 'mine', asked: 'self' }],
  ['stated', { by: 'line', agreed: true, told: 'mine' }],
  ['cited', { by: 'line', whose: 'mine' }],
  ['cited', { by: 'field', whose: 'mine', steered: true, steeredFieldOk: true }],
  ['stated', { by: 'field', whose: 'mine', steered: true, steeredFieldOk: true, agreed: true }],
  ['file', { by: 'field', whose: 'mine', asked: 'self', namedOther: true }],
  ['file', { by: 'mrz', whose: 'other', asked: 'self' }],
  ['file', { by: 'mrz', asked: 'self', rivalPerson: true }],
  ['file', { by: 'mrz', personPaper: true }],
  ['file', { by: 'mrz', asked: 'relation', named: true }],
  ['cited', { by: 'mrz', asked: 'relation', named: true, told: 'mine' }],
  ['file', { by: 'line', id: true }],
  ['file', { by: 'field', personId: true }],
  ['cited', { by: 'field' }],
];
test.each(GRADES)('%s for %j', (grade, evidence) => {
  expect(gradeOf(evidence)).toBe(grade);
});

// Some rows differ by their surroundings: "A1B2C3D4" is an identifier after "Ref", but not after
// "Tracking number", which names a thing. "881 204" counts because "Passport no" stands before it.
test.each([
  [true, { value: '$5', masked: true }],
  [true, { value: '079203001234', fieldId: 'vn.cccd' }],
  [false, { value: '12-3456789', fieldId: 'us.ein' }],
  [false, { value: '$1,234.50' }],
  [false, { value: '12/05/2030', question: 'when does my passport expire' }],
  [true, { value: '881 204', before: 'Passport no' }],
  [false, { value: '1042', question: 'how much was it' }],
  [true, { value: 'A1B2C3D4', before: 'Ref' }],
  [false, { value: 'A1B2C3D4', before: 'Tracking number' }],
  [false, { value: 'Unit 12 on the third floor' }],
  [false, { value: 'Anna Lee' }],
])('an identifier: %s, %j', (isId, question) => {
  expect(idLike(question)).toBe(isId);
});

/**
 * Months count from zero in Date.UTC, so 2 is March, as `modifiedAt` expects below. Cases that
 * need other fields copy the record and leave this one as it is.
 */
const REC: DocRecord = {
  id: 'f1',
  name: 'lease.pdf',
  text: '',
  sensitive: [],
  mtimeMs: Date.UTC(2024, 2, 5),
};
/** A pick whose value stands between "^" and "^" in its line. */
function pick(marked: string, rec = REC): FactPick {
  // The span counts in the line without its marks: "Policy number: ^A1^" gives [15, 17]. Text
  // after the second mark stays in the line.
  const [before = '', value = ''] = marked.split('^');
  const span: [number, number] = [before.length, before.length + value.length];
  return { rec, value, line: marked.replaceAll('^', ''), span };
}

test('a long line is shown from a word on that stands before the value', () => {
  const { line, span } = pick(`${'words and '.repeat(30)}^ABC-123^${' and more'.repeat(30)}`);
  const { ctx, sp } = lineAround(line, span);
  expect(ctx).toMatch(/^… (?:words|and) /);
  expect(ctx.slice(...sp)).toBe('ABC-123');
  // A value longer than the window is itself cut, here from 300 characters to 240.
  const whole = lineAround('x'.repeat(600), [300, 600]);
  expect(whole.ctx.slice(...whole.sp)).toBe('x'.repeat(240));
});

test("the line of an answer shows its value, and nobody else's numbers", () => {
  const found = pick('Account ^1234567890^, SSN 123-45-6789');
  const { line, span, ...source } = sourceOf(REC, 'Papers', found);
  expect(source).toEqual({
    ref: 'f1',
    name: 'lease.pdf',
    folder: 'Papers',
    modifiedAt: '2024-03-05T00:00:00.000Z',
  });
  // The span belongs to the returned line, not to the one passed in.
  expect(line.slice(...span)).toBe('1234567890');
  expect(line).not.toContain('6789,');
  expect(line).not.toMatch(/123-45/);
  expect(sourceOf(REC, '', pick('^1234567890^'))).toMatchObject({ line: '', span: [0, 0] });
  // Any entry in `sensitive` reduces the line to the value alone.
  const secret: DocRecord = { ...REC, sensitive: ['secret'] };
  expect(sourceOf(secret, '', pick('The code is ^4471^ today'))).toMatchObject({ line: '4471', span: [0, 4] });
});

test.each([
  ['Policy number: ^A1^', 'Policy number'],
  ['Total 12.50 1 Wages, tips – ^40,000^', '1 Wages, tips'],
  ['^A1^', undefined],
  ['a: ^A1^', undefined],
  [`${'long '.repeat(12)}^A1^`, undefined],
])('the label of "%s" is "%s"', (marked, label) => {
  expect(labelOf(pick(marked))).toBe(label);
});
