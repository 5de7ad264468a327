/** Rings that point at elements for a moment: what an undo changed, which picture is missing. */
import { prefersReducedMotion } from '../frame/reduced-motion.ts';
import { pagePlacer } from './page-place.ts';

export interface FlashOptions {
  /** Marks each ring as the runtime's own. */
  overlayAttr: string;
  overlayKind: string;
  testId?: string;
  color: string;
  ms: number;
  /** Brings the first element into view when it is off screen. */
  scroll?: boolean;
  /** Runs the scroll as the runtime's own. */
  asInternal?: (change: () => void) => void;
}

/**
 * Elements that have left the document are dropped, and with none left nothing happens. Only the
 * first one decides whether to scroll; the others may stay out of view.
 */
export function flashElements(elements: readonly Element[], options: FlashOptions): void {
  const targets = elements.filter((el) => el.isConnected);
  const first = targets[0];
  if (!first) return;
  const still = prefersReducedMotion();
  const scrolls = Boolean(options.scroll) && isOffScreen(first);
  if (scrolls) {
    const run = options.asInternal ?? ((change) => change());
    run(() => first.scrollIntoView({ block: 'center', behavior: still ? 'instant' : 'smooth' }));
  }
  const draw = () => {
    const place = pagePlacer();
    for (const el of targets) {
      // An element may have been removed while the scroll was given its time.
      if (!el.isConnected) continue;
      const { left, top, width, height } = el.getBoundingClientRect();
      const ring = drawRing(options, still);
      // Tiny or empty elements still get a visible ring: a box of 10 by 5 counts as 24 by 24,
      // growing to the right and downwards.
      place(ring, { left, top, width: Math.max(width, 24), height: Math.max(height, 24) }, 4);
    }
  };
  if (scrolls) setTimeout(draw, SCROLL_TAKES_MS);
  else draw();
}

const SCROLL_TAKES_MS = 280;

/**
 * True only when nothing of the box is in the window; one that is partly visible or just touches
 * the edge does not cause a scroll.
 */
function isOffScreen(el: Element): boolean {
  const box = el.getBoundingClientRect();
  return box.bottom < 0 || box.top > innerHeight || box.right < 0 || box.left > innerWidth;
}

function drawRing(options: FlashOptions, still: boolean): HTMLElement {
  const ring = document.createElement('div');
  ring.setAttribute(options.overlayAttr, options.overlayKind);
  if (options.testId) ring.dataset.testid = options.testId;
  // `all:initial` has to come first: it shuts out the page's styles, and would also wipe any
  // declaration before it.
  ring.style.cssText = [
    'all:initial',
    'position:absolute',
    'box-sizing:border-box',
    `border:2px solid ${options.color}`,
    'border-radius:8px',
    'pointer-events:none',
    'z-index:2147483645',
  ].join(';');
  document.body.append(ring);
  if (still) {
    setTimeout(() => ring.remove(), options.ms);
    return ring;
  }
  // The easing bends the whole run, so full opacity is reached before a quarter of `ms` has
  // passed.
  const fade = ring.animate(
    [{ opacity: 0 }, { opacity: 1, offset: 0.25 }, { opacity: 1, offset: 0.6 }, { opacity: 0 }],
    { duration: options.ms, easing: 'ease-out' },
  );
  // A cancelled animation never finishes, so both endings must remove the ring.
  fade.onfinish = fade.oncancel = () => ring.remove();
  return ring;
}
