// The deck in a filmed page, with what its player offers to other scripts.
import { PRESENTATION_ROOT_SELECTOR } from '../../../page/format/visual-contracts.ts';
import { SKIP_ATTR } from '../../../page/slide-operations.ts';

interface SlidePlayer {
  readonly running: boolean;
  readonly autoCount: number;
  reset(): void;
  play(from: number): void;
  finishAll(): void;
}

export type FilmedSlide = HTMLElement & { __lxpMotion?: SlidePlayer };
type Stage = HTMLElement & { __lxpGo?(index: number): void; __lxpStep?(direction: number): void };

export interface FilmedDeck {
  stage: Stage;
  slides: FilmedSlide[];
  /** Those that the player turns to, in its order. */
  shown: FilmedSlide[];
}

export function filmedDeck(): FilmedDeck | null {
  const stage = document.querySelector<Stage>(PRESENTATION_ROOT_SELECTOR);
  const slides = [...(stage?.querySelectorAll<FilmedSlide>('[data-lumivex-slide]') ?? [])].filter(
    (slide) => !slide.parentElement!.closest('[data-lumivex-slide]'),
  );
  if (!stage || !slides.length) return null;
  const open = slides.filter((slide) => !slide.hasAttribute(SKIP_ATTR));
  return { stage, slides, shown: open.length ? open : slides };
}

/** Undefined in a deck that presents itself. */
export function slidePlayer(slide: FilmedSlide): SlidePlayer | undefined {
  const { LXPMotion } = window as { LXPMotion?: { playerFor(slide: Element, create: true): SlidePlayer } };
  return LXPMotion?.playerFor(slide, true);
}
