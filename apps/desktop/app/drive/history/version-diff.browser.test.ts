import { expect, test } from 'vitest';
import type { translateStandalone } from '../../core/words/translate.ts';
import { collect, describeTarget, labelOf, pathOf } from './page-elements.ts';
import { buildSummary } from './version-words.ts';
import { comparePages } from './visual-diff.ts';

/**
 * Drops the key's first part and appends the parameter values, so a result reads like
 * `summaryRewordedMany 3`.
 */
const keys = (key: string, parameters = {}): string =>
  [key.split('.').slice(1).join('.'), ...Object.values(parameters)].join(' ');
const first = (html: string, selector: string): Element =>
  new DOMParser().parseFromString(html, 'text/html').querySelector(selector)!;
const summary = (older: string | null, newer: string): string => {
  const { text, chips } = buildSummary(
    comparePages(older, newer).diff,
    keys as typeof translateStandalone,
    true,
  );
  return [text, ...chips].join(' | ');
};

// Where `b` goes from between `a` and `c`, `c` moves from `P2` to `P1`, yet only `b` may count as
// changed. Contents and page fields follow the heading, so only the heading is reported. In the
// last row the list and its item count as one removal, which makes 3 with the two reworded
// elements.
test.each([
  [null, '<p>a', 'summaryPageAdded'],
  ['<p>a', '<p data-lumivex-ele-id="x">a', 'summaryNoVisibleChanges'],
  [
    '<svg><path d="M0 0"/></svg>',
    '<svg><path data-lumivex-ele-id="x" d="M0 0"/></svg>',
    'summaryNoVisibleChanges',
  ],
  ['<h1>Old</h1><p>b', '<h1>New</h1><p>b', 'summaryOneReworded thingNamed thing.heading New'],
  ['<p>a<p>b<p>c', '<p>a<p>c', 'summaryOneRemoved thingNamed thing.paragraph b'],
  ['<p>no<p>no<p>no', '<p>yes<p>no<p>no', 'summaryOneReworded thingNamed thing.paragraph yes'],
  ['<p>one two', '<p>one <b>two</b>', 'summaryOneRestyled thingNamed thing.paragraph one two'],
  ['<style>p{color:red}</style><p>a', '<style>p{color:blue}</style><p>a', 'summaryOneRestyled thing.page'],
  ['<img src="a.png"><p>x', '<img src="b.png"><p>x', 'summaryOneRestyled thingNamed thing.image b.png'],
  ['<p>a<p>b<p>c', '<p>a!<p>b!<p>c!', 'summaryRewordedMany 3'],
  // Ids have come in the meantime, and empty lines have moved.
  [
    '<p>a<p><br><p>b<p><br><hr>',
    '<p data-lumivex-ele-id="1">a<p data-lumivex-ele-id="2"><br><p data-lumivex-ele-id="3">new<p data-lumivex-ele-id="4">b<p data-lumivex-ele-id="5"><br><hr>',
    'summaryOneAdded thingNamed thing.paragraph new',
  ],
  [
    '<nav data-lx-toc><a href="#a">Quay <b>2</b></a></nav><h1>Quay</h1><p>See page <i data-lx-field="page-of">2</i>',
    '<nav data-lx-toc><a href="#a">Pier <b>3</b></a></nav><h1>Pier</h1><p>See page <i data-lx-field="page-of">3</i>',
    'summaryOneReworded thingNamed thing.heading Pier',
  ],
  [
    '<h1>a</h1><p>b</p><ul><li>c</ul>',
    '<h1>a!</h1><p>b!</p>',
    'summaryMixed 3 | chipReworded 2 | chipRemovedOne',
  ],
])('%s to %s', (older, newer, words) => {
  expect(summary(older, newer)).toBe(words);
});

test('the page shows its changes, and what is gone stands where it was; nothing of it can run', () => {
  const { annotated } = comparePages(
    '<div><p>a</p><p>gone<iframe src="x"></iframe></p><p>c</p></div>',
    '<div><p>a</p><p>c</p></div><p>new</p><script>x()</script>',
  );
  const page = new DOMParser().parseFromString(annotated, 'text/html');
  expect(
    [...page.body.querySelectorAll('p')].map((el) => `${el.textContent} ${el.dataset.vhChange ?? ''}`),
  ).toEqual(['a ', 'gone removed', 'c ', 'new added']);
  expect(page.querySelector('script, iframe')).toBeNull();
});

/**
 * A string gives one paragraph per letter. The id equals the name, so the same letter has the same
 * id in both pages.
 */
const paragraphs = (names: Iterable<string | number>) =>
  `<main>${Array.from(names, (name) => `<p data-lumivex-ele-id="${name}">${name}</p>`).join('')}</main>`;

// The four cases take different ways through `place`: behind an older neighbour, before a later
// one, or into the element that held them. With `x` left, `b` must go behind the ghost of `a`; if
// each went right behind `x`, the passage would read `xcba`.
test.each(['xy', 'x', 'y', ''])('a passage that is gone beside "%s" is read in its order', (left) => {
  const whole = `${left.includes('x') ? 'x' : ''}abc${left.includes('y') ? 'y' : ''}`;
  const { annotated } = comparePages(paragraphs(whole), paragraphs(left));
  expect(new DOMParser().parseFromString(annotated, 'text/html').querySelector('main')!.textContent).toBe(
    whole,
  );
});

test('a long page that was written anew is compared at once', () => {
  const pages = ['old', 'new'].map((word) => paragraphs(Array.from({ length: 3000 }, (_, at) => word + at)));
  const began = performance.now();
  // No id is shared, so 3000 paragraphs are removed and 3000 added. The time limit is wide and
  // only catches work that grows far too fast with the number of siblings.
  expect(comparePages(pages[0]!, pages[1]!).diff.changes).toHaveLength(6000);
  expect(performance.now() - began).toBeLessThan(20_000);
});

test('elements are found and named as a person would', () => {
  expect(pathOf(first('<div></div><div><p>x</p></div>', 'p'))).toBe('DIV1/P0');
  // Only the paragraph counts: `b` is formatting beside the paragraph's own text, and a script is
  // never seen.
  expect(
    collect(new DOMParser().parseFromString('<p>a <b>b</b></p><script></script>', 'text/html')),
  ).toHaveLength(1);
  expect(describeTarget(first('<button><span>Send</span></button>', 'span'))).toEqual({
    role: 'button',
    label: 'Send',
  });
  // Plain divs have the role `text` too, so the climb of at most three parents finds no better
  // name and the span stands for itself.
  expect(describeTarget(first('<div><div><span>x</span></div></div>', 'span')).role).toBe('text');
  expect(labelOf(first('<img src="a/My%20Photo.png?x=1">', 'img'))).toBe('My Photo.png');
  // `%.p` is no valid escape, so decoding throws and the name is kept as written.
  expect(labelOf(first('<img src="a/100%.png">', 'img'))).toBe('100%.png');
});
