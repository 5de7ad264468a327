// How wide the rail is: as the person drew it, as long as the page keeps its room.
import { type KeyboardEvent, type PointerEvent, type RefObject, useState } from 'react';

export const RAIL_MIN_PX = 180;
export const RAIL_MAX_PX = 420;
const RAIL_PX = 236;
/** So much is left to the page. */
const STAGE_MIN_PX = 420;
const KEY_STEP_PX = 16;
const KEY = 'lx_doc_rail_width';

/** The widest that the rail may become beside the page. */
export function resizeRoom(rail: HTMLElement | null): number {
  const around = rail?.parentElement?.getBoundingClientRect();
  if (!rail || !around) return RAIL_MAX_PX;
  const { left, right } = rail.getBoundingClientRect();
  const isMirrored = getComputedStyle(rail).direction === 'rtl';
  return (isMirrored ? right - around.left : around.right - left) - STAGE_MIN_PX;
}

export function useRailWidth(rail: RefObject<HTMLElement | null>) {
  const [width, setWidth] = useState(keptRailWidth);
  const resize = (wanted: number): void => {
    const most = Math.min(RAIL_MAX_PX, Math.max(RAIL_MIN_PX, resizeRoom(rail.current)));
    const next = Math.round(Math.min(most, Math.max(RAIL_MIN_PX, wanted)));
    setWidth(next);
    try {
      localStorage.setItem(KEY, String(next));
    } catch {
      // The next window begins with the usual width.
    }
  };
  const forward = () => (rail.current && getComputedStyle(rail.current).direction === 'rtl' ? -1 : 1);
  const edge = {
    role: 'separator',
    tabIndex: 0,
    'aria-orientation': 'vertical',
    'aria-valuemin': RAIL_MIN_PX,
    'aria-valuemax': RAIL_MAX_PX,
    'aria-valuenow': width,
    onPointerDown(event: PointerEvent<HTMLElement>) {
      event.preventDefault();
      // The page's frame would take the moves otherwise.
      event.currentTarget.setPointerCapture(event.pointerId);
    },
    onPointerMove(event: PointerEvent<HTMLElement>) {
      if (!event.currentTarget.hasPointerCapture(event.pointerId)) return;
      const { left, right } = rail.current!.getBoundingClientRect();
      resize(forward() > 0 ? event.clientX - left : right - event.clientX);
    },
    onKeyDown(event: KeyboardEvent) {
      const by = { ArrowRight: 1, ArrowLeft: -1 }[event.key];
      if (!by) return;
      event.preventDefault();
      resize(width + by * forward() * KEY_STEP_PX);
    },
  } as const;
  return { width, edge };
}

export function keptRailWidth(): number {
  try {
    const kept = Number(localStorage.getItem(KEY));
    return kept >= RAIL_MIN_PX && kept <= RAIL_MAX_PX ? kept : RAIL_PX;
  } catch {
    return RAIL_PX;
  }
}
