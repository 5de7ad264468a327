// Decides which elements of a settled page are lifted out of its picture, so that their words can be edited: texts, simple
// lists and equations. Everything else stays as it is painted.

import { planBands } from '../../deck/bands.ts';
import { type Band, type Composition, SLIDE_SELECTOR } from '../../deck/composition.ts';
import { withoutCovered } from './covered-words.ts';
import { measureCuts } from './cut-candidates.ts';
import { layersOf } from './deck-motion.ts';
import { describedPictures } from './described-pictures.ts';
import {
  holdsText,
  isBlockLike,
  isEquation,
  isPaintedText,
  isRasterish,
  isSilent,
  ownTexts,
  visible,
} from './element-tests.ts';
import { type Lifting, liftEquation, liftList, liftText } from './lifted-items.ts';
import { linkedPictures } from './linked-pictures.ts';
import { keepOutOfPicture } from './picture-view.ts';
import { inkRect, lineHeightOf, paintScale } from './text-measures.ts';
import { readUpright } from './turned-boxes.ts';
import { forgetLooks } from './word-look.ts';

const MOST_ELEMENTS = 20_000;
const MOST_IN_ITEM = 400;

/**
 * The order matters: stray text is wrapped before anything is measured, the bands are planned
 * before the walk that needs them, and the picture is changed last.
 */
export function extractComposition({ maxTexts }: { maxTexts: number }): Composition {
  const slides = [...document.querySelectorAll(SLIDE_SELECTOR)];
  const roots = slides.length ? slides : [document.body];
  for (const root of roots) wrapStrayText(root);
  const deckBands = slides.map(bandOf);
  const page = slides.length
    ? { docHeight: Math.max(...deckBands.map(({ top, height }) => top + height)), beyond: 0, breaks: [] }
    : measureCuts(document.body);
  const bands = planBands({ deckBands, ...page });

  forgetLooks();
  const docWidth = document.documentElement.clientWidth;
  // One object serves all roots, so `maxTexts` counts for the whole document. Bands are measured
  // from the top of the page and element boxes from that of the window, hence the scroll is taken
  // off: at a scroll of 200, a band at 720 starts at 520.
  const lifting: Lifting = {
    lifted: [],
    maxTexts,
    isTurned: false,
    layer: 0,
    slides: bands.map(({ top, height }) => ({ top: top - scrollY, bottom: top + height - scrollY })),
    seen: { top: -scrollY, bottom: page.docHeight - scrollY, left: -scrollX, right: docWidth - scrollX },
  };
  for (const root of roots) {
    const layers = layersOf(root);
    walk(root, lifting, (element) => layers.get(element));
  }
  forgetLooks();
  const lifted = withoutCovered(lifting.lifted);
  // Gets what is left after the covered words were dropped. With the full list, those would vanish
  // from the picture without being among the items.
  keepOutOfPicture(lifted);
  return {
    title: document.title.trim(),
    lang: document.documentElement.lang,
    docWidth,
    ...page,
    deckBands,
    items: lifted.map(({ item }) => item),
    linkedPictures: linkedPictures(),
    describedPictures: describedPictures(),
  };
}

function bandOf(slide: Element): Band {
  const { top, height } = slide.getBoundingClientRect();
  return { top: Math.round(top + scrollY), height: Math.round(height) };
}

/** Text that stands beside blocks becomes an element, so that it can be measured and lifted by itself. */
export function wrapStrayText(root: Element): void {
  // One allowance for the whole root, not for each level; what comes after it is used up stays
  // unwrapped.
  let left = MOST_ELEMENTS;
  const visit = (element: Element) => {
    if (left-- <= 0 || isSilent(element) || isRasterish(element)) return;
    const children = [...element.children];
    if (children.some((child) => isBlockLike(child) && holdsText(child))) {
      for (const text of ownTexts(element)) {
        const span = document.createElement('span');
        // Keeps the page's own rules for `span` off, while font and colour are still inherited
        // from the parent.
        span.style.setProperty('all', 'unset', 'important');
        // The span must take the text's place first; once the text is inside it, that place is
        // lost.
        text.replaceWith(span);
        span.append(text);
      }
    }
    // The list was made before the spans were added, so they aren't visited.
    children.forEach(visit);
  };
  visit(root);
}

/** `layerOf` answers for the elements that lie over each other. */
export function walk(
  node: Node,
  lifting: Lifting,
  layerOf: (element: Element) => number | undefined = () => undefined,
): void {
  // `layer` and `seen` are kept here and put back at the end, so that what an element sets holds
  // for its descendants but not for its siblings.
  const { lifted, maxTexts, layer, seen } = lifting;
  if (lifted.length >= maxTexts) return;
  if (!(node instanceof Element) || isSilent(node) || !visible(node)) return;
  lifting.layer = layerOf(node) ?? layer;
  readUpright(node, lifting, () => {
    // Inside a turned box the upright rectangles of the browser don't tell where it cuts off, so
    // the limits stay as they were.
    if (!lifting.isTurned) lifting.seen = narrowed(seen, node);
    let within: Element[] = [];
    try {
      // An error ends the work on this element and what is inside it, as `within` stays empty, but
      // the walk goes on with its siblings.
      within = liftOrEnter(node, lifting);
    } catch {} // It stays in the picture.
    for (const inside of within) walk(inside, lifting, layerOf);
  });
  Object.assign(lifting, { layer, seen });
}

/** Lifts the element, or answers what of it to look at instead. */
function liftOrEnter(element: Element, lifting: Lifting): Element[] {
  if (isEquation(element)) {
    liftEquation(element, lifting);
    return [];
  }
  if (isRasterish(element) || isPaintedText(element) || !holdsText(element)) return [];
  const items = simpleListItems(element);
  // A list that `liftList` turns down goes on below like any other element.
  if (items && liftList(element, items, lifting)) return [];
  const children = [...element.children].filter(visible);
  // All visible children are answered, inline ones as well. Loose words are among them because
  // `wrapStrayText` has given them an element; without that they would be passed over.
  if (children.some((child) => isBlockLike(child) && holdsText(child))) return children;
  const labels = children.filter(holdsText);
  // Labels in a row, such as `<b>One</b> <i>Two</i>`, become texts of their own. If one of them
  // wraps, or words stand between them, the whole is lifted as one text, so that it flows
  // together.
  if (labels.length > 1 && !hasOwnText(element) && labels.every(isOneLine)) return labels;
  liftText(element, lifting);
  return [];
}

function hasOwnText(element: Element): boolean {
  // Where white space is kept, the spaces between the children are part of the text.
  const isKept = /pre|break-spaces/.test(getComputedStyle(element).whiteSpace);
  return isKept || ownTexts(element).length > 0;
}

function isOneLine(element: Element): boolean {
  const ink = inkRect(element);
  const lineHeight = lineHeightOf(getComputedStyle(element)) * paintScale(element);
  // With a line height of 20, up to 29 pixels pass as one line, which leaves room for tall letters
  // but not for a second line.
  return ink !== null && ink.bottom - ink.top <= lineHeight * 1.45;
}

/** Null for what isn't a list, or holds more than words. */
export function simpleListItems(element: Element): Element[] | null {
  if (!element.matches('ul, ol')) return null;
  const items: Element[] = [];
  for (const child of element.children) {
    if (!visible(child)) continue;
    if (child.localName === 'li') items.push(child);
    else if (holdsText(child)) return null;
  }
  // An empty list gives null, too, and one entry that isn't plain is enough to refuse the whole
  // list.
  return items.length && items.every(plainItem) ? items : null;
}

export function plainItem(item: Element): boolean {
  let left = MOST_IN_ITEM;
  const isPlain = (element: Element): boolean =>
    [...element.children].every((child) => {
      // Past the allowance the rest is taken as plain, which bounds the work for a huge entry.
      if (left-- <= 0 || !visible(child)) return true;
      if (isRasterish(child)) return false;
      // Nested lists may pass, though they are blocks, but their content is tested in turn.
      if (!child.matches('ul, ol, li') && isBlockLike(child) && holdsText(child)) return false;
      return isPlain(child);
    });
  return isPlain(item);
}

/**
 * Each axis is cut by itself, and limits only get tighter: a box from 100 to 900 that hides its
 * overflow turns 0 to 720 into 100 to 720.
 */
function narrowed(seen: Lifting['seen'], element: Element): Lifting['seen'] {
  const { overflowX, overflowY } = getComputedStyle(element);
  if (overflowX === 'visible' && overflowY === 'visible') return seen;
  const { top, bottom, left, right } = element.getBoundingClientRect();
  return {
    top: overflowY === 'visible' ? seen.top : Math.max(seen.top, top),
    bottom: overflowY === 'visible' ? seen.bottom : Math.min(seen.bottom, bottom),
    left: overflowX === 'visible' ? seen.left : Math.max(seen.left, left),
    right: overflowX === 'visible' ? seen.right : Math.min(seen.right, right),
  };
}
