/** How drawn areas, and the tools at several selected elements, look. Marks on the page's own elements are attributes. */
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { chromeStyle } from '../frame/runtime-chrome.ts';
import { MULTI_FAB_ATTR } from './area-hits.ts';

/** On the elements that the drawn area would take now. */
export const PREVIEW_ATTR = 'data-lxp-caught';
export const PREVIEW_OUTLINE = '2px solid rgba(13,148,136,0.85)';

/** On the root while a finger draws on the page instead of scrolling it. */
export const FINGER_DRAWS_ATTR = 'data-lxp-finger-draws';

export const MULTI_HIGHLIGHT_BORDER = 'calc(1.5px * var(--lx-ui-zoom, 1)) solid #0d9488';

/** The rectangle that is drawn, by the mouse or by a finger. */
export const MARQUEE_CSS =
  'border:1px solid #0d9488;background:rgba(13,148,136,0.10);box-shadow:0 0 0 1px rgba(255,255,255,0.55);border-radius:2px';

/** Makes sure that the stylesheet is there. */
export function selectStyles(): void {
  chromeStyle('lx-select-look', 'chrome-css', CSS_TEXT);
}

const PANEL = `
  all: initial;
  position: fixed !important;
  z-index: 2147483646 !important;
  display: flex !important;
  align-items: center !important;
  box-sizing: border-box !important;
  font: 13px/1.4 system-ui, sans-serif !important;
  color-scheme: light dark;
  color: light-dark(#1c1f23, #f0f2f3) !important;
  background: light-dark(#fff, #24282d) !important;
  box-shadow: 0 0 0 1px light-dark(rgba(15,23,42,0.10), rgba(255,255,255,0.14)), 0 4px 16px rgba(15,23,42,0.18) !important;
  white-space: nowrap !important;`;

const CSS_TEXT = `
[${PREVIEW_ATTR}] {
  outline: ${PREVIEW_OUTLINE} !important;
  outline-offset: 1px !important;
  transition: outline-color 0.08s ease-out !important;
}
[${OVERLAY_ATTR}="select-layer"] {
  all: initial;
  position: fixed !important;
  inset: 0 !important;
  z-index: 2147483646 !important;
  display: block !important;
  cursor: crosshair !important;
  touch-action: none !important;
  user-select: none !important;
}
[${FINGER_DRAWS_ATTR}], [${FINGER_DRAWS_ATTR}] * { touch-action: none !important; }
[${FINGER_DRAWS_ATTR}] [${OVERLAY_ATTR}="select-layer"] { pointer-events: none !important; }
[${OVERLAY_ATTR}="select-layer"] svg {
  position: absolute;
  inset: 0;
  width: 100%;
  height: 100%;
  fill: rgba(13,148,136,0.10);
  stroke: #0d9488;
  stroke-width: 1.5;
  stroke-linejoin: round;
  stroke-dasharray: 5 3;
}
[${OVERLAY_ATTR}="select-layer"] [data-lx-key-frame] {
  position: absolute;
  box-sizing: border-box;
  border-radius: 4px;
  box-shadow: 0 0 0 3px #0d9488, 0 0 0 5px rgba(255,255,255,0.8);
}
[${OVERLAY_ATTR}="select-layer"] [data-lx-spoken] {
  position: absolute;
  width: 1px;
  height: 1px;
  overflow: hidden;
  clip-path: inset(50%);
}
[${OVERLAY_ATTR}="select-hint"] {${PANEL}
  top: 16px !important;
  left: 50% !important;
  translate: -50% 0;
  max-width: calc(100vw - 24px) !important;
  padding: 8px 14px !important;
  border-radius: 10px !important;
  white-space: normal !important;
  text-align: center !important;
  pointer-events: none !important;
}
[${OVERLAY_ATTR}="select-hint"][data-lx-quiet] { opacity: 0; }
[${OVERLAY_ATTR}="multi-highlight"] {
  all: initial;
  position: absolute !important;
  z-index: 2147483638 !important;
  display: block !important;
  box-sizing: border-box !important;
  border: ${MULTI_HIGHLIGHT_BORDER} !important;
  border-radius: 3px !important;
  pointer-events: none !important;
}
[${OVERLAY_ATTR}="multi-union"] {
  all: initial;
  position: absolute !important;
  z-index: 2147483638 !important;
  display: block !important;
  box-sizing: border-box !important;
  border: calc(1px * var(--lx-ui-zoom, 1)) dashed rgba(13,148,136,0.6) !important;
  border-radius: 5px !important;
  pointer-events: none !important;
}
[${MULTI_FAB_ATTR}] {${PANEL}
  gap: 2px !important;
  height: 32px !important;
  padding: 2px !important;
  border-radius: 9px !important;
}
[${MULTI_FAB_ATTR}] button,
[${OVERLAY_ATTR}="touch-chip"] button {
  all: unset;
  box-sizing: border-box;
  display: flex;
  align-items: center;
  gap: 6px;
  height: 28px;
  padding: 0 10px;
  border-radius: 7px;
  font-weight: 500;
  cursor: pointer;
}
[${MULTI_FAB_ATTR}] button[data-lx-move] { padding: 0 5px; cursor: grab; touch-action: none; }
:is([${MULTI_FAB_ATTR}], [${OVERLAY_ATTR}="touch-chip"]) button:hover {
  background: light-dark(rgba(13,148,136,0.12), rgba(45,212,191,0.18));
}
:is([${MULTI_FAB_ATTR}], [${OVERLAY_ATTR}="touch-chip"]) button:active {
  background: light-dark(rgba(13,148,136,0.20), rgba(45,212,191,0.28));
}
:is([${MULTI_FAB_ATTR}], [${OVERLAY_ATTR}="touch-chip"]) button:focus-visible {
  outline: 2px solid light-dark(#0d9488, #2dd4bf);
  outline-offset: -2px;
}
[${OVERLAY_ATTR}="touch-chip"] {${PANEL}
  left: 50% !important;
  bottom: calc(16px + env(safe-area-inset-bottom, 0px) + var(--lx-stage-reserve-b, 0px)) !important;
  translate: -50% 0;
  gap: 12px !important;
  padding: 4px 4px 4px 16px !important;
  border-radius: 14px !important;
  font-size: 15px !important;
}
[${OVERLAY_ATTR}="touch-chip"] span { color: light-dark(#5b6168, #a9b0b7); }
[${OVERLAY_ATTR}="touch-chip"] button {
  height: 44px;
  padding: 0 16px;
  border-radius: 10px;
  color: light-dark(#0f766e, #5eead4);
  font-weight: 600;
}
@media (pointer: coarse) {
  [${MULTI_FAB_ATTR}] { height: 48px !important; border-radius: 13px !important; }
  [${MULTI_FAB_ATTR}] button { height: 44px; padding: 0 14px; border-radius: 11px; }
  [${MULTI_FAB_ATTR}] button[data-lx-move] { padding: 0 12px; }
}
@media (prefers-reduced-motion: no-preference) {
  [${OVERLAY_ATTR}="multi-highlight"] {
    transition: left 0.06s linear, top 0.06s linear, width 0.06s linear, height 0.06s linear;
  }
  [${OVERLAY_ATTR}="select-hint"] { transition: opacity 0.16s; animation: lx-select-enter 0.18s cubic-bezier(0.22, 1, 0.36, 1); }
  [${MULTI_FAB_ATTR}], [${OVERLAY_ATTR}="touch-chip"] { animation: lx-select-enter 0.16s cubic-bezier(0.22, 1, 0.36, 1); }
}
@media (prefers-reduced-motion: reduce) {
  [${PREVIEW_ATTR}] { transition: none !important; }
}
@keyframes lx-select-enter { from { opacity: 0; } }
`;
