// The games played more than once: anew, on a slide, and from a copy that was saved.
import { expect, it } from 'vitest';
import { desk, MOUSE, playInBrowser, showPage } from '../test-hands.ts';
import { BY_HAND, BY_KEYS, expectEnd, markup, press, progress, TYPES } from './test-play.ts';

playInBrowser();

it.each(TYPES)('%s: is played to the end with the keyboard, and again', async (type) => {
  const page = await showPage(desk, markup(type));
  // The sound button is the last thing before the board, so one Tab from here leads into the game.
  await page.getByRole('button', { name: 'Sound' }).focus();
  await press(page, 'Tab');
  for (const _ of ['first', 'second']) {
    await BY_KEYS[type](page);
    await expectEnd(page);
    // `finish` puts the focus on the button for another game because it was inside the game
    // before; Enter therefore starts anew, and the second round shows that the focus came back to
    // the board.
    await press(page, 'Enter');
    expect(await page.locator('.lxx-end').isVisible()).toBe(false);
    expect(await progress(page)).toMatch(/^0 /);
  }
  await page.close();
});

it.each(TYPES)('%s: fits its box on a slide, also at its end', async (type) => {
  const game = markup(type, { surface: 'deck' });
  const page = await showPage(desk, `<div style="width:420px;height:240px;font-size:20px">${game}</div>`);
  // The larger of the two overflows, down or across. Below 2 leaves room for one rounded pixel.
  const overflow = () =>
    page
      .locator('section')
      .evaluate((el) => Math.max(el.scrollHeight - el.clientHeight, el.scrollWidth - el.clientWidth));
  expect(await overflow()).toBeLessThan(2);
  await BY_HAND[type](page, MOUSE);
  await expectEnd(page);
  // Asked repeatedly, since the end card is still moving in when it appears.
  await expect.poll(overflow).toBeLessThan(2);
  await page.close();
});

it.each(TYPES)('%s: begins anew from a copy that was saved at its end, beside another', async (type) => {
  const first = await showPage(desk, markup(type));
  await BY_HAND[type](first, MOUSE);
  await expectEnd(first);
  // The markup keeps the classes, the `inert` board and the open end card of the finished game,
  // all of which `startGame` and `layOut` have to clear.
  const saved = await first.locator('section').evaluate((el) => el.outerHTML);
  await first.close();
  // Both copies carry the same ids, so each script has to keep to its own section.
  const page = await showPage(desk, saved + saved);
  const copies = page.locator('section');
  for (const copy of await copies.all()) {
    expect(await copy.locator('.is-good, .is-up, .is-lost, [inert]').count()).toBe(0);
    expect(await copy.locator('.lxx-end').isVisible()).toBe(false);
    expect(await copy.locator('[id$="-prog"]').textContent()).toMatch(/^0 /);
  }
  // The script of the second one runs again: what it did before has ended.
  await page.evaluate(() => {
    // A script that has run doesn't run again when its text is set; a new element in its place
    // does.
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
