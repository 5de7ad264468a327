// The tour as a newcomer meets it: once, when the screen rests, and without taking the keyboard from anybody.
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { type CurrentUser, session } from '../../core/session/session.ts';
import { I18nProvider } from '../../core/words/provider.tsx';
import { takeFrameReport } from '../../editor/reports/frame-reports.ts';
import { followTyping } from '../../editor/reports/last-typing.ts';
import type { MomentDoors, MomentFacts } from '../moment-host.ts';
import { ranThisSession, turns } from '../session-marks.ts';
import { AT_REST } from '../test-facts.ts';
import { wasToldAsNews } from '../whats-new/news-seen.ts';
import { COACH_IDS } from './coach-ids.ts';
import { CoachMoment } from './coach-moment.tsx';
import { isCoachSeen } from './seen.ts';

afterEach(() => {
  cleanup();
  vi.unstubAllGlobals();
});

/**
 * The list of seen announcements is empty, not missing. A missing one would mean that the account
 * is still on its way, and the tour would wait.
 */
const ADA = { id: 'ada', displayName: 'Ada', email: null, createdAt: '2026-01-01', seenAnnouncements: [] };
const FACTS: MomentFacts = { ...AT_REST, user: ADA };

test('the tour comes once; letters typed meanwhile stay where the caret is', async () => {
  await page.viewport(1000, 700);
  const sent: string[] = [];
  // Wrapping the body in a Response reads it as text whatever form it was sent in.
  vi.stubGlobal('fetch', async (_: string, { body }: RequestInit) => {
    sent.push(await new Response(body).text());
    return Response.json({});
  });
  session.set({ user: ADA, authChecked: true });
  // The buttons carry the names that the tour points at, and the text field holds the caret.
  // Called again with another user object, it renders the same screen for a changed account.
  const shown = (user = ADA) => (
    <I18nProvider>
      <textarea data-testid="words" />
      {['create', 'files', 'help'].map((name) => (
        <button key={name} type="button" data-guide={name}>
          {name} something
        </button>
      ))}
      <CoachMoment facts={{ ...FACTS, user }} doors={{} as MomentDoors} />
    </I18nProvider>
  );
  const first = await render(shown());
  await page.getByTestId('words').click();
  await userEvent.keyboard('one ');
  const card = page.getByTestId('guide-card');
  // One word is typed before the card shows and one after, without another click into the field.
  // If the card took the focus, the second would be lost.
  await expect.poll(() => card.query()).not.toBeNull();
  await userEvent.keyboard('two ');
  await page.getByRole('button', { name: 'Next' }).click();
  await userEvent.keyboard('three');
  // The last word was typed after a click on Next, so using the card's own button must leave the
  // caret alone as well.
  await expect.element(page.getByTestId('words')).toHaveValue('one two three');
  // Whoever uses what is pointed at has understood.
  await page.getByRole('button', { name: 'files something' }).click();
  await page.getByRole('button', { name: 'Got it' }).click();
  await expect.poll(() => card.query()).toBeNull();
  // The turn to speak has been given back, the session knows that the tour ran, and the account
  // was told exactly once.
  expect([turns.get().speaking, ranThisSession('tour'), sent]).toEqual([null, true, ['{"id":"coach:tour"}']]);

  // Their account doesn't know it yet; this device does.
  await first.rerender(shown({ ...ADA }));
  // The card is already gone, so polling for its absence would pass at once. A fixed wait gives a
  // second tour the time to appear.
  await new Promise((resolve) => setTimeout(resolve, 3000));
  expect(card.query()).toBeNull();
});

// Being pending is what makes others wait. It has to end when the tour can't come, or they would
// wait for nothing.
test('others wait for the tour only while there is what it begins with, and it can come', async () => {
  // A person of their own id, since the device remembers by id what was seen and Ada has had her
  // tour.
  const shown = (hasButton: boolean, person: Partial<CurrentUser> = {}, generating = false) => (
    <I18nProvider>
      {hasButton && (
        <button type="button" data-guide="create">
          Create
        </button>
      )}
      <CoachMoment
        facts={{ ...FACTS, generating, user: { ...ADA, id: 'ben', ...person } }}
        doors={{} as MomentDoors}
      />
    </I18nProvider>
  );
  const isPending = () => turns.get().pending.has('tour');
  const { rerender } = await render(shown(true));
  await expect.poll(isPending).toBe(true);
  // Without the button that the tour begins with, it gives up its place.
  await rerender(shown(false));
  await expect.poll(isPending).toBe(false);

  // Whoever has signed up an hour ago, and has been here since.
  const signedUpAt = new Date();
  // Only Date is replaced, so timers and polling run on as usual. The clock stands an hour ahead
  // while the sign-up time is the real present, which makes an account that is an hour old but
  // younger than this session.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 3600_000 });
  onTestFinished(() => void vi.useRealTimers());
  await rerender(shown(true, { createdAt: signedUpAt.toISOString() }));
  // It was not pending before this render either, so the wait is what gives a wrong tour the
  // chance to show itself.
  await new Promise((resolve) => setTimeout(resolve, 2500));
  expect(isPending()).toBe(false);

  // Whoever has had something made meanwhile.
  await rerender(shown(true));
  await expect.poll(isPending).toBe(true);
  // A single render with something being made is enough: the tour stays away after it has ended.
  await rerender(shown(true, {}, true));
  await rerender(shown(true));
  await expect.poll(isPending).toBe(false);
});

test('whoever has changed a page needs no hint that it can be changed', async () => {
  // Starts following at once and leaves what it returns to be run when the test is over.
  onTestFinished(followTyping());
  const carla = { ...ADA, id: 'carla' };
  const facts = { ...FACTS, user: carla, homeVisible: false, filePath: 'a/b.html', openedAt: Date.now() - 5 };
  await render(
    <I18nProvider>
      <CoachMoment facts={{ ...facts, editor: 'page' }} doors={{} as MomentDoors} />
    </I18nProvider>,
  );
  await new Promise((resolve) => setTimeout(resolve, 1500));
  // The page has been open for a moment and nothing was changed, so neither the device nor the
  // account has the hint as seen.
  expect([isCoachSeen(carla, 'edit'), wasToldAsNews(carla, COACH_IDS.edit)]).toEqual([false, false]);
  // Having seen the news about pages counts as having been told this hint.
  expect(wasToldAsNews({ ...carla, seenAnnouncements: ['news:pages'] }, COACH_IDS.edit)).toBe(true);
  // Stands for a change made inside the page. The hint is then marked as seen without a card
  // having spoken.
  takeFrameReport('operation', {});
  await expect.poll(() => isCoachSeen(carla, 'edit')).toBe(true);
  expect(turns.get().speaking).toBeNull();
});
