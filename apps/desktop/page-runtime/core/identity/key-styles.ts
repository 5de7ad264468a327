/** The computed styles of an element that the shell's format controls show. */
import { canvas } from '../neighbours/canvas.ts';

/** Values as the browser computes them. A box with one text block gives that block's text styles. */
export function extractKeyStyles(el: Element): Record<string, string> {
  const own = getComputedStyle(el);
  const textHost = (el instanceof HTMLElement && canvas.boxTextHost(el)) || el;
  const text = textHost === el ? own : getComputedStyle(textHost);
  const words = getComputedStyle(aroundAllWords(textHost));
  const styles: Record<string, string> = {};
  for (const [name, property] of TEXT_STYLES) styles[name] = words.getPropertyValue(property);
  // A line that is drawn under the whole block is none of its words'.
  if (text.textDecorationLine !== 'none')
    for (const name of ['textDecoration', 'textDecorationLine'] as const) styles[name] = text[name];
  styles.fontSize = canvas.sizeOnSlide(el, styles.fontSize!);
  for (const [name, property] of BOX_STYLES) styles[name] = own.getPropertyValue(property);
  return { ...styles, ...shapeStyles(el) };
}

/** The innermost element around all words of a block: what was chosen for them stands there. */
export function aroundAllWords(host: Element): Element {
  let around = host;
  for (;;) {
    const only = around.childNodes.length === 1 ? around.firstElementChild : null;
    if (!only?.matches('span, b, strong, i, em, u, s, font, mark, code')) return around;
    around = only;
  }
}

const TEXT_STYLES = dashed([
  'color',
  'fontSize',
  'fontFamily',
  'fontWeight',
  'fontStyle',
  'textDecoration',
  'textDecorationLine',
  'textAlign',
]);

/** The border's parts are read apart: `border` is empty when its four sides differ. */
const BOX_STYLES = dashed([
  'backgroundColor',
  'display',
  'position',
  'width',
  'height',
  'padding',
  'margin',
  'border',
  'borderColor',
  'borderWidth',
  'borderStyle',
  'borderRadius',
  'boxShadow',
  'opacity',
]);

function dashed(names: string[]): [string, string][] {
  return names.map((name) => [name, name.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`)]);
}

/** For an element that is, or lies in, a drawn shape. */
function shapeStyles(el: Element): Record<string, string> {
  const path = el.closest('[data-lx-shape]')?.querySelector(':scope > svg path');
  if (!path) return {};
  const drawn = getComputedStyle(path);
  return {
    shapeFill: drawn.fill,
    shapeStroke: drawn.stroke,
    shapeStrokeWidth: drawn.strokeWidth,
    shapeOutlineOnly: path.getAttribute('fill') === 'none' ? '1' : '',
  };
}
