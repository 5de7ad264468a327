// What the elements of a filmed page are, and what they say.
import { mathmlToLinear } from '../../../math/mathml-linear.ts';
import { NOTES_ATTR } from '../../../page/speaker-notes.ts';
import { oneLine } from '../../../text/one-line.ts';
import type { InventoryKind } from '../inventory.ts';
import { PRIVATE_ATTR } from '../page-routines.ts';

/**
 * Left out of structuralText together with everything inside them.
 */
const UNREAD = `script, style, template, [${NOTES_ATTR}], [${PRIVATE_ATTR}]`;
const FORMULA = 'math, .katex';
/**
 * Their words get a blank on either side. Otherwise two list items "one" and "two" would be read
 * as "onetwo".
 */
const BLOCKS = new Set(
  (
    'address article aside blockquote br dd details div dl dt fieldset figcaption figure footer form h1 h2 h3 h4 h5 h6 ' +
    'header hr li main nav ol p pre section summary table tbody td tfoot th thead tr ul'
  ).split(' '),
);
const CHROME =
  'nav, aside, form, [data-lumivex-chrome], [data-veskarune-cookie-banner], [data-lx-share], [data-lumivex-badge], ' +
  '[role="navigation"], [role="banner"], [role="contentinfo"], [aria-hidden="true"], [hidden]';
/**
 * Where one of these is in the page, a header or footer directly in the body counts as content.
 */
const DOCUMENT = '[data-lx-doc], [data-lx-visual^="doc@"]';
const CHART = 'svg, canvas, [data-lx-chart]';

/**
 * The limit applies after `oneLine`, so it counts the text as it will be read. Nothing given is an
 * empty string.
 */
export function clean(text: string | null | undefined, most = Number.POSITIVE_INFINITY): string {
  return oneLine(text ?? '').slice(0, most);
}

/**
 * The order decides. A figure is asked first whether it holds a chart, and what fits nothing is a
 * paragraph.
 */
export function kindOf(element: Element): InventoryKind {
  const name = element.localName;
  if (/^h[1-6]$/.test(name)) return 'heading';
  if (name === 'figure') return element.querySelector(CHART) ? 'chart' : 'figure';
  const named = NAMED.get(name);
  if (named) return named;
  if (element.matches('math, .katex-display')) return 'equation';
  return element.matches(CHART) ? 'chart' : 'paragraph';
}

const NAMED = new Map<string, InventoryKind>([
  ['li', 'list-item'],
  ['img', 'image'],
  ['table', 'table'],
  ['figcaption', 'caption'],
  ['blockquote', 'quote'],
]);

/** The words in the order in which they are written, shown or not. */
export function structuralText(element: Element): string {
  // Only what is inside is tested against UNREAD, not the element itself.
  return clean(wordsIn(element, (inner) => inner.matches(UNREAD)));
}

/** A formula reads as people write it in a message, not as its letters or its code. */
function wordsIn(element: Element, isLeftOut: (inner: Element) => boolean): string {
  // KaTeX can write a formula twice, as MathML and as letters to look at. Taking the MathML alone
  // keeps it from being read twice; without any, the letters are read.
  const formula =
    element.matches(FORMULA) && (element.matches('math') ? element : element.querySelector('math'));
  if (formula) return mathmlToLinear(formula.outerHTML);
  // Goes down in written order. Comments and left-out elements give an empty string.
  const texts = [...element.childNodes].map((node) => {
    if (node instanceof Text) return node.data;
    return node instanceof Element && !isLeftOut(node) ? wordsIn(node, isLeftOut) : '';
  });
  return BLOCKS.has(element.localName) ? ` ${texts.join('')} ` : texts.join('');
}

/**
 * Images give their alt text, and tables one line such as "A | B ; C | D", with at most 60 rows,
 * 80 characters a cell and 1500 in all. Both come before the question of the deck, so a table in a
 * deck is read by what is seen.
 */
export function textOf(element: Element, isInDeck: boolean): string {
  if (element instanceof HTMLImageElement) return clean(element.alt);
  if (element instanceof HTMLTableElement) {
    const rows = [...element.rows].slice(0, 60);
    return rows
      .map(({ cells }) => [...cells].map((cell) => clean(seenText(cell), 80)).join(' | '))
      .join(' ; ')
      .slice(0, 1500);
  }
  // Boxes of a slide may be hidden until their click, and their words are wanted all the same.
  if (isInDeck) return structuralText(element);
  return clean(seenText(element));
}

/** What nobody sees isn't read aloud. */
function seenText(element: Element): string | null {
  // The browser's own text would have the letters of a formula, so the words are gathered node by
  // node, without hidden elements.
  if (element.matches(FORMULA) || element.querySelector(FORMULA)) return wordsIn(element, isUnseen);
  // biome-ignore lint/performance/useDomNodeTextContent: it has what is hidden, too
  return (element instanceof HTMLElement && element.innerText) || element.textContent;
}

/**
 * Looks at the element's own style only. That is enough for `wordsIn`, which doesn't go into an
 * element that is left out.
 */
function isUnseen(element: Element): boolean {
  const { display, visibility } = getComputedStyle(element);
  return display === 'none' || visibility === 'hidden';
}

/** Menus, banners and whatever else isn't what the page says. What stands in them isn't either. */
export function isChrome(element: Element): boolean {
  // What keeps its place while the page scrolls counts as a bar or a banner, whatever its name.
  if (element.matches(CHROME) || /^(?:fixed|sticky)$/.test(getComputedStyle(element).position)) return true;
  // A header inside an article belongs to the text; only those directly in the body are in
  // question.
  const isAtEdge = element.matches('header, footer') && element.parentElement === document.body;
  return isAtEdge && !document.querySelector(DOCUMENT);
}
