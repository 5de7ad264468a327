/*
 * Plays a link's way through one tab: a page opens at an address, the link is stashed in a Map
 * that stands in for session storage, and is then read, carried over a sign-in or forgotten.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { captureAddDevice, carryAddDevice, forgetAddDevice, pendingAddDevice } from './add-device-stash.ts';

const kept = new Map<string, string>();
const sessionStorage = {
  getItem: (key: string) => kept.get(key) ?? null,
  setItem: (key: string, value: string) => void kept.set(key, value),
  removeItem: (key: string) => void kept.delete(key),
};
vi.stubGlobal('sessionStorage', sessionStorage);
afterEach(() => kept.clear());

function opened(address: string): { isKept: boolean; replaced: string[] } {
  const { pathname, hash } = new URL(address, 'https://lumivex.test');
  const replaced: string[] = [];
  const history = {
    state: null,
    replaceState: (_: unknown, _title: string, url: string) => replaced.push(url),
  };
  const isKept = captureAddDevice({
    location: { pathname, hash },
    history,
    sessionStorage,
  } as unknown as Window);
  return { isKept, replaced };
}

test('the secret leaves the address, and waits for ten minutes, also over a sign-in', () => {
  expect(opened('/add-device#k=secret')).toEqual({ isKept: true, replaced: ['/app/'] });
  expect(pendingAddDevice()).toBe('#k=secret');
  // Eleven minutes are more than the ten allowed, but `read` only passes the entry over; it stays
  // in the map for the carrying below.
  expect(pendingAddDevice(Date.now() + 11 * 60_000)).toBeNull();
  const putBack = carryAddDevice();
  // Empties the tab as a sign-in may. `putBack` holds the link with its first time, so no new ten
  // minutes begin.
  kept.clear();
  putBack();
  expect(pendingAddDevice()).toBe('#k=secret');
  forgetAddDevice();
  expect(pendingAddDevice()).toBeNull();
});

test('other addresses stay as they are, and a link that lost its code opens the app', () => {
  expect(opened('/app/#k=secret')).toEqual({ isKept: false, replaced: [] });
  expect(opened('/add-device')).toEqual({ isKept: false, replaced: ['/app/'] });
});
