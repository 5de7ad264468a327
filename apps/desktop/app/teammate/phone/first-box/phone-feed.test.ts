/*
 * Checks the feed of the first box over a made-up library of 132 items. `boxOver` builds a box
 * whose search finds exactly the given hits, whatever is typed, so the tests decide the ranking.
 * They cover paging up to the box's limit and the choice of a hit that may be shown.
 */
import { expect, test, vi } from 'vitest';
import type { PhoneHit, PhoneMediaItem, PhoneMediaStatus } from '../native/photo-records.ts';
import { phoneBox } from './phone-feed.ts';

const item = (id: string, more: Partial<PhoneMediaItem> = {}): PhoneMediaItem => ({
  id,
  kind: 'photo',
  text: '',
  isTextWhole: true,
  faces: 0,
  labels: ['beach'],
  screenshot: false,
  takenAt: null,
  ...more,
});
/**
 * The sentence takes 64 characters, so "coffee" begins at 196, beyond the longest snippet. It can
 * only be shown if the snippet starts later than the text.
 */
const RECEIPT = `${'Thank you for coming to the harbour café by the old lighthouse. '.repeat(3)}Two coffees 6.40`;
/**
 * More items than the box holds, so that paging ends at the limit and not for want of photos.
 * "ada" differs from the plain ones only by its face.
 */
const LIBRARY = [
  item('ada', { faces: 1 }),
  item('receipt', { text: RECEIPT }),
  ...Array.from({ length: 130 }, (_, n) => item(`${n}`)),
];
const STATUS = { total: 132, indexed: 132, reading: false } as PhoneMediaStatus;

function boxOver(found: Partial<PhoneHit>[]) {
  // Stands for both ways of asking, by ids or by a stretch of the library. Asked by ids, it
  // answers in the library's order, not in that of the ids.
  const understood = vi.fn(async (which: { ids: readonly string[] } | { after: number; max: number }) =>
    'ids' in which
      ? LIBRARY.filter(({ id }) => which.ids.includes(id))
      : LIBRARY.slice(which.after, which.after + which.max),
  );
  const photos = {
    can: { ask: () => true, send: () => true, understood: () => true, info: () => true },
    search: async () =>
      found.map((hit) => ({ kind: 'photo', takenAt: null, score: 1, why: [], ...hit }) as PhoneHit),
    status: async () => STATUS,
    // Empty means no picture, which the box has to turn into null.
    thumb: async (id: string) => (id === 'receipt' ? 'AAAA' : ''),
    understood,
  };
  return phoneBox({ photos, platform: 'ios', t: (key) => key, locale: 'en' });
}

test('the newest photos come a few at a time, as many as the box holds', async () => {
  const { understood } = boxOver([]);
  const sizes: number[] = [];
  let cursor = 0;
  for (let turn = 0; turn < 5; turn++) {
    const news = await understood.since(cursor);
    sizes.push(news.cards.length);
    cursor = news.cursor;
  }
  // The cursor goes to 40, 80 and 120. After that nothing more comes, though 12 items are left.
  expect(sizes).toEqual([40, 40, 40, 0, 0]);
  expect((await understood.since(0)).cards[0]).toEqual({ id: 'ada', kind: 'picture', private: true });
});

test('what comes out is the best that may be shown, with the words that were found', async () => {
  const { understood, thumbnail } = boxOver([{ id: 'ada' }, { id: 'receipt', why: ['text'] }]);
  const { ids, top } = await understood.match('coffee', 1);
  // The private hit still counts among the ids; it is only passed over for the top, which goes to
  // the second best.
  expect(ids).toEqual(['ada', 'receipt']);
  expect(top).toMatchObject({ ref: 'receipt', why: ['image-text'] });
  // The spans must fit the shortened snippet, not the whole text.
  expect(top!.spans.map(([start, end]) => top!.snippet.slice(start, end))).toEqual(['coffee']);
  expect([await thumbnail('receipt'), await thumbnail('ada')]).toEqual(['data:image/jpeg;base64,AAAA', null]);
  // With no other hit to fall back on, there is no top at all.
  expect((await boxOver([{ id: 'ada' }]).understood.match('Ada', 1)).top).toBeNull();
});
