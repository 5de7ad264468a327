/*
 * Drives the hints in a real browser with real key presses, on small pages in which ^ marks the
 * caret. The first tests call syncWait() by hand and look for the hint; the next ones follow Tab,
 * Escape and Enter through the ask box and back to the text. The last one turns suggestions away
 * until the offer to pause appears. The offer and the pause outlive a single page, so both are
 * cleared before each test.
 */
import { beforeEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { beginFrame } from '../../core/frame/test-mode.ts';
import { askHere } from '../asking/main-ask.ts';
import { type GhostPage, openGhostPage } from '../ghost/test-ghost-page.ts';
import { PAUSE_KEY } from './off-offer.ts';

const hint = () => document.querySelector('.ac-wait');
/**
 * A box that is still leaving the screen counts as closed.
 */
const askBox = () => document.querySelector<HTMLElement>('.lxk-acask:not([data-lxk-leaving])');
const offer = () => document.querySelector<HTMLElement>('.lxk-acoff');

beforeEach(() => {
  // The offer is held by its module, not by a page, so one left standing would keep the next
  // test's offer from being made.
  openGhostPage('').partner.hints.removeOffOffer();
  sessionStorage.clear();
});

test.each<[name: string, page: string, isShown: boolean]>([
  ['an empty paragraph', '<p>One</p><p>^<br></p>', true],
  ['words', '<p>One^</p>', false],
  ['an empty item', '<ul><li>One</li><li>^<br></li></ul>', false],
  ['an empty cell', '<table><tbody><tr><td>^<br></td></tr></tbody></table>', false],
  ['a caption', '<figure><figcaption>^<br></figcaption></figure>', false],
])('the hint of an empty line: %s', async (_name, inner, isShown) => {
  const page = openGhostPage(inner);
  page.partner.hints.syncWait();
  expect(hint() !== null).toBe(isShown);
  // The same call must also take away a hint that already stands, once there is no AI.
  page.partner.state.hasAi = false;
  page.partner.hints.syncWait();
  expect(hint()).toBeNull();
});

test('where there is no Tab, no hint names it', () => {
  const page = openGhostPage('<p>One</p><p>^<br></p>');
  beginFrame({ touch: true });
  page.partner.hints.syncWait();
  // Touch is switched off again before the check, so that a failure here doesn't carry over to
  // later tests.
  beginFrame();
  expect(hint()).toBeNull();
});

test('Tab asks in the place of the line; Escape gives the caret and the hint back', async () => {
  const page = openGhostPage('<p>One</p><p>^<br></p><p>Two</p>');
  const asked: string[] = [];
  // Takes the place of the real request, so that only the text handed over is tested.
  page.partner.asking.askHere = async (text) => void asked.push(text);
  page.partner.hints.syncWait();
  // Only Tab alone opens the box.
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}');
  expect(askBox()).toBeNull();
  const [, , below] = page.tab.querySelectorAll('p');
  // The paragraph below shows the room made for the box: it moves down while the box is open and
  // returns to exactly this place after Escape.
  const top = below!.offsetTop;
  await userEvent.keyboard('{Tab}');
  expect(below!.offsetTop).toBeGreaterThan(top);
  await userEvent.keyboard('{Escape}');
  expect(askBox()).toBeNull();
  expect(below!.offsetTop).toBe(top);
  expect(page.shown()).toBe('<p>One</p><p>^<br></p><p>Two</p>');
  // Polled, because the hint returns only after the delay in deferWait().
  await expect.poll(hint).not.toBeNull();
  await userEvent.keyboard('{Tab}a list of steps{Enter}');
  expect(asked).toEqual(['a list of steps']);
  expect(page.shown()).toBe('<p>One</p><p>^<br></p><p>Two</p>');
});

test.each([true, false])(
  'after Escape, Tab isn’t for Vyr until the caret has been elsewhere; with the hint: %s',
  async (isShown) => {
    const page = openGhostPage('<p>One</p><p>^<br></p>');
    // It may be on its way.
    if (isShown) page.partner.hints.syncWait();
    await userEvent.keyboard('{Escape}');
    page.partner.hints.syncWait();
    expect(hint()).toBeNull();
    // The refused line leaves Tab to the browser, which may move the focus away; the text is
    // therefore focused again before the caret is moved.
    await userEvent.keyboard('{Tab}');
    expect(askBox()).toBeNull();
    page.tab.focus();
    const [one, empty] = page.tab.querySelectorAll('p');
    // The stop in the first paragraph makes syncWait() forget the refusal, so the empty one gets
    // its hint again.
    for (const line of [one!, empty!]) {
      getSelection()!.collapse(line, 0);
      page.partner.hints.syncWait();
    }
    expect(hint()).not.toBeNull();
  },
);

test('what was typed for Vyr and has led to nothing stands in the next ask box', async () => {
  const page = openGhostPage('<p>One</p><p>^<br></p>');
  page.partner.hints.syncWait();
  await userEvent.keyboard('{Tab}a list of steps{Escape}');
  await expect.poll(hint).not.toBeNull();
  await userEvent.keyboard('{Tab}');
  expect(askBox()!.querySelector('textarea')!.value).toBe('a list of steps');
  // The old words are selected when the box opens, so typing replaces them instead of adding to
  // them.
  await userEvent.keyboard('a poem{Escape}');
  expect(page.partner.state.unanswered).toBe('a poem');
  // A colleague has deleted the line while it was typed.
  getSelection()!.removeAllRanges();
  // With no selection there is no place to write, and the wish has to be kept for the next box.
  await askHere(page.partner, 'a table');
  expect(page.partner.state.unanswered).toBe('a table');
});

async function leaveThree(page: GhostPage): Promise<void> {
  for (let time = 0; time < 3; time++) {
    page.suggest(' more');
    await userEvent.keyboard('{Escape}');
  }
}

test('after three that were left, a pause is offered once for a page, and lasts as long as its window', async () => {
  // Text in the bottom right corner would push the offer out of the window, so this also tests
  // that it is held back from both edges.
  const page = openGhostPage('<p style="position:fixed;right:0;bottom:0;margin:0">One^</p>');
  await leaveThree(page);
  // It rises into its place, which letters of some fonts move by part of a pixel.
  await expect.poll(() => offer()!.getBoundingClientRect().bottom).toBeLessThan(innerHeight - 11);
  expect(offer()!.getBoundingClientRect().right).toBeLessThan(innerWidth - 11);
  // The first button is the pause; the primary one, used further down, turns suggestions off for
  // good.
  await userEvent.click(offer()!.querySelector('button')!);
  expect(sessionStorage.getItem(`${PAUSE_KEY}notes/index.html`)).toBe('1');
  expect(offer()).toBeNull();
  // Three more are left on the same page, yet no second offer comes by itself.
  await leaveThree(page);
  expect(offer()).toBeNull();

  // Who asks for it by the button beside a suggestion is shown it every time.
  page.suggest(' more');
  await expect.poll(() => document.querySelector('.ac-more')).not.toBeNull();
  await userEvent.click(document.querySelector('.ac-more')!);
  expect(page.ghost()).not.toBeNull();
  await userEvent.click(offer()!.querySelector('.lxk-primary')!);
  expect(page.partner.state).toMatchObject({ enabled: false, disabledReason: 'user-off', ghost: null });
  expect(page.told).toContain('suggestions off');
});
