/** Where the card of a tool stands: below the words that it is about, above them when there is no room. */
import { seenFoot } from '../../core/tool-kit/seen-foot.ts';
import type { PopoverPlace } from '../../core/tool-kit/tool-popover.ts';
import { uiDir } from '../../core/tool-kit/tool-strings.ts';
import { toolSize } from '../../core/tool-kit/tool-styles.ts';

/** Null once the words have left the page. */
export function placeAtText(card: HTMLElement, words: Range | Element): PopoverPlace | null {
  const isThere = words instanceof Element ? words.isConnected : words.startContainer.isConnected;
  const lines = [...words.getClientRects()];
  const first = lines[0];
  const last = lines.at(-1);
  if (!isThere || !first || !last) return null;
  const { width, height } = toolSize(card);
  const start = uiDir() === 'rtl' ? first.right - width : first.left;
  const left = Math.max(EDGE, Math.min(start, innerWidth - width - EDGE));
  const fitsBelow = last.bottom + GAP + height <= seenFoot() - EDGE;
  const top = fitsBelow ? last.bottom + GAP : Math.max(EDGE, first.top - GAP - height);
  return { left, top, origin: `${Math.round(first.left - left)}px ${fitsBelow ? '0%' : '100%'}` };
}

const EDGE = 8;
const GAP = 6;
