/** The lines of a text as they stand on the screen. */
import { isTextLeafBlock } from '../../editing/session/text-hosts.ts';

/**
 * The lower edge of each line, in pixels of the window; the last one's is that of the text. Empty for what can't be cut
 * between its lines.
 */
export function lineEdges(el: HTMLElement): number[] {
  if (!isTextLeafBlock(el) || !CAN_BE_CUT.has(el.localName)) return [];
  const { display, breakInside, overflowY, float, position } = getComputedStyle(el);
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
  return lines.map(({ bottom }, at) => (at + 1 < lines.length ? (bottom + lines[at + 1]!.top) / 2 : end));
}

const CAN_BE_CUT = new Set(['p', 'li', 'dd', 'div', 'blockquote']);
