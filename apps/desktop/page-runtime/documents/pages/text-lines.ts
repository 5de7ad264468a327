/** The lines of a text as they stand on the screen. */
import { mayBeCut } from '#shared/documents/dom/flow-units.ts';
import { isTextLeafBlock } from '../../editing/session/text-hosts.ts';

/**
 * The lower edge of each line, from the top of a text of this height; the last one's is that of the text. Empty for what can't
 * be cut between its lines.
 */
export function lineEdges(el: HTMLElement, height: number): number[] {
  if (!isTextLeafBlock(el) || !mayBeCut(el)) return [];
  const style = getComputedStyle(el);
  const text = document.createRange();
  text.selectNodeContents(el);
  const lines = joined(text.getClientRects());
  if (!lines.length) return [];
  const box = el.getBoundingClientRect();
  const scale = box.height / height || 1;
  const down = (y: number) => (y - box.top) / scale;
  const from = pixels(style.paddingTop) + pixels(style.borderTopWidth);
  const to = height - pixels(style.paddingBottom) - pixels(style.borderBottomWidth);
  const each = (to - from) / lines.length;
  const offsets = lines.map(({ bottom }, at) => down(bottom) - at * each);
  const areAlike = Math.max(...offsets) - Math.min(...offsets) < ROUNDING;
  const edges = areAlike ? lines.map((_, at) => from + (at + 1) * each) : lineBoxes(el, scale).map(down);
  edges[edges.length - 1] = height;
  return edges;
}

/** Far down in a long text, the browser tells the places of lines no better. */
const ROUNDING = 0.2;

interface Line {
  top: number;
  bottom: number;
  /** The lower edge of its highest letters with the space that belongs to them. */
  edge?: number;
}

/** Puts together what stands side by side. */
function joined(parts: Iterable<Line>): Line[] {
  const lines: Line[] = [];
  for (const { top, bottom, edge = bottom } of parts) {
    const last = lines.at(-1);
    const overlap = last ? Math.min(last.bottom, bottom) - Math.max(last.top, top) : 0;
    if (last && overlap > Math.min(last.bottom - last.top, bottom - top) / 2) {
      last.top = Math.min(last.top, top);
      last.bottom = Math.max(last.bottom, bottom);
      last.edge = Math.max(last.edge!, edge);
    } else if (bottom > top) lines.push({ top, bottom, edge });
  }
  return lines;
}

/** The lower edges of lines that are not as high as each other, in pixels of the window. */
function lineBoxes(el: HTMLElement, scale: number): number[] {
  const parts: Line[] = [];
  const range = document.createRange();
  const addPartsOf = (parent: Element) => {
    const lineHeight = pixels(getComputedStyle(parent).lineHeight);
    for (const node of parent.childNodes) {
      if (node instanceof Text) {
        range.selectNodeContents(node);
        for (const { top, bottom, height } of range.getClientRects()) {
          // Half of the space is above the letters, in whole pixels.
          const space = lineHeight - height / scale;
          const edge = lineHeight ? bottom + (space - Math.floor(space / 2)) * scale : bottom;
          parts.push({ top, bottom, edge });
        }
      } else if (node instanceof Element) {
        if (/^(?:inline|contents)$/.test(getComputedStyle(node).display)) addPartsOf(node);
        // Stands in its line as one piece: a formula has parts above each other.
        else parts.push(node.getBoundingClientRect());
      }
    }
  };
  addPartsOf(el);
  return joined(parts).map(({ edge }) => edge!);
}

function pixels(length: string): number {
  return Number.parseFloat(length) || 0;
}
