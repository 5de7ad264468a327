/*
 * Checks how an invitation link is taken out of the address, and which verdict the person who
 * accepts it gets. Address, history and storage are plain objects handed to captureConnectLink, so
 * a case can compare the exact calls made on them. The verdict cases start from one set of facts
 * that yields "ok", and a row overrides only what it is about.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { keyFingerprint } from '#shared/teammate/devices/key-fingerprint.ts';
import { acceptVerdict } from './accept-verdict.ts';
import { CONNECT_STASH_KEY, captureConnectLink } from './connect-link.ts';

const TOKEN = 'token-token-token';
const KEY = Buffer.alloc(32, 7).toString('base64');
/**
 * Derived from KEY, so that the inviter in FACTS matches the link unless a row swaps the key.
 */
const PRINT = keyFingerprint(KEY);

afterEach(() => vi.restoreAllMocks());

test.each<[string, string, boolean, string | null]>([
  ['a link', `#connect=${TOKEN}.${PRINT}`, true, `${TOKEN}.${PRINT}`],
  ['one that can’t be read', '#connect=oops', true, null],
  ['another fragment', '#settings', false, null],
])('%s in the address', (_, hash, isTaken, kept) => {
  const past = { state: { lxTeammate: true }, replaceState: vi.fn() };
  const setItem = vi.fn();
  const address = { pathname: '/teammate', search: '?t=self', hash };
  expect(captureConnectLink(address, past, { setItem })).toBe(kept !== null);
  // An unreadable link leaves the address too, although nothing is kept and the answer is false. A
  // foreign fragment stays where it is.
  expect(past.replaceState.mock.calls).toEqual(isTaken ? [[past.state, '', '/teammate?t=self']] : []);
  expect(setItem.mock.calls).toEqual(kept ? [[CONNECT_STASH_KEY, kept]] : []);
});

test('a storage that refuses drops the link, but not from the address alone', () => {
  const past = { state: null, replaceState: vi.fn() };
  const setItem = () => {
    throw new Error('full');
  };
  const address = { pathname: '/', search: '', hash: `#connect=${TOKEN}.${PRINT}` };
  expect(captureConnectLink(address, past, { setItem })).toBe(false);
  expect(past.replaceState).toHaveBeenCalled();
});

const FACTS = {
  alreadyTeammates: false,
  forOtherEmail: false,
  needsVerifiedEmail: false,
  alreadyConnected: false,
  inviter: { publicKey: KEY },
};

// Rows with two facts set pin which one wins: mismatch before teammates, then otherEmail,
// unverified and connected.
test.each([
  [{}, 'ok'],
  [{ alreadyConnected: true }, 'connected'],
  [{ alreadyConnected: true, needsVerifiedEmail: true }, 'unverified'],
  [{ needsVerifiedEmail: true, forOtherEmail: true }, 'otherEmail'],
  [{ forOtherEmail: true, alreadyTeammates: true }, 'teammates'],
  [{ alreadyTeammates: true, inviter: { publicKey: Buffer.alloc(32, 8).toString('base64') } }, 'mismatch'],
  [{ inviter: { publicKey: '' } }, 'mismatch'],
] as const)('what the service says of a link: %o is "%s"', (facts, verdict) => {
  expect(acceptVerdict({ ...FACTS, ...facts }, PRINT)).toBe(verdict);
});
