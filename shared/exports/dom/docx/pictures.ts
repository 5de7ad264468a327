// What can't be written as text goes into a document as a picture. The walk only marks it; the program's own process takes
// the pictures afterwards.
import { oneLine } from '../../../text/one-line.ts';
import type { DocxParagraph, DocxRun } from '../../docx-model.ts';
import {
  isAffordance,
  isComposedVisual,
  isFormField,
  isInlinePicture,
  isLow,
  visible,
} from './element-tests.ts';
import { LINKED, linkOf } from './runs.ts';
import type { Walk } from './walk.ts';

export function isPicture({ args }: Walk, element: Element): boolean {
  return (
    args.rasterTags.includes(element.localName) ||
    args.rasterSelectors.some((selector) => element.matches(selector)) ||
    isComposedVisual(element, args) ||
    isAffordance(element, args) ||
    isFormField(element, args)
  );
}

/** A sign beside words stays there, also where a flexible box has made a block of it. */
export function standsInLine(element: Element): boolean {
  if (isInlinePicture(element)) return true;
  const around = element.parentElement && getComputedStyle(element.parentElement).display;
  return /flex|grid/.test(around ?? '') && isLow(element);
}

export function pictureRun(walk: Walk, element: Element): DocxRun {
  const { width, height } = element.getBoundingClientRect();
  const alt = spokenFor(element);
  const linked = element.closest(LINKED);
  const link = linked ? linkOf(linked) : '';
  return {
    text: '',
    imageRef: refOf(walk, element),
    imageW: width,
    imageH: height,
    ...(alt && { alt }),
    ...(link && { link }),
  };
}

export function emitPicture(walk: Walk, shown: Element): void {
  const element = shown.matches(DRAWN) ? drawingOf(walk, shown) : shown;
  if (!element) return;
  const float = sideOf(element);
  if (float) {
    walk.floating.push({ ...pictureRun(walk, element), float });
    return;
  }
  const align = placeOf(element);
  const { lead, within } = walk;
  walk.lead = {};
  walk.out.push({
    kind: 'paragraph',
    runs: [pictureRun(walk, element)],
    ...(align && { align }),
    ...within,
    ...lead,
  });
}

/** Where words flow around a picture. One with a caption keeps that below it, and stands alone. */
function sideOf(element: Element): 'left' | 'right' | undefined {
  const figure = element.closest('figure');
  if (figure?.querySelector('figcaption')) return undefined;
  const { float } = getComputedStyle(figure ?? element);
  const around = (figure ?? element).parentElement?.getBoundingClientRect().width ?? 0;
  const isNarrow = element.getBoundingClientRect().width <= around * 0.6;
  return isNarrow && (float === 'left' || float === 'right') ? float : undefined;
}

const DRAWN = '[data-lx-shape], [data-lx-line]';
const drawings = new WeakMap<Element, Element>();

/** Shapes and lines that are placed beside each other are one drawing: null for all but the first of them. */
function drawingOf({ args: { refAttr } }: Walk, element: Element): Element | null {
  const around = element.parentElement!;
  const parts = [...around.children].filter((child) => child.matches(DRAWN) && visible(child));
  if (parts.length < 2) return element;
  if (parts[0] !== element) return null;
  const known = drawings.get(around);
  if (known) return known;
  const frame = document.createElement('div');
  around.append(frame);
  frame.style.cssText = 'position:absolute;left:0;top:0;pointer-events:none';
  const origin = frame.getBoundingClientRect();
  const boxes = parts.map((part) => part.getBoundingClientRect());
  const [left, top] = [Math.min(...boxes.map((box) => box.left)), Math.min(...boxes.map((box) => box.top))];
  frame.style.left = `${left - origin.left}px`;
  frame.style.top = `${top - origin.top}px`;
  frame.style.width = `${Math.max(...boxes.map(({ right }) => right)) - left}px`;
  frame.style.height = `${Math.max(...boxes.map(({ bottom }) => bottom)) - top}px`;
  frame.setAttribute(
    'aria-label',
    parts
      .map((part) => part.textContent?.trim())
      .filter(Boolean)
      .join(', '),
  );
  frame.setAttribute('data-veskarune-overlay', 'drawing');
  // The words in the shapes are part of the picture.
  for (const part of parts) part.setAttribute(refAttr, 'part');
  drawings.set(around, frame);
  return frame;
}

function refOf(walk: Walk, element: Element): string {
  const { refAttr } = walk.args;
  // A photo needs fewer pixels than what is drawn in lines and letters.
  const isPhoto = element instanceof HTMLImageElement && !/\.svg\b|^data:image\/svg/i.test(element.currentSrc);
  const known = element.getAttribute(refAttr);
  const ref = known ?? `${isPhoto ? 'photo' : 'drawn'}-${++walk.marked}`;
  if (!walk.rasterRefs.includes(ref)) walk.rasterRefs.push(ref);
  // Of a picture that never arrived there is nothing to take, and it is missed.
  const isLost = element instanceof HTMLImageElement && !element.naturalWidth;
  if (!known && !isLost) element.setAttribute(refAttr, ref);
  return ref;
}

const LONGEST_ALT = 400;

/** What a picture says to those who can't see it. */
export function spokenFor(element: Element): string {
  const named = element.getAttribute('alt') ?? element.getAttribute('aria-label');
  const said =
    named ??
    element.querySelector(':scope > title')?.textContent ??
    (element as HTMLInputElement).placeholder ??
    (element.matches('a, button, [role="button"], [data-lx-draw]') ? (element.textContent ?? '') : '');
  return oneLine(said).slice(0, LONGEST_ALT);
}

/** Where a picture stands in the width of the text around it. Its figure may be no wider than itself. */
function placeOf(element: Element): DocxParagraph['align'] {
  const text = (element.closest('figure') ?? element).parentElement;
  if (!text) return undefined;
  const around = text.getBoundingClientRect();
  const { left, right } = element.getBoundingClientRect();
  const style = getComputedStyle(text);
  const before = left - around.left - Number.parseFloat(style.paddingLeft);
  const behind = around.right - right - Number.parseFloat(style.paddingRight);
  if (before < 12) return undefined;
  return Math.abs(before - behind) < Math.max(8, before * 0.1)
    ? 'center'
    : before > behind
      ? 'right'
      : undefined;
}
