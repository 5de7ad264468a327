/** The lines of a text as they stand on the screen. */
import { isTextLeafBlock } from '../../editing/session/text-hosts.ts';

/**
 * The lower edge of each line, from the top of a text of this height; the last one's is that of the text. Empty for what can't
 * be cut between its lines.
 */
export function lineEdges(el: HTMLElement, height: number): number[] {
  if (!isTextLeafBlock(el) || !CAN_BE_CUT.has(el.localName)) return [];
  const style = getComputedStyle(el);
  const { display, breakInside, overflowY, float, position } = style;
  const isPlain = display === 'block' || display === 'list-item';
  if (
    !isPlain ||
    breakInside !== 'auto' ||
    overflowY !== 'visible' ||
    float !== 'none' ||
    position === 'absolute'
  )
    return [];
  const text = document.createRange();
  text.selectNodeContents(el);
  const lines: { top: number; bottom: number }[] = [];
  for (const { top, bottom } of text.getClientRects()) {
    const last = lines.at(-1);
    const overlap = last ? Math.min(last.bottom, bottom) - Math.max(last.top, top) : 0;
    if (last && overlap > Math.min(last.bottom - last.top, bottom - top) / 2) {
      last.top = Math.min(last.top, top);
      last.bottom = Math.max(last.bottom, bottom);
    } else if (bottom > top) lines.push({ top, bottom });
  }
  if (!lines.length) return [];
  const box = el.getBoundingClientRect();
  const scale = box.height / height || 1;
  const down = (y: number) => (y - box.top) / scale;
  const pixels = (length: string) => Number.parseFloat(length) || 0;
  const from = pixels(style.paddingTop) + pixels(style.borderTopWidth);
  const to = height - pixels(style.paddingBottom) - pixels(style.borderBottomWidth);
  // As much as there is below the words of the last line is below those of the others, which may be less than above them.
  const below = to - down(lines.at(-1)!.bottom);
  return lines.map(({ bottom }, at) => {
    const next = lines[at + 1];
    if (!next) return height;
    const between = (next.top - bottom) / scale;
    const edge = down(bottom) + (below <= between ? below : between / 2);
    const ifAllAreAlike = from + ((to - from) * (at + 1)) / lines.length;
    return Math.abs(edge - ifAllAreAlike) < ROUNDING ? ifAllAreAlike : edge;
  });
}

/** Far down in a long text, the browser tells the places of lines no better. */
const ROUNDING = 0.2;

const CAN_BE_CUT = new Set(['p', 'li', 'dd', 'div', 'blockquote']);
