/*
 * Checks how a source is prepared and how a deck is then rearranged for the film, on strings alone
 * and without a browser. One small deck goes through prepareSource once, and the deck tests hand
 * the result to deckRenderCopy with different plans. The other tests look at the prepared html,
 * its warnings and the page made for a picture.
 */
import { expect, test } from 'vitest';
import type { ClickBuild } from '#shared/motion/video/timeline.ts';
import { imagePageHtml, prepareInputs, prepareSource } from './prepare.ts';
import { deckRenderCopy, type RenderPlan } from './render-copy.ts';

/**
 * Three slides, numbered 0 to 2: the first has two boxes, the second a transition of its own, and
 * the third is skipped in the source.
 */
const DECK = prepareSource(`<!doctype html><title>Talk</title><div data-lumivex-presentation>
<section data-lumivex-slide id="a"><div data-lumivex-box id="x"><p>One</p></div><div data-lumivex-box id="y"></div></section>
<section data-lumivex-slide id="b" data-lx-transition="wipe"></section>
<section data-lumivex-slide id="c" data-lx-skip></section></div>`).html;

/**
 * The pattern wants the film's id ahead of the element's own, which holds because prepareSource
 * writes right after the tag name.
 */
const idOf = (id: string) => new RegExp(`data-lxv-id="(a\\d+)"[^>]* id="${id}"`).exec(DECK)![1]!;
const copy = (plan: Partial<RenderPlan>) => deckRenderCopy(DECK, { order: [0, 1, 2], suggested: [], ...plan });
/**
 * Each slide becomes its id, with a minus when it carries the skip mark.
 */
const slides = (html: string) =>
  [...html.matchAll(/<section[^>]*>/g)].map(
    ([tag]) => / id="(\w)"/.exec(tag)![1] + (tag.includes('data-lx-skip') ? '-' : ''),
  );

// In the first case c is shown although the deck skips it. In the second, 7 names no slide and the
// repeated 1 counts once.
test.each([
  [
    [2, 0],
    ['c', 'a', 'b-'],
  ],
  [
    [1, 7, 1],
    ['b', 'a-', 'c-'],
  ],
])('of the slides %j are shown, as %j', (order, shown) => {
  expect(slides(copy({ order }))).toEqual(shown);
});

test('a box that comes in and is stressed keeps both steps, numbered by when they are spoken of', () => {
  const build = (boxId: string, effect: string, ...phrases: number[]): ClickBuild => {
    // 499.6 must come out as 500ms, and more than one phrase makes a build go by paragraph.
    return { boxId, effect, ms: 499.6, byParagraph: phrases.length > 1, phrases };
  };
  const [x, y] = [idOf('x'), idOf('y')];
  const builds = [
    build(x, 'pulse', 5),
    build(y, 'fade-in', 2, 3),
    build(x, 'rise-in', 0),
    build('gone', 'pulse', 1),
  ];
  const html = copy({
    suggested: [[0, builds]],
    transitions: [
      [0, 'fade'],
      [1, 'fade'],
    ],
  });
  // By first phrase the order is x at 0, the missing box at 1, y at 2 and x at 5. The missing box
  // takes #2, so y has #3 and the later step of x has #4.
  expect([...html.matchAll(/data-lx-anim="([^"]*)"/g)].map(([, steps]) => steps)).toEqual([
    'rise-in click 500ms #1; pulse click 500ms #4',
    'fade-in click 500ms by-paragraph #3',
  ]);
  // Both slides are offered a fade, but the second keeps its wipe.
  expect([...html.matchAll(/data-lx-transition="([^"]*)"/g)].map(([, id]) => id).sort()).toEqual([
    'fade',
    'wipe',
  ]);
  expect(deckRenderCopy('<p>No deck', { order: [0], suggested: [] })).toBe('<p>No deck');
});

test('pages stay as they are written but for the names that the film gives', () => {
  const { html, warnings } = prepareSource(
    '<!-- <p> --><p class=a>One<video src="x.mp4"></video><img alt="<p>"><audio></audio>',
  );
  // The tags in the comment and in the alt text get no id, and neither do video and audio, which
  // are only counted.
  expect(html).toBe(
    '<!-- <p> --><p data-lxv-id="a1" class=a>One<video src="x.mp4"></video><img data-lxv-id="a2" alt="<p>"><audio></audio>',
  );
  expect(warnings).toEqual([
    { code: 'film', count: 1 },
    { code: 'sound', count: 1 },
  ]);
});

test('a picture gets a page, whatever it is called', () => {
  // A quote in the name would otherwise end the alt attribute and let the rest become markup.
  expect(imagePageHtml('a&b.png', '"><script>')).toContain(
    'src="a&#38;b.png" alt="&#34;&#62;&#60;script&#62;"',
  );
  const ref = { id: 's1', path: '~local/a.png', name: 'a.png', kind: 'image' };
  const [input] = prepareInputs([{ ref, imageUrl: 'a.png' }]);
  expect(input).toMatchObject({
    prepared: imagePageHtml('a.png', 'a.png'),
    digest: expect.stringMatching(/^[\da-f]{16}$/),
  });
});
