import { expect, test } from 'vitest';
import { classifyNetworkError, reasonFor, statusOf } from './network-error.ts';

test.each([
  [{ code: ' 503 ' }, 503, 'reset'],
  [{ code: 'ECONNRESET' }, undefined, 'reset'],
  [{ code: 'eai_again' }, undefined, 'refused'],
  [{ status: 0 }, 0, 'reset'],
  [{ status: 408 }, 408, 'timeout'],
  [{ status: 403, message: 'denied' }, 403, 'none'],
  [{ name: 'TimeoutError', status: 500 }, 500, 'timeout'],
  [new TypeError('Load failed'), undefined, 'offline'],
  ['The request timed out', undefined, 'timeout'],
  [{ error: 'host unreachable' }, undefined, 'refused'],
  [Object.create(null), undefined, 'none'],
  [null, undefined, 'none'],
])('%o has status %s and is "%s"', (error, status, kind) => {
  expect(statusOf(error)).toBe(status);
  expect(classifyNetworkError(error)).toEqual({ kind, transient: kind !== 'none' });
});

test.each([
  [{ status: 500, message: 'Internal server error' }, 'Not saved.'],
  [{ status: 409, message: 'The name is taken.' }, 'The name is taken.'],
  [{ status: 0, message: 'You are offline.' }, 'You are offline.'],
  [new Error(''), 'Not saved.'],
])('a person reads of %j: %s', (failure, words) => expect(reasonFor(failure, 'Not saved.')).toBe(words));
