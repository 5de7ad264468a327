import { expect, test } from 'vitest';
import { outerScreenOf } from './outer-addresses.ts';

test.each([
  ['/login', 'auth'],
  ['/signup/', 'auth'],
  ['/login/more', null],
  ['/invite', 'invite'],
  ['/join/AbC123', 'join'],
  ['/join', 'join'],
  ['/join-link/AbC123', 'joinLink'],
  ['/a/FAIR7', 'pickName'],
  ['/github/callback', 'gitHubCallback'],
  ['/', null],
  ['/app/login', null],
  ['/app/ada/a/index.html', null],
  ['/constructor', null],
])('%s shows %s', (pathname, screen) => expect(outerScreenOf(pathname)).toBe(screen));
