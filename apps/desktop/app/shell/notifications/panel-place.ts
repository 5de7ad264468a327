// Where the panel opens beside its bell, so that it stays inside the window.

export interface PanelPlace {
  /** The panel's upper edge; when it stands above the bell, its lower edge. */
  top: number;
  left: number;
  width: number;
  maxHeight: number;
  placeAbove: boolean;
}

const WIDTH = 392;
const MARGIN = 8;
const GAP = 4;
/** Below the bell with less room than this, the panel looks for more above. */
const LITTLE_ROOM = 220;
const LEAST_HEIGHT = 140;
const MOST_HEIGHT = 640;

export function placePanel(
  bell: { left: number; right: number; top: number; bottom: number },
  view: { width: number; height: number },
): PanelPlace {
  const width = Math.min(WIDTH, view.width - 2 * MARGIN);
  const aligned = bell.right - width;
  const wanted = aligned < MARGIN ? Math.max(MARGIN, bell.left) : aligned;
  const left = Math.max(MARGIN, Math.min(wanted, view.width - width - MARGIN));
  const below = view.height - bell.bottom - GAP - MARGIN;
  const above = bell.top - GAP - MARGIN;
  const placeAbove = below < LITTLE_ROOM && above > below;
  return {
    top: placeAbove ? Math.max(MARGIN, bell.top - GAP) : bell.bottom + GAP,
    left,
    width,
    placeAbove,
    maxHeight: Math.min(MOST_HEIGHT, Math.max(LEAST_HEIGHT, placeAbove ? above : below)),
  };
}
