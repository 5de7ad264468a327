/** Beside the caret while something that the person asked for is on its way. */

import { onceScrolled } from '../../core/frame/runtime-chrome.ts';
import { placeTool } from '../../core/input/view-zoom.ts';
import { tkRoot } from '../../core/tool-kit/tool-elements.ts';
import { tr } from '../../core/tool-kit/tool-strings.ts';
import { vyrMark } from '../../core/tool-kit/vyr-mark.ts';
import { caretBox, caretIn } from '../ghost/line-place.ts';
import { ensureCss } from '../ghost/look.ts';

/**
 * Replaces any earlier mark, and shows none if the block has no place on the screen.
 */
export function showWorking(block: HTMLElement): void {
  removeWorking();
  const at = pointFor(block);
  if (!at.x && !at.y) return;
  ensureCss();
  const mark = tkRoot('lxk-acwork', 'ac-working');
  mark.setAttribute('role', 'status');
  mark.append(vyrMark({ size: 14, state: 'working' }), tr('toolDialogs.autocomplete.working'));
  document.body.append(mark);
  // With a caret 20 high at 100 and its right edge at 200, the point is 206 and 110, so the mark
  // goes to 206 and 100, plus the scroll offset.
  placeTool(mark, Math.round(at.x + scrollX), Math.round(at.y - 10 + scrollY));
  working = mark;
  // Scrolling takes the mark away for good, but only if it is still the present one.
  onceScrolled(() => mark === working && removeWorking());
}

export function removeWorking(): void {
  working?.remove();
  working = null;
}

let working: HTMLElement | null = null;

function pointFor(block: HTMLElement): { x: number; y: number } {
  const caret = caretIn(block);
  const at = caret && caretBox(caret, block);
  if (at?.height) return { x: at.right + 6, y: at.top + at.height / 2 };
  const { left, top, height } = block.getBoundingClientRect();
  // A block that isn't drawn measures zero throughout and gives 0 and 0, which showWorking() reads
  // as no place.
  return { x: left || top || height ? left + 2 : 0, y: top + height / 2 };
}
