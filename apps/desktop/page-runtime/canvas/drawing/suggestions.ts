/** A shape that could come next after the picked one: asked for after a moment, and shown pale where it would stand. */

import { shapeById } from '#shared/draw/shapes.ts';
import { LINE_ATTRS } from '#shared/page/format/drawing-values.ts';
import { oneLine } from '#shared/text/one-line.ts';
import { chromeElement } from '../../core/frame/runtime-chrome.ts';
import { getOrAssignElementId } from '../../core/identity/element-ids.ts';
import { aiPartner } from '../../core/neighbours/ai-partner.ts';
import { connectShapesOf } from '../lines/links.ts';
import { GHOST_KIND, placeNext } from '../lines/next-shape.ts';
import { buildDrawShape, labelOf } from '../lines/shape-boxes.ts';
import { drawing, type NextShape } from './open-drawing.ts';

/** Drops what is suggested, and asks what could follow the shape. Lines and pictures are followed by nothing. */
export function scheduleSuggestion(picked: HTMLElement | null): void {
  // Also stops the waiting timer, so picking one shape and then another within 700 ms asks only
  // about the second.
  dropSuggestion();
  if (!picked || !labelOf(picked) || !aiPartner.canAskDiagram()) return;
  timer = window.setTimeout(() => void suggestAfter(picked), ASKS_AFTER_MS);
}

export function dropSuggestion(): void {
  clearTimeout(timer);
  drawing.suggestion = null;
  // The pale shape is found by its overlay kind, so no reference to it has to be kept.
  drawing.canvas?.querySelector(`[data-veskarune-overlay="${GHOST_KIND}"]`)?.remove();
}

const ASKS_AFTER_MS = 700;
const TEXT_LETTERS = 1500;

/**
 * Keeps its number after it has fired, which lets a running question see whether a newer one was
 * scheduled.
 */
let timer = 0;

async function suggestAfter(shape: HTMLElement): Promise<void> {
  const { canvas } = drawing;
  // The place is looked for before asking: where there is none, no question is sent.
  const place = canvas && placeNext(canvas, shape);
  if (!canvas || !place) return;
  const asked = timer;
  try {
    const next = await aiPartner.askDiagram('next', {
      shapes: connectShapesOf(canvas, getOrAssignElementId),
      links: linksOf(canvas),
      picked: getOrAssignElementId(shape),
      text: oneLine(document.body.textContent ?? '').slice(0, TEXT_LETTERS),
    });
    // While the answer was awaited, another question may have been scheduled, the drawing closed
    // or changed, or something else picked. The answer then belongs to a state that is gone.
    const isLate = asked !== timer || drawing.canvas !== canvas || drawing.picked !== shape;
    if (isLate || typeof next?.label !== 'string' || typeof next.shape !== 'string') return;
    // The answer may name a shape that doesn't exist; its label is kept and a rounded rectangle is
    // used.
    const s = { label: next.label, shape: shapeById(next.shape) ? next.shape : 'round-rectangle' };
    drawing.suggestion = { for: shape, at: place, s };
    showGhost(canvas, drawing.suggestion);
  } catch {
    // Nothing is suggested then.
  }
}

/**
 * Takes only lines directly in the canvas that name both ends. A line with one loose end is left
 * out, which is also why neither attribute can be null.
 */
function linksOf(canvas: Element): { from: string; to: string }[] {
  return [...canvas.querySelectorAll(`:scope > [${LINE_ATTRS.fromEl}][${LINE_ATTRS.toEl}]`)].map((line) => ({
    from: line.getAttribute(LINE_ATTRS.fromEl)!,
    to: line.getAttribute(LINE_ATTRS.toEl)!,
  }));
}

function showGhost(canvas: HTMLElement, { at, s }: NextShape): void {
  const shape = buildDrawShape(canvas, s.shape, at);
  if (!shape) return;
  labelOf(shape)!.textContent = s.label;
  const ghost = chromeElement('div', GHOST_KIND);
  // Covers the whole drawing but lets presses through to the shapes below.
  ghost.style.cssText = 'position:absolute;inset:0;opacity:.4;pointer-events:none';
  // It is no shape of the drawing yet.
  shape.removeAttribute('data-lx-shape');
  ghost.append(shape);
  canvas.append(ghost);
}
