// How tests play the games to their end, as people do: with the mouse, with the keyboard and with a finger.
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { buildGame } from '../build-game.ts';
import { readGameSpec } from '../game-spec.ts';
import type { Hands } from '../test-hands.ts';

/**
 * What each game is played with, by its type. The players below lean on these values: both bins
 * players loop to 6 because the three bins hold six things, so another item there means new
 * numbers in the loops. 'Stir' stands twice in order on purpose, to have two equal pieces in one
 * hand.
 */
export const SPECS = {
  pairs: {
    pairs: ['France=Paris', 'Norway=Oslo', 'Poland=Warsaw', 'Ireland=Dublin'].map((pair) => {
      const [a, b] = pair.split('=');
      return { a, b };
    }),
  },
  quickfire: {
    rounds: [
      { prompt: '1 + 1', answer: '2', wrong: ['3', '4'] },
      { prompt: '2 + 2', answer: '4', wrong: ['5'] },
      { prompt: '3 + 3', answer: '6', wrong: ['7', '8', '9'] },
      { prompt: '4 + 4', answer: '8', wrong: ['9', '16'] },
    ],
  },
  bins: {
    bins: [
      { name: 'Sea', items: ['Whale', 'Crab'] },
      { name: 'Farm', items: ['Cow', 'Hen'] },
      { name: 'Wood', items: ['Owl', 'Fox'] },
    ],
  },
  order: { items: ['Sow', 'Stir', 'Mill', 'Stir', 'Bake'] },
};
export type Type = keyof typeof SPECS;
export const TYPES = Object.keys(SPECS) as Type[];

/**
 * Sends the sample through readGameSpec first, so a test gets the markup of a spec as it was read,
 * not of the raw sample. The cast on surface lets a test name any surface as a plain string.
 */
export function markup(type: Type, { audience = 'adults', surface = 'doc', id = 'a' } = {}): string {
  const spec = readGameSpec({ type, title: 'A title', howTo: 'How it goes.', audience, ...SPECS[type] })!;
  return buildGame(spec, { id, lang: 'en', surface: surface as 'doc' });
}

export const progress = (page: Page) => page.locator('[id$="-prog"]').first().textContent();
/** Waits for the next thing on the belt, which so many follow. */
export const thingsToCome = (page: Page, count: number) =>
  expect.poll(() => page.locator('.lxx-left').textContent()).toBe(count ? `+${count}` : '');
/**
 * The index of the bin that names the thing now on the belt, or -1 when none does. Call it after
 * thingsToCome, or it may still read the thing before.
 */
export const binOfThing = async (page: Page) => {
  const thing = await page.locator('.lxx-item.is-on').textContent();
  return SPECS.bins.bins.findIndex(({ items }) => items.includes(thing!));
};
/**
 * Both must hold, the place among the rounds and is-on, so the locator matches nothing until round
 * i has its turn, and a press on it waits for that.
 */
export const question = (page: Page, i: number) =>
  page.locator('.lxx-round').nth(i).and(page.locator('.is-on'));

export const BY_HAND: Record<Type, (page: Page, hands: Hands) => Promise<void>> = {
  async pairs(page, hands) {
    const card = (side: string, k: number) =>
      page.locator(`.lxx-mc[data-side="${side}"]`).and(page.locator(`[data-k="${k}"]`));
    // Two that don't belong together are turned back by the next press.
    await hands.press(card('a', 0));
    await hands.press(card('b', 1));
    // Both cards of a pair carry the same data-k, and data-side tells them apart. The keys run
    // from 0 to 3 for the four pairs.
    for (const k of SPECS.pairs.pairs.keys()) {
      await hands.press(card('a', k));
      await hands.press(card('b', k));
    }
  },
  async quickfire(page, hands) {
    for (const [i, { answer }] of SPECS.quickfire.rounds.entries()) {
      // The number on an orb is aria-hidden, so the button's name is the answer alone and can be
      // matched exactly. A loose match for '1' would also take '16'.
      await hands.press(question(page, i).getByRole('button', { name: answer, exact: true }));
    }
  },
  async bins(page, hands) {
    for (let done = 0; done < 6; done++) {
      // With none done, five are still to come and the belt says '+5'; before the sixth the text
      // is empty.
      await thingsToCome(page, 5 - done);
      const thing = page.locator('.lxx-item.is-on');
      // It comes along on the belt, and may not have begun to.
      await thing.evaluate((item) => Promise.allSettled(item.getAnimations().map((one) => one.finished)));
      // Playwright's hover waits until the thing holds still, so carry measures its middle where
      // it has come to rest.
      await thing.hover();
      const bin = page.locator('.lxx-bin').nth(await binOfThing(page));
      // Things 1, 3 and 5 are carried and the others go by a press on the bin, so one game covers
      // both ways.
      if (done % 2) await hands.press(bin);
      else await hands.carry(page, thing, bin);
    }
  },
  async order(page, hands) {
    // Two pieces say 'Stir', and Playwright refuses to act on a locator with two matches, hence
    // the first.
    const inHand = (text: string) => page.locator('.lxx-hand').getByRole('button', { name: text }).first();
    // The last piece is carried to the last slot while the others are still empty. The other four
    // are then pressed in their order.
    await hands.carry(page, inHand('Bake'), page.locator('.lxx-slot').last());
    for (const item of SPECS.order.items.slice(0, -1)) await hands.press(inHand(item));
  },
};

export const press = async (page: Page, ...keys: string[]) => {
  for (const key of keys) await page.keyboard.press(key);
};
/**
 * steps(2) is two presses to the right, steps(-2) two to the left, and steps(0) none.
 */
const steps = (count: number) =>
  Array.from({ length: Math.abs(count) }, () => (count > 0 ? 'ArrowRight' : 'ArrowLeft'));

/** From the first thing on the board. */
export const BY_KEYS: Record<Type, (page: Page) => Promise<void>> = {
  async pairs(page) {
    // The data-k of the cards as they lie in the document. The arrows are counted in this order,
    // starting from the first card.
    const order = await page
      .locator('.lxx-mc')
      .evaluateAll((cards) => cards.map((card) => (card as HTMLElement).dataset.k));
    let at = 0;
    for (const k of SPECS.pairs.pairs.keys()) {
      // Each k stands on two cards, found from the front and from the back. With the order 1, 0,
      // 1, 0 the moves are +1 and +2 for k 0, then -3 and +2 for k 1.
      for (const to of [order.indexOf(`${k}`), order.lastIndexOf(`${k}`)]) {
        await press(page, ...steps(to - at), 'Enter');
        at = to;
      }
    }
  },
  async quickfire(page) {
    for (const [i, { answer }] of SPECS.quickfire.rounds.entries()) {
      // allTextContents doesn't wait for anything, so the round must be there before its answers
      // are read.
      await question(page, i).waitFor();
      const answers = await question(page, i).locator('.lxx-txt').allTextContents();
      const at = answers.indexOf(answer);
      // Odd rounds use the number key, which counts from 1. Even ones walk from the first answer
      // and press the space bar.
      await press(page, ...(i % 2 ? [`${at + 1}`] : [...steps(at), ' ']));
    }
  },
  async bins(page) {
    let at = 0;
    for (let done = 0; done < 6; done++) {
      await thingsToCome(page, 5 - done);
      const to = await binOfThing(page);
      await press(page, ...(done % 2 ? [`${to + 1}`] : [...steps(to - at), 'Enter']));
      // Only the arrows move the place that later steps are counted from; a number key leaves `at`
      // as it was.
      if (done % 2 === 0) at = to;
    }
  },
  async order(page) {
    for (const item of SPECS.order.items) {
      const hand = page.locator('.lxx-hand .lxx-pc');
      // The place is asked of the page before every piece, as the hand and the focus can change
      // with each one put down.
      const at = await hand.evaluateAll((cards) => (cards as Element[]).indexOf(document.activeElement!));
      await press(page, ...steps((await hand.allTextContents()).indexOf(item) - at), 'Enter');
    }
  },
};

export async function expectEnd(page: Page, stars = 3): Promise<void> {
  await page.locator('.lxx-end').waitFor();
  // The lit stars are polled, since they may come on after the end card is there.
  await expect.poll(() => page.locator('.lxx-end .is-lit').count()).toBe(stars);
  expect(await page.locator('.lxx-sr').textContent()).toMatch(/^The end\. /);
}
