import { expect, test } from 'vitest';
import { aiErrorFix, classifyAiError } from './ai-error.ts';
import { ApiError } from './api-client.ts';

test.each<[unknown, string, string | null]>([
  [new TypeError('Failed to fetch'), 'network', 'again'],
  [new ApiError(408, 'The service took too long to answer.'), 'network', 'again'],
  [new ApiError(429, 'Slow down'), 'busy', 'again'],
  [new ApiError(429, 'Monthly quota exceeded'), 'quota', null],
  [new ApiError(401, 'Not signed in'), 'signin', null],
  ['prompt is too long: 250000 tokens', 'tooLong', 'reword'],
  [{ error: 'Blocked by the content policy' }, 'declined', 'reword'],
  [new SyntaxError('Unexpected token <'), 'parse', 'again'],
  [Object.assign(new ApiError(200, 'Die Antwort war nicht lesbar.'), { code: 'NOT_JSON' }), 'parse', 'again'],
  [undefined, 'unknown', 'again'],
])('%s is of the kind %s', (failure, kind, fix) => {
  const found = classifyAiError(failure);
  expect([found.kind, aiErrorFix(found.kind)]).toEqual([kind, fix]);
  expect(found.message).not.toBe(found.messageKey);
});
