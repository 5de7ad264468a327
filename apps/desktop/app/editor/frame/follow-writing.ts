// While an AI run writes a page, its frame stays at the end of what is written, until the person scrolls elsewhere.
import { reachableDocument } from './frame-reveal.ts';
import { FOLLOWS_BOTTOM_PX } from './html-viewer-handle.ts';

/** The position that the person chose, or null while the frame follows the end. It outlives the frames of one run. */
export interface HoldPosition {
  y: number | null;
}

export function newHold(): HoldPosition {
  return { y: null };
}

/** Only frames of the shell's own origin can be scrolled from here. */
export function followWriting(frame: HTMLIFrameElement, hold: HoldPosition): void {
  try {
    const view = frame.contentWindow;
    const root = reachableDocument(frame)?.documentElement;
    if (!view || !root) return;
    view.scrollTo(0, hold.y ?? root.scrollHeight);
    const note = () => {
      const atEnd = view.scrollY + view.innerHeight >= root.scrollHeight - FOLLOWS_BOTTOM_PX;
      hold.y = atEnd ? null : view.scrollY;
    };
    view.addEventListener('scroll', note, { passive: true });
  } catch {
    // The frame is on its way out.
  }
}
