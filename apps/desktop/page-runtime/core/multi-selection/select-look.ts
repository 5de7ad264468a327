/** How drawn areas and the tools at several selected elements look. Marks on the page's own elements are attributes. */
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { chromeStyle } from '../frame/runtime-chrome.ts';
import { defineToolCss } from '../tool-kit/tool-styles.ts';

/** On the elements that the drawn area would take now. */
export const PREVIEW_ATTR = 'data-lxp-caught';
/**
 * Width follows the zoom of the interface: 2px at 1, or when the variable is not set, and 3px at
 * 1.5.
 */
export const PREVIEW_OUTLINE = 'calc(2px * var(--lx-ui-zoom, 1)) solid rgba(13,148,136,0.85)';

/** On the root while a finger draws on the page instead of scrolling it. */
export const FINGER_DRAWS_ATTR = 'data-lxp-finger-draws';

/**
 * The same colour as `rgb(13,148,136)` in the other marks, written in hex; change them together.
 */
export const MULTI_HIGHLIGHT_BORDER = 'calc(1.5px * var(--lx-ui-zoom, 1)) solid #0d9488';

/** The rectangle that is drawn, by the mouse or by a finger. */
export const MARQUEE_CSS =
  'border:1px solid #0d9488;background:rgba(13,148,136,0.10);box-shadow:0 0 0 1px rgba(255,255,255,0.55);border-radius:2px';

/** Makes sure that both stylesheets are there: for the marks on the page, and for the tools. */
export function selectStyles(): void {
  // Runs at each placing of the highlights while there are members, so the names and the text stay
  // the same from call to call.
  chromeStyle('lx-select-look', 'chrome-css', MARKS);
  defineToolCss('multi-select', TOOLS);
}

/**
 * `all: initial` drops what the page's own rules would give a mark, and `!important` defends the
 * lines after it. The rule for `multi-union` has to follow the shared one, as equal weight lets
 * the later border win. The highlight's transition is deliberately without `!important`: during a
 * group drag an inline `none` must override it. Highlights let the pointer through; the select
 * layer above them catches it, except while a finger draws. With `border-box`, the width that is
 * set on a mark includes its border.
 */
const MARKS = `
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
[${OVERLAY_ATTR}="multi-highlight"], [${OVERLAY_ATTR}="multi-union"] {
  all: initial;
  position: absolute !important;
  z-index: 2147483638 !important;
  display: block !important;
  box-sizing: border-box !important;
  border: ${MULTI_HIGHLIGHT_BORDER} !important;
  border-radius: 3px !important;
  box-shadow: 0 0 0 calc(1px * var(--lx-ui-zoom, 1)) rgba(255,255,255,0.55) !important;
  pointer-events: none !important;
}
[${OVERLAY_ATTR}="multi-union"] {
  border: calc(1px * var(--lx-ui-zoom, 1)) dashed #2aa79b !important;
  border-radius: 5px !important;
  box-shadow: none !important;
}
@media (prefers-reduced-motion: no-preference) {
  [${OVERLAY_ATTR}="multi-highlight"] {
    transition: left 0.06s linear, top 0.06s linear, width 0.06s linear, height 0.06s linear;
  }
}
@media (prefers-reduced-motion: reduce) {
  [${PREVIEW_ATTR}] { transition: none !important; }
}
`;

/**
 * Viewport lengths are divided by the zoom: at 1200px and zoom 1.5 the hint may be 800 - 24 =
 * 776px wide. `left: 50%` with a `translate` of -50% centres it whatever its width. A quiet hint
 * only fades and keeps its box. Without `touch-action: none` on the handle, a finger dragging the
 * group would scroll the page.
 */
const TOOLS = `
.lxk-select-hint {
  top: 16px;
  left: 50%;
  max-width: calc(100vw / var(--lx-ui-zoom, 1) - 24px);
  padding: 8px 16px;
  text-align: center;
  text-wrap: balance;
  pointer-events: none;
  translate: -50% 0;
  transition: opacity var(--ds-quick);
}
.lxk-select-hint[data-lx-quiet] { opacity: 0; }
.lxk-group-move { cursor: grab; touch-action: none; }
.lxk-group-move:active { cursor: grabbing; }
.lxk-touch-chip {
  left: 50%;
  bottom: calc(16px + env(safe-area-inset-bottom, 0px) + var(--lx-stage-reserve-b, 0px) / var(--lx-ui-zoom, 1));
  max-width: calc(100vw / var(--lx-ui-zoom, 1) - 16px);
  padding-inline-start: 16px;
  border-radius: var(--ds-radius-l);
  box-shadow: var(--ds-shadow-3);
  font-size: 15px;
  translate: -50% 0;
}
.lxk-touch-chip > strong { display: block; font-weight: 600; white-space: nowrap; }
.lxk-touch-chip > .lxk-btn { color: var(--ds-accent); font-weight: 600; }
`;
