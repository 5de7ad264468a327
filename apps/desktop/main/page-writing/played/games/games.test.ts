// Plays the games to their end in a real browser, as people do: with the mouse, with the keyboard and with a finger.
import { expect, it } from 'vitest';
import { desk, FINGER, faultsOf, hardToRead, MOUSE, phone, playInBrowser, showPage } from '../test-hands.ts';
import { AUDIENCES } from '../themes.ts';
import { BY_HAND, binOfThing, expectEnd, markup, question, TYPES, thingsToCome } from './test-play.ts';

playInBrowser();

it.each(TYPES)('%s: is played to the end with the mouse', async (type) => {
  const page = await showPage(desk, markup(type));
  await BY_HAND[type](page, MOUSE);
  await expectEnd(page);
  // Points and paper that fly up are removed when their motion is over, which can be after the end
  // card shows.
  await expect.poll(() => page.locator('.lxx-fly').count()).toBe(0);
  expect(await faultsOf(page)).toEqual([]);
  await page.close();
});

it.each(TYPES)('%s: is played to the end with a finger on a small phone that wants no motion', async (type) => {
  const page = await showPage(phone, markup(type, { surface: 'page' }));
  // A wider value would mean that something sticks out and the page scrolls sideways.
  expect(await page.evaluate(() => document.documentElement.scrollWidth)).toBe(320);
  await BY_HAND[type](page, FINGER);
  await expectEnd(page);
  await page.close();
});

it.each(['quickfire', 'order'] as const)(
  '%s: ends with the last life, and shows what was missed',
  async (type) => {
    const page = await showPage(desk, markup(type));
    for (let i = 0; i < 3; i++) {
      // Any answer without `data-right` is wrong, wherever the mixing put it.
      if (type === 'quickfire') await question(page, i).locator('.lxx-orb:not([data-right])').first().click();
      else
        await page
          .locator('.lxx-hand')
          .getByRole('button', { name: ['Mill', 'Bake', 'Mill'][i]! })
          .click();
    }
    // No lives left means no stars.
    await expectEnd(page, 0);
    expect(await page.locator('.lxx-endlost').textContent()).toBe('3');
    // The order game lists two lines for three mistakes: the second press on Mill costs a life
    // like the first, but `lose` keeps an equal miss only once.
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
  // The other five go to their right bins first; only then is the missed thing due again.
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
  // Ids from `p0` on keep the games apart, as all of them stand on one page.
  const page = await showPage(desk, TYPES.map((type, i) => markup(type, { audience, id: `p${i}` })).join(''));
  expect(await hardToRead(page)).toEqual([]);
  await page.close();
});

it('makes sounds only after the button for them was pressed', async () => {
  const page = await desk.newPage();
  // Put in place before the page's own scripts run, so that the game meets this class instead of
  // the browser's.
  await page.addInitScript(() => {
    // Kept under another name, because the next line replaces the global that the class extends.
    const Speaker = AudioContext;
    window.AudioContext = class extends Speaker {
      constructor() {
        super();
        // The title records each speaker that is made, and can be read from outside the page.
        document.title += ' sounds';
      }
    };
  });
  await page.goto('about:blank');
  await page.setContent(`<title>It</title>${markup('pairs')}`);
  // Turning a card asks for a sound, which has to stay without effect while the button isn't
  // pressed.
  await page.locator('.lxx-mc').first().click();
  expect(await page.title()).toBe('It');
  await page.getByRole('button', { name: 'Sound' }).click();
  // An exact match also shows that only one speaker was made.
  expect(await page.title()).toBe('It sounds');
  await page.close();
});
