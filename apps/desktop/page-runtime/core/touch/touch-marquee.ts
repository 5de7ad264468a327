/** A rectangle drawn by a finger, while the shell has armed the marquee on a touch screen. */
import { postToHost } from '../frame/host-link.ts';
import { chromeElement } from '../frame/runtime-chrome.ts';
import { findIntersecting, leafPrefer } from '../multi-selection/area-hits.ts';
import { areaBetween } from '../multi-selection/marquee.ts';
import { setMultiSelectedElements } from '../multi-selection/multi-selection.ts';
import { MARQUEE_CSS } from '../multi-selection/select-look.ts';
import { isOutOfArea, pickedUnitOf } from '../multi-selection/select-modes.ts';
import { cancelMultiSelectMode } from '../multi-selection/selected-elements.ts';
import { textEditing } from '../neighbours/text-editing.ts';
import { turnOnTouchMultiSelect } from './touch-multi-select.ts';

export let touchMarqueeActive = false;

export function beginTouchMarquee(x: number, y: number): void {
  touchMarqueeActive = true;
  start = { x, y };
  try {
    if (textEditing.editingElement()) textEditing.stopTextEditing();
  } catch {
    // What was typed is committed when the element is left.
  }
  touchMarqueeBox = chromeElement('div', 'touch-marquee');
  touchMarqueeBox.style.cssText = `position:fixed;left:0;top:0;width:0;height:0;box-sizing:border-box;pointer-events:none;z-index:2147483646;${MARQUEE_CSS}`;
  document.body.append(touchMarqueeBox);
}

export function drawTouchMarquee(x: number, y: number): void {
  if (!touchMarqueeBox) return;
  const { left, top, right, bottom } = areaBetween(start, { x, y });
  const { style } = touchMarqueeBox;
  style.left = `${left}px`;
  style.top = `${top}px`;
  style.width = `${right - left}px`;
  style.height = `${bottom - top}px`;
}

/** Selects what the rectangle covers. When that is nothing, the selection stays as it was. */
export function endTouchMarquee(x: number, y: number): void {
  const area = areaBetween(start, { x, y });
  cancelTouchMarquee();
  try {
    cancelMultiSelectMode();
  } catch {
    // The mode is over either way.
  }
  const covered = leafPrefer(findIntersecting(area, isOutOfArea));
  if (!covered.length) {
    // The shell still shows the marquee as armed.
    postToHost('multi-select:exited', { reason: 'empty' });
    return;
  }
  turnOnTouchMultiSelect();
  setMultiSelectedElements([...new Set(covered.map(pickedUnitOf))]);
}

export function cancelTouchMarquee(): void {
  touchMarqueeActive = false;
  touchMarqueeBox?.remove();
  touchMarqueeBox = null;
}

let start = { x: 0, y: 0 };
let touchMarqueeBox: HTMLElement | null = null;
