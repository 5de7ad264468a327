/*
 * Checks how a return address is read, how the teammate's address is built from it, and which
 * hand-off addresses are accepted.
 */
import { expect, test } from 'vitest';
import { acceptHandoffUrl, agentReturn, teammateWebUrl } from './agent-return.ts';

const ASK = '0b9f6c7e-1d2a-4c3b-8e5f-a1b2c3d4e5f6';
const STATE = 'state-of-16-chars';
const WEB = 'https://tiravel.test';
const here = 'https://app.test';

// Ids come back in lower case. A malformed id or state becomes null without spoiling the return;
// only agent=1 counts as one.
test.each([
  [`?agent=1&ask=${ASK.toUpperCase()}&s=${STATE}`, { askId: ASK, state: STATE }],
  ['?agent=1&ask=lease&s=short', { askId: null, state: null }],
  [`?agent=2&ask=${ASK}`, null],
  ['', null],
])('the address %s', (search, back) => {
  expect(agentReturn(search)).toEqual(back);
});

// A state that is too short is left out; the person's own origin gives null.
test.each<[unknown, object, string | null]>([
  [`${WEB}/`, { state: STATE, askId: ASK }, `${WEB}/tiravel?next=%2Ftiravel%3Fask%3D${ASK}&s=${STATE}`],
  [WEB, { state: 'x' }, `${WEB}/tiravel?next=%2Ftiravel`],
  [here, {}, null],
  ['javascript:alert(1)', {}, null],
  [undefined, {}, null],
])('the teammate at %s', (origin, more, address) => {
  expect(teammateWebUrl(origin, { here, ...more })).toBe(address);
});

test('nobody is led to another place than the service has named', () => {
  expect(acceptHandoffUrl(`${WEB}/continue?h=1`, WEB)).toBe(`${WEB}/continue?h=1`);
  // The origin must match whole: a longer host or another scheme fails.
  for (const url of ['https://tiravel.test.evil.test/', 'http://tiravel.test/', '/continue', null]) {
    expect(acceptHandoffUrl(url, WEB)).toBeNull();
  }
  expect(acceptHandoffUrl('/continue', undefined)).toBeNull();
});
