/** Where the words of a line stand in the window, for what is laid over the page beside them. */
import { typing } from '../../editing/session/live-typing.ts';
import { caretRect } from '../reading/caret-text.ts';
import { pixels } from './look.ts';

/** A bare caret inside the block, else null. */
export function caretIn(block: Element): Range | null {
  const selection = getSelection();
  if (!selection?.rangeCount || !selection.isCollapsed) return null;
  const range = selection.getRangeAt(0);
  return block.contains(range.startContainer) ? range : null;
}

/** The caret's rectangle. In an empty line its break stands for it, and the page is left alone. */
export function caretBox(caret: Range, block: Element): DOMRect {
  const drawn = [...caret.getClientRects()].at(-1);
  if (drawn?.height) return drawn;
  const { startContainer: node, startOffset } = caret;
  const beside =
    node instanceof Element ? [node.childNodes[startOffset], node.childNodes[startOffset - 1]] : [];
  const lineBreak = beside.find((each) => each instanceof HTMLBRElement);
  const line = (lineBreak as HTMLBRElement | undefined)?.getBoundingClientRect();
  if (line?.height) return line;
  let rect = new DOMRect();
  const measure = () => {
    rect = caretRect(caret, block);
  };
  if (typing) typing.draw(measure);
  else measure();
  return rect;
}

export interface LinePlace {
  block: HTMLElement;
  rect: DOMRect;
  /** The edges of the content, inside border and padding, in pixels of the window. */
  left: number;
  right: number;
  top: number;
  rtl: boolean;
  /** Pixels of the window for each pixel of the layout. */
  scale: number;
  style: CSSStyleDeclaration;
}

/** Of a block that goes on in the next column, the part at the given height. */
export function linePlace(block: HTMLElement, y?: number): LinePlace {
  const style = getComputedStyle(block);
  const whole = block.getBoundingClientRect();
  const parts = y === undefined ? [] : [...block.getClientRects()];
  const rect = parts.length > 1 ? (parts.find((part) => part.top <= y! && y! <= part.bottom) ?? whole) : whole;
  const scale = (block.offsetWidth && whole.width / block.offsetWidth) || 1;
  const inset = (side: 'Left' | 'Right' | 'Top') =>
    (pixels(style[`padding${side}`]) + pixels(style[`border${side}Width`])) * scale;
  return {
    block,
    rect,
    left: rect.left + inset('Left'),
    right: rect.right - inset('Right'),
    top: rect.top + inset('Top'),
    rtl: style.direction === 'rtl',
    scale: Math.abs(scale - 1) < 0.002 ? 1 : scale,
    style,
  };
}
