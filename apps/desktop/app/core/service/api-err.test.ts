import { expect, test } from 'vitest';
import { ApiError } from './api-client.ts';
import { apiErr } from './api-err.ts';
import { inOwnWords } from './in-own-words.ts';

test('a refusal without words is given none', () => {
  expect(inOwnWords('')).toBe('');
  expect(inOwnWords('不存在')).toBe('不存在');
});

test.each([
  [{ message: 'Too large', error: 'X' }, 'Too large'],
  [{ message: '', error: 'Closed' }, 'Closed'],
  [{ message: { code: 1 } }, 'HTTP 409'],
  [null, 'HTTP 409'],
])('a refusal with %j says %s', (data, words) => {
  expect(apiErr(new ApiError(409, 'The request failed (409).', data))).toBe(words);
});
