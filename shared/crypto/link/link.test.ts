/*
 * Proves the link code by round trips: a photo, a card and a note are sealed under keys derived
 * from one link key and opened again. The other tests feed values that must be refused, cut or
 * left out, to pin the limits and the cleaning rules. All share one random key and one id, and no
 * test changes either, so they can run in any order.
 */
import { expect, test } from 'vitest';
import { fromBase64Url, toBase64Url } from '../base64.ts';
import { openFrames } from '../stream/frame-reader.ts';
import { cleanLinkName, sealLinkFile } from './link-file.ts';
import { derive, linkFileKey, linkUrlFromBase, newLinkKey, pickOriginalIndex } from './link-key.ts';
import {
  openPickCard,
  openPickNote,
  PICK_CARD_SEALED_BYTES,
  sealFixed,
  sealPickCard,
  sealPickNote,
} from './pick-card.ts';

const key = newLinkKey();
/**
 * Has 18 characters, within the 16 to 64 that `isLinkId` accepts.
 */
const id = 'aBcDeFgH_jKlMnOp-1';

test('a photo behind a link opens with the key in the address alone', () => {
  const url = linkUrlFromBase(`http://pick.localhost:4100/l/${id}`, id, key) ?? '';
  expect(url).toBe(`http://pick.localhost:4100/l/${id}#${toBase64Url(key)}`);
  const fromAddress = fromBase64Url(new URL(url).hash.slice(1)) as Uint8Array;
  const photo = new TextEncoder().encode('a photo');
  const sealed = sealLinkFile(key, 3, { name: 'C:\\Holiday\\beach.jpg', type: 'image/jpeg', of: 5 }, photo);
  const { data, result } = openFrames(linkFileKey(fromAddress, 3), sealed);
  expect(data).toEqual([photo]);
  expect(result.header).toMatchObject({ name: 'beach.jpg', type: 'image/jpeg', of: 5 });
  // The first preview has index 0 and its original 100, so the two must not share a key.
  expect(linkFileKey(key, 0)).not.toEqual(linkFileKey(key, pickOriginalIndex(0)));
});

// The bare "?" has a row of its own because a parsed URL reports an empty query for it; only the
// check on the raw text finds it.
test.each([
  [`https://x.org/l/${id}/`],
  [`http://x.org/l/${id}`],
  [`https://x.org/l/${id}?`],
  [`https://a:b@x.org/l/${id}`],
  [`https://x.org/${id}`],
  ['nonsense'],
  [null],
])('%s is no page of this link', (base) => {
  expect(linkUrlFromBase(base, id, key)).toBeNull();
});

test('what cannot be a link file is refused', () => {
  const file = { name: 'a', type: '' };
  // Indexes run from 0 to 199, so 200 is the first one past the end.
  for (const index of [200, 1.5, -1]) expect(() => linkFileKey(key, index)).toThrow('bad file index');
  expect(() => linkFileKey(key.subarray(1), 0)).toThrow('bad link key');
  // Index 3 is the fourth file, so the smallest set it can belong to has 4.
  expect(() => sealLinkFile(key, 3, { ...file, of: 3 }, new Uint8Array(1))).toThrow('bad set size');
  expect(() => sealLinkFile(key, 3, file, new Uint8Array(50 * 1024 * 1024 + 1))).toThrow('too big');
});

// The kept length is 200 with the extension: ".jpeg" takes 5 and leaves 195. A tail of 21 counts
// as no extension and is cut like the rest.
test.each([
  ['a\\b\\c d.jpg', 'c d.jpg'],
  ['..', 'file'],
  [7, 'file'],
  [`${'n'.repeat(300)}.jpeg`, `${'n'.repeat(195)}.jpeg`],
  [`${'n'.repeat(280)}.${'e'.repeat(20)}`, 'n'.repeat(200)],
  [`${'n'.repeat(195)}⛵😀.png`, `${'n'.repeat(195)}⛵.png`],
])('%j is kept as %j', (name, kept) => {
  expect(cleanLinkName(name)).toBe(kept);
});

test('a card says what it should and always has one length', () => {
  // The third card holds lone surrogates. JSON would escape each in six bytes, 1080 for these 180,
  // and overflow the 1024 of a card if they were not replaced first.
  const cards = [
    { from: 'Ada \u202eLindqvist', title: '  ', join: false, team: 'Studio' },
    { from: '漢'.repeat(200), title: '"'.repeat(500), join: true, team: '漢'.repeat(90) },
    { from: '\ud800'.repeat(60), title: '\ud800'.repeat(120), join: true, team: '' },
  ];
  const sealed = cards.map((card) => sealPickCard(key, card));
  expect(sealed.map((card) => Buffer.from(card, 'base64').length)).toEqual(
    cards.map(() => PICK_CARD_SEALED_BYTES),
  );
  expect(openPickCard(key, sealed[0])).toEqual({ from: 'Ada Lindqvist' });
  expect(openPickCard(key, sealed[1])).toMatchObject({
    from: '漢'.repeat(60),
    join: true,
    team: '漢'.repeat(60),
  });
  // The emoji takes two code units, so a cut at 60 would split it; it is dropped whole.
  const long = sealPickCard(key, { ...cards[0]!, from: `${'n'.repeat(59)}😀` });
  expect(openPickCard(key, long)?.from).toBe('n'.repeat(59));
  expect(openPickCard(newLinkKey(), sealed[0])).toBeNull();
  expect(openPickCard(key, `${sealed[0]}AAAA`)).toBeNull();
});

test("a visitor who wants to join leaves a way to reach them, or doesn't join", () => {
  // Seals a raw record, past the cleaning in `sealPickNote`, to show that opening cleans as well.
  const note = (record: object) => openPickNote(key, sealFixed(derive(key, 'lx-pick-note'), record, 1024));
  expect(note({ v: 1, name: ' Ben ', contact: 'ben@example.org', join: true })).toEqual({
    name: 'Ben',
    contact: 'ben@example.org',
    join: true,
  });
  expect(note({ v: 1, contact: ' ', join: true })).toEqual({});
  expect(note({ v: 2 })).toBeNull();
  expect(openPickNote(key, sealPickNote(key, { name: 'Ben\n', join: true }))).toEqual({ name: 'Ben' });
});
