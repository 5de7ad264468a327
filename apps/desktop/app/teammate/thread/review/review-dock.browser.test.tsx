/*
 * Drives the review dock in a real browser, with keys, presses and pointer events, against a
 * scripted host. `show` builds an ask with its offer, renders the dock and waits for its first
 * element. The host's calls and the dock's callbacks land in one list, so a test can check their
 * order as well as their number. The short real waits matter: input right after a card or a
 * question appears is ignored, so a test waits when a key should count and doesn't when it should
 * be lost.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { ReceivedTarget } from '#shared/teammate/records/asks.ts';
import type { OfferCandidate } from '#shared/teammate/records/offers.ts';
import '../../../core/kit/look.css';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import type { LookAgain } from '../docks/pieces/dock-props.ts';
import { isStaged, noteStaged } from '../docks/pieces/staged-copies.ts';
import { testPdf } from '../peek/test-pdf.ts';
import { candidate, opened, receivedAsk } from '../scripted/records.ts';
import { scriptedHost } from '../scripted/scripted-host.ts';
import { ScriptedThread } from '../scripted/scripted-thread.tsx';
import { ReviewDock } from './review-dock.tsx';
import { noteTyping } from './typed-lately.ts';

/**
 * Only the passport is marked as sensitive, so it is the one that brings up the question before it
 * goes.
 */
const [LEASE, PLAN, PASSPORT] = [
  candidate('a', 'Lease.pdf'),
  candidate('b', 'Floor plan.pdf'),
  candidate('c', 'Passport.pdf', { sensitive: ['id-number'] }),
];
const AGAIN: LookAgain = {
  available: true,
  busy: false,
  phase: 'idle',
  since: null,
  canShareFolder: false,
  shareFolder: async () => {},
  lookAgain: async () => true,
};

interface Shown {
  rows: OfferCandidate[];
  target?: Partial<ReceivedTarget>;
  members?: Partial<TeammateHost>;
  /** What is there first. */
  first?: string;
}

/**
 * Gives each ask its own target id, since the closed session of one test would otherwise meet the
 * next.
 */
let asks = 0;

/** Each with an ask of its own: a review lasts as long as the page. */
async function show({ rows, target, members, first = 'teammate-review-card' }: Shown) {
  const ask = receivedAsk(`lease-${asks++}`, 'the signed lease', { target });
  const id = ask.target.id;
  const recordReview = vi.fn(async () => true);
  // `members` comes last, so a test can replace the recorder or any other member.
  const host = scriptedHost(
    { received: [ask], offers: { [id]: opened(ask, rows) } },
    { recordReview, ...members },
  );
  // Writes into the host's own list, which is what puts `say`, `decided` and `fold` in order with
  // `decide`.
  const note =
    (name: string) =>
    (...given: unknown[]) =>
      void host.calls.push([name, ...given]);
  const { unmount } = await render(
    <ScriptedThread host={host} env={{ say: note('say'), decided: note('decided') }}>
      {(env) => {
        // Read from the state at each render, so that a later `offer` reaches the dock that is
        // already there.
        const slot = env.tm.state.offers[id];
        if (slot?.state !== 'opened') return null;
        const more = { isNew: false, keyBlocked: false, onFold: note('fold'), onSeeAll: note('all') };
        return <ReviewDock {...more} r={ask} env={env} offer={slot.offer} again={AGAIN} />;
      }}
    </ScriptedThread>,
  );
  await expect.element(page.getByTestId(first)).toBeVisible();
  /** The computer has answered anew. */
  const offer = (next: OfferCandidate[]) => {
    // The target keeps its id and only the search time is new, so the running review goes on with
    // other rows.
    const offers = ask.target.offers.map((one) => ({ ...one, searchedAt: new Date().toISOString() }));
    const received = [{ ...ask, target: { ...ask.target, offers } }];
    host.change({ received, offers: { [id]: opened(ask, next) } });
  };
  return { id, calls: host.calls, recordReview, offer, unmount };
}

/**
 * Exact, because 'Lease' would also match a heading 'Lease.pdf'.
 */
const card = (name: string) => page.getByRole('heading', { name, exact: true });
/**
 * Sent straight from the page, without the round trip of `userEvent`, so two presses can follow
 * each other at once.
 */
const pressKey = (key: string) =>
  document.body.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));
async function pressTwice(key: string): Promise<void> {
  pressKey(key);
  // Lets pending promises run between the presses, but no timer, so the second one still falls
  // within the guard.
  await Promise.resolve();
  pressKey(key);
}
const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

test('by keys alone: no, back, no, yes to a private file only when it is confirmed', async () => {
  const { id, calls, recordReview } = await show({ rows: [LEASE, PASSPORT] });
  await wait(260);
  // The second one was meant for the same card.
  await pressTwice('n');
  await expect.element(card('Passport')).toBeVisible();
  await userEvent.keyboard('{Backspace}');
  await expect.element(card('Lease')).toBeVisible();
  await wait(260);
  await userEvent.keyboard('{ArrowLeft}');
  await wait(260);
  // The first press opens the question; the second must not answer it.
  await pressTwice('y');
  await expect.element(page.getByTestId('teammate-review-send')).toHaveFocus();
  await wait(410);
  // Escape takes the question back: the next key asks it again.
  await userEvent.keyboard('{Escape}{Enter}');
  await expect.element(page.getByTestId('teammate-review-send')).toHaveFocus();
  // Shows that neither the doubled key nor Escape with Enter has sent anything.
  expect(calls).toEqual([]);
  await wait(410);
  await userEvent.keyboard('y');
  await expect
    .poll(() => calls)
    .toEqual([
      ['decide', 'send', id, 'c'],
      ['decided', id, 'send', { title: 'Passport.pdf', ref: 'c' }],
      ['fold', id],
    ]);
  // Lease was refused twice, with a step back between, yet it is logged as one card. `guarded`
  // marks the file that went through the question.
  expect(recordReview).toHaveBeenCalledWith(
    expect.objectContaining({
      end: 'yes',
      cards: [
        expect.objectContaining({ ref: 'a', pos: 0, answer: 'no' }),
        expect.objectContaining({ ref: 'c', pos: 1, answer: 'yes', guarded: true }),
      ],
    }),
  );
});

test.each(['on the page', 'in the dock'])('letters of a word that was begun %s send nothing', async (place) => {
  // `noteTyping` returns its own clean-up, which runs when the test ends, so later tests don't
  // inherit it.
  onTestFinished(noteTyping());
  const { calls } = await show({ rows: [LEASE, PLAN] });
  await wait(260);
  if (place === 'in the dock') (page.getByTestId('teammate-send').element() as HTMLElement).focus();
  // The word holds both answer keys, 'n' for no and 'y' for yes. The wait after each letter
  // outlasts the card's guard, so it is the typing that has to stop them.
  for (const letter of 'any') {
    await userEvent.keyboard(letter);
    await wait(260);
  }
  await expect.element(card('Lease')).toBeVisible();
  expect(calls).toEqual([]);
});

test('a file that has changed has no way to go, by keys neither', async () => {
  const decide = vi.fn().mockRejectedValue(Object.assign(new Error('changed'), { code: 'changed' }));
  const { calls } = await show({ rows: [LEASE, PLAN], members: { decide } });
  await page.getByTestId('teammate-send').click();
  // The replaced `decide` writes nothing to the list, so only the message is there.
  await expect.poll(() => calls).toEqual([['say', expect.stringMatching(/has changed/)]]);
  await wait(260);
  await userEvent.keyboard('y');
  await expect.element(page.getByTestId('teammate-review-confirm')).toHaveAttribute('data-step', 'changed');
  await wait(410);
  // Two more presses after the guard has run out: this step has no send button at all, so waiting
  // doesn't help.
  await userEvent.keyboard('yy');
  await expect.element(page.getByTestId('teammate-review-send')).not.toBeInTheDocument();
  expect(decide).toHaveBeenCalledOnce();
});

test('what is swiped goes after a while, unless it is taken back', async () => {
  const { id, calls, offer, unmount } = await show({ rows: [LEASE, PLAN] });
  await wait(410);
  // Only the timeouts are faked, so the hold after a swipe can be skipped while promises and
  // events run as usual.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  try {
    swipe(200);
    // The `!` throws until the undo button is there, and `waitFor` then tries again.
    await vi.waitFor(() =>
      document.querySelector<HTMLElement>('[data-testid="teammate-review-undo"]')!.click(),
    );
    vi.advanceTimersByTime(5000);
    expect(calls).toEqual([]);
  } finally {
    vi.useRealTimers();
  }
  await wait(410);
  swipe(200);
  await expect.element(page.getByTestId('teammate-review-undo')).toBeVisible();
  // Lease is missing from the new offer while its swipe is still held.
  offer([PLAN]);
  await expect.poll(() => document.querySelector('.rv-place')).toBeNull();
  // The heading now shows the full file name: titles are made for the offered rows only, and for
  // any other the card falls back to `row.name`.
  await expect.element(card('Lease.pdf')).toBeVisible();
  // Whoever goes elsewhere meanwhile has meant it.
  await unmount();
  await expect.poll(() => calls[0]).toEqual(['decide', 'send', id, 'a']);
});

/**
 * A positive `dx` goes to the right and means yes. 200 gives moves at 100 and 200 pixels from the
 * start, then the release.
 */
function swipe(dx: number): void {
  const element = document.querySelector('[data-testid="teammate-review-card"]')!;
  const { left, top } = element.getBoundingClientRect();
  const point = (type: string, x: number) =>
    element.dispatchEvent(
      new PointerEvent(type, {
        bubbles: true,
        pointerId: 1,
        pointerType: 'touch',
        isPrimary: true,
        clientX: left + 20 + x,
        clientY: top + 20,
      }),
    );
  // Replaced because the real method throws for a pointer id that no actual pointer has, as with
  // these made-up events.
  element.setPointerCapture = () => {};
  point('pointerdown', 0);
  point('pointermove', dx / 2);
  point('pointermove', dx);
  point('pointerup', dx);
}

test('a press on a card that came by itself sends nothing', async () => {
  const { calls, offer } = await show({ rows: [LEASE, PLAN] });
  offer([PLAN]);
  await expect.element(card('Floor plan')).toBeVisible();
  // Clicked through the DOM, without waiting, so the press lands just after the card has changed.
  document.querySelector<HTMLElement>('[data-testid="teammate-send"]')!.click();
  // Long enough for a late send to show up in the list.
  await wait(450);
  expect(calls).toEqual([]);
});

test('the full list opens with the card’s file picked', async () => {
  const { calls } = await show({ rows: [LEASE, PLAN] });
  await userEvent.keyboard('l');
  expect(calls).toEqual([['all', 'a', false]]);
});

test('a private PDF can go as a copy without its numbers; when that fails or is cancelled, no copy stays behind', async () => {
  const staged: string[] = [];
  // Keeps the first copy's hand-over open until the test has closed the review. Once resolved, it
  // no longer delays the later copies.
  const handedOver = Promise.withResolvers<void>();
  // The cancelled copy doesn't reach `decide`, so the rejection meets the second attempt and the
  // third goes through.
  const decide = vi.fn().mockRejectedValueOnce(new Error('away')).mockResolvedValue('done');
  const members: Partial<TeammateHost> = {
    decide,
    blackoutRead: async () => ({ bytes: testPdf([['SSN: 219-09-7777']]), name: 'Passport.pdf' }),
    async blackoutStage(_, { ref }, { pages }) {
      staged.push(`${ref}: ${pages.length}`);
      await handedOver.promise;
      return { proof: '', pages: pages.length, bytes: 1 };
    },
    async blackoutDrop(_, { ref }) {
      staged.push(`drop ${ref}`);
    },
  };
  const { id, calls } = await show({ rows: [PASSPORT], members });
  await page.getByTestId('teammate-send').click();
  const hide = page.getByRole('button', { name: 'Hide the numbers' });
  await hide.click();
  const send = page.getByTestId('teammate-blackout-send');
  await send.click();
  await expect.poll(() => staged).toEqual(['c: 1']);
  await userEvent.keyboard('{Escape}');
  await expect.element(send).not.toBeInTheDocument();
  handedOver.resolve();
  // The hand-over finds its signal aborted once staging is done, so it drops the copy without
  // sending.
  await expect.poll(() => staged).toEqual(['c: 1', 'drop c']);
  expect(decide).not.toHaveBeenCalled();
  staged.length = 0;

  await hide.click();
  await send.click();
  await expect.poll(() => staged).toEqual(['c: 1', 'drop c']);
  // The mark has to go with the copy, since the next press means the file itself.
  expect(isStaged(id, 'c')).toBe(false);
  await send.click();
  await expect.poll(() => calls.at(-1)).toEqual(['fold', id]);
  // No drop follows the third copy, because it was sent.
  expect(staged).toEqual(['c: 1', 'drop c', 'c: 1']);
  expect(decide).toHaveBeenCalledTimes(2);
});

test('among many photos a question is asked first; nothing can go before one is picked', async () => {
  // Labels alternate: even numbers show a forest, odd ones a beach. IMG_1002 is `p2`, one of the
  // forest photos.
  const photos = Array.from({ length: 8 }, (_, at) =>
    candidate(`p${at}`, `IMG_${1000 + at}.jpg`, {
      kind: 'image',
      why: [{ k: 'shows', labels: [at % 2 ? 'a beach' : 'a forest'], sure: true }],
    }),
  );
  const members = { candidateThumbnail: async () => null, viewCandidate: async () => {} };
  const { calls } = await show({ rows: photos, members, first: 'find-help' });
  await expect.element(page.getByTestId('teammate-send')).not.toBeInTheDocument();
  // No card is up yet, so this yes has nothing to send; the empty list at the end proves it.
  await userEvent.keyboard('y');
  await page.getByTestId('find-help').getByRole('button').first().click();
  await page.getByTestId('find-help').getByTitle('IMG_1002.jpg').click();
  await expect.element(page.getByTestId('teammate-review-card')).toHaveAttribute('data-ref', 'p2');
  expect(calls).toEqual([]);
});

test('once the file has changed below its covered copy, only a new copy is offered', async () => {
  // `canHideNumbers` needs both members before it offers the button. The button is only looked at,
  // so what they return doesn't matter.
  const members: Partial<TeammateHost> = {
    blackoutRead: async () => null,
    blackoutStage: async () => ({ proof: '', pages: 1, bytes: 1 }),
  };
  const sendFailed = { agentDeviceId: 'mac', reason: 'changed' } as const;
  const { id } = await show({ rows: [PASSPORT], target: { sendFailed }, members });
  // Puts the page in the state after a covered copy was handed over, without going through the
  // dialog.
  noteStaged(id, 'c');
  await page.getByTestId('teammate-send').click();
  await expect.element(page.getByRole('button', { name: 'Hide the numbers' })).toBeVisible();
  await expect.element(page.getByTestId('teammate-review-send')).not.toBeInTheDocument();
});
