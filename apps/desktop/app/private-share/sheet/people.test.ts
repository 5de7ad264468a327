/*
 * Checks the pure functions behind the list of people, without a sheet or a service. The cases
 * follow an address from the typed text into a row and on to the name that the service knows for
 * it, and then count what a prepared page leaves behind.
 */
import { expect, test } from 'vitest';
import { addPeople, notices, typedPeople, withFound } from './people.ts';

test('each address is there once, never one’s own, and twenty at most', () => {
  const emails = Array.from({ length: 25 }, (_, n) => `p${n}@x.test`);
  // Case makes no difference: ADA is dropped as one's own address, and p0 comes twice but is kept
  // once. Of p0 to p24 the first 20 remain.
  const rows = addPeople([], ['ADA@x.test', 'p0@x.test', ...emails], 'view', 'Ada@x.test');
  expect(rows.map(({ email }) => email)).toEqual(emails.slice(0, 20));
  // The row that is there wins: asking again with 'edit' leaves its role at 'view'.
  const [first] = addPeople(rows.slice(0, 1), ['P0@x.test'], 'edit', null);
  expect(first).toEqual({ email: 'p0@x.test', role: 'view', name: null, account: null });
});

test.each([
  ['ben@x.test', [], 'ben@x.test'],
  ['ben@x.test ', ['ben@x.test'], ''],
  ['ben@x.test, chi', ['ben@x.test'], 'chi'],
  ['"Ben" <ben@x.test>; eva@x.test\n', ['ben@x.test', 'eva@x.test'], ''],
  ['Ben Oka', [], 'Ben Oka'],
])('of “%s” the addresses that are done are taken', (text, emails, rest) => {
  // A separator ends an address, so 'chi' stays in the field. Where no address is found, as in
  // 'Ben Oka', the whole text stays.
  const typed = typedPeople(text);
  expect([typed.emails, typed.rest]).toEqual([emails, rest]);
});

test('whoever has an account is named', () => {
  const rows = addPeople([], ['Ben@x.test', 'new@x.test'], 'view', null);
  const found = withFound(rows, [
    { email: 'ben@x.test', userId: 'ben', displayName: 'Ben Okafor', devices: [] },
    { email: 'new@x.test', userId: null, displayName: null, devices: [] },
  ]);
  expect(found.map(({ name, account }) => [name, account])).toEqual([
    ['Ben Okafor', 'ben'],
    [null, null],
  ]);
});

test('what stays and what goes along is counted', () => {
  const dependencies = [
    { kind: 'answers-kept', count: 3 },
    { kind: 'answers-kept' },
    { kind: 'link-not-sent' },
    { kind: 'included-outside' },
    { kind: 'included-outside' },
    { kind: 'left-out', count: 4 },
  ] as const;
  // Answers and left-out files add up their counts, a missing one being 0: 3 + 0 = 3. Links and
  // files from outside count as one per entry, hence 1 and 2.
  expect(notices({ dependencies })).toEqual({ answersKept: 3, linksLeft: 1, carried: 2, leftOut: 4 });
});
