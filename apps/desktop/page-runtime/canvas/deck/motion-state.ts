/** Reads how the slide on stage moves, for the shell's motion panel. Reading changes nothing on the page. */

import type { BoxKind, DeckMotionState, MotionItem } from '#shared/motion/deck-motion.ts';
import { paragraphsIn } from '#shared/motion/dom/paragraphs.ts';
import { MOTION_ATTR, parseMotionSteps, slideMotionSequence } from '#shared/motion/steps.ts';
import {
  parseMotionTransition,
  serializeMotionTransition,
  TRANSITION_ATTR,
} from '#shared/motion/transitions.ts';
import { oneLine } from '#shared/text/one-line.ts';

/** What the motion panel's side of the frame needs to know of the deck. */
export interface DeckMotionDeps {
  slides(): HTMLElement[];
  /** The index of the slide that the person is looking at. */
  activeIndex(): number;
  /** The id of an element, which gets one when it has none. */
  elementId(el: Element): string;
  selectedBoxes(): HTMLElement[];
  findById(id: string): HTMLElement | null;
  send: typeof import('../../core/frame/host-link.ts').postToHost;
  warn(...words: unknown[]): void;
}

export const BOX = '[data-lumivex-box]';

export function readMotionState(deps: DeckMotionDeps): DeckMotionState {
  const slides = deps.slides();
  // With no slides the index comes out as -1, which finds nothing and leads to the empty state
  // below. Otherwise it is held inside the deck: with two slides, an index of 5 reads slide 1.
  const slideIndex = Math.min(slides.length - 1, Math.max(0, deps.activeIndex()));
  const slide = slides[slideIndex];
  if (!slide) return { ...NO_SLIDES };
  const transition = transitionOf(slide);
  // Transitions are compared as they are written back after parsing, so two spellings of the same
  // one, such as "fade 600ms" and "fade", don't count as different.
  const own = serializeMotionTransition(transition);
  return {
    present: true,
    slideIndex,
    slideId: deps.elementId(slide),
    slideCount: slides.length,
    slideIds: slides.map((one) => deps.elementId(one)),
    playable: document.documentElement.getAttribute('data-lxp-motion-ready') === '1',
    transition,
    othersDiffer: slides.some((other) => serializeMotionTransition(transitionOf(other)) !== own),
    items: sequenceOf(slide).map(({ key: box, stepIndex, step }): MotionItem => {
      // The place in the list already tells the playing order, so the number is left out of what
      // is sent.
      const { order: _, ...told } = step;
      const elementId = deps.elementId(box);
      const paragraphs = paragraphsOf(box);
      // The id joins the element and the zero-based place of the step in its box: "a:1" is the
      // second step of "a". `hover` cuts it at the first colon, so an element id with a colon in
      // it would not be found again.
      return { id: `${elementId}:${stepIndex}`, elementId, stepIndex, ...describe(box), ...told, paragraphs };
    }),
    selected: deps
      .selectedBoxes()
      .filter((box) => slide.contains(box))
      .map((box) => ({
        elementId: deps.elementId(box),
        ...describe(box),
        animated: box.hasAttribute(MOTION_ATTR),
      })),
  };
}

/** The steps of a slide's boxes, in the order in which they play. */
export function sequenceOf(slide: HTMLElement): ReturnType<typeof slideMotionSequence<HTMLElement>> {
  const boxes = [...slide.querySelectorAll<HTMLElement>(`[${MOTION_ATTR}]`)];
  return slideMotionSequence(
    boxes.map((key) => ({ key, steps: parseMotionSteps(key.getAttribute(MOTION_ATTR)) })),
  );
}

/**
 * The order of the checks decides. A line stays a line even with words in it, a chart wins over
 * its caption, and a picture counts only where there are no words.
 */
export function kindOf(box: Element): BoxKind {
  const hasText = Boolean(box.textContent?.trim());
  if (box.hasAttribute('data-lx-line')) return 'line';
  if (box.hasAttribute('data-lx-shape')) return hasText ? 'text' : 'shape';
  if (box.querySelector('canvas, [data-lx-viz], [data-lx-chart]')) return 'chart';
  if (hasText) return 'text';
  return box.querySelector('img, picture, video, svg') ? 'picture' : 'box';
}

export function paragraphsOf(box: Element): number {
  return paragraphsIn(box).length;
}

const LABEL_LENGTH = 40;

/**
 * Callers get a shallow copy, so the two lists in it are shared between all answers and must not
 * be written to.
 */
const NO_SLIDES: DeckMotionState = {
  present: false,
  slideIndex: 0,
  slideId: '',
  slideCount: 0,
  slideIds: [],
  playable: false,
  transition: null,
  othersDiffer: false,
  items: [],
  selected: [],
};

function transitionOf(slide: Element) {
  return parseMotionTransition(slide.getAttribute(TRANSITION_ATTR));
}

function describe(box: Element): { label: string; kind: BoxKind } {
  // The first list that isn't empty names the box: its paragraphs, else its table cells, else the
  // box as a whole. The last list has one entry at all times, so something is found.
  const parts = [paragraphsIn(box), [...box.querySelectorAll('th, td')], [box]].find(({ length }) => length)!;
  const words = oneLine(parts.map((el) => el.textContent).join(' '));
  const label = words || box.querySelector('img[alt]')?.getAttribute('alt') || '';
  // Spreading cuts between code points, so an emoji at the limit isn't split into half a pair. The
  // cut may fall just behind a space, hence the trim.
  return { label: [...label].slice(0, LABEL_LENGTH).join('').trim(), kind: kindOf(box) };
}
