/** The computed styles of an element that the shell's format controls show. */
import { canvas } from '../neighbours/canvas.ts';

/**
 * Values as the browser computes them. The look of a box's words is that of its lines, where they all have the same. Beside the styles
 * there is "highlight", the colour behind the words.
 */
export function extractKeyStyles(el: Element): Record<string, string> {
  const own = getComputedStyle(el);
  const lines = canvas.boxLines(el);
  const [first, ...others] = (lines.length ? lines : [el]).map(lookOfWords);
  const styles: Record<string, string> = {};
  for (const [name, value] of Object.entries(first!))
    styles[name] = others.every((look) => look[name] === value) ? value : (own[name as 'color'] ?? '');
  styles.fontSize = canvas.sizeOnSlide(el, styles.fontSize!);
  for (const [name, property] of BOX_STYLES) styles[name] = own.getPropertyValue(property);
  return { ...styles, ...shapeStyles(el) };
}

function lookOfWords(line: Element): Record<string, string> {
  const words = aroundAllWords(line);
  const shown = getComputedStyle(words);
  const look: Record<string, string> = {};
  for (const [name, property] of TEXT_STYLES) look[name] = shown.getPropertyValue(property);
  // A line that is drawn under the whole block is none of its words'.
  const block = getComputedStyle(line);
  if (block.textDecorationLine !== 'none')
    for (const name of ['textDecoration', 'textDecorationLine'] as const) look[name] = block[name];
  return { ...look, highlight: behindWords(words, line) };
}

function behindWords(words: Element, line: Element): string {
  for (let at: Element | null = words; at && at !== line; at = at.parentElement) {
    const { backgroundColor } = getComputedStyle(at);
    if (backgroundColor !== 'rgba(0, 0, 0, 0)') return backgroundColor;
  }
  return '';
}

/** The innermost element around all words of a block: what was chosen for them stands there. The rows below a row are none of them. */
export function aroundAllWords(host: Element): Element {
  let around = host;
  for (;;) {
    const own = [...around.childNodes].filter((node) => !(node instanceof Element && node.matches('ul, ol')));
    const only = own.length === 1 ? own[0] : null;
    if (!(only instanceof Element && only.matches('span, b, strong, i, em, u, s, font, mark, code')))
      return around;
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
