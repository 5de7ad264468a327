/*
 * Checks how stored answers become a table that can be filtered. Values are first typed alone,
 * then with a form control's hint, then as whole columns. The schema tests derive columns from the
 * names in the answers and pass them on to `applyColumnPresentation`, which may hide more of them.
 * Conditions are tried on single cells, then with a number reader made from a column's answers,
 * and at last joined over a whole record.
 */
import { expect, test } from 'vitest';
import { ASSESSMENT_ENTRY_CONTRACT } from '../page/capture/entry-contracts.ts';
import { applyColumnPresentation, humanize, responsesSchemaFrom } from './columns.ts';
import { evalQueryCondition, matchesQuery, numberReader } from './query-conditions.ts';
import { detectColumnRenderType, detectFieldRenderType } from './render-types.ts';

// No hint is given here, so a blank is 'empty'. 'a < b and c > d' is long enough for rich text,
// but a tag needs a letter or a slash right after its '<'. '01.23.45.67.89' is no written date and
// has ten digits, hence 'tel'.
test.each([
  ['#1a73e8', 'color'],
  ['2026-12-24', 'date'],
  ['2026-W07', 'date'],
  ['09:30', 'date'],
  ['-3.5', 'number'],
  ['007', 'text'],
  ['1e999', 'text'],
  ['Yes', 'bool'],
  ['ada@lumivex.test', 'email'],
  ['https://lumivex.example/a b', 'text'],
  ['+49 30 123456', 'tel'],
  ['01.23.45.67.89', 'tel'],
  ['24.12.2025', 'text'],
  ['03/04/2024', 'text'],
  ['1 250 000', 'text'],
  ['<b>Thank you all very much</b>', 'richtext'],
  ['a < b and c > d, so it is what we said', 'text'],
  ['data:image/png;base64,AA', 'image'],
  [' ', 'empty'],
  [[1, 2], 'multi'],
  [[{}], 'json'],
  [{ lat: '1', lng: 2 }, 'geo'],
  [{ url: 'a', mime: 'video/mp4' }, 'video'],
  [{ key: '' }, 'object'],
  [Number.POSITIVE_INFINITY, 'text'],
])('%j is shown as %s', (value, type) => {
  expect(detectFieldRenderType(value)).toBe(type);
});

test('a form’s control helps to tell what an answer is', () => {
  expect(detectFieldRenderType('12345', { type: 'tel' })).toBe('tel');
  expect(detectFieldRenderType('yes', { type: 'tel' })).toBe('bool');
  expect(detectFieldRenderType('', { type: 'FILE', accept: 'image/*' })).toBe('image');
  // Three numbers outvote one text, whereas in the next line a single list wins against two texts.
  expect(detectColumnRenderType(['1', '2', 'x', 3])).toBe('number');
  expect(detectColumnRenderType(['a', 'b', ['c']])).toBe('multi');
  expect(detectColumnRenderType(['', null], { type: 'date' })).toBe('date');
});

// `userFullName` leads although the page's order doesn't name it, `_score` gets no column, and the
// bare 5 adds nothing. `entryId` is kept, but hidden and far behind at 1000.
test('the columns are those of the answers, in the page’s order, without what only the program needs', () => {
  const answers = [
    { entryId: 'e', day: 'Monday', first_name: 'Ada', _score: 1 },
    { userFullName: 'Ben', day: '' },
    5,
  ];
  const columns = responsesSchemaFrom(answers, ['first_name', 'day'], 'genericResponseEntry@v1')!;
  expect(columns.map(({ name, order, hidden }) => [name, order, hidden])).toEqual([
    ['userFullName', 0, false],
    ['first_name', 1, false],
    ['day', 2, false],
    ['entryId', 1000, true],
  ]);
  const signedOff = responsesSchemaFrom([{ revision: 'B' }], ['revision'], 'genericResponseEntry@v1')!;
  expect(signedOff).toMatchObject([{ name: 'revision', hidden: false }]);
  expect(responsesSchemaFrom([{}, null], [])).toBeNull();
  // Under this contract the name of the person is the only one of the four columns that stays
  // visible.
  expect(applyColumnPresentation(columns, ASSESSMENT_ENTRY_CONTRACT).map(({ hidden }) => hidden)).toEqual([
    ...[false, true, true, true],
  ]);
  expect(['firstName', 'first_name', '_'].map(humanize)).toEqual(['First name', 'First name', '_']);
});

// There are 302 names for 200 places. The page's two questions come first, even though the answer
// with the 300 others is read before theirs.
test('an answer with hundreds of names of its own takes no question of the form out of the table', () => {
  const flood = Object.fromEntries(Array.from({ length: 300 }, (_, at) => [`x${at}`, at]));
  const columns = responsesSchemaFrom([flood, { name: 'Ada', day: 'Monday' }], ['name', 'day'])!;
  expect(columns).toHaveLength(200);
  expect(columns.slice(0, 3).map(({ name }) => name)).toEqual(['name', 'day', 'x0']);
});

// The numbers are chosen so that a wrong reading changes the result: 500 is above '1.000' only if
// that means one, and 4.25 is above '4.125' only if that is a decimal. A comma parts the bounds in
// '1000,2000' but groups digits in '1,000 – 2,000'. Bounds may come reversed, as in '10-5'. Null
// and an empty list equal '0', undefined doesn't, and an unknown operator lets the answer pass.
test.each<[unknown, string, string | string[] | undefined, boolean]>([
  ['blue', 'is_any_of', 'Red\nBlue', true],
  ['blue ', 'is_any_of', 'Red\nBlue', false],
  ['North', 'contains', ' Or ', true],
  [undefined, 'empty', undefined, true],
  [[], 'empty', undefined, true],
  [[], 'not_empty', undefined, false],
  ['', 'eq', '0', true],
  ['abc', 'gt', '5', false],
  ['abc', 'neq', '5', true],
  [7, 'between', '10-5', true],
  [7, 'between', ['8', '10'], false],
  [1500, 'between', '1,000 – 2,000', true],
  [1500, 'between', '$1,000 to $2,000', true],
  ['1.500 €', 'between', '1.000 € bis 2.000 €', true],
  [6.5, 'between', '5,5 – 7,5', true],
  [1500, 'between', '1000,2000', true],
  [7, 'between', '5..10', true],
  [0, 'between', '-5 – 5', true],
  [1500, 'between', '1.000 – 2.000', true],
  [500, 'gt', '1.000', false],
  [4.25, 'gt', '4.125', true],
  [1500, 'between', 'zwischen 1000 und 2000', true],
  [1500, 'between', 'от 1000 до 2000', true],
  ['1500 CHF', 'between', '1000 CHF - 2000 CHF', true],
  ['abc', 'not_between', '1,2', true],
  [-3, 'between', '-5 – -2', true],
  [{ a: 1 }, 'contains', 'a: 1', true],
  [['a', 'b'], 'contains', '"b"', true],
  [['a', 'b'], 'is_any_of', 'a\nb', false],
  [[['5']], 'eq', '5', true],
  [[], 'eq', '0', true],
  [null, 'eq', '0', true],
  [undefined, 'eq', '0', false],
  ['12,5', 'gt', '12', true],
  ['300 €', 'gte', '299,50', true],
  [{ toString: 1 }, 'neq', '0', true],
  ['x', 'sounds_like', 'y', true],
])('%j %s %j', (cell, op, value, passes) => {
  expect(evalQueryCondition(cell, op, value)).toBe(passes);
});

// '850,50 €' shows that the comma marks decimals in this column, so the dot in '1.200 €' groups
// thousands. Read as 1.2, that answer would be missing from all three results.
test('beside others with a comma, an answer of 1.200 € is twelve hundred', () => {
  const answers = ['850,50 €', '1.200 €', '20'];
  const above = (value: string) => {
    const query = { conditions: [{ field: 'sum', op: 'gt', value }] };
    return answers.filter((sum) => matchesQuery({ sum }, query, () => numberReader(answers)));
  };
  expect([above('1000'), above('1.000'), above('800')]).toEqual([
    ['1.200 €'],
    ['1.200 €'],
    ['850,50 €', '1.200 €'],
  ]);
});

// Each object inherits `constructor`, so a plain lookup would find it 'not_empty' and the 'and'
// case would pass. With no conditions even a null answer passes.
test('conditions are joined, and a field is only what the answer itself has', () => {
  const conditions = [
    { field: 'a', op: 'is', value: '1' },
    { field: 'constructor', op: 'not_empty' },
  ];
  expect(matchesQuery({ a: 1 }, { logic: 'or', conditions })).toBe(true);
  expect(matchesQuery({ a: 1 }, { logic: 'and', conditions })).toBe(false);
  expect(matchesQuery(null, { conditions: [] })).toBe(true);
});
