import { type ReactNode, useState } from 'react';
import { flushSync } from 'react-dom';
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { ReceivedAsk } from '#shared/teammate/records/asks.ts';
import type { OfferAnswer, OfferPlaintext } from '#shared/teammate/records/offers.ts';
import { mergeOffers, type OpenedList } from '#shared/teammate/sealed/opening/merge-offers.ts';
import { toldAgainBy } from '../../../../../../scripts/seeded-random.ts';
import type { TeammateModel } from '../../model/use-teammate.ts';
import { registerExtension } from '../extensions/registry.ts';
import { candidate, opened, receivedAsk } from '../scripted/records.ts';
import { scriptedHost } from '../scripted/scripted-host.ts';
import { ScriptedThread } from '../scripted/scripted-thread.tsx';
import type { ThreadEnv } from '../thread-env.ts';
import { dockShape } from '../view-model/dock.ts';
import { Dock } from './dock.tsx';

/** `VITE_SEED=…` plays a run again. */
const SEED = Number(import.meta.env.VITE_SEED) || 1 + (Date.now() % 1_000_000);
const STEPS = 1500;
/** Nobody reads a name and presses in less; a hand that lies on the keys is quicker. */
const READ_MS = 400;
/**
 * The shorter wait granted to the "y" key. Words shown at 1000 may go at 1300 by key, but not by a
 * button, which needs 1400.
 */
const KEY_MS = 250;

/** Asked for the same thing again, later: the file goes there if it is offered there, too. */
const NEWER = receivedAsk('newer', 'the lease', { createdAt: new Date(Date.now() + 60_000).toISOString() });

/**
 * Each throw multiplies the state and keeps the remainder, so the same seed gives the same row of
 * throws. From state 1 the next is 48271, and dice(10) gives 1. The products stay far below the
 * largest exact integer. Zero would stay zero for ever, which is why a seed of 0 falls back to the
 * clock.
 */
let state = SEED;
const dice = (sides: number): number => {
  state = (state * 48271) % 2147483647;
  return state % sides;
};
/**
 * The list must not be empty: there would be no index to throw for.
 */
const pick = <T,>(items: readonly T[]): T => items[dice(items.length)]!;

/** The same ref is another file on another computer, and may be another one later. */
function listOf(agentDeviceId: string, ask: ReceivedAsk): OpenedList {
  // Each ref is in the list about half the time, so a list may be empty. The digit in the name can
  // differ at the next throw and the computer's name is part of it, so an exchanged file shows as
  // other words. The name has to keep the form that named() looks for, as in "Lease a1 one.pdf".
  const rows = ['a', 'b', 'c'].flatMap((ref) =>
    dice(2)
      ? candidate(ref, `Lease ${ref}${dice(3)} ${agentDeviceId}.pdf`, {
          agentDeviceId,
          score: dice(10) / 10,
          ...(dice(6) === 0 && { sensitive: ['id-number'] }),
        })
      : [],
  );
  return { agentDeviceId, computer: agentDeviceId, plain: { ...opened(ask, rows).offer, agentDeviceId } };
}

function offerFor(ask: ReceivedAsk): OfferPlaintext {
  // Each set has at least one computer, so there is a first list. With two, their refs overlap,
  // and merging has to keep them apart.
  const [first, ...more] = pick([['one'], ['two'], ['one', 'two']]).map((id) => listOf(id, ask));
  const offer = mergeOffers([first!, ...more]);
  // Four offers in five are about files alone; the fifth also carries values.
  if (dice(5)) return offer;
  // The slice starts at 0 or 1 and ends at 1, 2 or 3. Throws of 0 and 2 give all three values; 1
  // and 0 give none, which is the case of a value asked for and not found. The span fits each
  // context: "EIN " takes four characters and the value ten.
  const answers = ['12-3456789', '98-7654321', '11-1111111'].slice(dice(2), 1 + dice(3)).map(
    (value): OfferAnswer => ({
      aref: `the one that is ${value}`,
      fieldId: 'us.ein',
      value,
      ref: 'a',
      sourceName: 'W-9.pdf',
      context: `EIN ${value}`,
      span: [4, 14],
      agreeing: 1,
    }),
  );
  return { ...offer, fieldAsk: { field: 'us.ein' }, answers };
}

interface Played {
  r: ReceivedAsk;
  offer: OfferPlaintext;
  newer: OfferPlaintext;
}

let asks = 0;
/**
 * With a play given, the ask stays and its offers are thrown anew, as when a computer answers
 * again. Without one, a new ask with its own id begins.
 */
function play(before?: Played): Played {
  const r = before?.r ?? receivedAsk(`ask-${asks++}`, 'the lease');
  return { r, offer: offerFor(r), newer: offerFor(NEWER) };
}

/**
 * Set by Docks at each render, so the dock has to be drawn before a step can call it.
 */
let show: (next: Played) => void;
let shown: Played;
let shownAt = 0;

/** What the computers are told to send. */
const told: string[] = [];
const decide: TeammateModel['actions']['decide'] = async (_, decision, ref, offer, answer) => {
  if (decision !== 'send') return 'done';
  // Looked up in the offer that was handed over, by the aref that came with it. The record thus
  // shows what the arguments mean, not what the screen says.
  const value = offer?.answers?.find(({ aref }) => aref === answer?.aref)?.value;
  // Written down before the throw below, so a send that fails, as about one in four does, is
  // checked like the others.
  told.push(answer ? value! : offer!.candidates.find((row) => row.ref === ref)!.name);
  if (dice(4) === 0) throw Object.assign(new Error('away'), { code: pick(['changed', 'unreachable']) });
  return 'done';
};

function Docks({ env }: { env: ThreadEnv }): ReactNode {
  const [now, setNow] = useState(shown);
  show = (next) => {
    shown = next;
    // Taken before drawing, and flushSync has the new dock in the page when show returns. The time
    // is then that of the change itself, not of the end of the step.
    shownAt = performance.now();
    flushSync(() => setNow(next));
  };
  const { r, offer, newer } = now;
  const slot = { state: 'opened', offer, computers: 1 } as const;
  // Both asks have an offer, so a file meant for the first can also go to the newer one if it is
  // offered there.
  const offers = { [r.target.id]: slot, [NEWER.target.id]: { ...slot, offer: newer } };
  const tm = {
    ...env.tm,
    state: { ...env.tm.state, received: [r, NEWER], offers },
    actions: { ...env.tm.actions, decide },
  };
  const shape = dockShape(slot, { noAgent: false, canAnswerHere: false, ask: r });
  if (!shape) return null;
  // The next ask waits for a timer, and timers are fake: it comes up on a step that moves the
  // clock.
  const rest = { isNew: false, keyBlocked: false, onFold: () => setTimeout(() => show(play())) };
  // Keyed by the ask: a new offer for the same ask changes the dock in place, with whatever was
  // picked in it, while a new ask starts a fresh one.
  return <Dock key={r.target.id} shape={shape} r={r} env={{ ...env, tm }} {...rest} />;
}

const all = (marks: string) => [...document.querySelectorAll<HTMLElement>(marks)];
/** What would go, as the person reads it: a file's name, or a value. */
const named = () =>
  all('[data-testid="teammate-review-card"]:not([data-leaving]), .tt-option[data-chosen]')
    .map(({ textContent }) => /Lease \w\d \w+\.pdf|\d\d-\d{7}/.exec(textContent)?.[0])
    .join();
const press = (marks: string) => {
  // Leaves out what a person couldn't press: disabled buttons and anything inside a part that is
  // leaving. Rows that are merely aria-disabled do get the click. If nothing is left, the step
  // does nothing.
  const there = all(marks).filter((element) => !element.matches(':disabled, [data-leaving] *'));
  if (there.length) pick(there).click();
};
/** The person goes through cards, or through the whole list. */
const isReview = () => document.querySelector('.rv-dock') !== null;
/** React draws what a timer has changed in a task of its own. */
const drawn = () =>
  new Promise<void>((done) => {
    // A message is a task of its own and isn't among the faked timers, so this resolves while the
    // test's clock stands still.
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = () => done();
    port2.postMessage(null);
  });

/**
 * Does nothing until the test has registered its extension, so the clean-up also works after an
 * early failure.
 */
let off = () => {};
afterEach(() => {
  vi.useRealTimers();
  off();
});

test('whatever the offers do meanwhile, what goes is what was named at the press, for long enough to be read', async () => {
  off = registerExtension('test', { repeatAsks: () => [NEWER] });
  // Has to come before the render, because Docks takes its first state from here.
  shown = play();
  const host = scriptedHost({}, { lookAgain: undefined, schedule: undefined });
  await render(
    <ScriptedThread host={host} env={{ say: () => {}, decided: () => {} }}>
      {(env) => <Docks env={env} />}
    </ScriptedThread>,
  );
  await expect.element(page.getByTestId('teammate-dock')).toBeVisible();
  // The clock is faked after the wait for the dock, which needs real time to pass.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
  // Lets the first dock stand long enough, so that a send in the very first step is allowed.
  vi.advanceTimersByTime(READ_MS);
  let words = named();
  let wasReview = isReview();
  let changedAt = shownAt;
  for (let step = 0; step < STEPS; step++) {
    // Out of ten throws, two bring new offers for the same ask, one a new ask, two move the clock,
    // one picks an option, one goes through the review, one presses "y" and two press send.
    const what = dice(10);
    const before = told.length;
    if (what < 2) show(play(shown));
    else if (what < 3) show(play());
    else if (what < 5) vi.advanceTimersByTime(dice(700));
    else if (what < 6) press('[data-testid="teammate-option"], [data-testid="teammate-answer"]');
    else if (what < 7) press('[data-testid="teammate-review-no"], [data-testid="teammate-review-all"]');
    else if (what < 8) document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'y', bubbles: true }));
    else press('[data-testid="teammate-send"], [data-testid="teammate-review-send"]');
    // The awaited steps between a press and decide, and the drawing that follows, get their turn
    // before the record and the screen are read.
    await drawn();
    await drawn();
    const [sent] = told.slice(before);
    if (sent) {
      const about = `step ${step}: ${toldAgainBy(SEED)}`;
      // The words are still those from before this step, as they are renewed at its end. A send
      // must match them even if it has changed the dock since.
      expect(sent, about).toBe(words);
      expect(performance.now() - changedAt, about).toBeGreaterThanOrEqual(what === 7 ? KEY_MS : READ_MS);
    }
    // The reading time starts anew just when the words or the kind of dock differ. A new offer
    // that names the same thing leaves it running, and a change by the person's own hand sets it
    // to 0, so that the next send may follow at once.
    const next = named();
    // What the person picks or turns to themselves, they have read before.
    if (what === 5 || (what === 6 && (next !== words || isReview() !== wasReview))) changedAt = 0;
    else if (next !== words || isReview() !== wasReview) changedAt = shownAt;
    words = next;
    wasReview = isReview();
  }
  // More than 30 sends in 1500 steps; otherwise the run could pass with hardly anything checked.
  expect(told.length).toBeGreaterThan(STEPS / 50);
}, 120_000);
