/*
 * Checks by address which requests the patterns catch: the program's own hosts pass unseen, near
 * misses such as apple.example don't.
 */
import { expect, test } from 'vitest';
import { outsidePatterns } from './outside-patterns.ts';

/**
 * The pattern limited to documents matches every http address and would make the first three cases
 * true.
 */
const patterns = outsidePatterns().filter(({ resourceType }) => !resourceType);
/**
 * Each pattern ends in its only wildcard; without that, comparing beginnings is enough.
 */
const isSeen = (url: string) => patterns.some(({ urlPattern }) => url.startsWith(urlPattern.slice(0, -1)));

test.each([
  ['http://app.lxlocal.localhost:1/api/v1/files/a', false],
  ['http://d-0123.lxlocal.localhost:1/', false],
  ['http://ask.lxask.localhost:1/', false],
  ['http://127.0.0.1:9/', true],
  ['http://[::1]:9/', true],
  ['http://app.example/', true],
  ['http://apple.example/', true],
  ['http://a.example/', true],
  ['http://doubleclick.net/', true],
  ['http://localhost/', true],
  ['https://app.lxlocal.localhost/', true],
])('%s is seen: %s', (url, seen) => {
  expect(isSeen(url)).toBe(seen);
});
