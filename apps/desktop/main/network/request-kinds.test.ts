/*
 * Checks which addresses count as advertising or as AI requests, and how little of an address the
 * log keeps. The rows come in near pairs, where one letter, a scheme or a path decides.
 */
import { expect, test } from 'vitest';
import { aiRouteFamily, isAdRequestUrl, isAiRequestUrl } from './request-kinds.ts';

// A listed host covers its sub-domains only after a dot, so `notdoubleclick.net` is free. Sockets
// count for AI but not for advertising. The `/tr` rule is a plain prefix, which is why
// `/tracker-help` matches too.
test.each<[address: string, kind: 'ad' | 'ai' | null]>([
  ['https://stats.doubleclick.net/x', 'ad'],
  ['https://notdoubleclick.net/x', null],
  ['wss://doubleclick.net/x', null],
  ['https://www.facebook.com/tr?id=1', 'ad'],
  ['https://www.facebook.com/tracker-help', 'ad'],
  ['https://www.facebook.com/about', null],
  ['https://www.google.com/pagead/landing', 'ad'],
  ['https://www.google.com/search/ads', null],
  ['wss://api.openai.com/v1/realtime', 'ai'],
  ['http://app.lxcloud.localhost:47831/api/v1/ai/page-edit-inline', 'ai'],
  ['https://any.example/x/api/v1/ai', 'ai'],
  ['http://app.lxlocal.localhost:47831/api/v1/ai/page-edit-inline', null],
  ['https://any.example/api/v1/aim', null],
  ['https://any.example/xapi/v1/ai/x', null],
  ['https://any.example/api/v1/ai/gen/marker?filePath=a', null],
  ['ftp://api.openai.com/', null],
  ['not an address', null],
])('%s is %s', (address, kind) => {
  expect(isAdRequestUrl(address)).toBe(kind === 'ad');
  expect(isAiRequestUrl(address)).toBe(kind === 'ai');
});

test('the log names the route and nothing else of an address', () => {
  expect(aiRouteFamily('https://x/api/v1/ai/doc-tools/proofread?text=secret')).toBe('ai/doc-tools');
  expect(aiRouteFamily('https://api.openai.com/v1/messages')).toBe('vendor');
});
