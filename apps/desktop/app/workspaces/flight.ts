// A workspace that was just made flies as a disc from its dialog into the workspace switcher, so that people see where it went.
import { createLogger } from '../core/log/logger.ts';

/** Where the disc may land: the first of these that is in sight. */
const TARGETS = ['[data-testid="drive-ws-avatar"]', '[data-testid="workspace-switcher"]'];
const LEAST_TILE_PX = 4;
const LAYER = 2147483000;
const SETTLING = 'cubic-bezier(.2,.75,.15,1)';

const log = createLogger('WorkspaceFlight');

/** Settles when the flight is over, and never rejects. */
export async function flyToSwitcher(disc: HTMLElement | null): Promise<void> {
  if (typeof document === 'undefined' || typeof disc?.animate !== 'function') return;
  const from = disc.getBoundingClientRect();
  if (!(from.width > 0)) return;
  let copy: HTMLElement | null = null;
  try {
    const tile = findSwitcherTile();
    copy = cloneDisc(disc, from);
    document.body.append(copy);
    disc.style.visibility = 'hidden';
    if (tile) await flyInto(tile, copy, from);
    else await fadeInPlace(copy);
  } catch (error) {
    log.warn('[ws-create] flight skipped', error);
  } finally {
    copy?.remove();
  }
}

export function findSwitcherTile(): HTMLElement | null {
  const tiles = TARGETS.map((selector) => document.querySelector<HTMLElement>(selector));
  return tiles.find((tile) => tile && isInSight(tile)) ?? null;
}

function isInSight(tile: HTMLElement): boolean {
  const { left, top, right, bottom, width, height } = tile.getBoundingClientRect();
  if (width < LEAST_TILE_PX || height < LEAST_TILE_PX) return false;
  if (right <= 0 || bottom <= 0 || left >= innerWidth || top >= innerHeight) return false;
  const seen = document.elementFromPoint(left + width / 2, top + height / 2);
  return seen !== null && (tile.contains(seen) || seen.contains(tile));
}

function cloneDisc(disc: HTMLElement, { left, top, width, height }: DOMRect): HTMLElement {
  const copy = document.createElement('div');
  const { borderRadius, backgroundColor, color, font, letterSpacing } = getComputedStyle(disc);
  copy.textContent = disc.textContent;
  copy.ariaHidden = 'true';
  Object.assign(copy.style, {
    position: 'fixed',
    left: `${left}px`,
    top: `${top}px`,
    width: `${width}px`,
    height: `${height}px`,
    margin: '0',
    display: 'grid',
    placeItems: 'center',
    zIndex: String(LAYER),
    pointerEvents: 'none',
    borderRadius,
    backgroundColor,
    color,
    font,
    letterSpacing,
    transformOrigin: '0 0',
    boxShadow: '0 18px 40px -18px rgba(17,17,19,.6)',
    willChange: 'transform, opacity',
  });
  return copy;
}

async function fadeInPlace(copy: HTMLElement): Promise<void> {
  const frames = [
    { transform: 'none', opacity: 1 },
    { transform: 'scale(1.06)', opacity: 0 },
  ];
  await copy.animate(frames, { duration: 340, easing: SETTLING, fill: 'forwards' }).finished;
}

/** In an arc that rises above the straight way. */
async function flyInto(tile: HTMLElement, copy: HTMLElement, from: DOMRect): Promise<void> {
  const to = tile.getBoundingClientRect();
  const [dx, dy, scale] = [to.left - from.left, to.top - from.top, to.width / from.width];
  const lift = Math.min(90, Math.max(30, Math.abs(dy) * 0.18));
  const frames = [
    { transform: 'none' },
    { transform: `translate(${dx / 2}px, ${dy / 2 - lift}px) scale(${(1 + scale) / 2})`, offset: 0.5 },
    { transform: `translate(${dx}px, ${dy}px) scale(${scale})` },
  ];
  await copy.animate(frames, { duration: 640, easing: 'cubic-bezier(.55,0,.25,1)', fill: 'forwards' }).finished;
  const pulse = ['scale(1)', 'scale(1.14)', 'scale(1)'].map((transform) => ({ transform }));
  tile.animate(pulse, { duration: 360, easing: SETTLING });
  await copy.animate([{ opacity: 1 }, { opacity: 0 }], { duration: 200, easing: 'ease', fill: 'forwards' })
    .finished;
}
