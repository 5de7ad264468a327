/**
 * While somebody writes on in a paragraph of a long text, the browser lays out that paragraph alone, and not the thousands
 * beside it. It does so only where a height is given: after a first letter the paragraph keeps the one that it has, until its
 * lines change, something else than letters is written, or the person pauses.
 */
import { LAYOUT_NOTES } from '#shared/page/editor-marks.ts';
import { chromeStyle } from '../../core/frame/runtime-chrome.ts';

/** `given` matches the paragraphs that stand by themselves. */
export function installHeldParagraph(given: string): void {
  if (!CSS.supports('width', `attr(${HELD_ATTR} type(<length>))`)) return;
  holdable = given;
  const onEdit = (event: Event) => {
    if (!LETTERS.has((event as InputEvent).inputType)) letGo();
    else if (event.type === 'input') noteLetter();
  };
  addEventListener('beforeinput', onEdit, true);
  addEventListener('input', onEdit, true);
  // These are answered without the browser's own editing.
  const onKey = ({ key, ctrlKey, metaKey }: KeyboardEvent) => {
    if (key === 'Enter' || ctrlKey || metaKey) letGo();
  };
  addEventListener('keydown', onKey, true);
}

const LETTERS = new Set([
  'insertText',
  'insertCompositionText',
  'deleteContentBackward',
  'deleteContentForward',
]);
/** How high it is for now. */
const HELD_ATTR = LAYOUT_NOTES.held;
const PAUSE_MS = 1000;
const TOLERANCE_PX = 0.05;

let holdable = '';
let held: HTMLElement | null = null;
/** Where its first line begins, and its last one ends. */
let lines: readonly number[] = [];
let isComing = false;
let pausing: ReturnType<typeof setTimeout> | undefined;
/** Held, these would stand elsewhere. */
const unfit = new WeakSet<Element>();

function noteLetter(): void {
  clearTimeout(pausing);
  pausing = setTimeout(letGo, PAUSE_MS);
  if (isComing || held?.contains(getSelection()!.anchorNode)) return;
  letGo();
  isComing = true;
  // The letter is shown first.
  requestAnimationFrame(() => setTimeout(hold));
}

function hold(): void {
  if (!isComing) return;
  isComing = false;
  const anchor = getSelection()?.anchorNode;
  const block = (anchor instanceof Element ? anchor : anchor?.parentElement)?.closest<HTMLElement>(holdable);
  if (!block || unfit.has(block)) return;
  const before = placesOf(block);
  chromeStyle('lx-held-paragraph-css', 'doc-held-paragraph-css', look());
  // The browser counts in these parts of a pixel, and tells them rounded.
  const height = Math.round(Number.parseFloat(getComputedStyle(block).blockSize) * 64) / 64;
  block.setAttribute(HELD_ATTR, `${height}px`);
  held = block;
  lines = linesOf(block);
  changes.observe(block, { subtree: true, childList: true, characterData: true, attributes: true });
  if (isSame(placesOf(block), before)) return;
  unfit.add(block);
  letGo();
}

/** Every paragraph is as high as its text again, also one that was made of the held one. */
function letGo(): void {
  isComing = false;
  if (!held) return;
  held = null;
  changes.disconnect();
  for (const block of document.querySelectorAll(`[${HELD_ATTR}]`)) block.removeAttribute(HELD_ATTR);
}

/** Looks before the next picture, and before anybody else asks how high the text is. */
const changes = new MutationObserver((records) => {
  const isText = records.every(({ type }) => type === 'characterData');
  if (held && !(isText && isSame(linesOf(held), lines))) letGo();
});

function isSame(places: readonly number[], before: readonly number[]): boolean {
  return places.every((place, at) => Math.abs(place - before[at]!) < TOLERANCE_PX);
}

function linesOf(block: Element): number[] {
  const text = document.createRange();
  text.selectNodeContents(block);
  const { top, bottom } = text.getBoundingClientRect();
  const from = block.getBoundingClientRect().top;
  return [top - from, bottom - from];
}

/** Its own place and height, and the height of the whole text. */
function placesOf(block: Element): number[] {
  const { top, height } = block.getBoundingClientRect();
  const text = block.parentElement!.getBoundingClientRect();
  return [top - text.top, height, text.height];
}

const look = () => `@media screen {
  ${holdable}[${HELD_ATTR}] {
    contain: layout size;
    contain-intrinsic-block-size: auto attr(${HELD_ATTR} type(<length>));
  }
}`;
