/*
 * Checks the rules of a review without drawing anything: which files get a card, when a second
 * step comes, what keys and swipes mean, and how a session keeps place, time and answers. The
 * session tests pass in times as plain numbers, so no clock has to be faked. The tests of single
 * rules use fixed cases with values right at the limits. The last one sends random offers through
 * a session and checks what must hold after each.
 */
import { expect, test, vi } from 'vitest';
import { mergeOffers } from '#shared/teammate/sealed/opening/merge-offers.ts';
import { toldAgainBy } from '../../../../../../scripts/seeded-random.ts';
import { rowId } from '../docks/choose/picks.ts';
import { candidate, opened, receivedAsk } from '../scripted/records.ts';
import { baseOrder, endReview } from './end-review.ts';
import { reviewKey, swipeOutcome } from './review-input.ts';
import { ReviewSession, reviewSession } from './review-session.ts';
import { buildStack, STACK_MAX, secondStep } from './review-stack.ts';

const ASK = receivedAsk('lease', 'the signed lease');
const check = { k: 'period', asked: { year: 2024 }, found: { year: 2023 } } as const;

test('the stack leaves out what its reasons don’t speak for, and isn’t endless', () => {
  // `weak` has only a reason that counts for nothing and drops out. `plain` has no reasons at all,
  // which is no mark against it. Of 22 rows, `weak` and the excluded `f0` go, and the 20 left are
  // cut to 12 in their old order.
  const rows = [
    candidate('weak', 'Plan.pdf', { why: [{ k: 'date' as 'name' }] }),
    candidate('plain', 'Notes.txt', { why: [] }),
    ...Array.from({ length: 20 }, (_, at) => candidate(`f${at}`, `Lease ${at}.pdf`)),
  ];
  const { cards } = buildStack(rows, { exclude: new Set(['f0']) });
  expect(cards.map(({ ref }) => ref).slice(0, 3)).toEqual(['plain', 'f1', 'f2']);
  expect(cards).toHaveLength(STACK_MAX);
});

test('a second step is asked for by the weightiest reason', () => {
  // Has every reason at once; each line below takes away the weightiest one left, so the next
  // shows. Empty lists count as no reason.
  const all = candidate('a', 'Lease.pdf', { sensitive: ['id-number'], checks: [check], partial: true });
  expect(secondStep(all, { changed: true }).is).toBe('changed');
  expect(secondStep(all).is).toBe('private');
  expect(secondStep({ ...all, sensitive: [] })).toEqual({ is: 'period', check });
  expect(secondStep({ ...all, sensitive: [], checks: [] }).is).toBe('partial');
  expect(secondStep(candidate('a', 'Lease.pdf')).is).toBe('none');
});

// `constructor` is a name that plain objects inherit, so a lookup without the own-property check
// would find a function there.
test.each([
  [{}, 'yes'],
  [{ ctrlKey: true }, null],
  [{ repeat: true }, null],
  [{ key: 'ArrowLeft' }, 'no'],
  [{ key: 'q' }, null],
  [{ key: 'constructor' }, null],
])('a key with %o means %s', (more, action) => {
  const key = { key: 'y', altKey: false, ctrlKey: false, metaKey: false, repeat: false };
  expect(reviewKey({ ...key, ...more })).toBe(action);
});

// At a width of 300, far begins at 105. A quick swipe needs more than 12 pixels, so 12 springs
// back and 13 counts, and its speed must point the way the card went. Only a yes waits for the
// card's age: 399 ms is too young, while a no passes at 0.
test.each([
  ['short and quick', { dx: 12, vx: 3 }, 'spring'],
  ['quick', { dx: 13, vx: 0.5 }, 'yes'],
  ['quick, but back again', { dx: 13, vx: -3 }, 'spring'],
  ['far', { dx: 105, vx: 0 }, 'yes'],
  ['far on a fresh card', { dx: 105, vx: 0, age: 399 }, 'spring'],
  ['to the left on a fresh card', { dx: -105, vx: 0, age: 0 }, 'no'],
])('a swipe that is %s', (_, swipe, outcome) => {
  expect(swipeOutcome({ width: 300, age: 1000, ...swipe })).toBe(outcome);
});

function session(...stack: string[]): ReviewSession {
  return new ReviewSession('t', { rev: 1, stack, base: new Map(stack.map((card, at) => [card, at])) });
}

// Card a is shown for 2000 and then 3000 ms, which makes 5000. Card b gets 500 before the way back
// and 1000 after it, which makes 1500.
test('time is added up over all showings, and one yes stands at a time', () => {
  const review = session('a', 'b');
  review.show(0);
  review.answer('no', 2000);
  review.show(2000);
  review.back(2500);
  review.show(2500);
  // A yes doesn't move on, so after `undoYes` the next no still falls on a. No time is added for
  // it, as the card wasn't shown again.
  review.answer('yes', 5500, true);
  expect(review.recs.get('a')).toEqual({ answer: 'yes', ms: 5000, viewed: false, guarded: true });
  review.undoYes('a');
  review.answer('no', 6000);
  review.show(6000);
  review.view();
  review.answer('yes', 7000);
  expect(review.recs.get('b')).toMatchObject({ answer: 'yes', ms: 1500, viewed: true });
  expect(review.recs.get('a')!.answer).toBe('no');
  // The entries run in order: the no moves past b, the last card, and from then on there is
  // nothing to answer.
  expect([review.current, review.answer('no', 8000), review.current, review.answer('no', 9000)]).toEqual([
    'b',
    'b',
    null,
    null,
  ]);
});

test('when other files are offered, the card on the screen stays as long as it is among them', () => {
  const review = session('a', 'b', 'c');
  review.answer('no', 0);
  const offer = (...stack: string[]) =>
    review.follow({ rev: 2, stack, base: new Map(stack.map((card, at) => [card, at])) });
  // The new file is offered first but comes last in the stack, so it can't push b off the screen.
  offer('new', 'a', 'b', 'c');
  expect([review.current, review.stack]).toEqual(['b', ['a', 'b', 'c', 'new']]);
  // With a and b gone, nothing answered is left before the place, so it falls back to 0 and c is
  // shown.
  offer('new', 'c');
  expect([review.current, review.stack]).toEqual(['c', ['c', 'new']]);
});

test('the computer learns once how its own files were judged, by its own refs', async () => {
  const rows = [
    candidate('one:a', 'Lease.pdf', { agentDeviceId: 'one' }),
    candidate('two:a', 'Lease, old.pdf', { agentDeviceId: 'two' }),
  ];
  const { offer } = opened(ASK, rows);
  const recordReview = vi.fn(async () => true);
  const host = {
    recordReview,
    ownsCandidate: ({ agentDeviceId }: (typeof rows)[0]) => agentDeviceId === 'one',
  };
  endReview({ host }, ASK, rows, 'yes', rows[0]!, offer);
  // The first call closed the session, so this one must record nothing more.
  endReview({ host }, ASK, rows, 'decline', null, offer);
  // `expect.fail` would run only if no session were kept for this target, so this also shows that
  // the first call left one.
  expect(reviewSession(ASK.target.id, () => expect.fail()).closed).toBe(true);
  // A place of -1 marks a yes to a file that had no card in the stack. The ref is the computer's
  // own `a`, not the `one:a` of the row.
  const card = { ref: 'a', pos: -1, basePos: 0, answer: 'yes', dwell: 0, viewed: false, guarded: false };
  expect(recordReview.mock.calls).toEqual([
    [{ targetId: ASK.target.id, rev: 1, mode: 'review', end: 'yes', cards: [card] }],
  ]);
});

test('whatever is offered meanwhile, the card on the screen stays the same file as long as there is one', () => {
  // Set `VITE_SEED` to the seed of a failed run to get the same offers again.
  const seed = Number(process.env.VITE_SEED ?? 1 + Math.floor(Math.random() * 1e9));
  let state = seed;
  const random = (): number => {
    // `Math.imul` keeps the product to 32 bits, and the mask leaves 31 of them, never negative, so
    // the result is at least 0 and below 1.
    state = (Math.imul(state, 1_103_515_245) + 12_345) & 0x7fffffff;
    return state / 2 ** 31;
  };
  /** Two computers call different files alike, and their refs change when both answer. */
  const offered = () => {
    const lists = ['one', 'two'].flatMap((agentDeviceId) => {
      const refs = ['a', 'b', 'c'].filter(() => random() < 0.5);
      const rows = refs.map((ref) => candidate(ref, `${ref} of ${agentDeviceId}`, { agentDeviceId }));
      return rows.length
        ? [{ agentDeviceId, computer: '', plain: { ...opened(ASK, rows).offer, agentDeviceId } }]
        : [];
    });
    const [first, ...more] = lists;
    return first ? mergeOffers([first, ...more]) : opened(ASK, []).offer;
  };
  for (let run = 0; run < 1000; run++) {
    const cards = () => {
      const offer = offered();
      const base = baseOrder(offer.candidates, offer);
      // Cards go by `rowId`, since a bare ref can mean another file once both computers have
      // answered.
      return { offer, base, stack: buildStack(offer.candidates).cards.map((row) => rowId(row, offer)), rev: 1 };
    };
    const review = new ReviewSession('t', cards());
    for (let step = 0; step < 8; step++) {
      if (random() < 0.3) review.answer('no', 0);
      const shown = review.current;
      const next = cards();
      review.follow(next);
      // Only a card that is still offered has to stay. With at most six files, the limit of the
      // stack never comes into play.
      if (shown && next.base.has(shown)) expect(review.current, toldAgainBy(seed)).toBe(shown);
      const row = next.offer.candidates.find((one) => rowId(one, next.offer) === review.current);
      // Holds both ways: a current card is among the offered files, and without one the session is
      // at its end.
      expect(row === undefined, toldAgainBy(seed)).toBe(review.current === null);
    }
  }
});
