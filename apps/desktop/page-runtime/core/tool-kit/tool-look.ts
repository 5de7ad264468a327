/**
 * How tools in the frame look: the shell's paper, ink and accent, and the kit's buttons, fields, popovers and dialogs.
 * A tool's own stylesheet uses the same properties and nothing else.
 */
import { isolatedCss, OUTWEIGHS_THE_PAGE, TOOL_ROOT_ATTR } from './isolated-css.ts';

/** The shell's values, under the shell's names. */
export const LOOK = {
  '--ds-paper': 'light-dark(#ffffff, #1e2221)',
  '--ds-raised': 'light-dark(#ffffff, #262b29)',
  '--ds-ink': 'light-dark(#1c2321, #eceae4)',
  '--ds-ink-2': 'light-dark(#46504c, #c2c6c0)',
  '--ds-ink-3': 'light-dark(#626c67, #9aa29d)',
  '--ds-line': 'light-dark(#1c232117, #eceae41a)',
  '--ds-line-strong': 'light-dark(#1c232133, #eceae43d)',
  '--ds-accent': 'light-dark(#0c716b, #5cc9bd)',
  '--ds-accent-strong': 'light-dark(#095a55, #86dbd1)',
  '--ds-accent-soft': 'light-dark(#e0f0ed, #1d3835)',
  '--ds-on-accent': 'light-dark(#ffffff, #0f2422)',
  '--ds-danger': 'light-dark(#b3291f, #f2938a)',
  '--ds-good': 'light-dark(#22703f, #7fcf9a)',
  '--ds-hover': 'light-dark(#1c23210d, #eceae412)',
  '--ds-pressed': 'light-dark(#1c23211a, #eceae41f)',
  '--ds-chosen': 'light-dark(#0c716b1a, #5cc9bd26)',
  '--ds-veil': 'light-dark(#1c232159, #0000008c)',
  '--ds-radius-s': '6px',
  '--ds-radius': '10px',
  '--ds-radius-l': '16px',
  '--ds-round': '999px',
  '--ds-shadow-1': '0 1px 2px light-dark(#1c232114, #00000066)',
  '--ds-shadow-2': '0 1px 2px light-dark(#1c23210f, #0000004d), 0 6px 20px light-dark(#1c23211a, #00000066)',
  '--ds-shadow-3': '0 2px 6px light-dark(#1c232114, #00000059), 0 20px 48px light-dark(#1c232133, #00000099)',
  '--ds-font':
    '"Inter", system-ui, -apple-system, "Segoe UI", Roboto, "Noto Sans", "Liberation Sans", sans-serif',
  '--ds-text-s': '13px',
  '--ds-text': '15px',
  '--ds-quick': '120ms',
  '--ds-calm': '180ms',
  '--ds-slow': '240ms',
  '--ds-ease': 'cubic-bezier(0.2, 0.7, 0.2, 1)',
  '--ds-control': '32px',
} as const;

/** The kit's base stylesheet, as it goes into a document. */
export function kitCss(): string {
  // Entries become plain declarations such as `--ds-text:15px`, without !important. The
  // coarse-pointer rule in CSS_TEXT depends on that: it sets --ds-control to 44px on .lxk, also
  // plainly, because isolatedCss leaves custom properties unmarked. An important 32px here would
  // beat it, and controls would stay small under a finger. The properties are set on the tool root
  // and reach the elements inside by inheritance. `all` doesn't touch custom properties, so the
  // revert on those elements leaves the inherited values in place.
  const look = Object.entries(LOOK).map(([name, value]) => `${name}:${value}`);
  // The order of the three parts counts. `:where()` adds no weight, so both resets weigh as much
  // as OUTWEIGHS_THE_PAGE, and a kit rule wrapped in `:where()` itself, such as `font: inherit`
  // for fields, merely ties with them. Coming later decides it; placed before the resets, fields
  // would fall back to the browser's own font size. The root takes `initial`, which cuts off what
  // it would inherit from the page. Elements inside take `revert`, which returns them to the
  // browser's defaults, so a div stays a block. Drawings are left out, because revert would also
  // drop paint given as attributes, such as fill.
  return (
    `:where([${TOOL_ROOT_ATTR}])${OUTWEIGHS_THE_PAGE}{all:initial;${fenced('initial')}${look.join(';')}}` +
    `:where([${TOOL_ROOT_ATTR}] *:not(svg,svg *))${OUTWEIGHS_THE_PAGE}{all:revert;${fenced('revert')}}` +
    isolatedCss(CSS_TEXT)
  );
}

/** What pages like to declare important for every element, or for every button, and tools never animate. */
const FENCED =
  'margin padding width height min-width min-height max-width max-height float font-family font-size font-weight font-style line-height letter-spacing word-spacing text-transform text-align text-indent text-shadow text-decoration cursor color';

/**
 * The resets' `all` is a normal declaration, and importance is compared before selector weight, so
 * a page's `* { font-size: 20px !important }` would beat it. Repeating the listed properties as
 * important brings the contest back to weight. `all` itself can't be made important: important
 * declarations outrank keyframes, and lxk-rise, lxk-grow, lxk-show and lxk-turn would stand still.
 * For the same reason opacity and transform must stay off the list, and a keyframe on a listed
 * property has no effect. Kit rules for listed properties need !important too, which isolatedCss
 * adds, as for the padding of .lxk-btn.
 */
function fenced(value: string): string {
  // The list is cut at single spaces, so names must stand exactly one space apart; a double space
  // would yield a declaration without a name. With 'revert' the result begins
  // `margin:revert!important;padding:revert!important;`. The semicolon after the last name is
  // needed as well: in the root's rule the LOOK properties follow directly, giving
  // `color:initial!important;--ds-paper:…`, and without it the first of them would be swallowed by
  // the color declaration.
  return FENCED.split(' ')
    .map((name) => `${name}:${value}!important;`)
    .join('');
}

/**
 * Zoom multiplies down the tree, so the scrim stays at 1 to cover the frame and its sheet zooms
 * instead. The popover's max-width divides 100vw by the zoom to undo it: in a 400px frame at 0.8
 * it is 484 tool pixels, or 387.2 on screen. `:not(#lxk)` lends an id's weight, so that [hidden]
 * beats rules like `display: flex` and reduced motion beats the animations of single classes.
 * Where weights are equal, order decides: aria-busy follows :disabled, so a busy disabled button
 * keeps full opacity. The switch's checked offset is 36 − 16 − 2 = 18px; change these together.
 */
const CSS_TEXT = `
.lxk {
  box-sizing: border-box;
  color-scheme: light dark;
  color: var(--ds-ink);
  font: 400 14px / 1.45 var(--ds-font);
  -webkit-font-smoothing: antialiased;
  zoom: var(--lx-ui-zoom, 1);
}
.lxk.lxk-scrim { zoom: 1; }
/* Texts that aren't translated yet read their own way, with the full stop behind them. */
.lxk[dir="rtl"] { text-align: right; }
:where(.lxk[dir="rtl"] :not(input, textarea)) { unicode-bidi: plaintext; }
:where(.lxk *) { box-sizing: border-box; }
:where(.lxk :is(button, input, select, textarea)) { font: inherit; color: inherit; }
.lxk ::placeholder { color: var(--ds-ink-3); opacity: 1; }
.lxk ::selection { background: light-dark(#0c716b33, #5cc9bd4d); }
.lxk :focus-visible, .lxk:focus-visible { outline: 2px solid var(--ds-accent); outline-offset: 2px; }

.lxk-ico { display: block; flex: none; overflow: visible; }
:where(.lxk-ico *) { fill: inherit; stroke: inherit; stroke-width: inherit; }

.lxk-btn {
  display: inline-flex;
  align-items: center;
  justify-content: center;
  gap: 8px;
  flex: none;
  min-height: var(--ds-control);
  max-width: 100%;
  margin: 0;
  padding: 0 12px;
  border: 1px solid transparent;
  border-radius: var(--ds-radius-s);
  background: transparent;
  font-weight: 500;
  line-height: 1.2;
  text-align: center;
  white-space: nowrap;
  cursor: pointer;
  user-select: none;
  -webkit-user-select: none;
  transition: background var(--ds-quick), color var(--ds-quick), transform var(--ds-quick) var(--ds-ease);
}
.lxk-btn:hover { background: var(--ds-hover); }
.lxk-btn:active { background: var(--ds-pressed); transform: scale(0.98); }
.lxk-btn.lxk-sm { min-height: 28px; padding: 0 10px; font-size: 13px; }
.lxk-btn.lxk-ghost { color: var(--ds-ink-2); }
.lxk-btn.lxk-primary { background: var(--ds-accent); color: var(--ds-on-accent); font-weight: 600; }
.lxk-btn.lxk-primary:hover { background: var(--ds-accent-strong); }
/* The main button of a dialog is the shell's. */
.lxk-foot .lxk-btn.lxk-primary { padding: 0 18px; border-radius: 999px; background: var(--ds-ink); color: var(--ds-paper); }
.lxk-foot .lxk-btn.lxk-primary:hover { background: light-dark(#000, #fff); }
.lxk-btn.lxk-icon { width: var(--ds-control); padding: 0; color: var(--ds-ink-2); }
.lxk-btn.lxk-icon.lxk-sm { width: 28px; }
.lxk-btn[aria-pressed="true"], .lxk-btn[aria-expanded="true"] {
  background: var(--ds-chosen);
  color: var(--ds-accent-strong);
}
.lxk-btn:disabled { opacity: 0.45; cursor: not-allowed; transform: none; }
.lxk-btn[aria-busy="true"] { opacity: 1; cursor: progress; }

.lxk-spin {
  display: inline-block;
  flex: none;
  width: 14px;
  height: 14px;
  border: 2px solid currentColor;
  border-inline-end-color: transparent;
  border-radius: 50%;
  animation: lxk-turn 800ms linear infinite;
}

.lxk-input {
  display: block;
  width: 100%;
  min-height: var(--ds-control);
  margin: 0;
  padding: 4px 12px;
  border: 1px solid var(--ds-line-strong);
  border-radius: var(--ds-radius-s);
  background: var(--ds-paper);
  text-align: inherit;
  appearance: none;
  transition: border-color var(--ds-quick);
}
.lxk-input:hover { border-color: var(--ds-ink-3); }
.lxk-input:focus { border-color: var(--ds-accent); outline: 2px solid light-dark(#0c716b40, #5cc9bd59); outline-offset: 0; }
.lxk-input:disabled { opacity: 0.5; }
.lxk-input[aria-invalid="true"] { border-color: var(--ds-danger); }
.lxk-input-wrap { position: relative; display: block; }
.lxk-input-wrap > .lxk-ico {
  position: absolute;
  inset-block: 0;
  inset-inline-start: 10px;
  margin: auto 0;
  color: var(--ds-ink-3);
  pointer-events: none;
}
.lxk-input-wrap > .lxk-input { padding-inline-start: 34px; }
.lxk-select {
  padding-inline-end: 32px;
  background:
    linear-gradient(45deg, transparent 50%, var(--ds-ink-3) 50%) calc(100% - 16px) 55% / 5px 5px no-repeat,
    linear-gradient(-45deg, transparent 50%, var(--ds-ink-3) 50%) calc(100% - 11px) 55% / 5px 5px no-repeat,
    var(--ds-paper);
  cursor: pointer;
}
.lxk-select:dir(rtl) { background-position: 11px 55%, 16px 55%, 0 0; }

.lxk-field { display: grid; gap: 6px; }
.lxk-label { display: block; color: var(--ds-ink-2); font-size: 13px; font-weight: 500; }
.lxk-hint { display: block; color: var(--ds-ink-3); font-size: 13px; line-height: 1.45; }

.lxk-check, .lxk-switch-row {
  display: flex;
  align-items: flex-start;
  gap: 10px;
  min-height: var(--ds-control);
  padding: 6px 0;
  cursor: pointer;
}
.lxk-check-ctl { position: relative; display: block; flex: none; width: 18px; height: 18px; margin-top: 1px; }
.lxk-check-box {
  position: absolute;
  inset: 0;
  width: 100%;
  height: 100%;
  margin: 0;
  border: 1.5px solid var(--ds-ink-3);
  border-radius: 5px;
  background: var(--ds-paper);
  appearance: none;
  cursor: inherit;
  transition: background var(--ds-quick), border-color var(--ds-quick);
}
.lxk-check-box:checked { border-color: var(--ds-accent); background: var(--ds-accent); }
.lxk-check-ctl > svg { position: absolute; inset: 0; width: 18px; height: 18px; color: var(--ds-on-accent); pointer-events: none; }
.lxk-check-ctl > svg path { stroke-dasharray: 1; stroke-dashoffset: 1; transition: stroke-dashoffset var(--ds-calm) var(--ds-ease); }
.lxk-check-box:checked + svg path { stroke-dashoffset: 0; }
.lxk-check-text { display: block; flex: 1; min-width: 0; }
.lxk-switch-title { display: block; font-weight: 500; }
.lxk-check-sub { display: block; color: var(--ds-ink-3); font-size: 13px; }
.lxk-switch {
  position: relative;
  flex: none;
  width: 36px;
  height: 20px;
  margin: 0;
  border: 0;
  border-radius: var(--ds-round);
  background: var(--ds-ink-3);
  appearance: none;
  cursor: inherit;
  transition: background var(--ds-calm);
}
.lxk-switch::before {
  content: "";
  position: absolute;
  inset-block-start: 2px;
  inset-inline-start: 2px;
  width: 16px;
  height: 16px;
  border-radius: 50%;
  background: light-dark(#fff, #161918);
  transition: inset-inline-start var(--ds-calm) var(--ds-ease);
}
.lxk-switch:checked { background: var(--ds-accent); }
.lxk-switch:checked::before { inset-inline-start: 18px; }
.lxk-check:has(:disabled), .lxk-switch-row:has(:disabled) { opacity: 0.5; cursor: not-allowed; }

.lxk-pop, .lxk-bar {
  position: fixed;
  z-index: 2147483647;
  border: 1px solid var(--ds-line);
  border-radius: var(--ds-radius);
  background: var(--ds-raised);
  box-shadow: var(--ds-shadow-2);
  transform-origin: var(--lxk-origin, 50% 0);
  animation: lxk-grow 160ms var(--ds-ease);
}
.lxk-pop { top: 0; left: 0; display: block; width: max-content; max-width: calc(100vw / var(--lx-ui-zoom, 1) - 16px); padding: 4px; }
.lxk-bar { display: flex; width: max-content; align-items: center; gap: 4px; padding: 4px; }
.lxk-bar-hint { padding: 0 8px; color: var(--ds-ink-2); font-size: 13px; }

.lxk-scrim {
  position: fixed;
  inset: 0;
  z-index: 2147483647;
  display: grid;
  grid-template-columns: minmax(0, 1fr);
  place-items: center;
  padding: 16px;
  background: var(--ds-veil);
  animation: lxk-show var(--ds-calm) ease-out;
}
.lxk-sheet {
  display: flex;
  flex-direction: column;
  width: 100%;
  max-width: 480px;
  max-height: min(88dvh, 760px);
  border-radius: var(--ds-radius-l);
  background: var(--ds-raised);
  box-shadow: var(--ds-shadow-3);
  outline: none;
  zoom: var(--lx-ui-zoom, 1);
  animation: lxk-rise var(--ds-slow) var(--ds-ease);
}
.lxk-head { display: flex; align-items: flex-start; gap: 12px; padding: 20px 20px 8px 24px; font-size: 18px; font-weight: 600; }
.lxk-body { display: block; flex: 1; min-height: 0; padding: 16px 24px; overflow: auto; }
.lxk-foot { display: flex; flex-wrap: wrap; justify-content: flex-end; gap: 8px; padding: 12px 24px 20px; }
[data-lxk-rise] { animation: lxk-rise var(--ds-slow) var(--ds-ease) calc(var(--lxk-i, 0) * 24ms) backwards; }

.lxk[hidden]:not(#lxk), .lxk [hidden]:not(#lxk) { display: none; }
.lxk[data-lxk-leaving] { opacity: 0; pointer-events: none; transition: opacity 120ms ease-out; animation: none; }

@keyframes lxk-turn { to { transform: rotate(360deg); } }
@keyframes lxk-show { from { opacity: 0; } }
@keyframes lxk-grow { from { opacity: 0; transform: scale(0.97); } }
@keyframes lxk-rise { from { opacity: 0; transform: translateY(8px); } }

@media (pointer: coarse) {
  .lxk { --ds-control: 44px; }
  .lxk-btn.lxk-sm { min-height: 40px; }
  .lxk-btn.lxk-icon.lxk-sm { width: 40px; }
}
@media (prefers-reduced-motion: reduce) {
  .lxk:not(#lxk), .lxk *:not(#lxk) { animation: none; transition: none; }
}
`;
