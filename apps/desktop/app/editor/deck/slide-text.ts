// The words of a slide's boxes, and whether they have the room that they need.
import { MOTION_ATTR } from '#shared/motion/steps.ts';
import { TRANSITION_ATTR } from '#shared/motion/transitions.ts';
import { NOTES_ATTR } from '#shared/page/speaker-notes.ts';
import { oneLine } from '#shared/text/one-line.ts';

const BLOCKS =
  /^(?:h[1-6]|p|ul|ol|li|dl|dt|dd|blockquote|pre|table|caption|tr|figure|figcaption|div|section|article|br)$/;
const UNREAD = `script, style, svg, [aria-hidden="true"], [${NOTES_ATTR}]`;
const MEDIA = 'img, svg, video, canvas, iframe, picture, [data-lx-shape], [data-lx-line]';

/** The lines of text in a box, without empty ones. The cells of a table's row are one line. */
export function boxLines(box: Element): string[] {
  return textIn(box)
    .split('\n')
    .map((line) => oneLine(line))
    .filter(Boolean);
}

function textIn(el: Element): string {
  const parts = Array.from(el.childNodes, (node) => {
    if (node instanceof Text) return node.data.replace(/\s+/g, ' ');
    if (!(node instanceof Element) || node.matches(UNREAD)) return '';
    const text = node.matches(FORMULA) ? formulaIn(node) : textIn(node);
    if (BLOCKS.test(node.localName)) return `\n${text}\n`;
    return node.matches('td + td, th + td, td + th, th + th') && text.trim() ? ` · ${text.trim()}` : text;
  });
  return parts.join('');
}

const FORMULA = '[data-lx-equation], math';

/** As its source, which pages draw again. What is drawn holds each sign twice. */
function formulaIn(el: Element): string {
  const tex = el.getAttribute('data-lx-tex') || el.querySelector('annotation')?.textContent;
  return tex ? `\\(${oneLine(tex)}\\)` : textIn(el);
}

/** Everything that a slide says, to find it by. */
export function slideWords(slide: Element): string {
  const boxes = [...slide.querySelectorAll('[data-lumivex-box]')];
  return (boxes.length ? boxes : [slide]).flatMap(boxLines).join(' ');
}

/** Whether it holds more than words: pictures, recordings, a quiz, or boxes that move. */
export function hasMoreThanWords(slide: Element): boolean {
  const isMoving = slide.hasAttribute(TRANSITION_ATTR) || slide.querySelector(`[${MOTION_ATTR}]`) !== null;
  return isMoving || [...slide.querySelectorAll(`${MEDIA}, audio, form`)].some((el) => !el.closest(FORMULA));
}

const NEAR_PX = 2;
const LEAST_SLIDE_PX = 8;
/** Of the smaller of two boxes, in both directions. */
const MOST_OVERLAP = 0.35;

/** False when text of the drawn slide lies over other text or runs out of the slide. */
export function slideTextFits(root: ParentNode | null | undefined): boolean {
  try {
    const slide = root?.querySelector('[data-lumivex-slide]');
    const frame = slide?.getBoundingClientRect();
    if (!slide || !frame || frame.width < LEAST_SLIDE_PX || frame.height < LEAST_SLIDE_PX) return true;
    const worded = [...slide.querySelectorAll('[data-lumivex-box]')].filter(
      (box) => box.textContent!.trim() && !box.querySelector(MEDIA),
    );
    const boxes = worded.map((box) => box.getBoundingClientRect());
    // Layouts give boxes a height, and the words go on below it.
    const runsOut = [...boxes, ...worded.flatMap(placesOfWords)].some(
      ({ bottom }) => bottom > frame.bottom + NEAR_PX,
    );
    return !runsOut && !boxes.some((box, index) => boxes.slice(index + 1).some((other) => collide(box, other)));
  } catch {
    return true;
  }
}

function placesOfWords(box: Element): DOMRect[] {
  const texts = document.createTreeWalker(box, NodeFilter.SHOW_TEXT);
  const places: DOMRect[] = [];
  const range = document.createRange();
  while (texts.nextNode()) {
    if (!/\S/.test((texts.currentNode as Text).data)) continue;
    range.selectNode(texts.currentNode);
    places.push(range.getBoundingClientRect());
  }
  return places;
}

function collide(a: DOMRect, b: DOMRect): boolean {
  const width = Math.min(a.right, b.right) - Math.max(a.left, b.left);
  const height = Math.min(a.bottom, b.bottom) - Math.max(a.top, b.top);
  if (width <= NEAR_PX || height <= NEAR_PX) return false;
  const smaller = { width: Math.min(a.width, b.width), height: Math.min(a.height, b.height) };
  if (smaller.width <= 0 || smaller.height <= 0) return false;
  return width > MOST_OVERLAP * smaller.width && height > MOST_OVERLAP * smaller.height;
}
