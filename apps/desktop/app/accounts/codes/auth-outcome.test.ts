import { expect, test } from 'vitest';
import { ApiError } from '../../core/service/api-client.ts';
import { classify, readAuthError, readAuthResult, readVerifyFailure } from './auth-outcome.ts';

test.each([
  ['a session', { token: 't', user: { id: 'a' } }, null, 'ok'],
  ['a token for nobody', { token: 't' }, null, 'error'],
  ['nothing', null, null, 'error'],
  ['an address to confirm', { message: { error: 'EmailNotVerified' } }, 403, 'email-not-verified'],
  ['the same as text', { message: '{"error":"EmailNotVerified"}' }, 403, 'email-not-verified'],
  ['a code', { errorCode: 'INVITATION_REQUIRED' }, 400, 'invitation-required'],
  ['words about invitations', { message: 'An Invitation is needed' }, 403, 'invitation-required'],
  ['another refusal of the same kind', { message: 'You are blocked' }, 403, 'error'],
  ['a taken address', { error: 'EmailTaken' }, 400, 'email-taken'],
  ['its older words', { message: 'UNABLE to create account with this email' }, 409, 'email-taken'],
  ['another conflict', { message: 'Busy' }, 409, 'error'],
])('%s', (_what, body, status, kind) => {
  const answer = status ? { ...body, statusCode: status } : body;
  expect(readAuthResult(answer).kind).toBe(kind);
});

test('a refusal hands over its words, unless they are meant for developers', () => {
  expect(classify({ message: 'Try later' }, 429, null)).toMatchObject({ status: 429, message: 'Try later' });
  expect(classify({ message: 'Busy' }, 409, 'Busy')).toMatchObject({ message: null });
  expect(classify({ error: 'SignupIncomplete', message: 'x' }, 400, null)).toMatchObject({ message: null });
  const silent = new ApiError(500, 'The request failed (500).');
  expect(readAuthError(silent)).toEqual({ kind: 'error', status: 500, message: null });
  const lost = new ApiError(0, 'The service could not be reached.');
  expect(readAuthError(lost)).toEqual({ kind: 'error', status: null, message: null });
  const told = new ApiError(400, 'Wrong password', { message: 'Wrong password' });
  expect(readAuthError(told)).toMatchObject({ status: 400, message: 'Wrong password' });
});

test.each([
  [400, { error: 'WrongCode' }, 'auth.verifyWrongCode'],
  [400, { message: '{"error":"CodeExpired"}' }, 'auth.verifyCodeExpired'],
  [400, { message: { error: 'ConfirmEmail' } }, 'auth.verifyUseOtherWay'],
  [429, { message: 'Too many tries' }, 'auth.verifyTooManyTries'],
  [400, { message: 'It has expired' }, 'auth.verifyCodeExpired'],
  [404, null, 'auth.verifyCodeStale'],
  [400, { message: '{not json' }, null],
  [500, null, null],
])('a code refused with %i %o', (status, body, key) => {
  expect(readVerifyFailure(status, body).key).toBe(key);
});
