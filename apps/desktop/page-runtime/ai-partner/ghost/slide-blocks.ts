/** An element that a suggestion offers on a slide gets a box of its own, below the one in which the person writes. */
import type { SuggestionLine } from '#shared/page/suggestion/lines.ts';
import { runsText } from '#shared/page/suggestion/lines.ts';
import { canvas } from '../../core/neighbours/canvas.ts';
import type { Autocomplete, GhostSuggestion } from '../asking/state.ts';
import { BOX, blockBoxPlace, placeAt, SLIDE } from '../boxes/geometry.ts';
import { clearGhostBoxes, showBoxHint, showGhostBoxes } from '../boxes/ghost-boxes.ts';
import { createPendingElement } from '../pending/placeholder.ts';
import { pendingOptions } from './cards.ts';
import { boxKeyHint } from './key-hints.ts';

/** Draws the first of them as a faint box, unless it is there. */
export function drawSlideBlocks({ block }: GhostSuggestion, lines: readonly SuggestionLine[]): void {
  const key = lines
    .map((line) => [line.special?.kind, runsText(line.runs), JSON.stringify(line.special?.attrs)].join('|'))
    .join('\n');
  if (key === slideGhost) return;
  removeSlideBlocks();
  slideGhost = key;
  const slide = block.closest<HTMLElement>(SLIDE);
  const box = slide && lines[0] && slideBlockBox(lines[0], slide, block.closest<HTMLElement>(BOX));
  if (!box) return;
  showGhostBoxes({ slide }, [box]);
  showBoxHint(slide, box, boxKeyHint('toolDialogs.autocomplete.tabToAdd'));
}

export function removeSlideBlocks(): void {
  if (slideGhost) clearGhostBoxes(document);
  slideGhost = '';
}

/** The box of an element that is still to be made; null for a line that says too little. */
export function slideBlockBox(
  line: SuggestionLine,
  slide: HTMLElement,
  current: HTMLElement | null,
): HTMLElement | null {
  const options = pendingOptions(line);
  return options && boxFor(createPendingElement(document, options, true), slide, current);
}

/** A box for the element, with a place on the slide; the element itself when it is one. */
export function boxFor(el: HTMLElement, slide: HTMLElement, current: HTMLElement | null): HTMLElement {
  const box = el.matches(BOX) ? el : document.createElement('div');
  if (box !== el) {
    box.setAttribute('data-lumivex-box', '');
    box.append(el);
  }
  placeAt(box, blockBoxPlace(slide, current));
  return box;
}

/** Puts the box on the slide. Whoever calls it holds the undo step. */
export function landOnSlide({ host }: Autocomplete, box: HTMLElement, slide: HTMLElement): void {
  slide.append(box);
  canvas.stackOnTop([box]);
  host.boxesInserted([box]);
}

/** What is drawn now, told by the lines that ask for it. */
let slideGhost = '';
