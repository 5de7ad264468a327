// Plays the games to their end in a real browser, as people do: with the mouse, with the keyboard and with a finger.
import type { Browser, BrowserContext, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { buildGame } from '../build-game.ts';
import { readGameSpec } from '../game-spec.ts';
import { FINGER, faultsOf, type Hands, hardToRead, MOUSE, openBrowser, showPage } from '../real-hands.ts';
import { AUDIENCES } from '../themes.ts';

const SPECS = {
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
type Type = keyof typeof SPECS;
const TYPES = Object.keys(SPECS) as Type[];

let browser: Browser;
let desk: BrowserContext;
let phone: BrowserContext;
beforeAll(async () => {
  browser = await openBrowser();
  desk = await browser.newContext({ viewport: { width: 900, height: 900 } });
  phone = await browser.newContext({
    viewport: { width: 320, height: 1200 },
    hasTouch: true,
    isMobile: true,
    reducedMotion: 'reduce',
  });
});
afterAll(() => browser.close());

function markup(type: Type, { audience = 'adults', surface = 'doc', id = 'a' } = {}): string {
  const spec = readGameSpec({ type, title: 'A title', howTo: 'How it goes.', audience, ...SPECS[type] })!;
  return buildGame(spec, { id, lang: 'en', surface: surface as 'doc' });
}

const progress = (page: Page) => page.locator('[id$="-prog"]').first().textContent();
/** Waits for the next thing on the belt, which so many follow. */
const thingsToCome = (page: Page, count: number) =>
  expect.poll(() => page.locator('.lxx-left').textContent()).toBe(count ? `+${count}` : '');
const binOfThing = async (page: Page) => {
  const thing = await page.locator('.lxx-item.is-on').textContent();
  return SPECS.bins.bins.findIndex(({ items }) => items.includes(thing!));
};
const question = (page: Page, i: number) => page.locator('.lxx-round').nth(i).and(page.locator('.is-on'));

const BY_HAND: Record<Type, (page: Page, hands: Hands) => Promise<void>> = {
  async pairs(page, hands) {
    const card = (side: string, k: number) =>
      page.locator(`.lxx-mc[data-side="${side}"]`).and(page.locator(`[data-k="${k}"]`));
    // Two that don't belong together are turned back by the next press.
    await hands.press(card('a', 0));
    await hands.press(card('b', 1));
    for (const k of SPECS.pairs.pairs.keys()) {
      await hands.press(card('a', k));
      await hands.press(card('b', k));
    }
  },
  async quickfire(page, hands) {
    for (const [i, { answer }] of SPECS.quickfire.rounds.entries()) {
      await hands.press(question(page, i).getByRole('button', { name: answer, exact: true }));
    }
  },
  async bins(page, hands) {
    for (let done = 0; done < 6; done++) {
      await thingsToCome(page, 5 - done);
      const thing = page.locator('.lxx-item.is-on');
      // It comes along on the belt.
      await thing.hover();
      const bin = page.locator('.lxx-bin').nth(await binOfThing(page));
      if (done % 2) await hands.press(bin);
      else await hands.carry(page, thing, bin);
    }
  },
  async order(page, hands) {
    const inHand = (text: string) => page.locator('.lxx-hand').getByRole('button', { name: text }).first();
    await hands.carry(page, inHand('Bake'), page.locator('.lxx-slot').last());
    for (const item of SPECS.order.items.slice(0, -1)) await hands.press(inHand(item));
  },
};

const press = async (page: Page, ...keys: string[]) => {
  for (const key of keys) await page.keyboard.press(key);
};
const steps = (count: number) =>
  Array.from({ length: Math.abs(count) }, () => (count > 0 ? 'ArrowRight' : 'ArrowLeft'));

/** From the first thing on the board. */
const BY_KEYS: Record<Type, (page: Page) => Promise<void>> = {
  async pairs(page) {
    const order = await page
      .locator('.lxx-mc')
      .evaluateAll((cards) => cards.map((card) => (card as HTMLElement).dataset.k));
    let at = 0;
    for (const k of SPECS.pairs.pairs.keys()) {
      for (const to of [order.indexOf(`${k}`), order.lastIndexOf(`${k}`)]) {
        await press(page, ...steps(to - at), 'Enter');
        at = to;
      }
    }
  },
  async quickfire(page) {
    for (const [i, { answer }] of SPECS.quickfire.rounds.entries()) {
      await question(page, i).waitFor();
      const answers = await question(page, i).locator('.lxx-txt').allTextContents();
      const at = answers.indexOf(answer);
      await press(page, ...(i % 2 ? [`${at + 1}`] : [...steps(at), ' ']));
    }
  },
  async bins(page) {
    let at = 0;
    for (let done = 0; done < 6; done++) {
      await thingsToCome(page, 5 - done);
      const to = await binOfThing(page);
      await press(page, ...(done % 2 ? [`${to + 1}`] : [...steps(to - at), 'Enter']));
      if (done % 2 === 0) at = to;
    }
  },
  async order(page) {
    for (const item of SPECS.order.items) {
      const hand = page.locator('.lxx-hand .lxx-pc');
      const at = await hand.evaluateAll((cards) => (cards as Element[]).indexOf(document.activeElement!));
      await press(page, ...steps((await hand.allTextContents()).indexOf(item) - at), 'Enter');
    }
  },
};

async function expectEnd(page: Page, stars = 3): Promise<void> {
  await page.locator('.lxx-end').waitFor();
  await expect.poll(() => page.locator('.lxx-end .is-lit').count()).toBe(stars);
  expect(await page.locator('.lxx-sr').textContent()).toMatch(/^The end\. /);
}

it.each(TYPES)('%s: is played to the end with the mouse', async (type) => {
  const page = await showPage(desk, markup(type));
  await BY_HAND[type](page, MOUSE);
  await expectEnd(page);
  await expect.poll(() => page.locator('.lxx-fly').count()).toBe(0);
  expect(await faultsOf(page)).toEqual([]);
  await page.close();
});

it.each(TYPES)('%s: is played to the end with a finger on a small phone that wants no motion', async (type) => {
  const page = await showPage(phone, markup(type, { surface: 'page' }));
  expect(await page.evaluate(() => document.documentElement.scrollWidth)).toBe(320);
  await BY_HAND[type](page, FINGER);
  await expectEnd(page);
  await page.close();
});

it.each(TYPES)('%s: is played to the end with the keyboard, and again', async (type) => {
  const page = await showPage(desk, markup(type));
  await page.getByRole('button', { name: 'Sound' }).focus();
  await press(page, 'Tab');
  for (const _ of ['first', 'second']) {
    await BY_KEYS[type](page);
    await expectEnd(page);
    await press(page, 'Enter');
    expect(await page.locator('.lxx-end').isVisible()).toBe(false);
    expect(await progress(page)).toMatch(/^0 /);
  }
  await page.close();
});

it.each(['quickfire', 'order'] as const)(
  '%s: ends with the last life, and shows what was missed',
  async (type) => {
    const page = await showPage(desk, markup(type));
    for (let i = 0; i < 3; i++) {
      if (type === 'quickfire') await question(page, i).locator('.lxx-orb:not([data-right])').first().click();
      else
        await page
          .locator('.lxx-hand')
          .getByRole('button', { name: ['Mill', 'Bake', 'Mill'][i]! })
          .click();
    }
    await expectEnd(page, 0);
    expect(await page.locator('.lxx-endlost').textContent()).toBe('3');
    expect(await page.locator('.lxx-misses li').allTextContents()).toEqual(
      type === 'quickfire' ? ['1 + 1 2', '2 + 2 4', '3 + 3 6'] : ['3. Mill', '5. Bake'],
    );
    await page.close();
  },
);

it('brings what went to a wrong bin once more', async () => {
  const page = await showPage(desk, markup('bins'));
  const thing = await page.locator('.lxx-item.is-on').textContent();
  await page
    .locator('.lxx-bin')
    .nth(((await binOfThing(page)) + 1) % 3)
    .click();
  await expect.poll(() => page.locator('.lxx-item.is-on').textContent()).not.toBe(thing);
  for (let done = 0; done < 5; done++) {
    await thingsToCome(page, 5 - done);
    await page
      .locator('.lxx-bin')
      .nth(await binOfThing(page))
      .click();
  }
  await expect.poll(() => page.locator('.lxx-item.is-on').textContent()).toBe(thing);
  await page.close();
});

it.each(AUDIENCES)('%s: colours can be read on light, dark and strong paper', async (audience) => {
  const page = await showPage(desk, TYPES.map((type, i) => markup(type, { audience, id: `p${i}` })).join(''));
  expect(await hardToRead(page)).toEqual([]);
  await page.close();
});

it.each(TYPES)('%s: fits its box on a slide, also at its end', async (type) => {
  const game = markup(type, { surface: 'deck' });
  const page = await showPage(desk, `<div style="width:420px;height:240px;font-size:20px">${game}</div>`);
  const overflow = () =>
    page
      .locator('section')
      .evaluate((el) => Math.max(el.scrollHeight - el.clientHeight, el.scrollWidth - el.clientWidth));
  expect(await overflow()).toBeLessThan(2);
  await BY_HAND[type](page, MOUSE);
  await expectEnd(page);
  await expect.poll(overflow).toBeLessThan(2);
  await page.close();
});

it.each(TYPES)('%s: begins anew from a copy that was saved at its end, beside another', async (type) => {
  const first = await showPage(desk, markup(type));
  await BY_HAND[type](first, MOUSE);
  await expectEnd(first);
  const saved = await first.locator('section').evaluate((el) => el.outerHTML);
  await first.close();
  const page = await showPage(desk, saved + saved);
  const copies = page.locator('section');
  for (const copy of await copies.all()) {
    expect(await copy.locator('.is-good, .is-up, .is-lost, [inert]').count()).toBe(0);
    expect(await copy.locator('.lxx-end').isVisible()).toBe(false);
    expect(await copy.locator('[id$="-prog"]').textContent()).toMatch(/^0 /);
  }
  // The script of the second one runs again: what it did before has ended.
  await page.evaluate(() => {
    const old = document.querySelectorAll('section script')[1]!;
    const script = document.createElement('script');
    script.textContent = old.textContent;
    old.replaceWith(script);
  });
  await copies.first().evaluate((el) => el.remove());
  await BY_HAND[type](page, MOUSE);
  await expectEnd(page);
  await page.close();
});

it('makes sounds only after the button for them was pressed', async () => {
  const page = await desk.newPage();
  await page.addInitScript(() => {
    const Speaker = AudioContext;
    window.AudioContext = class extends Speaker {
      constructor() {
        super();
        document.title += ' sounds';
      }
    };
  });
  await page.goto('about:blank');
  await page.setContent(`<title>It</title>${markup('pairs')}`);
  await page.locator('.lxx-mc').first().click();
  expect(await page.title()).toBe('It');
  await page.getByRole('button', { name: 'Sound' }).click();
  expect(await page.title()).toBe('It sounds');
  await page.close();
});
