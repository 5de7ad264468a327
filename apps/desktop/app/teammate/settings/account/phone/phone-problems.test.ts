/*
 * Checks which text key a failed phone step leads to, from the status and the body of the answer.
 */
import { expect, test } from 'vitest';
import { startProblem, verifyProblem } from './phone-problems.ts';

// `toString` exists on every plain object, so a careless lookup would find it. It must give the
// generic text.
test.each([
  [0, null, 'signin.offline'],
  [400, { error: 'InvalidPhone' }, 'phone.errInvalid'],
  [409, { error: 'SameNumber' }, 'phone.errSame'],
  [409, { error: 'TextsStopped' }, 'phone.errCannotText'],
  [500, { error: 'toString' }, 'err.generic'],
])('a code that wasn’t sent: %s %o', (status, data, key) =>
  expect(startProblem(status, data)).toBe(`teammateStandalone.${key}`),
);

// Status 0 wins over any body. A reason inside the message replaces the outer one, and
// `ConfirmEmail` and `NumberInUse` come before the check for 0 attempts.
test.each([
  [0, { error: 'CodeExpired' }, 'signin.offline'],
  [400, { error: 'WrongCode', attemptsRemaining: 3 }, 'phone.errWrong'],
  [400, { error: 'WrongCode', attemptsRemaining: 0 }, 'signin.tooMany'],
  [409, { error: 'NumberInUse', attemptsRemaining: 0 }, 'phone.errInUse'],
  [400, { error: 'BadRequest', message: '{"error":"CodeExpired"}' }, 'signin.expired'],
  [400, { error: 'ConfirmEmail', message: '{"attemptsRemaining":0}' }, 'phone.errUseEmail'],
  [400, { error: 'CodeExpired', message: '{broken' }, 'signin.expired'],
])('a code that wasn’t taken: %s %o', (status, data, key) =>
  expect(verifyProblem(status, data)).toBe(`teammateStandalone.${key}`),
);
