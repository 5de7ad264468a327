/**
 * While words are pressed, the editor's chrome lets the pointer through: a selection that is drawn over it goes on below
 * it.
 */
import { OVERLAY_ATTR, PRESSING_ATTR } from '#shared/page/editor-marks.ts';
import { chromeStyle, elementOf, isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { whenParsed } from '../../core/hygiene/page-watch.ts';
import { caretContextFor } from '../../editing/session/text-hosts.ts';

export function installPressThrough(): void {
  whenParsed(() => {
    try {
      const css = `[${PRESSING_ATTR}] [${OVERLAY_ATTR}] { pointer-events: none !important; }`;
      chromeStyle('lx-press-through', 'press-through', css);
    } catch {
      // A page that takes no style keeps its chrome as it is.
    }
  });
  addEventListener('pointerdown', onPress, true);
  // The release itself still reaches what lies below.
  const releaseSoon = () => setTimeout(release);
  for (const type of ['pointerup', 'pointercancel', 'mouseup', 'dragend'])
    addEventListener(type, releaseSoon, true);
  // An element that loses the keyboard is no reason: the press itself may have taken it.
  addEventListener('blur', releaseSoon);
}

function onPress(event: PointerEvent): void {
  release();
  const target = elementOf(event.target);
  if (event.button !== 0 || !target || isOverlayElement(target)) return;
  if (caretContextFor(target) && !target.closest('[data-lx-draw-edit]'))
    document.documentElement.setAttribute(PRESSING_ATTR, '');
}

function release(): void {
  document.documentElement.removeAttribute(PRESSING_ATTR);
}
