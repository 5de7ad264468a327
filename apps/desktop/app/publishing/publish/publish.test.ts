/*
 * Checks the small pure helpers behind the publish sheet and the invitation overlay: how addresses
 * and file names are shown, how a link token is swapped, which next step is suggested, and how
 * invitations are counted. Nothing here renders or calls the service. Where a helper wants a
 * translator, it gets a function that hands the key back, so the expectations hold keys, not
 * words.
 */
import { expect, test } from 'vitest';
import { nextStepFor } from '../give-to-class.ts';
import { quotaAfter, remainingText } from '../send-invitation-overlay.tsx';
import { newAttemptId } from './flow-events.ts';
import { fileDisplayName, splitAddress, swapLinkToken } from './site-address.ts';

// The third address ends in a lone percent sign, on which decodeURI throws, so the path stays as
// it came. The fourth has a space in its host and can't be parsed: only the scheme and the last
// slash are cut off.
test.each([
  ['https://ada.sites.test:5000/Reading%20list/', 'ada.sites.test:5000', '/Reading list'],
  ['https://ada.sites.test/', 'ada.sites.test', ''],
  ['https://ada.sites.test/a%2Fb%3Fc/%', 'ada.sites.test', '/a%2Fb%3Fc/%'],
  ['http://no address/', 'no address', ''],
])('%s is shown in two parts', (address, host, path) => {
  expect(splitAddress(address)).toEqual({ host, path });
});

test('a new token takes the place of the old one, and of nothing that only looks like it', () => {
  // Split at the slashes, only the segment "ab" equals the token. "cab" and "ab.html" merely
  // contain it and stay.
  expect(swapLinkToken('http://a.test/_/ab/cab/ab.html', 'ab', 'xy')).toBe('http://a.test/_/xy/cab/ab.html');
});

// A main page takes the name of the folder right above it, or "Spring fair" when it lies at the
// top. Raw names switch this off and leave the last segment.
test.each([
  ['index.html', false, 'Spring fair'],
  ['plans/INDEX.HTM', false, 'plans'],
  ['plans/first-draft.html', false, 'First draft'],
  ['plans/index.html', true, 'index.html'],
])('%s in "Spring fair", raw names %s, is called %s', (file, showRawFileNames, name) => {
  expect(fileDisplayName(file, 'Spring fair', { showRawFileNames, t: String })).toBe(name);
});

// Rows 3 and 4 differ only in whether presenting is possible: a deck that can't be presented falls
// back to the next page. A form leads to its answers whatever the two flags say.
test.each([
  ['folder', null, true, true, 'next-page'],
  ['folder', null, false, true, undefined],
  ['file', 'deck', true, true, 'present'],
  ['file', 'deck', true, false, 'next-page'],
  ['file', 'form', false, false, 'answers'],
  ['folder', 'form', true, true, 'answers'],
  ['file', 'page', true, true, 'next-page'],
  ['file', null, true, true, undefined],
] as const)(
  'after a %s of kind %s (next: %s, present: %s) comes %s',
  (mode, kind, canMakeNext, canPresent, next) => {
    // No suggestion at all reads as undefined here, which is what two of the rows expect.
    expect(nextStepFor({ mode, kind, canMakeNext, canPresent })?.kind).toBe(next);
  },
);

test('an attempt has 24 digits', () => {
  expect(newAttemptId()).toMatch(/^[\da-f]{24}$/);
});

test('invitations are counted down, unless there is no end of them', () => {
  const quota = { remaining: 5, used: 2 };
  expect(quotaAfter(quota, 4)).toEqual({ remaining: 4, used: 3 });
  // The very same object has to come back, not an equal copy.
  expect(quotaAfter(quota, 'unlimited')).toBe(quota);
  const said = (left: Parameters<typeof remainingText>[0]) => remainingText(left, (key) => key);
  // A quota without `remaining` counts as used up, unless it is marked unlimited; null says
  // nothing.
  expect([null, { used: 1, unlimited: true }, { used: 5 }, { used: 4, remaining: 1 }].map(said)).toEqual([
    '',
    'invitation.send.unlimited',
    'invitation.send.exhausted',
    'invitation.send.remaining',
  ]);
});
