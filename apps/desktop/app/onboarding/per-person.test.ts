import { expect, test } from 'vitest';
import { readOfPerson, writeOfPerson } from './per-person.ts';

const people = (count: number): string =>
  JSON.stringify(Object.fromEntries(Array.from({ length: count }, (_, place) => [`p${place}`, place])));

test.each([
  ['somebody new comes last, and the first makes room', people(12), 'new', false, 'p1', 'new'],
  ['who is there keeps their place', people(12), 'p3', false, 'p0', 'p11'],
  ['or moves last', people(12), 'p3', true, 'p0', 'p3'],
  ['more than there may be go at once', people(15), 'new', false, 'p4', 'new'],
  ['a text that is no list of people is replaced', '["p1"]', 'new', false, 'new', 'new'],
])('%s', (_what, text, who, moves, first, last) => {
  const written = writeOfPerson(text, who, 'x', { moves });
  const ids = Object.keys(JSON.parse(written));
  expect([ids[0], ids.at(-1), readOfPerson(written, who)]).toEqual([first, last, 'x']);
  expect(ids.length).toBeLessThanOrEqual(12);
});

test('nothing is read for nobody, nor out of what every object has', () => {
  expect([
    readOfPerson('{"a":1}', null),
    readOfPerson('{"a":1}', 'constructor'),
    readOfPerson('{', 'a'),
  ]).toEqual([undefined, undefined, undefined]);
});
