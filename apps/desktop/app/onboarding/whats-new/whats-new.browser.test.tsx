// The news as they come up in the app, and what they leave alone.
import axe from 'axe-core';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { track } from '../../core/analytics/track.ts';
import '../../core/kit/look.css';
import { session } from '../../core/session/session.ts';
import { I18nProvider } from '../../core/words/provider.tsx';
import { takeFrameReport } from '../../editor/reports/frame-reports.ts';
import { followTyping } from '../../editor/reports/last-typing.ts';
import { AT_WORK_MS, isAtWork, midThought } from '../mid-thought.ts';
import type { MomentDoors, MomentFacts } from '../moment-host.ts';
import { endSpeaking, setPending, turns, WHATS_NEW_SESSION_KEY } from '../session-marks.ts';
import { AT_REST } from '../test-facts.ts';
import type { Announcement } from './announcements.ts';
import { LOCAL_SEEN_KEY } from './local-seen.ts';
import { seenHere } from './news-seen.ts';
import { SETTLE_MS, useWhatsNew } from './use-whats-new.ts';
import { WhatsNewDialog } from './whats-new-dialog.tsx';

// Counts leave ten seconds later: on a busy computer, that is during the next test.
vi.mock('../../core/analytics/track.ts');

/**
 * Draws the real hook and dialog in a browser, with `fetch` and `track` replaced, so that a test
 * can read what was kept on the device, sent out and counted. `News` joins `useWhatsNew` to
 * `WhatsNewDialog`; the tests press keys and then look at the dialog, at `seenHere`, at `sent` and
 * at the counts. Storage, the session and the turn to speak are shared by the tests, so they are
 * set anew before each one, and the turn is given back after it. The last two tests draw no news:
 * they ask `midThought` and `isAtWork` directly.
 */
const ADA = { id: 'ada', displayName: 'Ada', email: null, createdAt: '2026-01-01', seenAnnouncements: ['old'] };
const FACTS: MomentFacts = { ...AT_REST, user: ADA };
/**
 * Ada has seen `old`, so the first card falls away for her and `collect` comes first. The last one
 * stays only because `News` passes `chat: true`.
 */
const NEWS: Announcement = {
  id: 'news:test',
  cards: [
    { id: 'edit', words: 'edit', tryIt: 'show-editing', skipIfSeen: 'old' },
    { id: 'collect', words: 'collect', tryIt: 'collect-answers' },
    { id: 'chat-ask', words: 'chatAsk', tryIt: 'chat-ask', needs: 'chat' },
  ],
};

const sent: string[] = [];
const doors = { openComposer: vi.fn(), openChat: vi.fn() };

beforeEach(() => {
  localStorage.clear();
  sessionStorage.clear();
  sent.length = 0;
  vi.mocked(track).mockClear();
  // Wrapping the body in a `Response` turns whatever kind of body it is into text. Requests
  // without a body are answered too, but leave no trace in `sent`.
  vi.stubGlobal('fetch', async (_: string, { body }: RequestInit = {}) => {
    if (body) sent.push(await new Response(body).text());
    return Response.json({});
  });
  session.set({ user: ADA, authChecked: true });
});
afterEach(async () => {
  // Unmounting comes first, while `fetch` is still replaced: what the hook may send as it goes
  // doesn't reach the network.
  await cleanup();
  endSpeaking('whats-new');
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

function News({ news = NEWS, isPreview = false }: { news?: Announcement; isPreview?: boolean }) {
  // Only two doors stand behind the cast. A card that calls another one would throw here.
  const { shown, close, tryIt } = useWhatsNew({
    wanted: news,
    features: { chat: true },
    isPreview,
    facts: FACTS,
    doors: doors as unknown as MomentDoors,
  });
  return shown && <WhatsNewDialog announcement={shown} close={close} tryIt={tryIt} />;
}

const dialog = page.getByTestId('whats-new');
/**
 * The default `{}` is for counts without a second argument: taking `properties` out of undefined
 * would throw.
 */
const counted = () =>
  vi.mocked(track).mock.calls.map(([name, { properties } = {}]) => [name, properties?.action]);
/**
 * That nothing is shown is true from the start, so polling for it would prove nothing. Only a wait
 * beyond `SETTLE_MS` shows that something holds the news back.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve, SETTLE_MS + 600));

test('they wait for a field to be empty, show what is new to this person, and lead there', async () => {
  await render(
    <I18nProvider>
      <input aria-label="Search" type="search" defaultValue="boats" />
      <News />
    </I18nProvider>,
  );
  const field = page.getByLabelText('Search');
  // By the time of a slow click, they would lie over it.
  (field.element() as HTMLElement).focus();
  await settled();
  expect(dialog.query()).toBeNull();
  // The field keeps the focus and only loses its words. So it is the text that holds the news
  // back, not the focus.
  await field.clear();
  await expect.poll(() => dialog.query()).not.toBeNull();

  // The next key is still meant for the field.
  await userEvent.keyboard(' sails');
  await expect.poll(() => dialog.query()).toBeNull();
  // All six characters arrive, the leading space too: the key that closed the dialog wasn't
  // swallowed by it, nor did it press a button.
  await expect.element(field).toHaveValue(' sails');
  // Closing leaves the id on the device, sends it just once, and gives the turn to speak back.
  expect([seenHere(ADA), sent, turns.get().speaking]).toEqual([['news:test'], ['{"id":"news:test"}'], null]);
  expect(counted()).toEqual([
    ['whats_new', 'shown'],
    ['whats_new', 'close'],
  ]);
});

test('by keyboard alone, through the cards and to what they speak of', async () => {
  await render(
    <I18nProvider>
      <News isPreview />
    </I18nProvider>,
  );
  await expect.element(dialog).toBeVisible();
  await expect.element(dialog.getByRole('heading')).toHaveTextContent('Collect answers');
  // An entrance that is still going on has half its colours.
  await Promise.all(
    dialog
      .element()
      .parentElement!.getAnimations({ subtree: true })
      .filter(({ effect }) => effect?.getComputedTiming().iterations === 1)
      .map(({ finished }) => finished),
  );
  // Only the dialog is examined, not the page around it. Without `preload`, axe doesn't fetch
  // style sheets and media by itself before it starts.
  const { violations } = await axe.run(dialog.element(), { preload: false });
  expect(violations.map(({ id, nodes }) => `${id}: ${nodes[0]?.html}`)).toEqual([]);
  await userEvent.keyboard('{Tab}{Tab}{Enter}');
  await expect.element(dialog.getByRole('heading')).toHaveTextContent('Ask about your own files');
  await page.getByTestId('whats-new-try').element().focus();
  await userEvent.keyboard('{Enter}');
  expect(dialog.query()).toBeNull();
  expect(doors.openChat).toHaveBeenCalledWith('What is still open in my notes?');
  // It was only a look.
  expect([seenHere(ADA), sent, sessionStorage.getItem(WHATS_NEW_SESSION_KEY)]).toEqual([[], [], null]);
  // A preview goes the same way as real news, with a card tried at its end, and still counts
  // neither `shown` nor `close`.
  expect(counted()).toEqual([]);
});

test('those that were seen in another window keep nobody waiting here', async () => {
  await render(
    <I18nProvider>
      <News />
    </I18nProvider>,
  );
  // The mark is set by hand, so that there is something to take back. The next line writes to the
  // storage from this same window, which fires no `storage` event here: the hook has to come upon
  // it by reading.
  setPending('whats-new', true);
  localStorage.setItem(LOCAL_SEEN_KEY, JSON.stringify({ ada: ['news:test'] }));
  await expect.poll(() => turns.get().pending.has('whats-new')).toBe(false);
  expect(dialog.query()).toBeNull();
});

test('nothing comes where no card is left', async () => {
  // The one card left in the list has `skipIfSeen: 'old'`, and Ada has seen that. Even a preview
  // then shows nothing, and nothing is noted as seen.
  const news = { ...NEWS, cards: NEWS.cards.slice(0, 1) };
  await render(
    <I18nProvider>
      <News news={news} isPreview />
    </I18nProvider>,
  );
  await new Promise((resolve) => setTimeout(resolve, 1200));
  expect([dialog.query(), seenHere(ADA)]).toEqual([null, []]);
});

test.each([
  ['<textarea>words</textarea>', true],
  ['<textarea>  </textarea>', false],
  ['<input value="words">', true],
  ['<input type="number" value="7">', false],
  ['<div contenteditable="true">words</div>', true],
  ['<button>words</button>', false],
  ['<p data-chat-busy></p><button>words</button>', true],
])('in %s, somebody writes: %s', (html, isWriting) => {
  document.body.innerHTML = html;
  // In the last row, the focus is on a button and the paragraph isn't matched here. It is
  // `data-chat-busy` elsewhere in the page that makes the answer true.
  document.querySelector<HTMLElement>('textarea, input, div, button')!.focus();
  expect(midThought()).toBe(isWriting);
  // A `data-chat-busy` left behind would have `midThought` say true for whatever is asked next.
  document.body.replaceChildren();
});

test('somebody is at work in a page for a minute after each key, and not yet in the next one', () => {
  const end = followTyping();
  const openedAt = Date.now();
  takeFrameReport('person:typing', undefined);
  const typedAt = Date.now();
  // Only `Date` is replaced, so timers go on as usual. The key was noted at `typedAt` or a little
  // before; the 100 ms on either side of the limit make up for that. A page opened at `typedAt +
  // 1` came after the key, so nobody is at work in it yet.
  vi.useFakeTimers({ toFake: ['Date'], now: typedAt + AT_WORK_MS - 100 });
  expect([isAtWork(openedAt), isAtWork(typedAt + 1), isAtWork(null)]).toEqual([true, false, false]);
  vi.setSystemTime(typedAt + AT_WORK_MS + 100);
  expect(isAtWork(openedAt)).toBe(false);
  vi.useRealTimers();
  end();
});
