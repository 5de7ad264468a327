// The blocks on a slide, from a copy that was saved, and beside a field.
import { expect, it } from 'vitest';
import { desk, MOUSE, playInBrowser, showPage } from '../test-hands.ts';
import { atRest, BY_HAND, markup, TYPES } from './test-play.ts';

playInBrowser();

it.each(TYPES)('%s fit their box on a slide, from the beginning to the end', async (type) => {
  const page = await showPage(
    desk,
    `<div style="width:420px;height:240px;font-size:20px">${markup(type, { surface: 'deck' })}</div>`,
  );
  // Pixels between the lower edge of the bar and that of the section, measured anew at each call.
  // A section ending at 240 with its bar ending at 230 has 10 left; a bar that sticks out gives a
  // negative number and fails.
  const room = () =>
    page.locator('section').evaluate((el) => {
      const last = el.querySelector('.lxx-bar')!.getBoundingClientRect();
      return Math.round(el.getBoundingClientRect().bottom - last.bottom);
    });
  expect(await room()).toBeGreaterThan(3);
  if (type === 'sorting') {
    // All five go into the first bin, which makes that one as full as it can get here. The locator
    // looks again on each turn, so it takes whichever piece is then first in the tray.
    for (const _ of Array(5)) {
      await page.locator('.lxx-tray .lxx-pc').first().click();
      await page.locator('.lxx-binhead').first().click();
    }
  }
  if (type === 'timeline') await page.getByRole('button', { name: 'Later' }).click();
  await atRest(page);
  expect(await room()).toBeGreaterThan(3);
  await page.close();
});

it.each(['matching', 'ordering', 'sorting'] as const)(
  '%s begin anew from a copy that was saved in mid-play, and beside each other',
  async (type) => {
    const first = await showPage(desk, markup(type));
    await BY_HAND[type](first, MOUSE);
    await first.getByRole('button', { name: 'Check' }).press('Enter');
    // `outerHTML` keeps classes, attributes and the script's text, but no listeners and no
    // variables. The copy therefore looks half played while nothing in it runs yet.
    const saved = await first.locator('section').evaluate((el) => el.outerHTML);
    await first.close();
    // With a string as its pattern, `replace` changes only the first match, so the second copy
    // differs from the first by a single word.
    const page = await showPage(desk, saved + saved.replace('Sow', 'Seed'));
    for (const copy of await page.locator('section').all()) {
      expect(await copy.locator('.is-good, .is-linked').count()).toBe(0);
      expect(await copy.locator('.lxx-burst').isVisible()).toBe(false);
    }
    // The script of the second one runs again: what it did before has ended.
    await page.evaluate(() => {
      const old = document.querySelectorAll('section script')[1]!;
      // A browser runs a script once, so the old element can't simply be put back. A newly created
      // one with the same text runs as soon as it is inserted.
      const script = document.createElement('script');
      script.textContent = old.textContent;
      old.replaceWith(script);
    });
    const second = page.locator('section').nth(1);
    const piece = second.locator('.lxx-pc').first();
    await piece.click();
    // One click has to count once. If listeners of the earlier run still answered too, a piece
    // that toggles would be switched on and straight off again.
    expect(await piece.getAttribute('aria-pressed')).toBe('true');
    expect(await page.locator('section').first().locator('.is-on').count()).toBe(0);
    await page.close();
  },
);

it('keeps keys to itself only where it uses them', async () => {
  const page = await showPage(desk, `<input>${markup('timeline')}`);
  await page.evaluate(() => {
    // This listens on the window, where a key arrives only if nothing below has stopped it. The
    // title collects the keys that got through.
    addEventListener('keydown', ({ key }) => {
      document.title += `,${key}`;
    });
  });
  await page.locator('input').press('ArrowRight');
  // The first ArrowRight and End are used by the timeline and stay out of the title; `a` means
  // nothing to it and passes. The ArrowRight heard before them came from the input.
  for (const key of ['ArrowRight', 'a', 'End', 'ArrowRight']) await page.locator('section').press(key);
  const heard = await page.title();
  // The last one has nothing left to do in the timeline.
  expect(heard).toBe('Test,ArrowRight,a,ArrowRight');
  await page.close();
});
