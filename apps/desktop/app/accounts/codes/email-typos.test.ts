import { expect, test } from 'vitest';
import { osaDistance, suggestEmailCorrection } from './email-typos.ts';

test.each([
  ['', '', 0],
  ['', 'abc', 3],
  ['flaw', 'lawn', 2],
  ['gmial', 'gmail', 1],
  ['ca', 'abc', 3],
])('"%s" and "%s" are %i slips apart', (from, to, slips) => {
  expect(osaDistance(from, to)).toBe(slips);
  expect(osaDistance(to, from)).toBe(slips);
});

test.each([
  [' Ada.B@gmial.com ', 'Ada.B@gmail.com'],
  ['ada@GMAIL', 'ada@gmail.com'],
  ['ada@outlokk.com', 'ada@outlook.com'],
  ['ada@yahoo.co.ku', 'ada@yahoo.co.uk'],
  ['ada@gmail.com', null],
  ['ada@ymail.com', null],
  ['ada@mail.com', null],
  ['ada@gmx.net', null],
  ['ada@hotmail.fi', null],
  ['ada@bol.com.br', null],
  ['ada@lumivex.test', null],
  ['ada@outlook.c', null],
  ['ad a@gmial.com', null],
  ['@gmial.com', null],
  ['ada@', null],
  ['ada', null],
  ['', null],
])('"%s" is meant as %s', (typed, meant) => {
  expect(suggestEmailCorrection(typed)).toBe(meant);
});
