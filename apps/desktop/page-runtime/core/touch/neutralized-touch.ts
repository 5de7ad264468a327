/**
 * Taps on the cells of a sheet. They go to the sheet, also before the person has asked to edit the page: a sheet is
 * there to be filled in.
 */
import { __EDITOR_MODE_DETECT__, __IS_TOUCH, __mobileEditingEngaged } from '../frame/frame-state.ts';
import { sheets } from '../neighbours/sheets.ts';
import { __mobileEditTextAt, __mobileSelectAt } from './tap-actions.ts';
import { isDoubleTap, type Tap, TOUCH_MOVE_THRESHOLD_PX } from './touch-limits.ts';

/** The cell that takes entry where an element is, if any. */
export function sheetCellAt(target: EventTarget | null): Element | null {
  const cell = target instanceof Element ? sheets.gridCellOf(target) : null;
  return cell && sheets.sheetEntryCell(cell);
}

/** Takes one event of a touch. Any phase but "touchstart" and "touchmove" ends it. */
export function __mobileNeutralizedTouch(phase: string, event: TouchEvent): void {
  if (!__IS_TOUCH || !__EDITOR_MODE_DETECT__) return;
  const subject = phase === 'touchstart' ? event.target : __nTapTarget;
  if (!__mobileEditingEngaged && !sheetCellAt(subject)) return;
  const touch = event.touches[0];

  if (phase === 'touchstart') {
    __nTapTarget = event.touches.length === 1 ? event.target : null;
    __nTapMoved = false;
    __nTapStartX = touch?.clientX ?? 0;
    __nTapStartY = touch?.clientY ?? 0;
    return;
  }
  if (phase === 'touchmove') {
    if (
      touch &&
      Math.hypot(touch.clientX - __nTapStartX, touch.clientY - __nTapStartY) > TOUCH_MOVE_THRESHOLD_PX
    )
      __nTapMoved = true;
    return;
  }
  const target = __nTapTarget;
  __nTapTarget = null;
  if (!target || __nTapMoved) return;
  event.preventDefault();
  const tap = { time: event.timeStamp, x: __nTapStartX, y: __nTapStartY };
  const isDouble = isDoubleTap(__nLastTap, tap);
  __nLastTap = isDouble ? null : tap;
  const cell = sheetCellAt(target);
  if (cell) sheets.sheetTouchTap(cell, isDouble);
  else if (isDouble) __mobileEditTextAt(target, tap.x, tap.y);
  else __mobileSelectAt(target);
}

let __nTapStartX = 0;
let __nTapStartY = 0;
let __nTapMoved = false;
let __nTapTarget: EventTarget | null = null;
let __nLastTap: Tap | null = null;
