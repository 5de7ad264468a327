// The frame around the element that the card is about. It is drawn over the page, and goes along when the part of the
// window that holds the page moves.
import { type ReactNode, useEffect, useState } from 'react';
import { editorFrame } from '../frame/frame-target.ts';
import type { Box, Point } from './card-placement.ts';

/** "busy" while Vyr works on the element. */
export type ScanState = 'idle' | 'busy';

const AROUND = 4;
const FOLLOWS_EVERY_MS = 120;

/** Where the frame that holds the page stands in the window now. */
export function hostOffset(): Point | null {
  const box = editorFrame()?.getBoundingClientRect();
  return box ? { x: box.left, y: box.top } : null;
}

export function ElementScan({
  box,
  state,
  hostAtOpen,
}: {
  box: Box | null;
  state: ScanState;
  hostAtOpen: Point | null;
}): ReactNode {
  const moved = useHostMove(hostAtOpen);
  if (!box || box.width <= AROUND || box.height <= AROUND) return null;
  return (
    <div
      className="lxp-scan"
      aria-hidden="true"
      data-state={state}
      style={{
        left: box.left - AROUND + moved.x,
        top: box.top - AROUND + moved.y,
        width: box.width + 2 * AROUND,
        height: box.height + 2 * AROUND,
      }}
    />
  );
}

function useHostMove(atOpen: Point | null): Point {
  const [moved, setMoved] = useState<Point>({ x: 0, y: 0 });
  useEffect(() => {
    const timer = setInterval(() => {
      const now = hostOffset();
      const x = now && atOpen ? now.x - atOpen.x : 0;
      const y = now && atOpen ? now.y - atOpen.y : 0;
      setMoved((before) => (before.x === x && before.y === y ? before : { x, y }));
    }, FOLLOWS_EVERY_MS);
    return () => clearInterval(timer);
  }, [atOpen]);
  return moved;
}
