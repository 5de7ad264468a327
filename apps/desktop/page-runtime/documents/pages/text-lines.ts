/** The lines of a text as they stand on the screen. */
import { isTextLeafBlock } from '../../editing/session/text-hosts.ts';

/**
 * The lower edge of each line, in pixels of the window; the last one's is that of the text. Empty for what can't be cut
 * between its lines.
 */
export function lineEdges(el: HTMLElement): number[] {
  if (!isTextLeafBlock(el) || !CAN_BE_CUT.has(el.localName)) return [];
  const style = getComputedStyle(el);
  const { display, breakInside, overflowY, float, position } = style;
  const isBare = Number.parseFloat(style.paddingBottom) + Number.parseFloat(style.borderBottomWidth) === 0;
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
  const end = el.getBoundingClientRect().bottom;
  // As much as there is below the words of the last line is below those of the others, which may be less than above them.
  const below = end - (lines.at(-1)?.bottom ?? end);
  return lines.map(({ bottom }, at) => {
    const next = lines[at + 1];
    if (!next) return end;
    return isBare && below <= next.top - bottom ? bottom + below : (bottom + next.top) / 2;
  });
}

const CAN_BE_CUT = new Set(['p', 'li', 'dd', 'div', 'blockquote']);
