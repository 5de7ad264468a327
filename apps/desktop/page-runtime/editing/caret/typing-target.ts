/** Which element in a selected box takes the letters when somebody simply begins to type. */
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';

const NOT_TEXT =
  'img, picture, video, audio, canvas, iframe, table, form, figure, hr, [data-lx-object], [data-lx-line], [data-lumivex-card]';
const TEXT_BLOCKS = 'p, h1, h2, h3, h4, h5, h6, li, blockquote, pre, figcaption, dt, dd';
const INLINE = new Set('br span b i u s em strong a small sub sup mark code'.split(' '));

export function typingTargetIn(box: Element): Element | null {
  const shape = box.closest('[data-lx-shape]');
  if (shape) return shape.querySelector('[data-lx-shape-text]');
  if (box.closest('svg')) return null;
  if (box.matches('td, th')) return box;
  if (box.matches(NOT_TEXT) || box.querySelector(`${NOT_TEXT}, svg`)) return null;
  if (box.matches(TEXT_BLOCKS)) return box;
  const blocks = [...box.querySelectorAll(TEXT_BLOCKS)].filter((el) => !isOverlayElement(el));
  const leaves = blocks.filter((block) => !block.querySelector(TEXT_BLOCKS));
  if (leaves.length) return leaves.at(-1)!;
  const children = [...box.children].filter((child) => !isOverlayElement(child));
  return children.every((child) => INLINE.has(child.localName)) ? box : null;
}
