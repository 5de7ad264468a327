/*
 * Tries the teaching aids on small pages with real layout: which block is chosen, the spotlight
 * from request to confirmation, the hint for pointer and finger, and the Preview banner. A test
 * opens its page with openFrame, which also resets selection and frame state, then sends shell
 * messages or DOM events, or calls a function directly, and reads the outcome from the document.
 * The spotlight's module state is not reset between tests, so the last nonce shown is still
 * remembered in the next one and each test needs nonces of its own.
 */
import { expect, test, vi } from 'vitest';
import { setReadOnlyState } from '../frame/frame-state.ts';
import { keepMultiSelected } from '../multi-selection/selected-elements.ts';
import { clickOn, openFrame } from '../test-frame.ts';
import { __discoverIsHintable, __maybeRevealDiscoverOnTap, initDiscoverability } from './discover-hint.ts';
import { __maybeSurfacePreviewModeHint } from './preview-mode-hint.ts';
import { confirmSpotlight } from './spotlight.ts';
import { installSpotlight } from './spotlight-request.ts';
import { pickSpotlightTarget } from './spotlight-target.ts';

// Once for all tests: every call would add another pair of press listeners to the window.
installSpotlight();
/**
 * The spotlight is built in an animation frame after the request, so looking straight after hear
 * would be too early.
 */
const frames = (count = 2) =>
  Array.from({ length: count }).reduce<Promise<unknown>>(
    (before) => before.then(() => new Promise(requestAnimationFrame)),
    Promise.resolve(),
  );
/**
 * Finds the words, not the whole card, so the text comes without the button's label. A callout
 * that is fading out does not count.
 */
const card = () =>
  document.querySelector<HTMLElement>('.lx-spotlight:not([data-leaving]) [data-spotlight-key]');

// In order: a heading wins over text that stands before it; a heading with a link in it is passed
// over; sticky headers and footers are page chrome; so is a header 90px high, being under 140; a
// block of 80vh exceeds the 45% allowed; 300vh down is outside the window; one letter is less than
// the two needed; a closed details hides its heading.
test.each([
  ['<p id="a">words</p><h2 id="b">title</h2>', 'b'],
  ['<h1><a href="/">home</a></h1><p id="a">words</p>', 'a'],
  ['<header style="position:sticky"><h1>title</h1></header><footer><p>words</p></footer>', undefined],
  [
    '<header style="height:90px"><h1>title</h1></header><table><tr><td id="c">a longer cell</td></tr></table>',
    'c',
  ],
  ['<div id="card" data-block style="height:80vh"><h2>title</h2></div><p id="a">words</p>', 'a'],
  ['<h2 style="margin-top:300vh">below</h2>', undefined],
  ['<h2>x</h2>', undefined],
  ['<details><summary>more</summary><h2>title</h2></details><p id="a">words</p>', 'a'],
])('%s is taught by #%s', (page, id) => {
  openFrame(page);
  // With a data-block on the page the heading itself is not hintable, so the search climbs to the
  // card, finds it too tall and stops there.
  const found = pickSpotlightTarget(document, (el) =>
    document.querySelector('[data-block]') ? el.matches('[data-block], p') : __discoverIsHintable(el),
  );
  expect(found?.id).toBe(id);
});

test('requests with one nonce show the spotlight once, as soon as the page has something to point at', async () => {
  const { hear, at } = openFrame('');
  const ask = async (request: unknown) => {
    hear('discover:spotlight', request as { body: string });
    await frames();
    return card()?.textContent;
  };
  // An empty page has no block, so nothing is shown and the nonce is not used up.
  expect(await ask({ body: 'x'.repeat(300), nonce: `${'n'.repeat(32)}1` })).toBeUndefined();
  document.body.innerHTML = '<h1>Harvest</h1>';
  // Nonces are cut to 32 characters, so the three that differ only in the 33rd are one and the
  // same. It is shown now because the first attempt failed.
  expect(await ask({ body: 'x'.repeat(300), nonce: `${'n'.repeat(32)}2` })).toBe('x'.repeat(280));
  [...document.querySelectorAll<HTMLElement>('.lxk-spotlight button')].at(-1)!.click();
  // The same nonce has been shown by now, so dismissing the card does not bring it back.
  expect(await ask({ body: 'again', nonce: `${'n'.repeat(32)}3` })).toBeUndefined();
  // Without a nonce the request counts as "whats-new", and without a body it gets the built-in
  // text.
  expect(await ask({})).toMatch(/^Click text/);
  const ring = document.getElementById('lx-discover-spotlight-ring')!.getBoundingClientRect();
  const title = at('h1').getBoundingClientRect();
  expect([ring.left < title.left, ring.right > title.right]).toEqual([true, true]);
  confirmSpotlight('Well done', 500);
  await expect.poll(() => card()?.dataset.spotlightKey).toBe('confirm');
  await expect.poll(() => document.querySelector('.lx-spotlight')).toBeNull();
});

test('selecting several things by a rectangle, behind which no click comes, is what the spotlight asks for', async () => {
  const { hear, at } = openFrame('<h1>One</h1><p>Two</p>');
  hear('discover:spotlight', { body: 'Look', nonce: 'rectangle' });
  await frames();
  // The release comes before the selection is kept, and still counts: the check runs in a timeout,
  // after both.
  dispatchEvent(new MouseEvent('mouseup'));
  keepMultiSelected([at('h1'), at('p')]);
  await expect.poll(() => card()?.dataset.spotlightKey).toBe('confirm');
  keepMultiSelected([]);
});

test('the spotlight goes to another block when its own is out of sight, and away when there is none', async () => {
  const { hear, at } = openFrame(
    '<section><h2>One</h2></section><section hidden><h2 id="two">Two</h2></section>',
  );
  hear('discover:spotlight', { body: 'Look', nonce: 'slides' });
  await frames();
  const [one, two] = document.querySelectorAll('section');
  // No scroll or resize event follows from this; the observer alone notices that the block has
  // lost its size.
  one!.hidden = true;
  two!.hidden = false;
  const ring = document.getElementById('lx-discover-spotlight-ring')!;
  const above = () => at('#two').getBoundingClientRect().top - ring.getBoundingClientRect().top;
  // The ring stands RING_DISTANCE, 6px, above its block.
  await expect.poll(() => Math.round(above())).toBe(6);
  two!.remove();
  await expect.poll(card).toBeNull();
});

test.each([
  ['read-only', '<h1>Title</h1>', () => setReadOnlyState(true, 'offline')],
  ['a document', '<article data-lx-doc><h1>Title</h1></article>', () => {}],
])('a frame that is %s has no spotlight', async (why, page, prepare) => {
  const { hear } = openFrame(page);
  // Must come after openFrame, which switches read-only off again.
  prepare();
  // Each case has its own nonce, so it is the state of the frame that refuses, not a repeated
  // request.
  hear('discover:spotlight', { body: 'Look', nonce: why });
  await frames();
  expect(card()).toBeNull();
});

test('the hint waits until the pointer rests, and stays while the pointer is on it', async () => {
  const { at, posted } = openFrame('<p>words</p><div style="height:100px"></div>');
  initDiscoverability();
  vi.useFakeTimers();
  const tell = (el: Element, type: string) => el.dispatchEvent(new PointerEvent(type, { bubbles: true }));
  const over = (el: Element) => ['pointerover', 'pointermove'].forEach((type) => void tell(el, type));
  const hint = () => document.querySelector<HTMLElement>('#lx-discover-hint');
  // The page has moved under a pointer that is elsewhere by now.
  tell(at('p'), 'pointerover');
  vi.advanceTimersByTime(1000);
  expect(hint()).toBeNull();
  over(at('p'));
  // The hint is still missing after 300 ms and there after 500, so the wait may end anywhere
  // between.
  vi.advanceTimersByTime(300);
  expect(hint()).toBeNull();
  vi.advanceTimersByTime(200);
  expect(hint()).not.toBeNull();
  // The pointer crosses the gap to reach the hint, which must outlast both that and the second
  // that follows.
  over(at('div'));
  over(hint()!);
  vi.advanceTimersByTime(1000);
  hint()!.click();
  expect(posted('element-selected')[0]?.tagName).toBe('p');
  expect(hint()).toBeNull();
  // Faked timers would otherwise last into the tests below.
  vi.useRealTimers();
});

test('a tap with one finger brings the hint out, and the press that follows leaves it', () => {
  const { at } = openFrame('<p>words</p>');
  const { left, top } = at('p').getBoundingClientRect();
  const finger = { clientX: left + 5, clientY: top + 5 };
  const tap = (...touches: object[]) => __maybeRevealDiscoverOnTap({ touches } as unknown as TouchEvent);
  tap(finger, finger);
  expect(document.querySelector('#lx-discover-hint')).toBeNull();
  tap(finger);
  // Browsers send mouse events after a tap, and this one must not take the hint away again.
  at('p').dispatchEvent(new MouseEvent('mousedown', { bubbles: true }));
  expect(document.querySelector('#lx-discover-hint')).not.toBeNull();
});

test('who keeps clicking what is there to be used is told of Preview, once', () => {
  const { at } = openFrame('<p>words</p><a href="/"><b>link</b></a>');
  const banners = () => document.querySelectorAll('.lxk-preview-hint').length;
  // Presses on plain text do not count, however many. Three on the link are too few; nine more,
  // twelve in all, bring one banner and no second.
  for (let i = 0; i < 9; i++) __maybeSurfacePreviewModeHint(at('p'));
  for (let i = 0; i < 3; i++) __maybeSurfacePreviewModeHint(at('b'));
  expect(banners()).toBe(0);
  for (let i = 0; i < 9; i++) __maybeSurfacePreviewModeHint(at('b'));
  expect(banners()).toBe(1);
  clickOn(document.querySelector('.lxk-preview-hint button')!);
  expect(document.querySelector('[data-veskarune-overlay="preview-hint"]')).toBeNull();
});
