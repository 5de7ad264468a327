// Plays the blocks to their end in a real browser, as people do: with the mouse, with the keyboard and with a finger.
import { expect, it } from 'vitest';
import { desk, FINGER, faultsOf, hardToRead, MOUSE, phone, playInBrowser, showPage } from '../test-hands.ts';
import { AUDIENCES } from '../themes.ts';
import { BY_HAND, BY_KEYS, expectEnd, markup, TYPES } from './test-play.ts';

playInBrowser();

it.each(TYPES)('%s are played to the end with the mouse', async (type) => {
  const page = await showPage(desk, markup(type));
  await BY_HAND[type](page, MOUSE);
  await expectEnd(page, type);
  // Read after the play has ended, so that faults from any step of it can show up here.
  expect(await faultsOf(page)).toEqual([]);
  await page.close();
});

it.each(TYPES)('%s are played to the end with a finger on a small phone', async (type) => {
  const page = await showPage(phone, markup(type, { surface: 'page' }));
  // `scrollWidth` grows beyond the width of the viewport when something sticks out sideways, so a
  // single piece that is too wide fails here before play begins.
  expect(await page.evaluate(() => document.documentElement.scrollWidth)).toBe(320);
  await BY_HAND[type](page, FINGER);
  await expectEnd(page, type);
  await page.close();
});

it.each(TYPES)('%s are played to the end with the keyboard', async (type) => {
  const page = await showPage(desk, markup(type));
  // Keys go to the focused element, so the play starts from the section itself, without a click.
  await page.locator('section').focus();
  await BY_KEYS[type](page);
  await expectEnd(page, type);
  await page.close();
});

it.each(AUDIENCES)('%s: colours can be read on light, dark and strong paper', async (audience) => {
  // All kinds share one page per audience, and the ids `p0`, `p1` and so on keep the blocks apart.
  const page = await showPage(desk, TYPES.map((type, i) => markup(type, { audience, id: `p${i}` })).join(''));
  expect(await hardToRead(page)).toEqual([]);
  await page.close();
});
