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

/** For what is drawn of a ground or a shadow alone: both would be gone where the system chooses the colours. */
export const KEEPS_COLOURS = 'forced-color-adjust:none;';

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
/* The system chooses all colours, and drops shadows. */
@media (forced-colors: active) {
  [${OVERLAY_ATTR}="selection-frame"] { outline: 3px solid Highlight !important; }
  [${OVERLAY_ATTR}="selection-part"] { forced-color-adjust: none !important; }
}
@keyframes lx-frame-enter { from { opacity: 0; transform: scale(1.012); } }
@keyframes lx-frame-settle { from { opacity: 0.4; } }
`;
