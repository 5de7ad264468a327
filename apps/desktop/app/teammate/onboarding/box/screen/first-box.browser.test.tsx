/*
 * Uses the whole box in a real browser: typing, results, late answers, slow pictures, the place of
 * the cards and accessibility. Each test opens it through one helper with a sample feed, and some
 * replace a function of that feed first to hold back or change its answers. Besides the page
 * itself, the tests read window.__tmb, which gives them the stage, the frames drawn and what is
 * still active. The address and the mock are put back after each test, because the calm mode is
 * switched on through the address.
 */
import axe from 'axe-core';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import '../../../../core/kit/look.css';
import { I18nProvider, useTranslation } from '../../../../core/words/provider.tsx';
import { screenOf } from '../motion/projection.ts';
import { clipCard, leanOf } from '../stage/geometry.ts';
import type { BoxMine } from './feed.ts';
import { FirstBox } from './first-box.tsx';
import { sampleBox } from './test-box.ts';

const address = location.href;
const done = vi.fn();
/**
 * Locators look the element up anew at each use, so they can be made before anything is rendered.
 */
const field = page.getByTestId('first-box-ask');
const hero = page.getByTestId('tmb-hero');

beforeEach(() => page.viewport(1100, 800));
afterEach(async () => {
  await cleanup();
  history.replaceState(null, '', address);
  done.mockClear();
});

/**
 * Needs the provider around it for the words. The fixed tier keeps the result from depending on
 * the machine that runs the tests.
 */
function Shown({ mine }: { mine: BoxMine }) {
  const { t, locale } = useTranslation();
  return <FirstBox mine={mine} t={t} locale={locale} tier="full" canAddDevices onDone={done} />;
}

async function framesDrawn(): Promise<number> {
  // Only the difference over 400 ms counts, as the total includes the frames of the opening.
  const { frames } = window.__tmb!;
  await new Promise((resolve) => setTimeout(resolve, 400));
  return window.__tmb!.frames - frames;
}

/** `calm`: nothing moves. */
async function open(mine = sampleBox(), calm = true): Promise<void> {
  // Set before the render, so that the box finds it when it starts.
  if (calm) history.replaceState(null, '', `${address}${address.includes('?') ? '&' : '?'}rm=1`);
  await render(
    <I18nProvider>
      <Shown mine={mine} />
    </I18nProvider>,
  );
  // Tests may type at once after this, since keys go to whatever has the focus.
  await expect.element(field).toHaveFocus();
}

test('what a person remembers brings the file out of the box; Escape puts it back, and the next word begins anew', async () => {
  await open(sampleBox(), false);
  await userEvent.keyboard('hail');
  await expect.element(hero).toMatchTextContent(/Insurance 2025\.pdf/);
  await expect.element(page.getByTestId('first-box-done')).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(hero).not.toBeVisible();
  // Waits for every card to be sent back, so the next word starts from a closed box.
  await expect.poll(() => window.__tmb?.stage.deck.order.every(({ out }) => out.t === 0)).toBe(true);
  await userEvent.keyboard('timetable');
  // Only the new word: what was typed before Escape is gone.
  await expect.element(field).toHaveValue('timetable');
  await expect.element(hero).toMatchTextContent(/Minutes 12 May\.docx/);
  await expect.poll(() => document.querySelectorAll('.tmb-ink').length).toBe(1);
  await expect.poll(() => window.__tmb?.active).toBe(0);
  // Once nothing moves, nothing is drawn.
  await expect.poll(framesDrawn).toBe(0);
});

test('whoever types on while a result shows is heard to the last letter', async () => {
  await open();
  await userEvent.keyboard('ha');
  await expect.element(hero).toBeVisible();
  await userEvent.keyboard('rbour');
  await expect.element(field).toHaveValue('harbour');
  await expect.element(hero).toMatchTextContent(/IMG_2041\.jpg/);
  // Puts the focus on the dialog, outside the field, so the next letter shows whether stray typing
  // is still passed on. It has to be added to the text as well as bring the focus back.
  field.element().parentElement!.closest<HTMLElement>('[role=dialog]')!.focus();
  await userEvent.keyboard('x');
  await expect.element(field).toHaveFocus();
  await expect.element(field).toHaveValue('harbourx');
  await expect.element(page.getByTestId('first-box-line')).toMatchTextContent(/No file has that/);
  await expect.element(hero).not.toBeVisible();
});

test('an answer that comes late belongs to the words for which it was asked', async () => {
  const mine = sampleBox();
  // Taken out before it is replaced, since the new function still calls it.
  const { match } = mine.understood;
  const answers: (() => void)[] = [];
  mine.understood.match = async (text, seq) => {
    if (text === 'hail') await new Promise<void>((resolve) => answers.push(resolve));
    return match(text, seq);
  };
  await open(mine);
  await userEvent.fill(field, 'hail');
  // The first question must be on its way before the second is typed, or there would be no late
  // answer.
  await expect.poll(() => answers.length).toBe(1);
  await userEvent.fill(field, 'garlic');
  await expect.element(hero).toMatchTextContent(/What to plant/);
  answers[0]!();
  // Nothing is expected to change, so there is nothing to poll for; the pause gives the late
  // answer time to do harm.
  await new Promise((resolve) => setTimeout(resolve, 900));
  await expect.element(hero).toMatchTextContent(/What to plant/);
});

test('what was read only after it was asked for is found by itself', async () => {
  const mine = sampleBox();
  const { match, since } = mine.understood;
  let isRead = false;
  // Until the switch is turned the search finds nothing, whatever is asked.
  mine.understood.match = async (text, seq) =>
    isRead ? match(text, seq) : { seq, ids: [], found: 0, more: false, ms: 1, top: null };
  // Holds the cards back and leaves the cursor at 0, so the caller isn't told that it has got past
  // cards it never received. The phase says that documents are still being read, which the line
  // below the field repeats.
  mine.understood.since = async (cursor) => {
    const news = await since(cursor);
    return isRead ? news : { ...news, cards: [], cursor: 0, reading: { ...news.reading!, phase: 'doc' } };
  };
  await open(mine);
  await userEvent.fill(field, 'hail');
  await expect.element(page.getByTestId('first-box-line')).toMatchTextContent(/More are being read/);
  // Nothing is typed after this: the box has to ask again by itself.
  isRead = true;
  await expect.element(hero).toMatchTextContent(/Insurance 2025\.pdf/);
});

test('pictures that take long hold up nobody who goes on', async () => {
  const mine = sampleBox();
  const { thumbnail } = mine;
  // A promise that never settles is worse than one that fails: buildHero turns a failure into
  // null, but would wait for this one forever.
  mine.thumbnail = (id, how) =>
    how?.size === 'card' && id === 'f9' ? new Promise(() => {}) : thumbnail(id, how);
  await open(mine);
  await userEvent.fill(field, 'hail');
  // Time enough for the first result to be under way and stuck.
  await new Promise((resolve) => setTimeout(resolve, 1000));
  await userEvent.fill(field, 'garlic');
  await expect.element(hero).toMatchTextContent(/What to plant/);
});

test('cards are where they are reckoned to be, and a private one shows nothing of its file', async () => {
  await open();
  const { stage } = window.__tmb!;
  // A private card never gets its understood face, so it is only waited for until it is in.
  await expect.poll(() => stage.deck.order.every((view) => view.in && (view.u || view.c.private))).toBe(true);
  // A card still moving would stand elsewhere by the time its rectangle is read.
  await expect.poll(() => window.__tmb?.active).toBe(0);
  const card = clipCard(stage.g);
  for (const view of [stage.deck.order[0]!, stage.deck.order.at(-1)!]) {
    // The projection reads only y, z and lean; the two flags are there for the type.
    const pose = { y: view.y.v, z: -stage.g.H, lean: leanOf(view.i, stage.P.v), clippable: true, opaque: true };
    // All four corners are needed: in perspective a leaning card is no rectangle on the screen, so
    // its outermost points are compared with the browser's bounding box.
    const corners = [0, card.w].flatMap((x) =>
      [0, card.h].map((y) => screenOf(stage.view(), card, pose, x, y)),
    );
    const { left, right, top, bottom } = view.el.getBoundingClientRect();
    const [xs, ys] = [corners.map(({ x }) => x), corners.map(({ y }) => y)];
    const off = [
      left - Math.min(...xs),
      right - Math.max(...xs),
      top - Math.min(...ys),
      bottom - Math.max(...ys),
    ];
    // Half a pixel leaves room for lengths and angles that the transforms round to two decimals.
    expect(Math.max(...off.map(Math.abs))).toBeLessThan(0.5);
  }
  // Mapping makes a new array, so reversing it leaves the stage's own order alone.
  const cards = stage.deck.order.map(({ c }) => c).reverse();
  const [first, ...others] = cards;
  // The same id comes back without name, folder or words, so whatever the card showed of them has
  // to go.
  stage.setDeck([{ id: first!.id, at: first!.at, kind: 'doc', private: true }, ...others], new Set());
  const { el } = stage.deck.views.get(first!.id)!;
  expect([el.textContent, el.querySelector('img'), el.classList.contains('u')]).toEqual([
    'PrivateWhat is in here is shown to nobody.',
    null,
    false,
  ]);
});

test('it can be read and used by everybody, on a small phone too, and left at any time', async () => {
  await page.viewport(360, 640);
  await open();
  const faults = async (): Promise<string[]> => {
    // Ends running transitions first, since half-faded text would be measured with the wrong
    // contrast.
    for (const animation of document.getAnimations()) animation.finish();
    const { violations } = await axe.run(document.querySelector('.tmb')!, {
      preload: false,
      runOnly: ['wcag2a', 'wcag2aa', 'wcag21a', 'wcag21aa', 'wcag22aa'],
    });
    // One short text for each element at fault, so a failing run names them.
    return violations.flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html.slice(0, 160)}`));
  };
  expect(await faults()).toEqual([]);
  await userEvent.keyboard('cake{Enter}');
  await expect.element(page.getByTestId('first-box-done')).toBeVisible();
  expect(await faults()).toEqual([]);
  await page.getByTestId('first-box-devices').click();
  // Still there to be clicked, because the mock closes nothing.
  await page.getByTestId('first-box-leave').click();
  // The empty list shows that leaving passes no argument at all, not even the click event.
  expect(done.mock.calls).toEqual([['devices'], []]);
});
