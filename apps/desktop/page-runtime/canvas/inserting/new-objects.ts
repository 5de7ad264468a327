/** What the insert commands make. */
import type { CanvasRect } from '#shared/draw/canvas-geometry.ts';
import { DEFAULT_TEXT_INSET, shapeById } from '#shared/draw/shapes.ts';
import { DRAW_V1, PRESENTATION_V1, VISUAL_CONTRACT_ATTR } from '#shared/page/format/visual-contracts.ts';
import { outlineElement, SHAPE_TEXT_COLOUR } from '../lines/shape-boxes.ts';

/** A shape with room for words. The caller gives it its place. Null for a shape that there isn't. */
export function buildShapeBox(id: string): HTMLElement | null {
  const shape = shapeById(id);
  if (!shape) return null;
  const box = document.createElement('div');
  box.setAttribute('data-lx-shape', shape.id);
  box.setAttribute('role', 'img');
  box.setAttribute('aria-label', shape.label);
  box.style.position = 'relative';
  const [top, right, bottom, left] = shape.textInset ?? DEFAULT_TEXT_INSET;
  const label = document.createElement('div');
  label.setAttribute('data-lx-shape-text', '');
  label.setAttribute(
    'style',
    `position:absolute;top:${top}%;right:${right}%;bottom:${bottom}%;left:${left}%;display:flex;align-items:center;` +
      `justify-content:center;text-align:center;outline:none;color:${SHAPE_TEXT_COLOUR};` +
      'font:14px Inter,system-ui,sans-serif;overflow:hidden',
  );
  box.append(outlineElement(document, shape), label);
  return box;
}

/** An empty drawing; `look` is added to its style. */
export function buildDrawing(look = 'aspect-ratio:16/7;min-height:180px'): HTMLElement {
  const figure = document.createElement('figure');
  figure.setAttribute('data-lx-object', '');
  figure.style.margin = '0';
  const canvas = document.createElement('div');
  canvas.setAttribute(VISUAL_CONTRACT_ATTR, DRAW_V1.id);
  canvas.setAttribute('data-lx-draw', '');
  canvas.setAttribute('style', `position:relative;width:100%;${look};background:#fff`);
  figure.append(canvas);
  return figure;
}

/** An empty deck with one slide. It looks like one also on a page that doesn't know the styles of decks. */
export function buildDeck(): HTMLElement {
  const deck = document.createElement('div');
  deck.setAttribute('data-lx-object', '');
  deck.setAttribute(VISUAL_CONTRACT_ATTR, PRESENTATION_V1.id);
  deck.setAttribute('data-lumivex-presentation', '');
  deck.setAttribute('style', 'min-height:0;padding:0;margin:1em 0');
  deck.innerHTML = PRESENTATION_V1.genSkeleton!.find(({ id }) => id === 'title')!.html;
  deck.firstElementChild!.setAttribute('style', SLIDE_STYLE);
  for (const [at, box] of [...deck.querySelectorAll('[data-lumivex-box]')].entries()) {
    box.setAttribute('style', `position:absolute;${box.getAttribute('style')}`);
    const line = box.firstElementChild!;
    line.setAttribute(
      'style',
      `margin:0;color:inherit;${at ? 'font-size:2.2cqw' : 'font-size:5.6cqw;line-height:1.02'}`,
    );
    line.append(document.createElement('br'));
  }
  return deck;
}

/** A line through the middle of a canvas, from the left to the right. */
export const MIDDLE_LINE: CanvasRect = { left: 33, top: 50, width: 34, height: 0 };

const SLIDE_STYLE =
  'container-type:inline-size;position:relative;width:100%;aspect-ratio:16/9;margin:0;overflow:hidden;border-radius:4px;' +
  'background:#0c2f2b;color:#fff;font-family:Inter,system-ui,sans-serif';
