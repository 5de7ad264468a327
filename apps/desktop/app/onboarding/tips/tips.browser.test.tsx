// A tip as it meets somebody at work: when they rest, beside the control, and out of the way of their keyboard.
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { session } from '../../core/session/session.ts';
import { I18nProvider } from '../../core/words/provider.tsx';
import { followTyping } from '../../editor/reports/last-typing.ts';
import type { MomentDoors, MomentFacts } from '../moment-host.ts';
import { turns } from '../session-marks.ts';
import { TipsMoment } from './tips-moment.tsx';

const ADA = { id: 'ada', displayName: 'Ada', email: null, createdAt: '2026-01-01', seenAnnouncements: [] };
const FACTS = {
  user: ADA,
  filePath: null,
  editor: null,
  openedAt: null,
  homeVisible: true,
  chat: true,
  flagsKnown: true,
} as unknown as MomentFacts;

/**
 * Both things that should happen in the end are noted here: the opened chat, and the body of each
 * request.
 */
const done: string[] = [];
const doors = {
  canMake: () => false,
  peopleOnPage: () => [],
  folders: () => [],
  openChat: () => void done.push('chat'),
} as unknown as MomentDoors;
let stopFollowing: () => void;

beforeEach(async () => {
  await page.viewport(1000, 700);
  // Only the clock and these timers stand still until the test moves them. Animation frames aren't
  // in the list and go on in real time.
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval', 'setTimeout', 'clearTimeout'] });
  stopFollowing = followTyping();
  // Wrapping the body in a `Response` reads it as text whatever its type. A request without a body
  // leaves no trace.
  vi.stubGlobal('fetch', async (_: string, { body }: RequestInit = {}) => {
    if (body) done.push(await new Response(body).text());
    return Response.json({});
  });
  session.set({ user: ADA, authChecked: true });
});
afterEach(() => {
  stopFollowing();
  // Unmounted while the timers are still faked, so that what was set under the fake clock is also
  // cleared there.
  cleanup();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('it comes when the person rests, steps aside while they write, and leads there', async () => {
  await render(
    <I18nProvider>
      <textarea data-testid="words" />
      <button
        type="button"
        data-guide="chat"
        style={{ position: 'fixed', left: 20, top: 300, borderRadius: 12 }}
      >
        Chat
      </button>
      <TipsMoment facts={FACTS} doors={doors} />
    </I18nProvider>,
  );
  const tip = page.getByTestId('tip');
  const words = page.getByTestId('words');
  await words.click();
  await userEvent.keyboard('one ');
  // Eight seconds after the last key is still too soon; twelve are enough.
  await vi.advanceTimersByTimeAsync(8000);
  expect(tip.query()).toBeNull();
  await vi.advanceTimersByTimeAsync(4000);
  await expect.element(tip).toBeVisible();
  await userEvent.keyboard('two ');
  // Writing hides the card within a quarter of a second but doesn't end the tip: once the keys
  // have rested it is visible again.
  await vi.advanceTimersByTimeAsync(250);
  await expect.element(tip).not.toBeVisible();
  await vi.advanceTimersByTimeAsync(4000);
  await expect.element(tip).toBeVisible();
  // By key, and on with the next word.
  (page.getByTestId('tip-try').element() as HTMLElement).focus();
  // Enter on a button makes a click whose `detail` is 0, which `TipLayer` passes on as `key`.
  await userEvent.keyboard('{Enter}');
  // The time the card takes to leave, `LEAVES_MS`. The chat is opened only after that.
  await vi.advanceTimersByTimeAsync(180);
  await expect.poll(() => tip.query()).toBeNull();
  // Nothing is clicked before this, so the word lands in the textarea only if the focus has gone
  // back there.
  await userEvent.keyboard('three');
  await expect.element(words).toHaveValue('one two three');
  // Sorted, because it doesn't matter whether the chat or the request came first. `chat` sorts
  // before the brace.
  expect([turns.get().speaking, done.sort()]).toEqual([null, ['chat', '{"id":"tip:chat"}']]);
});
