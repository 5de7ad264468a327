// The copy of a deck that a film shows: its slides in the film's order, and boxes that come in as they are spoken of.

import { MOTION_ATTR } from '#shared/motion/steps.ts';
import { TRANSITION_ATTR } from '#shared/motion/transitions.ts';
import { SLIDE_NUMBER_ATTR, VIDEO_ID_ATTR } from '#shared/motion/video/page-routines.ts';
import type { ClickBuild } from '#shared/motion/video/timeline.ts';
import { SKIP_ATTR } from '#shared/page/slide-operations.ts';
import {
  append,
  detach,
  elementsIn,
  isEl,
  parsePage,
  writtenPage,
} from '../../page-writing/source/page-tree.ts';

export interface RenderPlan {
  /** The numbers of the slides that are shown. */
  order: readonly number[];
  suggested: readonly (readonly [slide: number, builds: readonly ClickBuild[]])[];
  transitions?: readonly (readonly [slide: number, transition: string])[];
}

/**
 * Expects html from prepareSource: slides are found by their number attribute and boxes by their
 * id. The html itself isn't changed; the copy is written from a parsed tree.
 */
export function deckRenderCopy(html: string, { order, suggested, transitions = [] }: RenderPlan): string {
  const page = parsePage(html);
  const slides = new Map(
    elementsIn(page, `[data-lumivex-slide][${SLIDE_NUMBER_ATTR}]`).map((slide) => [
      Number(slide.attribs[SLIDE_NUMBER_ATTR]),
      slide,
    ]),
  );
  const [first] = slides.values();
  // Without a numbered slide there is nothing to arrange, and the page goes back untouched.
  if (!first?.parent) return html;
  const stage = first.parent;
  // Unknown numbers vanish and the Set keeps a repeated one once, at its first place.
  const shown = new Set(order.flatMap((number) => slides.get(number) ?? []));
  // Every slide is taken out and marked as skipped first. Those shown then lose the mark, even if
  // the source had set it, and the others follow them in their old order.
  for (const slide of slides.values()) {
    detach(slide);
    slide.attribs[SKIP_ATTR] = '';
  }
  for (const slide of shown) {
    delete slide.attribs[SKIP_ATTR];
    append(stage, slide);
  }
  for (const slide of slides.values()) if (!shown.has(slide)) append(stage, slide);

  for (const [number, builds] of suggested) {
    const slide = slides.get(number);
    if (!slide) continue;
    const boxes = new Map(
      elementsIn(slide, `[${VIDEO_ID_ATTR}]`).map((box) => [box.attribs[VIDEO_ID_ATTR], box]),
    );
    const steps = new Map<string, string[]>();
    // Sorted in a copy, as the plan is readonly. Step numbers run through the whole slide, not
    // through one box, and a build whose box is missing still uses one up.
    for (const [index, build] of [...builds].sort(byFirstPhrase).entries()) {
      const { boxId, effect, ms, byParagraph } = build;
      const step = `${effect} click ${Math.round(ms)}ms${byParagraph ? ' by-paragraph' : ''} #${index + 1}`;
      steps.set(boxId, [...(steps.get(boxId) ?? []), step]);
    }
    // A box can come in at one click and be stressed at another.
    for (const [id, own] of steps) {
      const box = boxes.get(id);
      // The joined steps replace any motion that the box had before.
      if (box && isEl(box)) box.attribs[MOTION_ATTR] = own.join('; ');
    }
  }
  for (const [number, transition] of transitions) {
    const slide = slides.get(number);
    // A transition that the deck already has wins over the suggested one.
    if (slide) slide.attribs[TRANSITION_ATTR] ??= transition;
  }
  return writtenPage(page);
}

export function byFirstPhrase(one: ClickBuild, other: ClickBuild): number {
  // A build without phrases sorts as if it went with phrase 0; equal ones keep their order, since
  // the sort is stable.
  return (one.phrases[0] ?? 0) - (other.phrases[0] ?? 0);
}
