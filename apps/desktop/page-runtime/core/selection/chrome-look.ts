/**
 * How the runtime's marks look on a page: one line of colour with a hair of light around it, so that it shows on paper
 * and on a dark slide alike. The page's own styles must not reach them.
 */
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { chromeStyle } from '../frame/runtime-chrome.ts';

export const SELECTION_COLOR = '#0f766e';

/** The line around what a click would pick. */
export const HOVER_RING_CSS =
  '0 0 0 calc(1.5px * var(--lx-ui-zoom, 1)) rgba(13,148,136,0.75),' +
  '0 0 0 calc(2.5px * var(--lx-ui-zoom, 1)) rgba(255,255,255,0.55)';

export const CHROME_EASE = 'cubic-bezier(0.22, 1, 0.36, 1)';

/** Makes sure that the stylesheet of the marks is there. */
export function chromeStyles(): void {
  chromeStyle('lx-chrome-look', 'chrome-css', CSS_TEXT);
}

const CSS_TEXT = `
[${OVERLAY_ATTR}="selection-frame"] {
  all: initial;
  position: fixed !important;
  box-sizing: border-box !important;
  display: block !important;
  pointer-events: none !important;
  border-radius: 3px !important;
  box-shadow:
    0 0 0 calc(2px * var(--lx-ui-zoom, 1)) var(--lx-frame),
    0 0 0 calc(3.5px * var(--lx-ui-zoom, 1)) rgba(255,255,255,0.7) !important;
}
[${OVERLAY_ATTR}="selection-frame"][data-lxp-entrance="enter"] { animation: lx-frame-enter 140ms ${CHROME_EASE}; }
[${OVERLAY_ATTR}="selection-frame"][data-lxp-entrance="settle"] { animation: lx-frame-settle 180ms ${CHROME_EASE}; }
[${OVERLAY_ATTR}="table-grip"] { background: #fff; }
[${OVERLAY_ATTR}="table-grip"]:is(:hover, :focus-visible) { background: rgb(231,244,243); }
[${OVERLAY_ATTR}="ai-edit-icon"] {
  all: initial;
  position: fixed !important;
  z-index: 2147482901 !important;
  box-sizing: border-box !important;
  height: 28px !important;
  align-items: center !important;
  padding: 2px !important;
  border-radius: 8px !important;
  font: 13px/1 system-ui, sans-serif !important;
  color-scheme: light dark;
  color: light-dark(#1c1f23, #f0f2f3) !important;
  background: light-dark(#fff, #24282d) !important;
  box-shadow: 0 0 0 1px light-dark(rgba(15,23,42,0.10), rgba(255,255,255,0.14)), 0 2px 10px rgba(15,23,42,0.16) !important;
  white-space: nowrap !important;
}
[${OVERLAY_ATTR}="ai-edit-icon"] button {
  all: unset;
  display: flex;
  align-items: center;
  gap: 6px;
  height: 24px;
  padding: 0 8px;
  border-radius: 6px;
  cursor: pointer;
  font-weight: 500;
}
[${OVERLAY_ATTR}="ai-edit-icon"] button:hover { background: light-dark(rgba(13,148,136,0.12), rgba(45,212,191,0.18)); }
[${OVERLAY_ATTR}="ai-edit-icon"] [data-lx-use-hint] {
  padding: 0 8px 0 6px;
  color: light-dark(#5b6168, #a9b0b7);
}
@keyframes lx-frame-enter { from { opacity: 0; transform: scale(1.012); } }
@keyframes lx-frame-settle { from { opacity: 0.4; } }
`;
