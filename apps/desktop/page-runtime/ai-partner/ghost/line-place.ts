/** Where the words of a line stand in the window, for what is laid over the page beside them. */
import { pixels } from './look.ts';

/** A bare caret inside the block, else null. */
export function caretIn(block: Element): Range | null {
  const selection = getSelection();
  if (!selection?.rangeCount || !selection.isCollapsed) return null;
  const range = selection.getRangeAt(0);
  return block.contains(range.startContainer) ? range : null;
}

/** The caret's rectangle. Nothing is put into the page to find it: that would be taken for an edit. */
export function caretBox(caret: Range, block: HTMLElement): DOMRect {
  const drawn = [...caret.getClientRects()].at(-1);
  if (drawn?.height) return drawn;
  const { startContainer: node, startOffset } = caret;
  const [before, after] = [node.childNodes[startOffset - 1], node.childNodes[startOffset]];
  const lineBreak = [after, before].find((each) => each instanceof HTMLBRElement);
  const rect = endOf(before) ?? (lineBreak as HTMLBRElement | undefined)?.getBoundingClientRect();
  if (rect?.height) return rect;
  const { left, right, top, rtl, scale, style } = linePlace(block);
  const size = (pixels(style.lineHeight) || pixels(style.fontSize) * 1.2) * scale;
  return new DOMRect(rtl ? right : left, top, 0, size);
}

/** The place right behind the last letter of a node. */
function endOf(node: Node | undefined): DOMRect | null {
  let last = node;
  while (last?.lastChild) last = last.lastChild;
  if (!(last instanceof Text) || !last.length) return null;
  const end = document.createRange();
  end.setStart(last, last.length);
  return end.getClientRects()[0] ?? null;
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

/** Of a block that goes on in the next column, the part with the caret. */
export function linePlace(block: HTMLElement, caret?: DOMRect): LinePlace {
  const style = getComputedStyle(block);
  const whole = block.getBoundingClientRect();
  const parts = caret ? [...block.getClientRects()] : [];
  const holdsCaret = (part: DOMRect) =>
    part.left <= caret!.right + 1 &&
    caret!.left <= part.right + 1 &&
    part.top <= caret!.bottom &&
    caret!.top <= part.bottom;
  const rect = parts.length > 1 ? (parts.find(holdsCaret) ?? whole) : whole;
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
