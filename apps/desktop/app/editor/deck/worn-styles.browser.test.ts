/*
 * Checks in a real browser what a slide takes along to another deck, since the answers hang on
 * computed styles. Most tests parse a small deck, send a slide through dressedSlide and compare
 * the inline styles that come out. The last two go on through copiedSlide and unpackPlainStyles,
 * the way of a copied slide into the page that receives it.
 */
import { expect, test } from 'vitest';
import { unpackPlainStyles } from '#shared/page/dom/carried-styles.ts';
import { parseDeck } from './parsed-deck.ts';
import { copiedSlide } from './slide-clipboard.ts';
import { dressedSlide } from './worn-styles.ts';

/**
 * Its rule matches the element around the slides and no slide itself, so alone it never causes a
 * slide to be dressed.
 */
const PALETTE =
  '<style>[data-lumivex-presentation] { --lx-slide-paper: #102030; --lx-slide-ink: white }</style>';
/**
 * Each line tries another path. The stronger selector stands first, so taking the last colour
 * would wrongly give red. The border names a variable, so its parts can't be read from the rule
 * and come from the computed style. The size inside the media block must not be collected, which
 * leaves 2cqw.
 */
const RULES = `<style>
  .tile.now { color: rgb(9, 9, 9) }
  .tile { border-top: 0.2cqw solid var(--lx-slide-ink); color: red; font-size: 2cqw }
  @media (min-width: 1px) { .tile { font-size: 9cqw } }
</style>`;

/**
 * The deck's head serves both as the source of the rules and as the styles to draw with; into is
 * the head of the receiving deck.
 */
function dressed(
  head: string,
  into = '',
  slide = '<p class="tile now" style="left: 6%">Hello</p>',
): HTMLElement {
  const deck = parseDeck(
    `${head}<div data-lumivex-presentation><section data-lumivex-slide>${slide}</section></div>`,
  );
  const place = document.createElement('div');
  place.innerHTML = dressedSlide(deck.slides[0]!, deck, deck.head, location.href, into).outerHTML;
  return place;
}

test('a slide takes along what the rules of its deck gave it, and the colours in which it stands', () => {
  const place = dressed(PALETTE + RULES);
  const [slide, tile] = place.querySelectorAll<HTMLElement>('section, p');
  expect(slide!.style.getPropertyValue('--lx-slide-paper')).toBe('#102030');
  const { left, color, fontSize, borderTopStyle, borderTopColor } = tile!.style;
  expect([left, color, fontSize, borderTopStyle, borderTopColor]).toEqual([
    '6%',
    'rgb(9, 9, 9)',
    '2cqw',
    'solid',
    'rgb(255, 255, 255)',
  ]);
  expect(place.innerHTML).not.toContain('data-lx-place');
});

// The first slide is empty and no rule matches it. It is dressed all the same, because one reached
// slide, here the second, decides for the whole deck.
test('slides of one deck stay alike, also where no rule reaches', () => {
  const deck = parseDeck(
    `${PALETTE}${RULES}<div data-lumivex-presentation><section data-lumivex-slide></section><section data-lumivex-slide><p class="tile"></p></section></div>`,
  );
  expect(dressedSlide(deck.slides[0]!, deck, deck.head, location.href, '').outerHTML).toContain(
    '--lx-slide-paper: #102030',
  );
});

test('a slide of a deck that shows one at a time, and what comes in on it, can be seen in another', () => {
  const place = dressed(`<style>
    [data-lumivex-slide] { position: absolute; inset: 0; width: 100vw; opacity: 0; visibility: hidden; padding: 3px }
    .tile { opacity: 0; transform: translateY(9px); animation: rise 1s forwards; color: red }
    @keyframes rise { to { opacity: 1; transform: none } }
  </style>`);
  const [slide, tile] = place.querySelectorAll('section, p');
  // Position, inset and width are up to the new deck, and opacity and visibility would hide the
  // slide there. Only the padding is left.
  expect(slide!.getAttribute('style')).toBe('padding: 3px;');
  expect(tile!.getAttribute('style')).toBe('left: 6%; color: red;');
});

test('a title in the middle of its slide stays there, words that a script brings in can be seen, and what shines through still does', () => {
  // The title's shift by -50% is its place and stays, while its opacity goes. The word has no
  // animation, but is drawn at opacity 0, so it counts as coming in and loses its shift too. The
  // sea is drawn at 0.3, so it keeps that value.
  const head = `<style>
    .title { opacity: 0; transform: translate(-50%, -50%); animation: appear 1s forwards }
    .word { opacity: 0; transform: translateY(9px); transition: opacity 1s; color: red }
    .now .word { opacity: 1; transform: none }
    .sea { opacity: 0 }
    .sea.here { opacity: 0.3 }
  </style>`;
  const slide = '<p class="title">Fair</p><p class="word">May</p><p class="sea here">Sea</p>';
  const place = dressed(head, '', slide);
  const styles = Array.from(place.querySelectorAll('p'), (el) => el.getAttribute('style'));
  expect(styles).toEqual(['transform: translate(-50%, -50%);', 'color: red;', 'opacity: 0.3;']);
});

// In each case no collected rule reaches a slide, so dressedSlide hands back the slide itself,
// with its style attribute untouched.
test.each([
  ['no rule of its deck reaches it', PALETTE, ''],
  ['the other deck has the same rules', RULES, RULES],
  ['its deck wears a design', RULES.replace('<style', '<style data-lx-deck-design="report"'), ''],
])('a slide is dressed by its new deck when %s', (_, head, into) => {
  expect(dressed(head, into).innerHTML).toBe(
    '<section data-lumivex-slide=""><p class="tile now" style="left: 6%">Hello</p></section>',
  );
});

test('a copied slide is dressed for other decks, and gets its own words of style back in the one that it comes from', () => {
  const deck = parseDeck(
    `${RULES}<div data-lumivex-presentation><section data-lumivex-slide><p class="tile" style="left: 6%">Hello</p><i class="tile"></i></section></div>`,
  );
  const [slide] = deck.slides;
  const home = 'http://app.localhost/api/v1/preview/w/Talk/index.html?a';
  const copy = copiedSlide(slide!, home, dressedSlide(slide!, deck, deck.head, home, ''));
  const pasted = (page: string, head = '') => {
    const place = document.createElement('div');
    place.innerHTML = copy;
    unpackPlainStyles(place.firstElementChild!, page, parseDeck(head).doc!);
    return place.innerHTML;
  };
  // Host and query differ from those of home, yet the path is the same, so the slide counts as
  // back in its own deck. The second element must return without any style attribute.
  expect(pasted('http://d-1.localhost/api/v1/preview/w/Talk/index.html?mode=edit')).toBe(slide!.outerHTML);
  const other = 'http://d-2.localhost/api/v1/preview/w/Other/index.html';
  // A copy of the whole deck has the same rules.
  expect(pasted(other, PALETTE + RULES)).toBe(slide!.outerHTML);
  const elsewhere = pasted(other, PALETTE);
  expect(elsewhere).toMatch(/<p class="tile" style="left: 6%;.*font-size: 2cqw/);
  expect(elsewhere).not.toMatch(/plain-style|carried/);
});

test('the picture behind the words of a copied slide is found in another deck with the same rules', () => {
  const deck = parseDeck(
    `${RULES}<div data-lumivex-presentation><section data-lumivex-slide><p class="tile" style="background-image: url(media/sea.jpg)">Hello</p></section></div>`,
  );
  const [slide] = deck.slides;
  const home = 'http://app.localhost/api/v1/preview/w/Talk/index.html';
  const place = document.createElement('div');
  place.innerHTML = copiedSlide(slide!, home, dressedSlide(slide!, deck, deck.head, home, ''));
  // The rules are the same, so the slide's own style comes back, but the page is another one. Left
  // relative, media/sea.jpg would be looked for under Other; it has to name the picture under
  // Talk.
  unpackPlainStyles(place.firstElementChild!, home.replace('Talk', 'Other'), deck.doc!);
  expect(place.querySelector('p')!.getAttribute('style')).toBe(
    'background-image: url(http://app.localhost/api/v1/preview/w/Talk/media/sea.jpg)',
  );
});
