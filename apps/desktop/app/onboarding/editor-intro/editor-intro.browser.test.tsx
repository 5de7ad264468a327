// The introduction as somebody meets it who has opened their first deck.
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import type { CurrentUser } from '../../core/session/session.ts';
import { session } from '../../core/session/session.ts';
import { I18nProvider } from '../../core/words/provider.tsx';
import { type FrameTarget, setEditorFrame } from '../../editor/frame/frame-target.ts';
import type { MomentDoors, MomentFacts } from '../moment-host.ts';
import { beginToSpeak, endSpeaking, turns } from '../session-marks.ts';
import { AT_REST } from '../test-facts.ts';
import { introCard } from './cards.ts';
import { EditorIntroDialog } from './editor-intro-dialog.tsx';
import { EditorIntroMoment } from './editor-intro-moment.tsx';
import { INTRO_FEATURES } from './features.ts';

// Spies and stubbed globals are undone by separate calls, and the second test leaves both behind:
// `matchMedia` is spied on, `fetch` is stubbed.
afterEach(() => {
  vi.useRealTimers();
  cleanup();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

/**
 * The list stays empty through the whole test, so the account never accounts for an intro that
 * stays away.
 */
const ADA: CurrentUser = { id: 'ada', displayName: 'Ada', email: null, seenAnnouncements: [] };

/**
 * `openedAt` is taken anew at each call, so every rerender looks like a page opened just then.
 */
const factsOf = (user: CurrentUser): MomentFacts => ({
  ...AT_REST,
  user,
  filePath: 'ada/Talk/index.html',
  editor: 'deck',
  openedAt: Date.now(),
  homeVisible: false,
});

test('the next card comes by itself, but not between two keys of somebody who is on the way to a button', async () => {
  // Only these are faked; `Date` and animation frames keep running for real.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
  const cards = INTRO_FEATURES.map((feature) => introCard('deck', feature, 'mouse'));
  await render(
    <I18nProvider>
      <EditorIntroDialog kind="deck" cards={cards} input="mouse" preview onClose={() => {}} onTry={() => {}} />
    </I18nProvider>,
  );
  const words = () => page.getByTestId('editor-intro').element().textContent;
  // At most 100 steps of 300 ms, 30 seconds of the faked clock, and fewer once `isEnough` holds.
  // Awaiting each step lets the dialog react before the next.
  const play = async (isEnough = () => false) => {
    for (let beat = 0; beat < 100 && !isEnough(); beat++) await vi.advanceTimersByTimeAsync(300);
  };
  await play(() => words().includes('2 of 3'));
  expect(words()).toContain('2 of 3');
  dispatchEvent(new KeyboardEvent('keydown', { key: 'Tab' }));
  // Played to the full 30 seconds, far beyond the 2.6 second gap between cards, so a card that
  // still turned by itself would show up as 3 of 3.
  await play();
  expect(words()).toContain('2 of 3');
});

test('it comes once, when nobody else speaks, and is gone through by keyboard alone', async () => {
  // A browser driven by a test reports true here.
  vi.spyOn(navigator, 'webdriver', 'get').mockReturnValue(false);
  // With motion, the next card comes by itself while a busy machine is still on its way to the first key.
  const ask = window.matchMedia.bind(window);
  // The media query `all` matches everywhere, so reduced motion reads as switched on while other
  // queries get their real answer. `ask` was bound before the spy, or this would call itself.
  vi.spyOn(window, 'matchMedia').mockImplementation((query) =>
    ask(query.includes('reduced-motion') ? 'all' : query),
  );
  const seen: string[] = [];
  // Wrapping the body in a `Response` reads it whatever kind of body it is. Every address gets the
  // same answer; only the ids of seen announcements are kept.
  vi.stubGlobal('fetch', async (address: string, { body }: RequestInit = {}) => {
    if (address.includes('/announcements/seen')) seen.push(JSON.parse(await new Response(body).text()).id);
    return Response.json({ enabled: true, available: true });
  });
  session.set({ user: ADA, authChecked: true });
  const tried: string[] = [];
  const doors = { tryInPage: (feature: string) => tried.push(feature) } as unknown as MomentDoors;
  const shown = (user: CurrentUser) => (
    <I18nProvider>
      <EditorIntroMoment facts={factsOf(user)} doors={doors} />
    </I18nProvider>
  );
  const intro = page.getByTestId('editor-intro');
  // The turn is taken before the first render, so the intro has no moment in which to slip in.
  beginToSpeak('tour');
  const first = await render(shown(ADA));
  await new Promise((resolve) => setTimeout(resolve, 4500));
  expect(intro.query()).toBeNull();

  endSpeaking('tour');
  // On a slow line, the deck comes late.
  const frame = document.body.appendChild(document.createElement('iframe')) as unknown as FrameTarget;
  // A frame that isn't ready holds the intro back, while no frame at all doesn't: it comes once
  // this is set to null again.
  setEditorFrame(frame);
  frame.isReady = false;
  await new Promise((resolve) => setTimeout(resolve, 4500));
  expect(intro.query()).toBeNull();
  setEditorFrame(null);
  frame.remove();
  await expect.element(intro).toMatchTextContent(/On your slides · 1 of 3/);
  // The next key presses nothing: it was meant for something else.
  await userEvent.keyboard(' ');
  await userEvent.keyboard('{Tab}{Tab}{Enter}');
  await expect.element(intro).toMatchTextContent(/2 of 3/);
  await userEvent.keyboard('{Escape}');
  await expect.poll(() => intro.query()).toBeNull();
  // Closing must give the turn back, or nobody else could speak after the intro.
  expect(turns.get().speaking).toBeNull();
  // All three ids are there although only two cards were shown: opening the dialog marks each card
  // it holds, not just those turned to.
  expect(seen).toEqual(['editor-intro:suggest', 'editor-intro:blocks', 'editor-intro:responses']);

  // Their account doesn't know it yet; this device does.
  await first.rerender(shown({ ...ADA }));
  await new Promise((resolve) => setTimeout(resolve, 4500));
  expect(intro.query()).toBeNull();

  // What the device remembers belongs to one person, so a new id meets the intro again.
  await first.rerender(shown({ ...ADA, id: 'guest', isGuest: true }));
  await expect.element(intro).toBeVisible();
  // The guest's note is on the blocks and responses cards but not on the first, so the test has to
  // go on by one.
  await page.getByRole('button', { name: 'Next' }).click();
  await expect.element(intro).toMatchTextContent(/You are here as a guest./);
  await page.getByTestId('editor-intro-try').click();
  // The feature is that of the second card, and the intro is gone because the moment closes it
  // before it opens the door.
  expect([tried, intro.query()]).toEqual([['blocks'], null]);

  // Somebody has come to try what they were told as news.
  beginToSpeak('whats-new');
  // The turn is free again at once, and this id is new to the device. What keeps the intro away is
  // that the news has been told.
  endSpeaking('whats-new');
  await first.rerender(shown({ ...ADA, id: 'dana' }));
  await new Promise((resolve) => setTimeout(resolve, 4500));
  expect(intro.query()).toBeNull();
});
