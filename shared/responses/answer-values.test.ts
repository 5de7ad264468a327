/*
 * Pins down, with exact inputs and outputs, how answers of unknown shape become readable labels,
 * values, facts and cells. The first tests take the small steps, which the later ones for whole
 * cells and table text build on. The last one feeds in values that would break a plain conversion
 * to text.
 */
import { expect, test } from 'vitest';
import { formatScalar, humanizeKey, objectFacts, shapeValue, toText, valueAsText } from './answer-values.ts';

// A last word of one letter is taken for a unit, but only behind another word, so "q1" stays
// whole.
test.each([
  ['firstName', 'First name'],
  ['first_name', 'First name'],
  ['height_m', 'Height (m)'],
  ['temperatureC', 'Temperature (c)'],
  ['HTMLParser', 'Html parser'],
  ['studentID', 'Student id'],
  ['weightKg', 'Weight kg'],
  ['score.total', 'Score total'],
  ['q1', 'Q1'],
  ['___', '___'],
  ['Your name', 'Your name'],
  [undefined, ''],
])('the key %s reads "%s"', (key, label) => {
  expect(humanizeKey(key)).toBe(label);
});

test('single values are written in the person’s language', () => {
  expect(formatScalar(1234.567, 'en')).toBe('1,234.57');
  expect(formatScalar(1234.567, 'de')).toBe('1.234,57');
  // Intl throws on this locale, so the plain number comes back with its three decimals.
  expect(formatScalar(1234.567, 'no such locale')).toBe('1234.567');
  expect(formatScalar(Number.POSITIVE_INFINITY, 'en')).toBe('Infinity');
  expect(formatScalar(false, 'fr', ['Oui', 'Non'])).toBe('Non');
  expect(formatScalar(false)).toBe('No');
});

test('a record tells its first facts, and how many more there are', () => {
  const nine = Object.fromEntries([...'abcdefghi'].map((key) => [key, 1]));
  // Empty texts are dropped before counting: nine are left, six shown by default.
  expect(objectFacts({ ...nine, empty: '' })).toMatchObject({ facts: { length: 6 }, hidden: 3 });
  const nested = { list: [1, true], inner: { a: 1, b: 2, c: 3 }, none: null };
  // Unlike an empty text, null stays a fact, with an empty value.
  expect(objectFacts(nested).facts.map(({ value }) => value)).toEqual(['1, Yes', '{3}', '']);
  expect(valueAsText([{ a: 1, b: 2 }, { a: 3 }], 'en')).toBe('A: 1 · B: 2, A: 3');
});

test.each([
  [['', null], { kind: 'empty' }],
  [{ a: '' }, { kind: 'empty' }],
  ['  hello', { kind: 'text', text: '  hello' }],
  [' 2026-12-24T10:00:00Z ', { kind: 'datetime', ms: Date.UTC(2026, 11, 24, 10), iso: '2026-12-24T10:00:00Z' }],
  ['DE89370400440532013000', { kind: 'text' }],
  ['de89370400440532013000', { kind: 'text' }],
  ['saturday-10-00-to-16-00', { kind: 'text' }],
  ['Workshop-2-9am-to-12pm', { kind: 'text' }],
  ['clh3k2j4f0000abcd1234efgh', { kind: 'id' }],
  ['V1StGXR8_Z5jdHi6B-myT', { kind: 'id' }],
  ['0b7ad1c4-1111-4222-8333-444455556666', { kind: 'id', short: '0b7ad1c4-1…455556666' }],
  [
    { a: 1, b: 2, c: 3, d: 4, e: 5 },
    { kind: 'record', facts: { length: 1 }, hidden: 4 },
  ],
  [Number.NaN, { kind: 'text', text: 'NaN' }],
])('%j is shaped for its cell', (value, shaped) => {
  // At least one fact is shown even for 0, hence four of five hidden. Ids are cut to 20 signs:
  // ten, "…", nine.
  expect(shapeValue(value, { maxFacts: 0 })).toMatchObject(shaped);
});

test('the table shows lists as they were sent, and survives what was meant to break it', () => {
  expect(toText(['a', 'b'])).toBe('["a","b"]');
  expect(toText({ firstName: 'Ada', ok: true })).toBe('First name: Ada · Ok: Yes');
  expect([toText(null), toText(false), toText(' x')]).toEqual(['', 'false', ' x']);
  const deep = JSON.parse('['.repeat(20_000) + ']'.repeat(20_000));
  // String() throws on an object whose toString is 1.
  for (const hostile of [deep, { deep }, { toString: 1 }, [{ toString: 1 }], { toJSON: 1, valueOf: 2 }]) {
    expect(toText(hostile).length).toBeLessThan(200);
    expect(valueAsText(hostile).length).toBeLessThan(200);
    expect(() => shapeValue(hostile)).not.toThrow();
  }
  // Lists at depths 0 to 8 remain; the next becomes the mark.
  expect(toText(deep)).toContain('…');
});
