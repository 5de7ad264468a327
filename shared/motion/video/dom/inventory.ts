// Reads what a page could show in a film: the slides of a deck with their boxes, or the paragraphs and pictures of any
// other page, each with its place.

import { SKIP_ATTR } from '../../../page/slide-operations.ts';
import { NOTES_ATTR, normalizeNotes } from '../../../page/speaker-notes.ts';
import { buildsOf, delaysOf, endOfClick } from '../../builds.ts';
import { paragraphsIn } from '../../dom/paragraphs.ts';
import { MOTION_ATTR, parseMotionSteps, slideMotionSequence } from '../../steps.ts';
import { parseMotionTransition, TRANSITION_ATTR } from '../../transitions.ts';
import type { InventoryBox, InventoryItem, InventorySlide, PlayedClick, Rect } from '../inventory.ts';
import { type PageInventory, PRIVATE_ATTR, SLIDE_NUMBER_ATTR, VIDEO_ID_ATTR } from '../page-routines.ts';
import { clean, isChrome, kindOf, structuralText, textOf } from './element-text.ts';
import { type FilmedDeck, type FilmedSlide, filmedDeck, slidePlayer } from './filmed-deck.ts';

const BOXES = '[data-lumivex-box]';
/**
 * Things that are looked at as a whole: once one is met, nothing within it is listed separately.
 */
const SEEN = 'table, figure, img, svg, canvas, math, .katex-display';
const WORDS = 'h1, h2, h3, h4, h5, h6, p, li, blockquote, figcaption, pre, dt, dd';
/** Smaller pictures are signs beside words. */
const SMALLEST_PICTURE = 64;

/**
 * A deck goes first, then a page that is nothing but one picture, then any other. A deck is
 * measured by the window, since its slides are shown one at a time, other pages by their full
 * scroll size. Reading has effects: it gives ids to elements and turns the slides of a deck.
 */
export function readInventoryInPage(): PageInventory {
  const root = document.documentElement;
  const common = { title: clean(document.title), lang: root.lang.trim() || 'en' };
  const picture = document.querySelector<HTMLImageElement>(`body > img[${VIDEO_ID_ATTR}]:only-child`);
  const deck = filmedDeck();
  if (deck) {
    const slides = readSlides(deck);
    return { ...common, kind: 'deck', width: innerWidth, height: innerHeight, slides };
  }
  if (picture) {
    const size = { width: picture.naturalWidth, height: picture.naturalHeight };
    const image = { id: picture.getAttribute(VIDEO_ID_ATTR)!, ...size };
    return { ...common, title: pictureTitle(picture.alt), kind: 'image', ...size, image };
  }
  const kind = document.querySelector('[data-lx-doc], [data-lx-visual^="doc@"]') ? 'doc' : 'page';
  return { ...common, kind, width: root.scrollWidth, height: root.scrollHeight, items: pageItems() };
}

/** What somebody has called it; cameras and screenshots only count. */
function pictureTitle(name: string): string {
  // "IMG_2031.jpg" becomes "IMG 2031", which is only a prefix and a number, so the title is empty;
  // "Boat_trip.png" gives "Boat trip".
  const words = clean(name.replace(/\.\w+$/, '').replace(/[_-]+/g, ' '));
  return /^(?:img|dsc[fn]?|pxl|image|photo|picture|screenshot|screen shot)?[\s\d.:()]*(?:at[\s\d.:]*)?$/i.test(
    words,
  )
    ? ''
    : words;
}

/** Each slide is shown with all that it has, and read. */
function readSlides({ stage, slides, shown }: FilmedDeck): InventorySlide[] {
  const read = slides.map((slide) => {
    // The player counts only the slides it turns to, so the index is taken from `shown`. A skipped
    // slide has -1 and is read without being opened.
    const at = shown.indexOf(slide);
    if (at >= 0) {
      stage.__lxpGo?.(at);
      slidePlayer(slide)?.finishAll();
      // Places are measured right after this, so whatever still moves has to be at its end first.
      finishAnimations();
    }
    return readSlide(slide, at < 0);
  });
  // Leaves the deck at its first slide again.
  stage.__lxpGo?.(0);
  return read;
}

function readSlide(slide: FilmedSlide, skipped: boolean): InventorySlide {
  const around = slide.getBoundingClientRect();
  // A box within a box belongs to the outer one. A slide without boxes has its direct children
  // taken for them, except the notes.
  const own = [...slide.querySelectorAll(BOXES)].filter((box) => !box.parentElement!.closest(BOXES));
  const boxes = own.length ? own : [...slide.children].filter((child) => !child.matches(`[${NOTES_ATTR}]`));
  const transition = slide.getAttribute(TRANSITION_ATTR);
  // The groups go beside the boxes, and the rest, that is clicks, what plays by itself and the
  // transition, becomes `plays`.
  const { groups, ...plays } = readMotion(slide);
  const heading = [...slide.querySelectorAll('h1, h2, h3')].find((found) => !found.closest(`[${NOTES_ATTR}]`));
  return {
    index: Number(slide.getAttribute(SLIDE_NUMBER_ATTR)),
    title: heading ? structuralText(heading) : clean(slide.getAttribute('aria-label')),
    boxes: skipped ? [] : boxes.map((box) => readBox(box, around)),
    groups,
    skipped: skipped || slide.hasAttribute(SKIP_ATTR),
    notes: normalizeNotes(slide.querySelector(`:scope > [${NOTES_ATTR}]`)?.textContent),
    ...(transition && { transition }),
    plays,
  };
}

/**
 * The box's place is in parts of the slide: 480 dots from the left of a slide 1920 wide is 0.25.
 * Its items keep places in dots of the page, from `placeOf`. A slide without any size is divided
 * by 1 rather than by 0.
 */
function readBox(box: Element, around: DOMRect): InventoryBox {
  const { left, top, width, height } = box.getBoundingClientRect();
  const across = (px: number) => px / (around.width || 1);
  const down = (px: number) => px / (around.height || 1);
  return {
    id: idOf(box),
    text: textOf(box, true),
    items: itemsOf(box).map((element) => itemOf(element, true)),
    rect: { x: across(left - around.left), y: down(top - around.top), w: across(width), h: down(height) },
    animated: parseMotionSteps(box.getAttribute(MOTION_ATTR)).length > 0,
  };
}

/** Its paragraphs, as the player counts them, and what is to be seen between them. */
function itemsOf(box: Element): Element[] {
  if (box.matches(`${SEEN}, ${WORDS}`)) return [box];
  const paragraphs: Element[] = paragraphsIn(box);
  // Leaves out what lies within another such element or within a paragraph, which would otherwise
  // be listed twice.
  const seen = [...box.querySelectorAll(SEEN)].filter(
    (element) => !element.parentElement!.closest(SEEN) && !paragraphs.some((one) => one.contains(element)),
  );
  // Two lists are joined here, so they are put back into the order of the document.
  const items = [...paragraphs, ...seen].sort((one, other) =>
    one.compareDocumentPosition(other) & Node.DOCUMENT_POSITION_FOLLOWING ? -1 : 1,
  );
  // Loose text without a paragraph makes the box itself the item; a box with neither text nor
  // anything to see has none.
  return items.length || !structuralText(box) ? items : [box];
}

function pageItems(): InventoryItem[] {
  const items: InventoryItem[] = [];
  // Goes down the tree in reading order and stops at an element that became an item, so that its
  // words aren't listed again from its children.
  const visit = (element: Element): void => {
    if (element.matches('script, style, template, noscript') || isChrome(element)) return;
    const { display, visibility } = getComputedStyle(element);
    if (display === 'none') return;
    const isSeen = element.matches(SEEN);
    // Unlike `display: none`, hidden visibility can be undone by a child, so such an element is
    // passed over but its children are still visited.
    if (visibility !== 'hidden' && (isSeen || element.matches(WORDS) || hasOwnWords(element))) {
      const item = itemOf(element, false);
      const isPicture = isSeen && /^(?:image|figure|chart)$/.test(item.kind);
      // The shorter side counts for a picture: 200 by 100 passes with 100, 300 by 40 doesn't.
      // Anything else needs text and more than one dot of width, which drops words squeezed away
      // for screen readers.
      const isThere = isPicture
        ? Math.min(item.rect.w, item.rect.h) >= SMALLEST_PICTURE
        : item.text && item.rect.w > 1;
      if (isThere) items.push(item);
      // A picture that is too small ends the search here too. Words that gave no item don't: their
      // children may still hold one.
      if (isThere || isSeen) return;
    }
    for (const child of element.children) visit(child);
  };
  for (const child of document.body.children) visit(child);
  return items;
}

function hasOwnWords(element: Element): boolean {
  // Only text directly in the element counts, so a wrapper around paragraphs is left to its
  // children.
  return [...element.childNodes].some((node) => node instanceof Text && node.data.trim());
}

function itemOf(element: Element, isInDeck: boolean): InventoryItem {
  const kind = kindOf(element);
  return {
    id: idOf(element),
    kind,
    text: textOf(element, isInDeck),
    ...(kind === 'heading' && { level: Number(element.localName[1]) }),
    ...(element.closest(`[${PRIVATE_ATTR}]`) && { private: true }),
    rect: placeOf(element),
  };
}

function placeOf(element: Element): Rect {
  const { left, top, width, height } = element.getBoundingClientRect();
  // Adding the scroll makes places count from the top of the document, wherever the page is
  // scrolled to.
  return { x: left + scrollX, y: top + scrollY, w: width, h: height };
}

/**
 * Goes on counting between readings, so a new id doesn't repeat one made earlier. An element keeps
 * its id, and reading again gives the same.
 */
let made = 0;

/** What a page's scripts have added has no id yet. */
function idOf(element: Element): string {
  const known = element.getAttribute(VIDEO_ID_ATTR);
  if (known) return known;
  const id = `b${++made}`;
  element.setAttribute(VIDEO_ID_ATTR, id);
  return id;
}

/** What the slide's author lets happen, by itself and at each click. */
function readMotion(slide: Element): Pick<InventorySlide, 'groups'> & NonNullable<InventorySlide['plays']> {
  const moving = [...slide.querySelectorAll(`[${MOTION_ATTR}]`)];
  const sequence = slideMotionSequence(
    moving.map((key) => ({ key, steps: parseMotionSteps(key.getAttribute(MOTION_ATTR)) })),
  );
  const builds = buildsOf(sequence, (box) => paragraphsIn(box).length);
  const groups: string[][] = [];
  const clicks: PlayedClick[] = [];
  let byItself: PlayedClick | null = null;
  // Each round takes the builds that run on one click; `endOfClick` tells where the next ones
  // begin.
  for (let from = 0; from < builds.length; from = endOfClick(builds, from)) {
    const click = builds.slice(from, endOfClick(builds, from));
    const delays = delaysOf(click);
    // It lasts until the latest step ends, not for the sum: delays of 0 and 300 with durations of
    // 500 and 400 make 700 ms. A step that goes by paragraphs sounds once, with its first part.
    const played: PlayedClick = {
      ms: Math.max(...click.map(({ step }, at) => delays[at]! + step.duration)),
      sounds: click.flatMap(({ step: { sound }, part }, at) =>
        sound && !part ? [{ id: sound, atMs: delays[at]! }] : [],
      ),
    };
    // What starts without a click stays out of both lists, so that the group at an index belongs
    // to the click at the same index.
    if (click[0]!.start !== 'click') byItself = played;
    else {
      clicks.push(played);
      // A part is the number of a paragraph within its box; where there is no such paragraph, the
      // box itself is named.
      groups.push(click.map(({ key, part }) => idOf(part === null ? key : (paragraphsIn(key)[part] ?? key))));
    }
  }
  const turn = parseMotionTransition(slide.getAttribute(TRANSITION_ATTR));
  const sounds = turn?.sound ? [{ id: turn.sound, atMs: 0 }] : [];
  return { groups, clicks, byItself, transition: turn && { ms: turn.duration, sounds } };
}

/**
 * `finish` throws for an animation without an end, so each is tried on its own and the others
 * still reach theirs.
 */
function finishAnimations(): void {
  for (const animation of document.getAnimations()) {
    try {
      animation.finish();
    } catch {
      // It never ends.
    }
  }
}
