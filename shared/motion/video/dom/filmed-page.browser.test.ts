/*
 * Tries out, in a real browser, what is done to a page before and while it is filmed: revealing
 * and settling it, reading its inventory, and moving the view, marks and captions of the director
 * over it. Each test writes its own markup into the body and calls the routines directly. The
 * director gets a clock from the test, so that its moves can be checked at exact moments without
 * waiting.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { isRed, redFilm } from '../../../page/dom/test-film.ts';
import { installDirector } from './director.ts';
import { readInventoryInPage } from './inventory.ts';
import { revealInPage, settleInPage } from './settle.ts';

// The view is a transform of the body, so the style must go as well as the content, or one test's
// scale would distort the next one's places.
beforeEach(() => {
  document.body.removeAttribute('style');
  document.body.innerHTML = '';
});

const DOT = 'data:image/gif;base64,R0lGODlhAQABAAAAACH5BAEKAAEALAAAAAABAAEAAAICTAEAOw==';
/**
 * Reads afresh at each call, so it sees the markup of the moment.
 */
const items = () => readInventoryInPage().items!.map(({ kind, text }) => [kind, text]);

test('a page is read without its menus and banners, and with what it shows on scrolling', () => {
  // The same image comes twice, and its size decides: 16 by 16 is below the 64 that the inventory
  // asks for, while 200 by 100 is listed.
  document.body.innerHTML = `<header>Banner</header><nav><p>Menu</p></nav><div style="position:fixed"><p>Follows</p></div>
    <main><h2>Title</h2><div>Loose <b>words</b></div><p hidden>Never</p><p style="opacity:0">Later</p>
    <p data-lxv-private>Mine</p><table><tr><td><b style="display:block">3</b>boats</td><td>b</td></tr><tr><td>c</td></tr></table>
    <img src="${DOT}" alt="sign" width="16" height="16"><img src="${DOT}" alt="A boat" width="200" height="100"></main>`;
  // Just the paragraph with opacity 0 counts as revealed; the one with `hidden` stays out of the
  // list below.
  expect(revealInPage()).toBe(1);
  expect(getComputedStyle(document.querySelector('[style*="opacity"]')!).opacity).toBe('1');
  expect(items()).toEqual([
    ['heading', 'Title'],
    ['paragraph', 'Loose words'],
    ['paragraph', 'Later'],
    ['paragraph', 'Mine'],
    ['table', '3 boats | b ; c'],
    ['image', 'A boat'],
  ]);
  expect(readInventoryInPage().items!.filter((item) => item.private)).toHaveLength(1);
});

test('a formula is read as people write it, on pages and on slides', () => {
  const formula =
    '<span data-lx-equation="inline"><math><semantics><mrow><mi>v</mi><mo>=</mo><msqrt><mrow><mn>2</mn><mi>g</mi></mrow></msqrt></mrow><annotation encoding="application/x-tex">v = \\sqrt{2g}</annotation></semantics></math></span>';
  document.body.innerHTML = `<p>So ${formula}<i hidden>never</i> holds</p>${formula}`;
  // Within a paragraph the formula joins the sentence; standing alone it is an item of its own
  // kind. The hidden word is in neither.
  expect(items()).toEqual([
    ['paragraph', 'So v = √(2g) holds'],
    ['equation', 'v = √(2g)'],
  ]);
  document.body.innerHTML = `<div data-lumivex-presentation><section data-lumivex-slide data-lxv-slide="0"><div data-lumivex-box>${formula}</div></section></div>`;
  expect(readInventoryInPage().slides![0]!.boxes[0]!.text).toBe('v = √(2g)');
});

test('a picture that never comes doesn’t hold up the film', async () => {
  // With a promise that never settles, only the limit of 50 ms can end the wait.
  vi.spyOn(HTMLImageElement.prototype, 'decode').mockReturnValue(new Promise(() => {}));
  document.body.innerHTML = '<img loading="lazy" src="/gone.png">';
  expect(await settleInPage(50)).toEqual({ lazy: 1, unloaded: 1, timedOut: true });
  vi.restoreAllMocks();
});

test('a film without a poster shows its first picture', async () => {
  const src = await redFilm();
  onTestFinished(() => URL.revokeObjectURL(src));
  // Three cases: a film that loads, one whose file is missing, and one that has a poster already.
  // Only the first gets a new poster; the last keeps its own.
  document.body.innerHTML = `<video controls><source src="${src}"></video><video src="/gone.mp4"></video><video poster="${DOT}" src="${src}"></video>`;
  expect((await settleInPage(5000)).timedOut).toBe(false);
  const [film, gone, own] = document.querySelectorAll('video');
  expect([film!.controls, gone!.poster, own!.poster]).toEqual([false, '', DOT]);
  expect(await isRed(film!.poster)).toBe(true);
});

test('the view fits what it is moved to, and follows the clock that it is given', () => {
  let now = 0;
  const director = installDirector({ width: 1920, height: 1080 }, () => now);
  const scale = () => new DOMMatrix(getComputedStyle(document.body).transform).a;
  const look = (w: number, h: number, ms = 0) => director.run({ cmd: 'view', rect: { x: 0, y: 0, w, h }, ms });
  expect(look(960, 100)).toBe(true);
  // The width decides here: 1920 / 960 would be 2, and 1.76 leaves some room at the sides.
  expect(scale()).toBeCloseTo(1.76);
  look(10, 10);
  // Ten dots would have to grow 108 times to fill the height, but the scale stops at 4. The very
  // wide view below stops at 0.25 likewise.
  expect(scale()).toBe(4);
  look(100_000, 10);
  expect(scale()).toBe(0.25);

  // The move takes 600 ms of the test's clock. It is looked at on its start, where the old scale
  // still holds, halfway, and at its end, when the director is no longer busy.
  look(960, 100, 600);
  director.seek();
  expect([scale(), director.busy()]).toEqual([0.25, true]);
  now = 300;
  director.seek();
  expect(scale()).toBeGreaterThan(1);
  now = 600;
  director.seek();
  expect(scale()).toBeCloseTo(1.76);
  expect(director.busy()).toBe(false);
});

test('a director does only what the page can', () => {
  document.body.innerHTML = '<p data-lxv-id="a1">One</p>';
  const director = installDirector({ width: 800, height: 600 }, () => 0);
  // There is no deck, picture or hidden part on this page, so each command answers false instead
  // of throwing.
  expect(director.run({ cmd: 'deck-open', slide: 0 })).toBe(false);
  expect(director.run({ cmd: 'deck-step' })).toBe(false);
  expect(director.run({ cmd: 'image', ms: 0 })).toBe(false);
  expect(director.run({ cmd: 'reveal' })).toBe(false);
  director.run({ cmd: 'view', rect: { x: 0, y: 0, w: 300, h: 200 }, ms: 0 });
  // The second id belongs to nothing, and its quote and bracket would break a selector if they
  // were put in as they are. It must neither throw nor leave a mark.
  director.run({ cmd: 'highlight', ids: ['a1', 'gone"]'], ms: 0 });
  const [mark, ...more] = document.querySelectorAll('[data-lxv-mark]');
  const [inner, outer] = [document.querySelector('p')!, mark!].map((element) =>
    element.getBoundingClientRect(),
  );
  expect(more).toEqual([]);
  // The mark surrounds the paragraph with some space, also while the view is scaled.
  expect(outer!.left).toBeLessThan(inner!.left);
  expect(outer!.top).toBeLessThan(inner!.top);
  expect(outer!.bottom).toBeGreaterThan(inner!.bottom);
  director.run({ cmd: 'unhighlight', ms: 0 });
  expect(document.querySelector('[data-lxv-mark]')).toBeNull();
  director.caption('مرحبا');
  // Outside the body, the caption isn't scaled and moved along with the view.
  expect(document.querySelector('[data-lxv-caption]')!.parentElement).toBe(document.documentElement);
  director.caption('');
  expect(document.querySelector('[data-lxv-caption]')).toBeNull();
});

test('what moves for ever stands still, and nobody waits for it', () => {
  document.body.innerHTML = '<p>Round</p>';
  const spin = document.querySelector('p')!.animate([{ rotate: '0deg' }, { rotate: '90deg' }], {
    duration: 1000,
    iterations: Number.POSITIVE_INFINITY,
  });
  const director = installDirector({ width: 800, height: 600 }, () => 0);
  director.seek();
  // An endless animation is held at the time of the clock, here 0, but doesn't count as busy, or
  // waiting for the director would never end.
  expect([spin.playState, spin.currentTime, director.busy()]).toEqual(['paused', 0, false]);
});
