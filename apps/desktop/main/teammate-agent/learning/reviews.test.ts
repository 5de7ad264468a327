/*
 * Runs lists of files through `openReviews` and checks how earlier answers change the order of
 * later lists. The store lives in memory and the places of the files are made up, both set up anew
 * for each test. `shown` builds an offer and an ask and gives back the order that `reviews.order`
 * leaves; `answered` turns a short text into a review log. A target has to be shown before it is
 * answered, because `learn` looks for the list that `order` noted under that id.
 */
import { beforeEach, expect, test } from 'vitest';
import type { ReviewAnswer, ReviewLog } from '#shared/teammate/learning/review-log.ts';
import type { ReceivedAsk } from '#shared/teammate/records/asks.ts';
import type { OfferPlaintext } from '#shared/teammate/records/offers.ts';
import { understandAsk } from '../search/understood-ask.ts';
import { openReviews, type Reviews } from './reviews.ts';

/** By its ref: where it lies. */
const PLACES: Record<string, string> = {
  draft: '/Papers/Drafts',
  old: '/Papers/Drafts',
  signed: '/Papers/Signed',
  other: '/Papers/Signed',
};

let reviews: Reviews;
let kept: object;

beforeEach(async () => {
  kept = {};
  reviews = await openReviews({
    person: { userId: 'ada', displayName: 'Ada' },
    log: { debug() {}, info() {}, warn() {} },
    // `Object.assign` gives back `kept` itself, so what is counted later shows up in that
    // variable. This holds until `forget`, which puts a new object in its place.
    store: async (_, first) => ({ value: Object.assign(kept, first) as never, async keep() {} }),
    search: {
      understand: async (text: string) => understandAsk(text, new Date()),
      own: {
        // No `family` is given, so each file has two traits, its own and its folder's: `signed`
        // and `other` share `folder:/Papers/Signed`.
        about: async (refs: string[]) =>
          refs.map((ref) => ({ ref, name: `${ref}.pdf`, path: `${PLACES[ref]}/${ref}.pdf` })),
      },
    } as never,
  });
});

interface Asked {
  from?: string;
  text?: string;
  /** "draft 0.9" */
  files?: string[];
  more?: Partial<OfferPlaintext>;
}

/** The refs in the order in which they are shown. */
async function shown(targetId: string, { from = 'ben', text = 'the lease', files, more }: Asked = {}) {
  const candidates = (files ?? ['draft 1', 'old 1', 'signed 0.95']).map((file) => {
    const [ref, score] = file.split(' ');
    return { ref: ref!, name: ref!, score: Number(score) };
  });
  const offer = { v: 1, askId: 'a', targetId, candidates, ...more } as OfferPlaintext;
  // Without `via`, the scope comes from the requester: `ben` gives `person:ben`.
  const ask = { text, createdAt: new Date().toISOString(), requester: { userId: from } } as ReceivedAsk;
  await reviews.order(offer, ask);
  return offer.candidates.map(({ ref }) => ref).join(' ');
}

/** "draft no, signed yes" */
function answered(targetId: string, said: string): Promise<boolean> {
  const cards = said.split(', ').map((one, pos) => {
    const [ref, answer] = one.split(' ') as [string, ReviewAnswer];
    return { ref, pos, basePos: pos, answer, dwell: 1, viewed: false, guarded: false };
  });
  return reviews.learn({ targetId, rev: 1, mode: 'review', end: 'yes', cards } satisfies ReviewLog);
}

const CHOSEN = 'draft no, old no, signed yes';

test('what was right before comes first for the same people, and is counted once', async () => {
  expect(await shown('t1')).toBe('draft old signed');
  // The first answer takes the list out of those that wait, so the second finds none and counts
  // nothing.
  expect([await answered('t1', CHOSEN), await answered('t1', CHOSEN)]).toEqual([true, false]);
  expect(await shown('t2')).toBe('signed draft old');
  expect(await shown('t3', { from: 'chiara' })).toBe('draft old signed');
  // Another file of the folder in which the right one lay.
  expect(await shown('t4', { files: ['draft 1', 'other 0.98'] })).toBe('other draft');
  // `signed` was shown first here, but `draft` led the list before learning: `right` goes to 1 and
  // `rightUnlearned` stays 0.
  await answered('t2', 'signed yes');
  expect(reviews.summary()).toMatchObject({
    reviews: 2,
    firstRight: { right: 1, of: 2 },
    firstRightBase: { right: 0, of: 2 },
    choices: [{ targetId: 't2', name: 'signed.pdf', scope: 'person:ben' }, { targetId: 't1' }],
  });
  // No word of an ask.
  expect(JSON.stringify(kept)).not.toMatch(/lease/i);
});

test.each<[what: string, asked: Asked]>([
  ['that fits much less', { files: ['draft 1', 'old 1', 'signed 0.7'] }],
  ['where the newest is wanted', { text: 'the latest lease' }],
  ['of a set that goes whole', { more: { decision: 'set' } }],
  ['where a value is wanted', { more: { fieldAsk: { field: 'iban' } } }],
])('learning moves no file %s', async (_, asked) => {
  for (const target of ['t1', 't2', 't3']) {
    await shown(target);
    await answered(target, CHOSEN);
  }
  // By now `file:signed` has three yes, so an unchanged order comes from the case itself and not
  // from too little learning.
  expect(await shown('t4', asked)).toBe('draft old signed');
});

test('said to be wrong twice, nothing is learned of these people until it goes on', async () => {
  for (const target of ['t1', 't2', 't3']) {
    await shown(target);
    await answered(target, CHOSEN);
  }
  // The first call removes the choice of `t1`, so the second finds nothing and adds nothing to the
  // wrongs in a row. If it did, the pause would already begin here.
  expect([reviews.wrong('t1'), reviews.wrong('t1'), reviews.wrong('unknown')]).toEqual([true, false, false]);
  expect(reviews.summary().paused).toEqual([]);
  reviews.wrong('t2');
  expect(reviews.summary().paused).toMatchObject([{ scope: 'person:ben' }]);
  // The third one stood first, and was right.
  expect(reviews.summary()).toMatchObject({ wrongs: 2, firstRight: { right: 1, of: 3 } });
  expect(await shown('t4')).toBe('draft old signed');
  // `order` notes the list even during a pause, so it is the pause that makes this false.
  expect(await answered('t4', CHOSEN)).toBe(false);

  expect([reviews.resume('person:ben'), reviews.resume('person:ben')]).toEqual([true, false]);
  // One answer is left that wasn't taken back.
  expect(await shown('t5')).toBe('signed draft old');
  await reviews.forget();
  expect(await shown('t6')).toBe('draft old signed');
  expect(reviews.summary()).toMatchObject({ reviews: 0, choices: [], paused: [] });
});
