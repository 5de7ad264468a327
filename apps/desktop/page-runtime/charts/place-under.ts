/** Where what belongs to a button opens: below it, or above it when there is more room. */
import { uiDir } from '../core/tool-kit/tool-strings.ts';
import { tkCss, toolSize } from '../core/tool-kit/tool-styles.ts';

/** In pixels of the frame. */
export interface UnderPlace {
  left: number;
  top: number;
  origin: string;
  /** For what is taller than its room. */
  maxHeight: number | null;
}

interface Surroundings {
  view: { width: number; height: number };
  /** The band at the bottom that the shell keeps for itself. */
  reserved: number;
  isRtl: boolean;
}

/** Null when the anchor has left the page. It also limits the popover's height to the room that there is. */
export function placeUnder(anchor: Element, popover: HTMLElement, gap = 6): UnderPlace | null {
  if (!anchor.isConnected) return null;
  tkCss(popover, { maxHeight: null });
  const { width, height } = toolSize(popover);
  const size = { width: width || 220, height: Math.max(popover.scrollHeight, height) || 200 };
  const view = { width: innerWidth, height: innerHeight };
  const around = { view, reserved: reservedBand(), isRtl: uiDir() === 'rtl' };
  const place = placeBelow(anchor.getBoundingClientRect(), size, gap, around);
  if (place.maxHeight !== null) tkCss(popover, { maxHeight: `${place.maxHeight}px`, overflowY: 'auto' });
  return place;
}

export function placeBelow(
  anchor: Pick<DOMRect, 'left' | 'right' | 'top' | 'bottom'>,
  { width, height }: { width: number; height: number },
  gap: number,
  { view, reserved, isRtl }: Surroundings,
): UnderPlace {
  const below = view.height - reserved - EDGE - anchor.bottom - gap;
  const above = anchor.top - gap - EDGE;
  const isUpward = height > below && above > below;
  const room = Math.max(LEAST_ROOM, isUpward ? above : below);
  const shown = height > room ? Math.round(room) : height;
  const wanted = isRtl ? anchor.right - width : anchor.left;
  const left = Math.max(EDGE, Math.min(wanted, view.width - width - EDGE));
  const pointed = isRtl ? anchor.right - 20 : anchor.left + 20;
  const origin = Math.max(14, Math.min(pointed - left, width - 14));
  return {
    left,
    top: isUpward ? anchor.top - gap - shown : anchor.bottom + gap,
    origin: `${Math.round(origin)}px ${isUpward ? '100%' : '0%'}`,
    maxHeight: height > room ? shown : null,
  };
}

export function reservedBand(): number {
  const band = getComputedStyle(document.documentElement).getPropertyValue('--lx-stage-reserve-b');
  return Number.parseFloat(band) || 0;
}

const EDGE = 8;
const LEAST_ROOM = 120;
