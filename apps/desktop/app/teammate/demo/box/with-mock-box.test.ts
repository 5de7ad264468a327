/*
 * Checks the first box over a handful of sample entries: which cards it hands out, in what steps,
 * and what a search finds in them. A search only knows cards that `since` has already made, so the
 * tests look into the box before they expect hits. The last test leaves the box aside and checks
 * the reading pace alone.
 */
import { expect, test } from 'vitest';
import type { MineHost } from '#shared/teammate/records/mine.ts';
import { type BoxEntry, d, p } from '../samples/box-entries.ts';
import { readBy } from './reading-pace.ts';
import { type MockBox, withMockBox } from './with-mock-box.ts';

const PAPERS = [
  d('lease', 'Harbour.pdf', 'Documents/Flat', 'The tenant may keep one cat.', 'rent landlord'),
  d('deposit', 'Deposit cat.pdf', 'Documents/Flat', 'It lies in an account.', 'cat'),
  d('catalogue', 'Spring.pdf', 'Documents', 'All bulbs are sent in October.', 'catalogue garden'),
];
const FILM: BoxEntry = { ...p(3, 'A cat on the sofa', 'home'), id: 'film', name: 'Home.mp4', kind: 'video' };
const PHOTO = p(1, 'The cat asleep', 'sofa');

function understood(box: Partial<MockBox>) {
  const nothing = { thumbnail: async () => null } as unknown as MineHost;
  // Everything counts as read at the first look, so the pace plays no part unless a test passes
  // its own `read`.
  const all: MockBox = { entries: [...PAPERS, PHOTO, FILM], home: '/Users/ada', read: (all) => all, ...box };
  return withMockBox(nothing, all).understood!;
}

test('the box is read card by card, and nothing of a private file is found in it', async () => {
  const feed = understood({ flagged: new Set(['deposit']) });
  // Nothing has been looked at yet, so even a word that fits finds nothing.
  expect(await feed.match('cat', 1)).toMatchObject({ seq: 1, found: 0, top: null });

  const { cards, cursor, total, reading } = await feed.since(0);
  expect(cards.map(({ id, private: isPrivate }) => (isPrivate ? `(${id})` : id))).toEqual([
    ...['lease', '(deposit)', 'catalogue', 'fb-e1', 'film'],
  ]);
  expect(cards[0]).toMatchObject({ folder: 'Documents/Flat', why: 'content', seen: PAPERS[0]!.seen });
  expect([cursor, total, reading!.phase]).toEqual([5, 5, null]);
  expect((await feed.since(cursor)).cards).toEqual([]);

  // Whole words come before beginnings of others, and those with a picture first.
  const { ids, top } = await feed.match('CAT', 2);
  // The photo and the film score 2 for the whole word and 0.1 for their picture, the lease 2, and
  // "catalogue" 1 for its beginning. The deposit would fit, but its card is private.
  expect(ids).toEqual(['fb-e1', 'film', 'lease', 'catalogue']);
  expect(top).toMatchObject({ ref: 'fb-e1', why: ['shows'], spans: [[4, 7]] });
  expect((await feed.match('cat home', 3)).top).toMatchObject({ ref: 'film', atS: 13, why: ['name'] });
  // Each word has to fit, so one stranger among them empties the result.
  expect((await feed.match('cat zebra', 4)).ids).toEqual([]);
});

test('a large box comes in steps', async () => {
  const entries = Array.from({ length: 41 }, (_, n) =>
    d(`f${n}`, `Note ${n}.pdf`, 'Documents', `Three words and ${n}`, ''),
  );
  const feed = understood({ entries });
  const first = await feed.since(0);
  // One answer holds at most 40 cards. The cursor stops at the last one handed out, so the next
  // call brings the one left over.
  expect([first.cards.length, first.cursor]).toEqual([40, 40]);
  expect(await feed.since(first.cursor)).toMatchObject({ cards: [{ id: 'f40' }], cursor: 41 });
});

test('the system asks for the documents, or keeps them closed', async () => {
  const place = { place: 'documents', name: 'Documents' };
  const asking = await understood({ askingMs: 60_000 }).since(0);
  expect(asking.reading).toMatchObject({
    named: 0,
    access: { asking: { state: 'asking', ...place }, denied: [] },
  });
  const denied = await understood({ access: 'denied' }).since(0);
  expect(denied.reading).toMatchObject({
    named: 5,
    access: { asking: null, denied: [{ state: 'denied', ...place }] },
  });
});

test('papers are read first, then pictures, then films', () => {
  const read = (ms: number) => readBy([FILM, PHOTO, ...PAPERS], ms).map(({ id }) => id);
  expect(read(0)).toEqual([]);
  // Three papers take 3 × 90 = 270 ms; the picture would need 410.
  expect(read(300)).toEqual(['lease', 'deposit', 'catalogue']);
  expect(read(60_000)).toEqual(['lease', 'deposit', 'catalogue', 'fb-e1', 'film']);
});
