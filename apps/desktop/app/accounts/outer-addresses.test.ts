/*
 * Checks outerScreenOf against a table of addresses and the screen each one shows, with null where
 * it names none.
 */
import { expect, test } from 'vitest';
import { outerScreenOf } from './outer-addresses.ts';

// The near misses matter as much as the hits: "/feedback" must not pass for "/feed", and
// "/constructor" is a name that plain objects inherit, so a careless lookup would find something.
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
  ['/', 'feed'],
  ['/?utm_source=letter', 'feed'],
  ['/?file=harbour/a.html', null],
  ['/?remix=lantern-night', null],
  ['/?settings=account', null],
  ['/?view=chat', null],
  ['/?pickDesign=0f8fad5b-d9cb-469f-a165-70867728950e', null],
  ['/feed/PAGE1', 'feed'],
  ['/feedback', null],
  ['/privacy/', 'privacy'],
  ['/privacy/more', null],
  ['/tutorials/writing/first-page', 'tutorials'],
  ['/support/TICKET1', 'support'],
  ['/support/bugs/BUG-1', 'supportBugs'],
  ['/contractor/jobs/a%20b', 'contractor'],
  ['/affiliate/?program=distributor', 'affiliate'],
  ['/sys-admin/contractors', 'admin'],
  ['/internal', null],
  ['/internal/kelvora/history', 'kelvora'],
  ['/internal/corvane/', 'corvane'],
  ['/internal/corvane/more', null],
  ['/app/login', null],
  ['/app/ada/a/index.html', null],
  ['/constructor', null],
])('%s shows %s', (address, screen) => {
  // The host only makes the address parseable: "/?view=chat" splits into "/" and "?view=chat".
  const { pathname, search } = new URL(address, 'http://lumivex.test');
  expect(outerScreenOf(pathname, search)).toBe(screen);
});
