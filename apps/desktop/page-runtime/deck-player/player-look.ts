/** How a deck looks while it is presented: one slide, as large as the window allows, on a dark ground. */
export const PLAYER_CSS = `
html[data-lxp-playing], html[data-lxp-playing] body {
  height: 100%; margin: 0 !important; padding: 0 !important; overflow: hidden !important; background: #0b0d0c !important;
}
[data-lxp-playing] :is([data-lumivex-presentation], [data-lx-visual="presentation@v1"]) {
  box-sizing: border-box !important; position: fixed !important; inset: 0 !important; display: flex !important;
  flex-direction: column !important; width: auto !important; max-width: none !important; height: auto !important;
  min-height: 0 !important; margin: 0 !important; padding: 0 !important; overflow: auto !important; scrollbar-width: none;
  background: none !important;
}
[data-lxp-playing] [data-lumivex-slide]:not([data-lxp-now], [data-lxp-ghost], [data-lumivex-slide] [data-lumivex-slide]) { display: none !important; }
[data-lxp-playing] :is([data-lxp-now], [data-lxp-ghost]) {
  width: min(100vw, 177.778vh) !important; max-width: none !important; flex: none !important; margin: auto !important;
  border-radius: 0 !important; box-shadow: none !important; opacity: 1;
}
[data-lxp-playing] [data-lxp-ghost] { position: fixed !important; z-index: -1; margin: 0 !important; }
[data-lxp-playing] [data-lumivex-notes] { display: none !important; }
.lxp-controls {
  position: fixed; z-index: 2147483000; bottom: max(14px, env(safe-area-inset-bottom)); left: 50%; display: flex;
  align-items: center; gap: 2px; padding: 4px; border-radius: 999px; background: rgba(18, 22, 20, 0.72); color: #f2f1ec;
  font: 500 13px/1 system-ui, sans-serif; font-variant-numeric: tabular-nums; translate: -50% 0; backdrop-filter: blur(12px);
  box-shadow: 0 0 0 1px rgba(255, 255, 255, 0.09), 0 6px 24px rgba(0, 0, 0, 0.3); transition: opacity 240ms;
}
.lxp-controls button {
  width: 36px; height: 32px; padding: 0 0 3px; border: 0; border-radius: 999px; background: none; color: inherit;
  font: 400 22px/1 system-ui, sans-serif; cursor: pointer;
}
.lxp-controls button:hover { background: rgba(255, 255, 255, 0.14); }
.lxp-controls button:focus-visible { outline: 2px solid #5cc9bd; outline-offset: -2px; }
.lxp-controls button:disabled { opacity: 0.35; cursor: default; background: none; }
[dir="rtl"] .lxp-controls button { scale: -1 1; }
.lxp-counter-text { min-width: 52px; text-align: center; }
[data-lxp-resting] .lxp-controls:not(:hover, :focus-within) { opacity: 0; }
[data-lxp-resting], [data-lxp-resting] * { cursor: none; }
@media (pointer: coarse) { .lxp-controls button { width: 48px; height: 44px; } }
@media print {
  html[data-lxp-playing], html[data-lxp-playing] body { height: auto; overflow: visible !important; background: none !important; }
  [data-lxp-playing] :is([data-lumivex-presentation], [data-lx-visual="presentation@v1"]) { position: static !important; display: block !important; }
  [data-lxp-playing] [data-lumivex-slide]:not([data-lx-skip]) { display: block !important; width: 100% !important; }
  .lxp-controls { display: none; }
}`;

/** What motion on slides needs, wherever they are shown. */
export const MOTION_CSS = `
@property --lxp-grain { syntax: '<percentage>'; inherits: false; initial-value: 100%; }
[data-lxp-away] { visibility: hidden !important; }
::highlight(lxp-untyped) { color: transparent; -webkit-text-fill-color: transparent; }
[data-lxp-dissolving] {
  mask: radial-gradient(circle, #000 var(--lxp-grain), transparent calc(var(--lxp-grain) + 8%)) 0 0 / 1.25% 2.222%;
}
@media print { [data-lxp-away] { visibility: visible !important; } }`;
