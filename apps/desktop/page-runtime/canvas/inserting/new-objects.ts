/** What the insert commands make. */
import { DEFAULT_TEXT_INSET, shapeById } from '#shared/draw/shapes.ts';
import { DRAW_V1, VISUAL_CONTRACT_ATTR } from '#shared/page/format/visual-contracts.ts';
import { i18n } from '../../core/frame/frame-strings.ts';
import { outlineElement, SHAPE_TEXT_COLOUR } from '../lines/shape-boxes.ts';

/** A shape with room for words of that size. The caller gives it its place. Null for a shape that there isn't. */
export function buildShapeBox(id: string, textSize = '14px'): HTMLElement | null {
  const shape = shapeById(id);
  if (!shape) return null;
  const box = document.createElement('div');
  box.setAttribute('data-lx-shape', shape.id);
  box.setAttribute('role', 'img');
  box.setAttribute('aria-label', shape.label);
  box.setAttribute('style', 'position:relative');
  const [top, right, bottom, left] = shape.textInset ?? DEFAULT_TEXT_INSET;
  const label = document.createElement('div');
  label.setAttribute('data-lx-shape-text', '');
  label.setAttribute(
    'style',
    `position:absolute;top:${top}%;right:${right}%;bottom:${bottom}%;left:${left}%;display:flex;align-items:center;` +
      `justify-content:center;text-align:center;outline:none;color:${SHAPE_TEXT_COLOUR};` +
      `font:${textSize} Inter,system-ui,sans-serif;overflow:hidden`,
  );
  box.append(outlineElement(document, shape), label);
  return box;
}

/** An empty drawing; `look` is added to its style. */
export function buildDrawing(look = 'aspect-ratio:16/7;min-height:180px'): HTMLElement {
  const figure = document.createElement('figure');
  figure.setAttribute('data-lx-object', '');
  figure.setAttribute('style', 'margin:0');
  const canvas = document.createElement('div');
  canvas.setAttribute(VISUAL_CONTRACT_ATTR, DRAW_V1.id);
  canvas.setAttribute('data-lx-draw', '');
  canvas.setAttribute('style', `position:relative;width:100%;${look};background:#fff`);
  figure.append(canvas);
  return figure;
}

/**
 * An empty slide as a block of its page. It carries no marks of a deck: a page that holds them is a deck itself. Its boxes
 * are placed all the same, because it looks like a slide.
 */
export function buildDeck(): HTMLElement {
  const deck = document.createElement('figure');
  deck.setAttribute('data-lx-object', '');
  deck.setAttribute('style', 'margin:1em 0;container-type:inline-size');
  const slide = document.createElement('div');
  slide.setAttribute(
    'style',
    'position:relative;width:100%;aspect-ratio:16/9;overflow:hidden;border:1px solid rgba(128,128,128,.35);' +
      'border-radius:4px;background:#fff;color:#1f2937',
  );
  const lines = [
    ['h2', 'left:6%;top:34%;width:88%;height:20%', 'font-size:6cqw;line-height:1.1'],
    ['p', 'left:6%;top:58%;width:88%;height:12%', 'font-size:2.6cqw;line-height:1.4'],
  ] as const;
  for (const [tag, place, size] of lines) {
    const box = document.createElement('div');
    box.setAttribute('style', `position:absolute;${place}`);
    const line = document.createElement(tag);
    line.setAttribute('style', `margin:0;color:inherit;${size}`);
    line.dataset.lxPlaceholder = i18n(tag === 'h2' ? 'deckPlaceholderTitle' : 'deckPlaceholderBody');
    line.append(document.createElement('br'));
    box.append(line);
    slide.append(box);
  }
  deck.append(slide);
  return deck;
}
