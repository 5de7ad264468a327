/*
 * Puts the askable folder lists through real device keys: a list is sealed for one reader, opened
 * again, and then refused as soon as a key or an id differs. The other tests need no keys: they
 * feed plain lists to the freshness keeper and to the merge, and strings to the link parser. Ids
 * are written in changing case on purpose, since the code compares them without regard to it.
 */
import { webcrypto } from 'node:crypto';
import { expect, test } from 'vitest';
import { generateWebCryptoDeviceKey, webCryptoDeviceKey } from '#shared/crypto/device-key.ts';
import { ASKABLE_SEALED_CT_B64, mergeAskable, openAskableList, sealAskableList } from './askable-list.ts';
import { connectLinkHash, parseConnectLink } from './connect-link.ts';
import { askableFreshness } from './freshness.ts';

async function device() {
  const subtle = webcrypto.subtle as SubtleCrypto;
  const { privateKey, publicKey } = await generateWebCryptoDeviceKey(subtle);
  return webCryptoDeviceKey(privateKey, publicKey, subtle);
}

const list = { workspaceId: 'W1', forUserId: 'U1', team: false, names: ['Photos'], at: 5 };

test('a list opens for its readers, and for nobody else', async () => {
  const [sender, reader, other] = [await device(), await device(), await device()];
  const readers = [{ id: 'phone', publicKey: reader.publicKey }];
  // Cleaning makes one space of the blanks and the line break, drops the second "Photos", and
  // leaves nothing of the lone direction mark. As names remain, `team` comes back true although
  // false was sealed.
  const names = ['  Tax \n2024 ', 'Photos', 'Photos', '\u202e'];
  const sealed = await sealAskableList({ ...list, names }, { key: sender, deviceId: 'Mac' }, readers);
  const options = {
    key: reader,
    deviceId: 'PHONE',
    senderPublicKey: sender.publicKey,
    workspaceId: 'w1',
    forUserId: 'u1',
    fromDeviceId: 'mac',
  };
  expect(await openAskableList(sealed, options)).toEqual({ team: true, names: ['Tax 2024', 'Photos'], at: 5 });
  // One change at a time. The last three still decrypt the list and fail only on the ids inside
  // the plain text.
  const refused = [
    { senderPublicKey: null },
    { senderPublicKey: other.publicKey },
    { key: other },
    { deviceId: 'tablet' },
    { workspaceId: 'w2' },
    { forUserId: 'u2' },
    { fromDeviceId: 'pc' },
  ];
  for (const change of refused) {
    expect(await openAskableList(sealed, { ...options, ...change }), JSON.stringify(change)).toBeUndefined();
  }
  expect(await openAskableList({ ...sealed, ct: sealed.ct.slice(1) }, options)).toBeUndefined();
  expect(await openAskableList(null, options)).toBeUndefined();
});

test('every list has the same length, and what does not fit is left out', async () => {
  const [sender, reader] = [await device(), await device()];
  // Cut to 80 characters, the first name is "0" and 79 letters of four bytes: 317 bytes, or 320
  // with quotes and comma. About 51 such names fit into 16,384 bytes.
  const names = Array.from({ length: 300 }, (_, at) => `${at}${'𝒜'.repeat(90)}`);
  const sealed = await sealAskableList({ ...list, names }, { key: sender, deviceId: 'a' }, [
    { id: 'b', publicKey: reader.publicKey },
  ]);
  expect(sealed.ct).toHaveLength(ASKABLE_SEALED_CT_B64);
  const opened = await openAskableList(sealed, {
    key: reader,
    deviceId: 'b',
    senderPublicKey: sender.publicKey,
    workspaceId: 'w1',
    forUserId: 'u1',
    fromDeviceId: 'a',
  });
  expect(opened!.names.length).toBeGreaterThan(40);
  expect([...opened!.names[0]!]).toHaveLength(80);
});

test('an older list never takes the place of a newer one', () => {
  const keep = askableFreshness(2);
  const [old, young, same] = [1, 2, 2].map((at) => ({ team: false, names: [], at }));
  expect(keep('W', 'd', young)).toBe(young);
  expect(keep('w', 'D', old)).toBe(young);
  expect(keep('w', 'd', same)).toBe(same);
  // With room for two devices, "e" and "f" push out "d". Its newest list is forgotten, so the old
  // one is accepted next.
  keep('w', 'e', old);
  keep('w', 'f', old);
  expect(keep('w', 'd', old)).toBe(old);
  expect(keep('w', 'd', undefined)).toBeUndefined();
});

const none = { team: false, names: [], at: 1 };

// An empty result means that there are no folders, undefined that they aren't known. One list that
// didn't open, or `team` without names, is enough for undefined, unless another list has names.
test.each([
  [[], undefined],
  [[undefined], undefined],
  [
    [{ ...none, names: ['b', 'a'] }, { ...none, names: ['a'] }, undefined],
    ['a', 'b'],
  ],
  [[none, undefined], undefined],
  [[none, { ...none, team: true }], undefined],
  [[none, none], []],
])('lists %j are together %j', (lists, names) => {
  expect(mergeAskable(lists)).toEqual(names);
});

const link = { token: 'a'.repeat(20), fingerprint: 'b'.repeat(43) };
const bare = `${link.token}.${link.fingerprint}`;

// `encodeURIComponent` leaves a dot as it is, so the encoded one is put in by hand. A lone "%"
// makes decoding throw, which has to end in null.
test.each([
  [connectLinkHash(link), link],
  [`#a=1&connect=${bare}&b=2`, link],
  [` ${bare} `, link],
  [`connect=${encodeURIComponent(bare).replace('.', '%2E')}`, link],
  [`#page=${bare}`, null],
  ['connect=%', null],
  [link.token, null],
  [`short.${link.fingerprint}`, null],
  [5, null],
])('the link %s', (value, expected) => {
  expect(parseConnectLink(value)).toEqual(expected);
});
