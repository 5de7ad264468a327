/** The bar with which a crop ends: beside the picture, never over it where there is room. */

import { seenFoot } from '../../core/tool-kit/seen-foot.ts';
import { h, tkBar, tkBarHint, tkButton } from '../../core/tool-kit/tool-elements.ts';
import { defineToolCss, tkCss, toolSize } from '../../core/tool-kit/tool-styles.ts';

/**
 * The reset button appears only if both its label and its handler are given.
 */
export interface CropBarTexts {
  hint: string;
  reset?: string;
  onReset?(): void;
  cancel: string;
  onCancel(): void;
  apply: string;
  onApply(): void;
}

export interface CropBar {
  el: HTMLElement;
  applyBtn: HTMLButtonElement;
  cancelBtn: HTMLButtonElement;
  resetBtn: HTMLButtonElement | null;
  place(picture: DOMRect): void;
  remove(): void;
}

/**
 * The bar is in the document on return but not yet positioned: the caller has to call `place` with
 * the picture's rectangle, and `remove` at the end.
 */
export function openCropBar(texts: CropBarTexts): CropBar {
  defineToolCss('crop-bar', LOOK);
  const el = tkBar('crop-bar', texts.hint);
  el.classList.add('lxk-crop');
  el.addEventListener('mousedown', (event) => {
    // Without this, pressing the mouse on the bar would move the focus and the selection out of
    // the page's text.
    event.preventDefault();
    event.stopPropagation();
  });
  const button = (kind: 'ghost' | 'primary', label: string, run: () => void) =>
    tkButton({
      kind,
      size: 'sm',
      label,
      onClick(event) {
        event.preventDefault();
        event.stopPropagation();
        run();
      },
    });
  const resetBtn = texts.reset && texts.onReset ? button('ghost', texts.reset, texts.onReset) : null;
  const cancelBtn = button('ghost', texts.cancel, texts.onCancel);
  const applyBtn = button('primary', texts.apply, texts.onApply);
  el.append(
    tkBarHint(texts.hint),
    ...(resetBtn ? [resetBtn] : []),
    cancelBtn,
    h('span', 'lxk-crop-gap'),
    applyBtn,
  );
  document.body.append(el);
  return {
    el,
    applyBtn,
    cancelBtn,
    resetBtn,
    place: (picture) => place(el, picture),
    remove: () => el.remove(),
  };
}

const LOOK = `
.lxk-crop { white-space: nowrap; }
.lxk-crop-gap { width: 4px; }
@media (max-width: 520px) { .lxk-crop .lxk-bar-hint { display: none; } }
`;
const GAP = 10;
const EDGE = 8;

function place(el: HTMLElement, { left, right, top, bottom }: DOMRect): void {
  const size = toolSize(el);
  const width = size.width || 360;
  const height = size.height || 46;
  const floor = seenFoot() - EDGE;
  // Below the picture is preferred. With a floor of 792, a bottom edge at 760 and a height of 46,
  // the bar would reach 816, so it goes above.
  const isAbove = bottom + GAP + height > floor;
  const wanted = isAbove ? Math.max(EDGE, top - GAP - height) : bottom + GAP;
  const middle = (Math.max(0, left) + Math.min(innerWidth, right)) / 2;
  // The bar is centred on the part of the picture within the window's width. If it is wider than
  // the window, the left edge wins.
  const x = Math.round(Math.max(EDGE, Math.min(middle - width / 2, innerWidth - width - EDGE)));
  const y = Math.round(Math.min(wanted, Math.max(EDGE, floor - height)));
  // The origin points at the picture's middle, but stays 16 pixels inside the bar's ends.
  const origin = Math.round(Math.max(16, Math.min(middle - x, width - 16)));
  tkCss(el, { left: `${x}px`, top: `${y}px`, '--lxk-origin': `${origin}px ${isAbove ? '100%' : '0'}` });
}
