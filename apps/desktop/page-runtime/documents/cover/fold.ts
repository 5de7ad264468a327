/** A cover that is folded away leaves a small button at the corner of the paper, and comes back from there. */
import { prefersReducedMotion } from '../../core/frame/reduced-motion.ts';
import { chromeStyle } from '../../core/frame/runtime-chrome.ts';
import { tkRoot } from '../../core/tool-kit/tool-elements.ts';
import { tr } from '../../core/tool-kit/tool-strings.ts';
import { defineToolCss, tkCss } from '../../core/tool-kit/tool-styles.ts';
import { type CoverPaint, firstTab, paintStyles } from './band.ts';

export const FOLD_W = 44;
export const FOLD_H = 28;
/** On the root while a cover comes back: empty on its way, "landed" afterwards. */
export const COVER_ARRIVING_ATTR = 'data-lxp-cover-arriving';

const MS = 240;
const EASE = 'cubic-bezier(0.2, 0.7, 0.2, 1)';

let fold: HTMLButtonElement | null = null;
let openCover: () => void = () => {};

export function foldBox(): DOMRect | null {
  const tab = firstTab();
  const box = tab?.getBoundingClientRect();
  if (!tab || !box?.width || !box.height) return null;
  const { direction, paddingLeft, paddingRight } = getComputedStyle(tab);
  const scale = box.width / tab.offsetWidth || 1;
  const left =
    direction === 'rtl'
      ? box.left + Number.parseFloat(paddingLeft) * scale
      : box.right - Number.parseFloat(paddingRight) * scale - FOLD_W;
  return new DOMRect(left, box.top + 16, FOLD_W, FOLD_H);
}

export function showFold(name: string, paint: CoverPaint, onOpen: () => void): void {
  openCover = onOpen;
  if (!fold?.isConnected) {
    defineToolCss('doc-cover-fold', LOOK);
    arrivalStyle();
    fold = tkRoot('lxk-fold', 'doc-cover-fold', 'button');
    fold.type = 'button';
    fold.addEventListener('mousedown', (event) => event.preventDefault());
    fold.addEventListener('click', (event) => {
      event.stopPropagation();
      openCover();
    });
    document.body.append(fold);
    document.addEventListener('scroll', placeFold, { capture: true, passive: true });
    addEventListener('resize', placeFold);
  }
  fold.dataset.cover = name;
  fold.title = tr('toolDialogs.docCover.show');
  fold.setAttribute('aria-label', fold.title);
  tkCss(fold, paintStyles(paint));
  placeFold();
}

export function hideFold(): void {
  fold?.remove();
  fold = null;
  document.removeEventListener('scroll', placeFold, true);
  removeEventListener('resize', placeFold);
}

export function arrivalStyle(): void {
  chromeStyle('lx-doc-cover-arriving', 'doc-cover-arriving-style', ARRIVAL);
}

/** From the band to the fold. */
export function foldFlight(paint: CoverPaint, band: DOMRect, end: DOMRect | null): Promise<void> {
  return fly(paint, band, end, 'normal');
}

/** From the fold to the band. */
export function openFlight(paint: CoverPaint, start: DOMRect | null, band: DOMRect): Promise<void> {
  return fly(paint, band, start, 'reverse');
}

async function fly(
  paint: CoverPaint,
  band: DOMRect,
  folded: DOMRect | null,
  direction: PlaybackDirection,
): Promise<void> {
  if (prefersReducedMotion() || !band.width || !folded?.width) return;
  const flyer = tkRoot('lxk-cover-flyer', 'doc-cover-flyer');
  defineToolCss('doc-cover-fold', LOOK);
  tkCss(flyer, {
    ...paintStyles(paint),
    left: `${band.left}px`,
    top: `${band.top}px`,
    width: `${band.width}px`,
    height: `${band.height}px`,
  });
  document.body.append(flyer);
  const scale = [folded.width / band.width, folded.height / band.height] as const;
  const move = `translate(${folded.left - band.left}px, ${folded.top - band.top}px) scale(${scale.join(', ')})`;
  const flight = flyer.animate(
    [
      { transform: 'none', borderRadius: '18px' },
      { transform: move, borderRadius: `${8 / scale[0]}px / ${8 / scale[1]}px` },
    ],
    { duration: MS, easing: EASE, direction, fill: 'both' },
  );
  await flight.finished.catch(() => {});
  flyer.remove();
}

function placeFold(): void {
  const box = foldBox();
  if (!fold) return;
  tkCss(fold, { display: box ? null : 'none' });
  if (box) tkCss(fold, { left: `${Math.round(box.left)}px`, top: `${Math.round(box.top)}px` });
}

const LOOK = `
.lxk-fold {
  position: fixed;
  z-index: 2147483600;
  display: block;
  width: ${FOLD_W}px;
  height: ${FOLD_H}px;
  padding: 0;
  border: 1px solid var(--ds-line);
  border-radius: 8px;
  box-shadow: var(--ds-shadow-1);
  cursor: pointer;
  transition: transform var(--ds-quick), box-shadow var(--ds-quick);
}
.lxk-fold:hover { transform: scale(1.06); box-shadow: var(--ds-shadow-2); }
.lxk-cover-flyer { position: fixed; z-index: 2147483601; display: block; transform-origin: 0 0; pointer-events: none; }
`;
const ARRIVAL = `
[${COVER_ARRIVING_ATTR}] > [data-lx-doc-tab]:first-of-type::before { opacity: 0; }
[${COVER_ARRIVING_ATTR}="landed"] > [data-lx-doc-tab]:first-of-type::before { opacity: 1; transition: opacity 120ms; }
`;
