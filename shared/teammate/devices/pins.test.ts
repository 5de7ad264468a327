/*
 * Passes device lists through `reconcilePins` and feeds the returned pins into later calls, which
 * shows what lasts from one list to the next: the first key, a pending one and the news mark. A
 * pending key is then accepted by its safety code, whose form the last test checks.
 */
import { expect, test } from 'vitest';
import { newBoxKeys } from '#shared/crypto/signatures.ts';
import { safetyCode } from '../chain/safety-code.ts';
import { keyIsTrusted, keyWarningsOf, type Pins, reconcilePins, trustPending } from './pins.ts';

const key = () => newBoxKeys().publicKey;
const [first, second, third] = [key(), key(), key()];
const mac = { id: 'mac', userId: 'ben', publicKey: first, platform: 'darwin', name: ' Studio ' };

test('a device keeps the key that it was first seen with until the person accepts another', () => {
  const { pins } = reconcilePins({}, [mac]);
  expect(pins.mac).toMatchObject({ publicKey: first, name: 'Studio' });
  const lied = reconcilePins(pins, [{ ...mac, publicKey: second }]);
  expect(lied.changed).toEqual([{ userId: 'ben', deviceId: 'mac', pinned: first, current: second }]);
  // While another key is pending both are refused: the old one because of `pending`, the new one
  // because it isn't the pinned key.
  expect(keyIsTrusted(lied.pins, 'ben', 'mac', first)).toBe(false);
  expect(keyIsTrusted(lied.pins, 'ben', 'mac', second)).toBe(false);
  // It says so each time, and forgets it once the old key is back.
  expect(reconcilePins(lied.pins, [{ ...mac, publicKey: second }])).toMatchObject({
    dirty: false,
    changed: [{}],
  });
  expect(reconcilePins(lied.pins, [mac]).pins).toEqual(pins);

  const [warning] = keyWarningsOf(lied.pins);
  // The third key takes the second one's place as pending, so the code shown for the second no
  // longer matches and the same object comes back.
  const again = reconcilePins(lied.pins, [{ ...mac, publicKey: third }]).pins;
  expect(trustPending(again, 'mac', warning!.currentCode)).toBe(again);
  const trusted = trustPending(lied.pins, 'mac', warning!.currentCode);
  expect(keyIsTrusted(trusted, 'ben', 'mac', second)).toBe(true);
  expect(keyWarningsOf(trusted)).toEqual([]);
});

test('new devices of known people are news, browsers and first ones aren’t', () => {
  const phone = { id: 'phone', userId: 'ben', publicKey: second, platform: 'ios' };
  const tab = { id: 'tab', userId: 'ben', publicKey: third, platform: 'web' };
  // Who is known is settled before the list adds pins, so the mac doesn't make the phone news.
  expect(reconcilePins({}, [mac, phone]).added).toEqual([]);
  const { pins } = reconcilePins({}, [tab]);
  expect(reconcilePins(pins, [mac]).added).toEqual([]);
  const { pins: known } = reconcilePins(pins, [mac]);
  const news = reconcilePins(known, [
    phone,
    { ...phone, id: 'bad', publicKey: 'x' },
    { ...phone, id: '__proto__' },
  ]);
  // "bad" has no valid key and gets no pin, while "__proto__" has to come out as an ordinary
  // entry.
  expect(news.added.map(({ deviceId }) => deviceId)).toEqual(['phone', '__proto__']);
  expect(Object.keys(news.pins)).toEqual(['tab', 'mac', 'phone', '__proto__']);
  expect(reconcilePins(news.pins, [phone])).toMatchObject({ dirty: false, added: [] });
  // A device that turns out to be a browser is no news any more.
  const unnamed: Pins = { tab: { userId: 'ben', publicKey: third, firstSeenAt: '', unseen: true } };
  expect(reconcilePins(unnamed, [tab]).pins.tab).toEqual({
    userId: 'ben',
    publicKey: third,
    firstSeenAt: '',
    platform: 'web',
  });
});

test('a safety code is read aloud in six groups', () => {
  expect(safetyCode(first)).toMatch(/^\d{5}( \d{5}){5}$/);
  expect(safetyCode(first)).not.toBe(safetyCode(second));
  expect(safetyCode('no key')).toBe('');
});
