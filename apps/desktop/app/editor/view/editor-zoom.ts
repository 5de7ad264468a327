// The zoom of the page that is open in the editor. A document's frame is scaled as a whole, a deck draws its slide larger
// or smaller inside its frame; every other page is left to the browser.
import { type RefObject, useEffect, useEffectEvent, useRef, useState } from 'react';
import type { ViewZoomState, ZoomAction } from '#shared/frame/frame-channels.ts';
import { isAppleSystem, zoomKeyAction } from '#shared/frame/zoom-keys.ts';
import { isDialogOpen } from '../../core/kit/dialogs/keyboard-place.ts';
import type { SendToFrame } from '../frame/frame-target.ts';
import { onFrameReport } from '../reports/frame-reports.ts';
import { mirrored, type PillPlace, placeFloatingPill } from './floating-pill.ts';
import { FLOATS_ATTR, measureNowAndThen, type Rect } from './stage-reserve.ts';
import { useZoomFit } from './zoom-fit.ts';
import { heldZoom, steppedZoom, wheeledZoom } from './zoom-levels.ts';
import './zoom.css';

/** In percent; "fit" follows the size of the frame. */
export type ZoomLevel = number | 'fit';

export interface EditorZoom {
  level: ZoomLevel;
  /** What the level comes to now. */
  percent: number;
  /** The page has a level at which it fits. */
  canFit: boolean;
  /** Where the zoom control floats; null when there is no room for it, or nothing to zoom. */
  place: PillPlace | null;
  setLevel(level: ZoomLevel): void;
  act(action: ZoomAction): void;
}

export const isMac = typeof navigator !== 'undefined' && isAppleSystem(navigator);
/** How shortcuts begin where they are shown. */
export const MOD = isMac ? '⌘' : 'Ctrl+';

/** What the zoom control must not lie on. */
const FLOATERS = `[${FLOATS_ATTR}]:not([${FLOATS_ATTR}="zoom"]), .ds-toast`;
const PLACED_EVERY_MS = 800;
/** On a narrower window the page needs the room, and fingers zoom it; there the control shows only while it is zoomed. */
const PHONE_PX = 560;

/** Places beside the page in which its zoom keys hold, too. */
const ZOOM_SCOPE =
  '[data-lx-zoom-scope], [data-testid="deck-rail"], [data-testid="doc-tabs-rail"], [data-testid="deck-notes"]';

export function useEditorZoom(
  holder: RefObject<HTMLElement | null>,
  mode: ViewZoomState['mode'],
  send: SendToFrame,
): EditorZoom {
  const resetLevel: ZoomLevel = mode === 'stage' ? 'fit' : 100;
  const [level, setLevel] = useState<ZoomLevel>(resetLevel);
  const fit = useZoomFit(holder, mode);
  const percent = level === 'fit' ? heldZoom(fit ?? 100) : level;
  const place = usePillPlace(holder, mode !== 'off' && (level !== resetLevel || innerWidth >= PHONE_PX));
  /** Turns of a wheel come faster than the screen is drawn: each goes on from the one before. */
  const asked = useRef(percent);
  asked.current = percent;
  /** What the frame is told with the next level: the point that stays in place, and whether the change eases. */
  const manner = useRef<Pick<ViewZoomState, 'anchor' | 'animate'>>({});

  const change = (next: ZoomLevel, by: typeof manner.current = { animate: true }) => {
    manner.current = by;
    if (next !== 'fit') asked.current = next;
    setLevel(next);
  };
  const act = (action: ZoomAction) =>
    change(action === 'reset' ? resetLevel : steppedZoom(asked.current, action));

  const apply = useEffectEvent(() => {
    const zoom = percent / 100;
    if (holder.current) scaleFrames(holder.current, mode === 'frame' ? zoom : 1);
    send('view-zoom:set', { mode, zoom, ...manner.current });
    manner.current = {};
  });
  const hearKey = useEffectEvent((event: KeyboardEvent) => {
    const action = mode === 'off' ? null : zoomKeyAction(event, isMac);
    if (!action || !ownsZoomKeys(holder.current)) return;
    event.preventDefault();
    act(action);
  });
  const actForFrame = useEffectEvent(act);
  const turn = useEffectEvent((wheel: { deltaY: number; deltaMode: number; x: number; y: number }) =>
    change(wheeledZoom(asked.current, wheel), { anchor: { x: wheel.x, y: wheel.y } }),
  );

  // biome-ignore lint/correctness/useExhaustiveDependencies: the frame is told of every new level.
  useEffect(() => apply(), [mode, percent]);
  useEffect(() => {
    const ends = [
      onFrameReport('frame:ready', () => apply()),
      onFrameReport('view-zoom:key', ({ action }) => actForFrame(action)),
      onFrameReport('view-zoom:wheel', (wheel) => turn(wheel)),
    ];
    const onKey = (event: KeyboardEvent) => hearKey(event);
    window.addEventListener('keydown', onKey);
    const framesHolder = holder.current;
    return () => {
      window.removeEventListener('keydown', onKey);
      for (const end of ends) end();
      if (framesHolder) scaleFrames(framesHolder, 1);
    };
  }, [holder]);

  return { level, percent, canFit: fit !== null, place, setLevel: (next) => change(next), act };
}

/** A frame that is drawn larger gets as much less room of its own, so that it fills its place as before. */
function scaleFrames(holder: HTMLElement, scale: number): void {
  holder.toggleAttribute('data-scaled', scale !== 1);
  holder.style.setProperty('--lx-frame-scale', String(scale));
}

/** Nothing is focused, or something of the editor; but a key over an open dialog is the dialog's. */
function ownsZoomKeys(holder: HTMLElement | null): boolean {
  const focused = document.activeElement;
  if (!focused || focused === document.body || focused === document.documentElement) {
    return !isDialogOpen();
  }
  return holder?.contains(focused) || focused.closest(ZOOM_SCOPE) !== null;
}

function usePillPlace(holder: RefObject<HTMLElement | null>, floats: boolean): PillPlace | null {
  const [place, setPlace] = useState<PillPlace | null>(null);
  useEffect(() => {
    if (!floats) {
      setPlace(null);
      return;
    }
    const measure = () => {
      if (!holder.current) return;
      const isRtl = document.documentElement.dir === 'rtl';
      const boxOf = (el: Element): Rect => {
        const box = el.getBoundingClientRect();
        return isRtl ? mirrored(box, innerWidth) : box;
      };
      const canvas = boxOf(holder.current);
      const floaters = [...document.querySelectorAll(FLOATERS)]
        .map(boxOf)
        .filter(({ width, height }) => width > 0 && height > 0);
      const next = placeFloatingPill(canvas, floaters, innerWidth, innerHeight);
      setPlace((now) => (now && next && isSame(now, next) ? now : next));
    };
    return measureNowAndThen(measure, PLACED_EVERY_MS).end;
  }, [holder, floats]);
  return place;
}

function isSame(a: PillPlace, b: PillPlace): boolean {
  return Math.abs(a.right - b.right) < 1 && Math.abs(a.bottom - b.bottom) < 1;
}
